// What the sample chat says. It knows a few kinds of wishes, and answers each from what its tools give it.
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { HOSTILE_ANSWER, LONG_ANSWER } from './long-answer.ts';

export interface Reply {
  text: string;
  replies: string[];
}

export type CallTool = (name: string, input: Record<string, unknown>) => Promise<string>;

interface Wish {
  /** The person's own words, without what was attached to them. */
  words: string;
  message: string;
  turn: DeviceTurn;
  call: CallTool;
}

/** Of a longer message, the beginning says what is wanted: nobody is to hold up the others by its length. */
const MOST_READ = 20_000;

/**
 * Picks one kind of wish by the latest message and lets it answer through `call`. `words` is what
 * the person typed, perhaps with an earlier wish in front; `message` keeps the attachments too,
 * for the kind that reads them.
 */
export function scriptedReply(turn: DeviceTurn, call: CallTool): Promise<Reply> {
  const message = (turn.history.at(-1)?.content ?? '').slice(0, MOST_READ);
  // Takes out tagged blocks with their contents, such as attached files, and lines that stand
  // wholly in brackets, so that a word in an attachment doesn't decide what is wanted.
  const said = message
    .replace(/<(\w+)\b[^>]*>[\s\S]*?<\/\1>/g, '')
    .replace(/^\[.*\]$/gm, '')
    .trim();
  // A message that asks to be questioned first stands for itself. Otherwise it may be the answer
  // to such a question, and the earlier wish goes in front: `Make a form. ` and `Who comes, for
  // our summer party` together become a form about the summer party.
  const words = ASKS_FIRST.test(said) ? said : `${wishBefore(turn)}${said}`;
  const kind = KINDS.find(({ is }) => is({ words, message, turn, call }))!;
  return kind.answer({ words, message, turn, call });
}

/** As the wishes say it that the chat offers to begin with. */
const ASKS_FIRST = /\bfirst ask me (?:for )?([^.]+)\./i;

/** What was wanted before the person was asked about it, in front of their answer. */
function wishBefore({ history }: DeviceTurn): string {
  // Counted from the end, the last message is the answer, the one before it the question, and the
  // third the wish.
  const before = (history.at(-3)?.content ?? '').slice(0, MOST_READ);
  const at = before.search(ASKS_FIRST);
  return at > 0 ? before.slice(0, at) : '';
}

/**
 * The first kind that fits answers, so the order decides between them: counting comes before
 * making, and both before reading attachments, listing files and the search at the end. The last
 * kind takes everything, so one is found for whatever was said.
 */
