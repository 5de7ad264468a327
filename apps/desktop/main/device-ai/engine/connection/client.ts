// Speaks to a running engine: what a task asks becomes one of the engine's requests.
import type {
  ChatTurn,
  CompletionEnd,
  CompletionPiece,
  CompletionRequest,
  EngineInfo,
  GrammarTrigger,
  LxInferClient,
  SamplingParameters,
} from './engine-client.ts';
import type { EngineTransport } from './transport.ts';

/** How the engine is reached just now. */
export interface EngineReach {
  /** Throws while it can't be. */
  reach(): EngineTransport;
  /** Stays the same while the engine starts again. */
  info(): EngineInfo;
  onExit: LxInferClient['onExit'];
}

/**
 * `reach` is called anew for each request and no transport is kept, so a request after a restart
 * uses the connection of that moment. The `async` wrappers turn a throw from `reach` into a
 * rejected promise.
 */
export function engineClient({ reach, info, onExit }: EngineReach): LxInferClient {
  const ask = async (path: string, body: object) => reach().ask(path, body);
  const slotFile = async (slot: number, action: string, file?: string) => {
    await ask(`/slots/${slot}?action=${action}`, file === undefined ? {} : { filename: file });
  };
  return {
    // A getter, so that each read asks `info` again instead of keeping the value from when the
    // client was made.
    get info() {
      return info();
    },
    tokenize: async (text, options) => tokenize(reach(), text, options),
    applyTemplate: async (turns, options) => applyTemplate(reach(), turns, options),
    complete: async (request, onPiece, signal) => complete(reach(), request, onPiece, signal),
    saveSlot: (slot, file) => slotFile(slot, 'save', file),
    restoreSlot: (slot, file) => slotFile(slot, 'restore', file),
    eraseSlot: (slot) => slotFile(slot, 'erase'),
    onExit,
  };
}

/** The engine's request fields; a value that isn't sound is left out. */
export function samplingBody(sampling?: SamplingParameters): Record<string, unknown> {
  // Neither check converts its value: undefined, NaN and the text "1" all fail, so a setting that
  // is absent drops out the same way as a bad one.
  const isNumber = Number.isFinite;
  const isCount = Number.isInteger;
  const isTexts = (value: unknown) => Array.isArray(value) && value.every((text) => typeof text === 'string');
  const fields: [string, unknown, (value: unknown) => boolean][] = [
    ['repeat_penalty', sampling?.repeatPenalty, isNumber],
    ['repeat_last_n', sampling?.repeatLastN, isCount],
    ['dry_multiplier', sampling?.dryMultiplier, isNumber],
    ['dry_base', sampling?.dryBase, isNumber],
    ['dry_allowed_length', sampling?.dryAllowedLength, isCount],
    ['dry_penalty_last_n', sampling?.dryPenaltyLastN, isCount],
    ['dry_sequence_breakers', sampling?.drySequenceBreakers, isTexts],
  ];
  // For example, a `repeatPenalty` of 1.1 with a `repeatLastN` of 2.5 gives only `repeat_penalty`,
  // since 2.5 is no whole number.
  return Object.fromEntries(fields.filter(([, value, isSound]) => isSound(value)));
}

function triggerBody({ type, value }: GrammarTrigger): object {
  return { type: type === 'word' ? 1 : 2, value };
}

async function tokenize(
  transport: EngineTransport,
  text: string,
  { addSpecial = false, parseSpecial = false }: { addSpecial?: boolean; parseSpecial?: boolean } = {},
): Promise<number[]> {
  // Empty text costs no request and gives no tokens, even with `addSpecial`.
  if (text === '') return [];
  const body = { content: text, add_special: addSpecial, parse_special: parseSpecial };
  return ((await transport.ask('/tokenize', body)) as { tokens: number[] }).tokens;
}

