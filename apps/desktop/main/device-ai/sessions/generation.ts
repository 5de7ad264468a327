// Writes one answer on a session's slot: reads what is missing, streams what the model writes, and goes on after tool calls.
import { setTimeout as sleep } from 'node:timers/promises';
import type { CompletionRequest } from '../engine/connection/engine-client.ts';
import { type AnswerSchema, schemaToGbnf } from '../grammar/builder.ts';
import { schemaToGbnfAfter } from '../grammar/opened-answer.ts';
import { assemble, type ChatLayout } from '../layout/chat-layout.ts';
import { REASONING_MARKS } from '../layout/reasoning.ts';
import { answerText } from '../layout/reply-text.ts';
import { StreamReader } from '../layout/stream-reader.ts';
import { CALL_MARKS, FORMATS, parseToolCall } from '../layout/tool-formats.ts';
import { noToolCallGrammar, toolCallGrammar } from '../layout/tool-grammar.ts';
import type { EngineJob } from './engine-job.ts';
import { ensureBoundary, read } from './reading.ts';
import { type EngineUse, type HeldSegment, layoutOf, type Session, type Tokens } from './session.ts';
import type { GenerateOptions } from './session-types.ts';
import { toolRoundTrip } from './tool-round-trip.ts';

/** With less room for it in the slot, an answer isn't begun. */
const LEAST_ROOM = 64;
/** What tools answer leaves as much for the reply. */
const REPLY_ROOM = 1000;
/** Fewer tokens are read at once rather than left out. */
const LITTLE = 200;

/** The texts as they were when the answer was asked for: the session may have others by now. */
export interface WantedAnswer {
  stable: HeldSegment;
  window: HeldSegment;
  /** What the role allows. */
  maxTokens: number;
}

export async function writeAnswer(
  use: EngineUse,
  session: Session,
  job: EngineJob,
  wanted: WantedAnswer,
): Promise<void> {
  const { client } = use;
  const { maxTokens } = wanted;
  const { tools, task: taskText, prefill = '' } = job.options;
  const layout = await layoutOf(use, session, tools);
  const [stable, window, task, answer] = await Promise.all([
    wanted.stable.tokens,
    wanted.window.tokens,
    client.tokenize(taskText),
    client.tokenize(prefill),
  ]);
  const promptWith = (known: Tokens): Tokens => assemble(layout, known, window, task, answer).tokens;
  const roomAfter = (prompt: Tokens) => Math.min(maxTokens, client.info.ctxPerSlot - prompt.length - 1);
  const isFull = (prompt: Tokens) => roomAfter(prompt) < Math.min(maxTokens, LEAST_ROOM);
  let prompt = promptWith(stable);
  if (!isFull(prompt)) prompt = promptWith(await stableFor(use, session, layout, wanted.stable, job));
  const asked = grammarFor(job.options, layout);
  for (;;) {
    if (isFull(prompt)) return job.end('error', { error: 'too_large' });
    // What nobody waits for is read in pieces, too.
    if (job.priority === 'bg') await read(use, session, prompt, 'prompt', job);
    if (job.ended) return;
    const room = roomAfter(prompt);
    const turn = await writeTurn(use, session, job, { prompt, maxTokens: room, asked });
    if (job.calls === 0) job.usage.cachedTokens = Math.max(0, prompt.length - job.usage.readTokens);
    const call = tools?.length ? parseToolCall(turn.text) : undefined;
    if (!call) return job.end('ok', { cut: turn.isCut });
    const end = turn.text.indexOf(call.written) + call.written.length;
    const isLast = turn.text.length === end;
    const more = await toolRoundTrip(use, job, {
      call,
      text: turn.text.slice(0, end),
      format: layout.toolFormat,
      tokens: isLast ? turn.tokens : [],
      room: client.info.ctxPerSlot - prompt.length - Math.min(maxTokens, REPLY_ROOM),
    });
    if (!more) return;
    prompt = [...prompt, ...more];
  }
}

/**
 * A suggestion builds on the document as it was a moment ago rather than let the person wait until all of it is read again.
 * Every other answer needs the text that its task has set.
 */