const KINDS: { is(wish: Wish): boolean; answer(wish: Wish): Promise<Reply> }[] = [
  {
    is: ({ words }) => /\bbroken\b/i.test(words),
    // The rejection goes up to `writeReply`, which reports an error and finishes the turn as
    // failed.
    answer: () => Promise.reject(new Error('broken, as it was asked for')),
  },
  {
    is: ({ words }) => /\bhostile\b/i.test(words),
    answer: async () => ({ text: HOSTILE_ANSWER, replies: [] }),
  },
  {
    is: ({ words }) => /\b(?:everything|at length|in detail)\b/i.test(words),
    answer: async () => ({ text: LONG_ANSWER, replies: ['Make a page of it', 'Only the costs, please'] }),
  },
  {
    is: ({ words }) => ASKS_FIRST.test(words),
    answer: async ({ words }) => {
      const asked = ASKS_FIRST.exec(words)![1]!
        .replace(/\bI\b/g, 'you')
        .replace(/\bmy\b/g, 'your');
      return { text: `Gladly. Tell me first ${asked}.`, replies: [] };
    },
  },
  {
    is: ({ turn }) => turn.vars.cowriteAsk === true,
    answer: async () => ({
      text: 'Happy to. Shall we write it together, or do you want it built in one go?',
      replies: ['Write it with Vyr', 'Auto: build it for me'],
    }),
  },
  {
    is: ({ turn }) => turn.vars.cannotMake === true,
    answer: async ({ turn }) => ({
      text: `I can’t make ${turn.vars.medium} yet. I could write what would be said in it.`,
      replies: ['Write the script'],
    }),
  },
  {
    is: ({ words }) => /\b(?:total|sum|how many|how much|average)s?\b/i.test(words),
    answer: counted,
  },
  {
    is: ({ words, turn }) => turn.making !== '' || MAKE.test(words),
    answer: made,
  },
  {
    is: ({ message }) => message.includes('<attached_files>'),
    answer: async ({ message }) => {
      // Expects a line break after the opening tag and before the closing one, as `tellOf` writes
      // them; a file laid out otherwise isn't found.
      const files = [...message.matchAll(/<file name="([^"]*)"[^>]*>\n([\s\S]*?)\n<\/file>/g)];
      const told = files.map(([, name, text = '']) =>
        text.startsWith('[picture') || !text
          ? `I can’t read **${name}**, only its name.`
          : `**${name}** says:\n\n${sentencesOf(text).join('\n')}`,
      );
      return { text: told.join('\n\n'), replies: ['Make a short list of it'] };
    },
  },
  {
    is: ({ words }) => /\b(?:which|what|list|show)\b.*\b(?:files|folders|pages|here)\b/i.test(words),
    answer: async ({ call }) => {
      const [, ...lines] = (await call('list_files', {})).split('\n');
      return { text: `Here is what you have:\n\n${lines.join('\n')}`, replies: ['What changed last?'] };
    },
  },
  { is: () => true, answer: found },
];

const MAKE = /\b(?:make|write|create|build|draft|prepare|design)\b/i;
const BUILT: [RegExp, string][] = [
  [/\b(?:video|film|movie)\b/i, 'video'],
  [/\b(?:presentation|slides|deck|powerpoint)\b/i, 'presentation'],
  [/\b(?:web ?page|website|form|quiz)\b/i, 'webpage'],
  [/\b(?:picture|image|drawing|logo)\b/i, 'image'],
  [/\b(?:recording|podcast|audio)\b/i, 'audio'],
];

async function made({ words, turn, call }: Wish): Promise<Reply> {
  const wish = `${turn.making} ${words}`;
  const title = titleIn(words);
  const files: [RegExp, Record<string, unknown>][] = [
    [
      /\b(?:notes?|list|markdown|text file)\b/i,
      { type: 'file', filename: `${title}.md`, content: notes(title) },
    ],
    [/\b(?:sheet|spreadsheet|budget|csv|excel)\b/i, { type: 'sheet', title, content: COSTS }],
  ];
  // Both can fit: `Write a packing list and a budget sheet for the spring fair` makes `Spring
  // fair.md` and a sheet, one after the other. If either was made, nothing from `BUILT` is.
  const written = files.filter(([pattern]) => pattern.test(wish));
  for (const [, input] of written) await call('make', input);
  if (written.length > 0)
    return {
      text: 'Done. You can open what I made, or save it into your files.',
      replies: ['Add a column for notes'],
    };
  const type = BUILT.find(([pattern]) => pattern.test(wish))?.[1] ?? 'doc';
  const said = await call('make', { type, title, request: words });
  return said.startsWith('Handed over')
    ? { text: `I’m on it: **${title}** is being made now.`, replies: [] }
    : { text: said, replies: [] };
}

/** Reads the file that says most of the question. */
async function found({ words, call }: Wish): Promise<Reply> {
  const hits = await call('search_knowledge_base', { query: words });
  // Takes the first hit that has an excerpt: a line with a dash and the file's name, perhaps a
  // long dash and more, then a line indented by two spaces. No hit leaves `file` undefined.
  const [, file, excerpt] = /^- (.+?)(?: — .*)?\n {2}(.+)$/m.exec(hits) ?? [];
  if (!file)
    return {
      text: 'I found nothing about that in your files. Tell me a little more, or attach what you have.',
      replies: ['Which files do I have?'],
    };
  await call('read_file', { file });
  return {
    text: `From **${file}**:\n\n> ${excerpt!.replace(/(^|\s)#{1,6} /g, '$1')}`,
    replies: ['Write that into a list', 'What else is there?'],
  };
}

