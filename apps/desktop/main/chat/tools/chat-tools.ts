// The tools that a model has in a chat, as they are described to it.
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { OUTPUT_TYPE_IDS } from '#shared/page/making/output-types.ts';

const text = (description: string) => ({ type: 'string', description });
/**
 * A closed schema: with additionalProperties false, an argument that isn't among the properties
 * doesn't fit. A tool that passes no `required` leaves all its arguments optional.
 */
const inputs = (properties: Record<string, object>, required: string[] = []) => ({
  type: 'object',
  properties,
  required,
  additionalProperties: false,
});

/**
 * The names are keys for the code below: toolsFor picks tools out by `read_chat_file`, `make` and
 * the entries of DATA_TOOLS. A name changed here alone would slip past those checks, and the tool
 * would be offered when it has nothing to work on.
 */
export const DEVICE_CHAT_TOOLS: DeviceTurn['tools'] = [
  {
    name: 'list_files',
    description: 'Lists one folder of the person’s files. Without a folder, the top level.',
    parameters: inputs({ folder: text('A path'), start: { type: 'integer' } }),
  },
  {
    name: 'read_file',
    description: 'Reads a page or text file: a section of it, some lines, or its beginning.',
    parameters: inputs(
      {
        file: text('A path or name'),
        section: text('A heading'),
        startLine: { type: 'integer' },
        endLine: { type: 'integer' },
      },
      ['file'],
    ),
  },
  {
    name: 'grep_files',
    description: 'Finds lines that hold a text, in one file or in all.',
    parameters: inputs({ pattern: text('Plain text; "|" between alternatives'), file: text('A path') }, [
      'pattern',
    ]),
  },
  {
    name: 'search_knowledge_base',
    description: 'Finds files that say something of a question.',
    parameters: inputs({ query: text('A few words') }, ['query']),
  },
  {
    name: 'list_datasets',
    description: 'Lists the tables and form answers that can be counted and summed, with their columns.',
    parameters: inputs({ name: text('Some words of its name') }),
  },
  {
    name: 'query_data',
    description: 'Counts, sums and filters the rows of one dataset. Never work out a total yourself.',
    parameters: inputs(
      {
        datasetId: text('From list_datasets'),
        groupBy: text('Columns, with commas between them; "month(Date)" for months'),
        aggregations: text('Such as "sum(Amount), count"'),
        filters: text('Such as "Region = North; Amount > 100"'),
        sort: text('A column of the answer'),
        order: { type: 'string', enum: ['asc', 'desc'] },
        limit: { type: 'integer' },
      },
      ['datasetId'],
    ),
  },
  {
    name: 'read_chat_file',
    description: 'Reads on in a file that the person has attached.',
    parameters: inputs(
      { name: text('Its name'), startLine: { type: 'integer' }, endLine: { type: 'integer' } },
      ['name'],
    ),
  },
  {
    name: 'make',
    description:
      'Makes what the person asked for. A text, code or CSV file: give filename and content. Anything else: give type, title and request, and it is built for them.',
    parameters: inputs({
      type: { type: 'string', enum: [...OUTPUT_TYPE_IDS, 'file'] },
      filename: text('With its ending, as in "notes.md"'),
      content: text('All of the file'),
      title: text('A short name'),
      request: text('What to build, with all that the person said of it'),
      into: text('The folder or page that they named'),
      mode: { type: 'string', enum: ['cowrite', 'build'] },
    }),
  },
];

/**
 * These two go together, since query_data needs a datasetId that list_datasets gives. Both names
 * must stay equal to those in DEVICE_CHAT_TOOLS.
 */
const DATA_TOOLS = ['list_datasets', 'query_data'];

/** Without those that would find nothing. */
export function toolsFor(there: {
  datasets: boolean;
  attachments: boolean;
  films: boolean;
}): DeviceTurn['tools'] {
  // With datasets, attachments and films all false, five of the eight tools are left: the three
  // that read files or folders, the search and `make`. The filter makes a new array, but the tools
  // in it are still the shared objects of DEVICE_CHAT_TOOLS.
  const tools = DEVICE_CHAT_TOOLS.filter(({ name }) => {
    if (DATA_TOOLS.includes(name)) return there.datasets;
    // Any tool but read_chat_file passes here, so one that is added to the list is offered at once
    // unless a condition for it is added too.
    return name !== 'read_chat_file' || there.attachments;
  });
  // Films add no tool of their own. They only widen `make` by one argument, and the other tools go
  // through as they are.
  return there.films ? tools.map((tool) => (tool.name === 'make' ? withPages(tool) : tool)) : tools;
}

function withPages(tool: DeviceTurn['tools'][0]): DeviceTurn['tools'][0] {
  // The properties are taken out of the schema so that `pages` can be put beside `type` and
  // `title`. Put at the top level of the parameters, it would be no argument at all. What remains
  // in `rest`, such as `required`, is kept.
  const { properties, ...rest } = tool.parameters as { properties: object };
  const pages = text('For a video: the paths of the pages that it shows, with commas between them');
  // Copies at each level that changes. The tool given is the shared one, so writing into it would
  // leave `pages` in the offers of later chats without films.
  return { ...tool, parameters: { ...rest, properties: { ...properties, pages } } };
}

/** Answers a model's questions about the tables and form answers of the workspace. */
export interface ChatData {
  hasDatasets(): Promise<boolean>;
  /**
   * The input comes as the model wrote it, with values of unknown type, so whoever implements this
   * has to check each one before use. The answer is text for the model to read.
   */
  listTool(input: Record<string, unknown>): Promise<string>;
  queryTool(input: Record<string, unknown>): Promise<string>;
}
