// Prompts are lists of tokens, put together from parts that the engine has mostly read before. The model's own chat template
// tells what stands around them.
import type { ChatTurn, LxInferClient } from '../engine/connection/engine-client.ts';
import type { ToolDescription } from '../sessions/session-types.ts';
import { afterReasoning, openReasoning } from './reasoning.ts';
import { FORMATS, formatOf, type ToolFormat } from './tool-formats.ts';

export type Tokens = readonly number[];
type TemplateClient = Pick<LxInferClient, 'applyTemplate' | 'tokenize'>;

export interface ChatLayout {
  tools: readonly ToolDescription[];
  /** Equal for equal tools. */
  toolsKey: string;
  /** What the model is told, and the opening of the person's turn. */
  head: Tokens;
  /** From the end of the person's turn to where the answer begins. */
  tail: Tokens;
  /** The same, before an answer that is begun for the model. */
  answerTail: Tokens;
  /** How the model calls tools; nothing when its template shows no way that we know. */
  toolFormat?: ToolFormat;
}

/** "assistant": the beginning of the answer stands as in a message that the model has written. */
export type Framing = 'generation' | 'assistant';

export interface AssembledPrompt {
  tokens: number[];
  prefixEnd: number;
  boundary: number;
  windowEnd: number;
}

const USER_MARK = 'LxUserWordsStandHere';
const ANSWER_MARK = 'LxAnswerStandsHere';
const RESULT_MARK = 'LxResultStandsHere';
const PROBE_TOOL = 'lxprobe';

export async function renderLayout(
  client: TemplateClient,
  system: string,
  tools: readonly ToolDescription[],
  opensReasoning: boolean,
): Promise<ChatLayout> {
  const rendered = await client.applyTemplate(opening(system), templateTools(tools));
  const [headText, tailText] = splitAt(rendered, USER_MARK);
  const framing = await answerFraming(client, system, tools);
  const [head, tail, answerTail, toolFormat] = await Promise.all([
    client.tokenize(headText, { addSpecial: true, parseSpecial: true }),
    templateTokens(client, tailText, opensReasoning, wayToAnswer(tailText, framing)),
    framing === undefined ? undefined : templateTokens(client, framing, opensReasoning),
    tools.length > 0 ? probeToolFormat(client) : undefined,
  ]);
  return { tools, toolsKey: toolsKeyOf(tools), head, tail, answerTail: answerTail ?? tail, toolFormat };
}

/** Some models write thoughts and answers in channels of their own: what leads from their turn's opening to the answer. */
function wayToAnswer(tail: string, framing = ''): string | undefined {
  const way = framing.startsWith(tail) ? framing.slice(tail.length) : '';
  // Thoughts that are merely empty are the engine's guess.
  return afterReasoning(way).text.trim() === '' ? undefined : way;
}

export function toolsKeyOf(tools: readonly ToolDescription[]): string {
  return tools.length > 0 ? JSON.stringify(tools) : '';
}

/** What stands between the person's words and the text of an answer. */
export async function answerFraming(
  client: TemplateClient,
  system: string,
  tools: readonly ToolDescription[],
): Promise<string | undefined> {
  try {
    const turns: ChatTurn[] = [...opening(system), { role: 'assistant', content: ANSWER_MARK }];
    const rendered = await client.applyTemplate(turns, templateTools(tools));
    return splitAt(splitAt(rendered, USER_MARK)[1], ANSWER_MARK)[0];
  } catch {
    return undefined;
  }
}

/** Nothing also for templates that refuse a tool call. */
export async function probeToolFormat(
  client: Pick<LxInferClient, 'applyTemplate'>,
): Promise<ToolFormat | undefined> {
  try {
    const sample = calling({ id: 'c0', name: PROBE_TOOL, args: { k: 'v' } }, 'r');
    const rendered = await client.applyTemplate(sample);
    const format = formatOf(rendered, PROBE_TOOL);
    // Some write a call alike, but end it otherwise.
    return format && rendered.includes(FORMATS[format].close) ? format : undefined;
  } catch {
    return undefined;
  }
}

export function assemble(
  { head, tail, answerTail }: ChatLayout,
  stable: Tokens,
  window: Tokens,
  task: Tokens,
  answer: Tokens = [],
  framing: Framing = 'generation',
): AssembledPrompt {
  const end = answer.length > 0 && framing === 'assistant' ? answerTail : tail;
  const prefixEnd = head.length;
  const boundary = prefixEnd + stable.length;
  return {
    tokens: [...head, ...stable, ...window, ...task, ...end, ...answer],
    prefixEnd,
    boundary,
    windowEnd: boundary + window.length,
  };
}

export interface RenderedCall {
  id: string;
  name: string;
  args: Readonly<Record<string, unknown>>;
}

/** What follows a call that the model has written: the end of its turn, the result, and the opening of its next turn. */
export async function renderToolTurn(
  client: TemplateClient,
  format: ToolFormat,
  call: RenderedCall,
  content: string,
  opensReasoning: boolean,
): Promise<number[]> {
  const { close } = FORMATS[format];
  const rendered = await client.applyTemplate(calling(call, RESULT_MARK));
  const end = rendered.indexOf(close);
  if (end < 0) throw new Error('template did not render the call close');
  const [before, after] = splitAt(rendered.slice(end + close.length), RESULT_MARK);
  const tokens = await Promise.all([
    client.tokenize(before, { parseSpecial: true }),
    client.tokenize(content),
    templateTokens(client, after, opensReasoning),
  ]);
  return tokens.flat();
}

function opening(system: string): ChatTurn[] {
  return [
    { role: 'system', content: system },
    { role: 'user', content: USER_MARK },
  ];
}

function calling({ id, name, args }: RenderedCall, result: string): ChatTurn[] {
  const call = { id, type: 'function', function: { name, arguments: JSON.stringify(args) } };
  return [
    { role: 'user', content: 'A' },
    { role: 'assistant', content: '', tool_calls: [call] },
    { role: 'tool', tool_call_id: id, content: result },
  ];
}

function templateTools(tools: readonly ToolDescription[]): { tools?: unknown[] } {
  return tools.length > 0 ? { tools: tools.map((tool) => ({ type: 'function', function: tool })) } : {};
}

/** A template may open the model's thoughts although it was told not to: they are closed at once. */
async function templateTokens(
  client: Pick<LxInferClient, 'tokenize'>,
  text: string,
  opensReasoning: boolean,
  wayOn?: string,
): Promise<number[]> {
  const open = opensReasoning ? openReasoning(text) : undefined;
  const closing = wayOn ?? (open ? `\n${open.closing}\n\n` : '');
  const [own, more] = await Promise.all(
    [text, closing].map((one) => client.tokenize(one, { parseSpecial: true })),
  );
  return [...own!, ...more!];
}

function splitAt(text: string, mark: string): [string, string] {
  const at = text.indexOf(mark);
  if (at < 0) throw new Error(`template left out ${mark}`);
  return [text.slice(0, at), text.slice(at + mark.length)];
}