/** Has the rows counted, never counts by itself. */
async function counted({ words, turn, call }: Wish): Promise<Reply> {
  if (!turn.tools.some(({ name }) => name === 'query_data'))
    return { text: 'There are no tables here that I could count in.', replies: [] };
  const { datasets = [] } = JSON.parse(await call('list_datasets', {})) as {
    datasets?: { id: string; name: string; columns?: { name?: string }[] }[];
  };
  const lower = words.toLowerCase();
  const fits = (text: string) => lower.includes(text.toLowerCase());
  // The name counts without its ending, so `Fees.csv` is found by `fees`; if none is named, the
  // first dataset is taken.
  const data = datasets.find(({ name }) => fits(name.replace(/\.\w+$/, ''))) ?? datasets[0];
  if (!data) return { text: 'There are no tables here that I could count in.', replies: [] };
  const columns = (data.columns ?? []).flatMap(({ name }) => name ?? []);
  const by = columns.find((name) => fits(`by ${name}`));
  // `How much cost by item` with the columns Item and Cost groups by Item and sums Cost. Without a
  // column to sum, the rows are counted.
  const amount = columns.find((name) => name !== by && fits(name));
  const answer = JSON.parse(
    await call('query_data', {
      datasetId: data.id,
      ...(by && { groupBy: [by] }),
      aggregations: [amount ? { mode: 'sum', field: amount } : { mode: 'count' }],
    }),
  ) as { rows?: Record<string, unknown>[]; error?: string };
  if (!answer.rows) return { text: `That didn’t work: ${answer.error}`, replies: [] };
  const heads = Object.keys(answer.rows[0] ?? {});
  const line = (cells: readonly unknown[]) => `| ${cells.join(' | ')} |`;
  const rows = answer.rows.map((row) => line(heads.map((head) => row[head])));
  return {
    text: `From **${data.name}**:\n\n${[line(heads), line(heads.map(() => '---')), ...rows].join('\n')}`,
    replies: ['Put that into a sheet'],
  };
}

function titleIn(words: string): string {
  const subject =
    /\b(?:about|for|of|on)\s+(?:the\s+|our\s+|my\s+)?([^.,;:!?\n]{3,60})/i.exec(words)?.[1] ?? words;
  const plain = subject.replace(MAKE, '').replace(/^\s*(?:(?:me|us|an?|the)\s+)+/i, '');
  const short = plain.trim().split(/\s+/).slice(0, 6).join(' ') || 'A first draft';
  return short.replace(/^./u, (first) => first.toUpperCase());
}

/** As a list, without the title. */
function sentencesOf(text: string): string[] {
  const lines = text.split('\n').filter((line) => line.trim());
  // With several lines the first is taken for the title and dropped; a single line is kept, or
  // nothing would be left.
  const body = (lines.length > 1 ? lines.slice(1) : lines).join(' ');
  const sentences = body.match(/[^.!?]+(?:[.!?]+(?=\s|$)|$)/g) ?? [];
  return sentences.slice(0, 4).map((sentence) => `- ${sentence.trim()}`);
}

const notes = (title: string) =>
  [
    `# ${title}`,
    '',
    '- Tents, tables and forty chairs',
    '- The big coffee machine',
    '- Extension leads, tape, a first-aid kit',
    '- Change for the till',
    '',
  ].join('\n');

/**
 * The items stand in rows 2 to 4, and the formulas depend on that: 720 + 240 + 90 makes 1050 in
 * the total. A new row has to move the range along.
 */
const COSTS = [
  'Item,Each,Number,Cost',
  'Tents,180,4,=B2*C2',
  'Tables,12,20,=B3*C3',
  'Posters,1.5,60,=B4*C4',
  'Total,,,"=SUM(D2:D4)"',
].join('\n');