async function stableFor(
  use: EngineUse,
  session: Session,
  layout: ChatLayout,
  stable: HeldSegment,
  job: EngineJob,
): Promise<Tokens> {
  const { ready, model, role } = session;
  const tokens = await stable.tokens;
  const isOld = ready?.fromCaller && ready.rev !== stable.rev && role === 'suggest' && job.priority === 'fg';
  if (isOld && use.now() - stable.setAt < use.staleStableMs) {
    const boundary = [...layout.head, ...tokens];
    const isLong = boundary.length - model.reusable(boundary) > LITTLE;
    if (isLong && model.holds([...layout.head, ...ready.tokens])) {
      job.staleStable = true;
      return ready.tokens;
    }
  }
  await ensureBoundary(use, session, layout, stable, job);
  return tokens;
}

type AskedForm = Pick<CompletionRequest, 'grammar' | 'grammarFrom'> & { isExact: boolean };

function grammarFor({ schema, prefill, grammar, tools }: GenerateOptions, layout: ChatLayout): AskedForm {
  if (schema) {
    const form = schema as AnswerSchema;
    return { grammar: prefill ? schemaToGbnfAfter(form, prefill) : schemaToGbnf(form), isExact: true };
  }
  if (grammar) return { grammar, isExact: true };
  const { toolFormat } = layout;
  if (!toolFormat) return { isExact: false };
  // The role's own tools are in its prefix, but this job takes no calls.
  if (!tools?.length) return { grammar: noToolCallGrammar(toolFormat), isExact: false };
  const call = toolCallGrammar(toolFormat, tools);
  return { ...(call && { grammar: call, grammarFrom: FORMATS[toolFormat].triggers }), isExact: false };
}

interface Turn {
  text: string;
  tokens: Tokens;
  isCut: boolean;
}

async function writeTurn(
  use: EngineUse,
  session: Session,
  job: EngineJob,
  { prompt, maxTokens, asked }: { prompt: Tokens; maxTokens: number; asked: AskedForm },
): Promise<Turn> {
  const { temperature, stop } = job.options;
  const { isExact, ...grammar } = asked;
  const reader = new StreamReader({ exact: isExact });
  const hear = (chunk: string) => {
    const wasRetracted = reader.retracted;
    const { text, retracted } = reader.push(chunk);
    if (retracted && !wasRetracted && !job.ended) job.events.retract?.();
    job.release(text);
  };
  // A grammar and stop texts have to see the answer whole.
  const isWhole = job.priority === 'fg' || Boolean(grammar.grammar || stop?.length);
  const tokens: number[] = [];
  let isCut = true;
  job.state = 'writing';
  while (isCut && tokens.length < maxTokens) {
    const remaining = maxTokens - tokens.length;
    const most = isWhole ? remaining : await nextPiece(use, job, remaining);
    if (job.ended || session.slot === undefined) break;
    const all = [...prompt, ...tokens];
    const end = await use.client.complete(
      {
        slot: session.slot,
        tokens: all,
        maxTokens: most,
        temperature,
        stop,
        ...grammar,
        preserved: [...REASONING_MARKS, ...CALL_MARKS],
      },
      ({ text }) => hear(text),
      job.signal,
    );
    session.model.learn(all, end.cachedTokens, end.tokens);
    job.count(end);
    tokens.push(...end.tokens);
    isCut = end.cut;
    // Half a character can't be gone on from.
    if (end.tokens.length === 0) break;
  }
  job.release(reader.end());
  if (reader.retracted) job.release(answerText(reader.text, true));
  return { text: reader.text, tokens, isCut };
}

/** What nobody waits for is written in pieces, so that it makes way between them. */
async function nextPiece({ scheduler, pollMs }: EngineUse, job: EngineJob, remaining: number): Promise<number> {
  for (;;) {
    const size = scheduler.nextChunk({ id: job.id, priority: job.priority, phase: 'write', remaining });
    if (size > 0 || job.ended) return size;
    await sleep(pollMs);
  }
}
