// Tools for models whose templates know no tool calls: one question picks the tool, a second one writes its arguments, and the
// result is shown to the model with the rest of the conversation.
import { firstJson } from '#shared/device-ai/first-json.ts';
import { objectIn } from '#shared/values/given.ts';
import { askModel } from '../jobs/ask-model.ts';
import { cutToTokens } from '../layout/cut-to-tokens.ts';
import type { DeviceTaskTools } from '../routes/task-tools.ts';
import type { ToolDescription } from '../sessions/session-types.ts';

const MOST_CALLS = 6;
const MOST_RESULT = 6000;
/** In tokens. A tool can take a whole file. */
const MOST_ARGUMENTS = 2000;
/** In tokens, of the marks around a result. */
const FRAME = 30;
const ANSWER = 'answer';

export interface PlainToolsAsked {
  owner: number;
  key: string;
  signal: AbortSignal;
  /** The conversation, with its last message. */
  conversation: string;
  tools: readonly ToolDescription[];
  call(name: string, args: Record<string, unknown>): Promise<string>;
  /** In tokens, for all that they answer. */
  room: number;
}

/** Gives what the tools have answered, to be read before the reply is written. */
export async function callPlainTools(
  tools: Pick<DeviceTaskTools, 'manager' | 'pool' | 'prompts'>,
  { conversation, tools: offered, call, room, ...asked }: PlainToolsAsked,
): Promise<string> {
  const list = offered.map(({ name, description }) => `- ${name}: ${description}`).join('\n');
  const question = {
    ...({ role: 'edit', ...asked, temperature: 0 } as const),
    system: tools.prompts.build('chat/pick-tool', { tools: list }),
  };
  const names = offered.map(({ name }) => name);
  const pick = { type: 'object', properties: { tool: { enum: [ANSWER, ...names] } }, required: ['tool'] };
  const earlier = new Set<string>();
  let results = '';
  let left = room;
  const count = (text: string) => tools.manager.countTokens(text);
  for (let calls = 0; calls < MOST_CALLS; calls++) {
    const seen = `${conversation}\n${results}`;
    const picked = await askModel(tools, { ...question, task: seen, schema: pick, maxTokens: 40 });
    const tool = offered.find(({ name }) => name === objectIn(firstJson(picked)).tool);
    if (!tool) break;
    const args = await askModel(tools, {
      ...question,
      maxTokens: MOST_ARGUMENTS,
      schema: tool.parameters,
      task: `${seen}\n<tool>${tool.name}</tool>\nWrite its arguments.`,
    });
    // A small model asks the same thing again and again.
    const asking = tool.name + args;
    if (earlier.has(asking)) break;
    earlier.add(asking);
    const result = await call(tool.name, objectIn(firstJson(args)));
    const shown = await cutToTokens(result.slice(0, MOST_RESULT), left - FRAME, count);
    left -= FRAME + (await count(shown));
    results += `<result of="${tool.name}">\n${shown}\n</result>\n`;
    if (left < FRAME) break;
  }
  return results;
}