export async function applyTemplate(
  transport: EngineTransport,
  messages: readonly ChatTurn[],
  { tools = [] }: { tools?: readonly unknown[] } = {},
): Promise<string> {
  const body = {
    messages,
    ...(tools.length > 0 && { tools }),
    // Templates of models that reason close the reasoning then, where they know how.
    chat_template_kwargs: { enable_thinking: false },
  };
  return ((await transport.ask('/apply-template', body)) as { prompt: string }).prompt;
}

/**
 * One shape for streamed events, the last event and the answer to a request that only reads, so
 * every field is optional.
 */
interface EngineEvent {
  content?: string;
  tokens?: number[];
  stop?: boolean;
  stop_type?: string;
  stopping_word?: string;
  tokens_predicted?: number;
  timings?: { cache_n?: number; prompt_n?: number; prompt_ms?: number };
  error?: { message?: string };
}

/**
 * With `maxTokens` at 0 one plain request is made and `onPiece` is never called. Otherwise the
 * pieces are passed on as they come, and the event marked `stop` gives the result.
 */
async function complete(
  transport: EngineTransport,
  request: CompletionRequest,
  onPiece: (piece: CompletionPiece) => void,
  signal?: AbortSignal,
): Promise<CompletionEnd> {
  const {
    slot,
    tokens: prompt,
    maxTokens,
    temperature,
    grammar,
    grammarFrom,
    stop,
    preserved,
    sampling,
  } = request;
  // Fields left undefined vanish when the transport turns the body into JSON, so the engine
  // doesn't see them.
  const body = {
    prompt,
    id_slot: slot,
    n_predict: maxTokens,
    cache_prompt: true,
    stream: maxTokens > 0,
    return_tokens: true,
    temperature,
    grammar,
    stop,
    preserved_tokens: preserved,
    ...(grammarFrom && { grammar_lazy: true, grammar_triggers: grammarFrom.map(triggerBody) }),
    ...samplingBody(sampling),
  };
  // The engine writes a token even when it is only to read.
  if (maxTokens === 0) return ended((await transport.ask('/completion', body, signal)) as EngineEvent, [], 0);
  const written: number[] = [];
  let text = '';
  for await (const event of transport.stream('/completion', body, signal) as AsyncIterable<EngineEvent>) {
    // A stream that has begun already has its success status, so a later failure can only come as
    // an event.
    if (event.error) throw new Error(event.error.message ?? 'The engine failed');
    const piece = { text: event.content ?? '', tokens: event.tokens ?? [] };
    // A piece with tokens but no text is still passed on; one with neither is dropped.
    if (piece.text !== '' || piece.tokens.length > 0) {
      text += piece.text;
      written.push(...piece.tokens);
      onPiece(piece);
    }
    if (!event.stop) continue;
    // If the engine counts 5 tokens but only 4 came with the events, the list has a gap, and the
    // whole text is tokenized again. Control tokens in it are then read as such.
    const count = event.tokens_predicted ?? written.length;
    const isWhole = count === written.length;
    const all = isWhole ? written : await tokenize(transport, text, { parseSpecial: true });
    // The end token is taken off the list but stays in the count: 4 tokens with an end token give
    // 3 in `tokens` and 4 in `writeTokens`.
    if (isWhole && event.stop_type === 'eos') all.pop();
    return ended(event, all, count);
  }
  // The stream ended without a `stop` event. Pieces already passed on may be incomplete, so no
  // result is given for them.
  throw new Error('The engine broke off');
}

function ended(
  { timings, stop_type, stopping_word }: EngineEvent,
  tokens: number[],
  count: number,
): CompletionEnd {
  // Missing timings count as 0. `cut` needs a written token, so a request that only reads is never
  // reported as cut.
  return {
    readTokens: timings?.prompt_n ?? 0,
    readMs: timings?.prompt_ms ?? 0,
    cachedTokens: timings?.cache_n ?? 0,
    writeTokens: count,
    tokens,
    cut: stop_type === 'limit' && count > 0,
    ...(stopping_word && { stoppedBy: stopping_word }),
  };
}
