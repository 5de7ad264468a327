// A model that calls a tool waits for its result, and then goes on where it was.
import { renderToolTurn } from '../layout/chat-layout.ts';
import { cutToTokens } from '../layout/cut-to-tokens.ts';
import { formatOf, type ToolFormat, type WrittenCall } from '../layout/tool-formats.ts';
import type { EngineJob } from './engine-job.ts';
import type { EngineUse, Tokens } from './session.ts';
import type { ToolResult } from './session-types.ts';

/** In tokens, of the marks around a result. */
const FRAME = 100;

export interface CallTurn {
  call: WrittenCall;
  /** All that the model wrote, and its tokens up to the call's end; none when they weren't counted. */
  text: string;
  tokens: Tokens;
  format?: ToolFormat;
  /** In tokens, for the call and its result. */
  room: number;
}

/** Gives what follows the prompt so far. Nothing when the job has ended. */
export async function toolRoundTrip(
  use: EngineUse,
  job: EngineJob,
  { call, text, tokens, format = formatOf(text), room }: CallTurn,
): Promise<Tokens | undefined> {
  const { client, log } = use;
  job.calls++;
  if (job.calls > use.maxToolCalls) return void job.end('error', { error: 'tool_limit' });
  if (!format) return void job.end('error', { error: 'invalid_output' });
  const callTokens = tokens.length > 0 ? tokens : await client.tokenize(text, { parseSpecial: true });
  if (job.ended) return undefined;
  const { name, args } = call;
  const callId = `call_${job.calls}_${job.id.slice(0, 8)}`;
  job.state = 'awaiting_tool';
  log.info('tool_call', { job: job.id, n: job.calls, name, args: Object.keys(args).length });
  const result = await resultOf(use, job, callId, () => job.events.toolCall({ callId, name, args }));
  if (!result || job.ended) return undefined;
  job.state = 'reading';
  const said = 'content' in result ? result.content : JSON.stringify({ error: result.error });
  const count = async (some: string) => (await client.tokenize(some)).length;
  const content = await cutToTokens(said, room - callTokens.length - FRAME, count);
  if (job.ended) return undefined;
  const written = { id: callId, name, args };
  const turn = await renderToolTurn(client, format, written, content, client.info.opensReasoning);
  return [...callTokens, ...turn];
}

async function resultOf(
  { toolTimeoutMs, log }: EngineUse,
  job: EngineJob,
  callId: string,
  ask: () => void,
): Promise<ToolResult | undefined> {
  const { promise, resolve } = Promise.withResolvers<ToolResult | undefined>();
  job.pending = { callId, deliver: resolve };
  const timer = setTimeout(() => {
    log.warn('tool_timeout', { job: job.id, call: callId });
    resolve({ ok: false, error: 'timeout' });
  }, toolTimeoutMs);
  ask();
  const result = await promise;
  clearTimeout(timer);
  job.pending = undefined;
  return result;
}
