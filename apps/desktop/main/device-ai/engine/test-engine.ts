// A stand-in for `llama-server` in tests: the same arguments, routes and refusals, over answers that a test writes. Run as a
// program, it reads them from the file LX_SCRIPTED_ANSWERS, anew at each request. What no script answers it answers in a
// form that the request's grammar allows.
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { engineClient } from './connection/client.ts';
import type { ChatTurn, EngineInfo, LxInferClient } from './connection/engine-client.ts';
import { type EngineConnection, engineTransport } from './connection/transport.ts';
import { grammarAnswer } from './test-grammar-answer.ts';
import { END_TOKEN, textOf, tokensOf } from './test-tokens.ts';

/** What a completion was asked. */
export interface ScriptedAsk {
  /**
   * Put back together from the tokens that were sent, so tests and scripts can look for words in
   * it.
   */
  prompt: string;
  slot: number;
  maxTokens: number;
  grammar?: string;
  /** Tokens that the slot still knew. */
  cached: number;
}

/** Nothing leaves the answer to the grammar. */
export type ScriptedAnswer = string | { text: string; msPerToken: number } | undefined;

/** A line of the answers' file: for prompts that hold the text `in`. The first that fits answers. */
export interface ScriptedLine {
  in: string;
  answer: string;
  msPerToken?: number;
}

export interface ScriptedEngineOptions {
  /**
   * Not called for a question with `maxTokens` 0, which just reads the prompt.
   */
  answer?: (ask: ScriptedAsk) => ScriptedAnswer;
  slots?: number;
  ctxPerSlot?: number;
  /** Without one, slots can't be saved. */
  slotFolder?: string;
}

export interface ScriptedEngine {
  client: LxInferClient;
  /** Each completion so far. */
  asked: ScriptedAsk[];
  stop(): Promise<void>;
}

/** In the test's own process, on a free port. */
export async function startScriptedEngine(options: ScriptedEngineOptions = {}): Promise<ScriptedEngine> {
  // `serve` has the same two defaults for the same options. They must agree, or `info` would tell
  // of other slots than the server has.
  const { slots = 3, ctxPerSlot = 16_384 } = options;
  // Port 0 lets the system choose; `serve` gives back the port it got, and the transport needs
  // that one.
  const connection = { port: 0, apiKey: 'scripted' };
  const { port, asked, stop } = await serve(connection, options);
  const transport = engineTransport({ ...connection, port });
  // Written down here and not asked from the server, so `/props` plays no part in this form.
  const info: EngineInfo = {
    slots,
    ctxPerSlot,
    kvType: 'q8_0',
    flashAttention: true,
    build: 'scripted',
    modelSha256: 'a'.repeat(64),
    chatTemplateSha256: 'b'.repeat(64),
    opensReasoning: false,
  };
  return {
    asked,
    client: engineClient({ reach: () => transport, info: () => info, onExit: () => () => {} }),
    stop: async () => {
      transport.close();
      await stop();
    },
  };
}

const PLAIN_ANSWER = 'Here is a short answer.';

/**
 * Serves both forms, in a test's process and as a program. All state is in `known`, the tokens
 * each slot holds, and `asked`, the questions so far; both last as long as the server.
 */
async function serve(
  { socketPath, port, apiKey }: EngineConnection,
  { answer, slots = 3, ctxPerSlot = 16_384, slotFolder }: ScriptedEngineOptions,
) {
  const known: number[][] = Array.from({ length: slots }, () => []);
  const asked: ScriptedAsk[] = [];

  const complete = async (body: CompletionBody, response: ServerResponse) => {
    // Keeps the number in range: with 3 slots, slot 4 becomes slot 1.
    const slot = (body.id_slot ?? 0) % slots;
    const prompt = body.prompt;
    // Refused before anything changes, so the slot still knows what it knew. A prompt that just
    // fills the context is refused too, as no token could follow it.
    if (prompt.length >= ctxPerSlot) throw new Refused(400, 'the request exceeds the available context size');
    const before = known[slot]!;
    let cached = 0;
    // Counts how far the prompt agrees with what the slot holds, but stops before the last token,
    // which is always read. Ten equal tokens give 9 cached and 1 read.
    while (cached < prompt.length - 1 && prompt[cached] === before[cached]) cached++;
    const ask: ScriptedAsk = {
      prompt: textOf(prompt),
      slot,
      maxTokens: body.n_predict,
      cached,
      ...(body.grammar && { grammar: body.grammar }),
    };
    // Worked out even when a script answers, so a grammar that can't be parsed is refused in
    // either case, before the question is noted or the slot changed. A lazy grammar doesn't shape
    // the answer.
    const allowed = body.grammar && !body.grammar_lazy ? grammarAnswer(body.grammar) : PLAIN_ANSWER;
    asked.push(ask);
    known[slot] = [...prompt];
    // The empty text for 0 tokens is not undefined, so the `??` below keeps it and no made-up
    // answer takes its place.
    const scripted = body.n_predict > 0 ? answer?.(ask) : '';
    const { text, msPerToken } =
      typeof scripted === 'object' ? scripted : { text: scripted ?? allowed, msPerToken: 0 };
    const stopped = firstStop(text, body.stop ?? []);
    const all = tokensOf(stopped ? text.slice(0, stopped.at) : text, true);
    // The context left after the prompt is a limit as well: with 16384 tokens of context and a
    // prompt of 16380, at most 4 are written. The lower bound of 1 leaves room for the end token
    // when 0 were asked for.
    const most = Math.max(1, Math.min(body.n_predict, ctxPerSlot - prompt.length));
    // An answer of just the allowed length counts as cut, because there is no room left for its
    // end token.
    const isCut = all.length >= most;
    const tokens = isCut ? all.slice(0, most) : stopped ? all : [...all, END_TOKEN];
    const last = {
      stop: true,
      content: '',
      tokens: [],
      id_slot: slot,
      tokens_predicted: tokens.length,
      stop_type: isCut ? 'limit' : stopped ? 'word' : 'eos',
      stopping_word: stopped?.word ?? '',
      timings: { cache_n: cached, prompt_n: prompt.length - cached, prompt_ms: 1 },
    };
    if (!body.stream) return send(response, 200, last);
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    // The client gets the status before the first token, which may be delayed.
    response.flushHeaders();
    for (const token of tokens) {
      if (msPerToken > 0) await sleep(msPerToken);
      // The client may have gone during the pause. The slot then keeps the prompt and the tokens
      // written so far.
      if (response.destroyed) return;
      // Written tokens join what the slot knows, so a next prompt that contains this answer finds
      // them cached.
      known[slot].push(token);
      const content = token === END_TOKEN ? '' : textOf([token]);
      response.write(`data: ${JSON.stringify({ content, tokens: [token], stop: false })}\n\n`);
    }
    response.end(`data: ${JSON.stringify(last)}\n\n`);
  };

  // Erasing needs no folder; the other actions need one and a plain file name. The pattern has no
  // path separators, so a name with a slash is refused. Any action other than "erase" and "save"
  // is taken as a restore.
  const changeSlot = (slot: number, action: string | null, filename = '') => {
    if (action === 'erase') known[slot] = [];
    else if (!slotFolder || !/^[\w.-]+$/.test(filename)) throw new Refused(400, 'Invalid filename');
    else if (action === 'save') writeFileSync(join(slotFolder, filename), JSON.stringify(known[slot]));
    else {
      // Emptied before the file is read, so after a failed restore the slot knows nothing.
      known[slot] = [];
      try {
        known[slot] = JSON.parse(readFileSync(join(slotFolder, filename), 'utf8'));
      } catch {
        throw new Refused(400, 'Unable to restore slot');
      }
    }
    return { id_slot: slot, filename };
  };

  const answerRequest = async (request: IncomingMessage, response: ServerResponse) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://engine');
    // Comes before the key is checked, so health can be asked without one; the routes below need
    // it.
    if (pathname === '/health') return send(response, 200, { status: 'ok' });
    if (request.headers.authorization !== `Bearer ${apiKey}`) throw new Refused(401, 'Invalid API Key');
    if (pathname === '/props')
      return send(response, 200, {
        total_slots: slots,
        build_info: 'scripted',
        chat_template: 'scripted',
        default_generation_settings: { n_ctx: ctxPerSlot },
      });
    const body = await bodyOf(request);
    const slot = /^\/slots\/(\d+)$/.exec(pathname)?.[1];
    // `slot` is still text here, so "0" is truthy and slot 0 is found.
    if (slot) return send(response, 200, changeSlot(Number(slot), searchParams.get('action'), body.filename));
    switch (pathname) {
      case '/tokenize':
        return send(response, 200, { tokens: tokensOf(body.content, body.parse_special ?? true) });
      case '/apply-template':
        return send(response, 200, { prompt: rendered(body) });
      case '/completion':
        return complete(body, response);
      default:
        throw new Refused(404, 'File Not Found');
    }
  };

  const server = createServer((request, response) => {
    answerRequest(request, response).catch((error: Error) => {
      // Errors that aren't a `Refused`, such as a body that is no JSON or a grammar that can't be
      // parsed, are answered with 400 too.
      const code = error instanceof Refused ? error.status : 400;
      send(response, code, { error: { code, message: error.message, type: 'invalid_request_error' } });
    });
  });
  await new Promise<void>((done, failed) => {
    server.once('error', failed);
    if (socketPath) server.listen(socketPath, done);
    else server.listen(port, '127.0.0.1', done);
  });
  // On a socket file the address is plain text and the port is undefined; just the form with a
  // port uses it.
  return {
    asked,
    port: (server.address() as AddressInfo).port,
    stop: () =>
      new Promise<void>((done) => {
        // `close` takes no new connections but waits for the open ones. Cutting those right after
        // lets it finish even while an answer is being streamed.
        server.close(() => done());
        server.closeAllConnections();
      }),
  };
}

interface CompletionBody {
  prompt: number[];
  id_slot?: number;
  n_predict: number;
  stream: boolean;
  grammar?: string;
  grammar_lazy?: boolean;
  stop?: string[];
}

/**
 * Carries the HTTP status to the handler in `serve`, which turns it into an error body.
 */
class Refused extends Error {
  readonly status: number;
  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

function send(response: ServerResponse, status: number, body: object): void {
  // If an answer has begun to stream, its status can't change any more; the body is then written
  // at the end of that stream.
  if (!response.headersSent) response.writeHead(status, { 'content-type': 'application/json' });
  response.end(JSON.stringify(body));
}

// biome-ignore lint/suspicious/noExplicitAny: each route reads its own fields.
async function bodyOf(request: IncomingMessage): Promise<any> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  // A request without a body, as an erase may be, gives an empty object, so its fields read as
  // undefined.
  return pieces.length > 0 ? JSON.parse(Buffer.concat(pieces).toString()) : {};
}

/**
 * The word that comes first in the text wins, not the first in the list: in "a END b STOP", the
 * words STOP and END give END at 2. Words at the same place keep the order of the list.
 */
function firstStop(text: string, words: readonly string[]): { at: number; word: string } | undefined {
  return words
    .map((word) => ({ at: text.indexOf(word), word }))
    .filter(({ at }) => at >= 0)
    .toSorted((a, b) => a.at - b.at)[0];
}

interface TemplateBody {
  messages: (ChatTurn & { tool_calls?: { function: { name: string; arguments: unknown } }[] })[];
  tools?: unknown[];
}

/** As many models have it, with calls between "<tool_call>" marks. An answer at the end is left open. */
function rendered({ messages, tools }: TemplateBody): string {
  // When the last turn is the assistant's, the answer is to be continued: that turn gets no end
  // mark, and no new assistant turn is opened after it.
  const isOpen = messages.at(-1)?.role === 'assistant';
  const turns = messages.map(({ role, content, tool_calls = [] }, index) => {
    const calls = tool_calls.map(({ function: { name, arguments: given } }) => {
      // Arguments may come as JSON text or as an object; none at all gives a call without
      // parameters.
      const values: Record<string, unknown> = typeof given === 'string' ? JSON.parse(given) : (given ?? {});
      const written = Object.entries(values).map(
        ([key, value]) => `<parameter=${key}>\n${value}\n</parameter>\n`,
      );
      return `<tool_call>\n<function=${name}>\n${written.join('')}</function>\n</tool_call>`;
    });
    const end = isOpen && index === messages.length - 1 ? '' : '<|im_end|>\n';
    return `<|im_start|>${role}\n${content}${calls.join('')}${end}`;
  });
  const head = tools?.length ? `<|im_start|>system\n${JSON.stringify(tools)}<|im_end|>\n` : '';
  return `${head}${turns.join('')}${isOpen ? '' : '<|im_start|>assistant\n'}`;
}

/** Answers as the file says that LX_SCRIPTED_ANSWERS names. */
function answerFromFile({ prompt }: ScriptedAsk): ScriptedAnswer {
  const path = process.env.LX_SCRIPTED_ANSWERS;
  // Without the variable no script answers, and the grammar or the plain answer is used.
  if (!path) return undefined;
  const lines: ScriptedLine[] = JSON.parse(readFileSync(path, 'utf8'));
  const line = lines.find((one) => prompt.includes(one.in));
  return line && { text: line.answer, msPerToken: line.msPerToken ?? 0 };
}

async function run(): Promise<void> {
  // Gives the argument that follows a name, or an empty text when the name or its value isn't
  // there.
  const after = (name: string) => {
    const at = process.argv.indexOf(name);
    return at < 0 ? '' : (process.argv[at + 1] ?? '');
  };
  // The content isn't used. A model file that can't be read ends the program here, before it
  // listens.
  readFileSync(after('-m'));
  // `-c` is the context of all slots together and is divided by this number: 8192 for 2 slots
  // gives 4096 each.
  const slots = Number(after('-np'));
  const host = after('--host');
  // Memory lines go to stderr, where the supervisor reads them. They come before the server
  // listens, so they are written by the time a health question can succeed.
  console.error('load_tensors: CPU model buffer size = 64.00 MiB');
  console.error('llama_kv_cache: CPU KV buffer size = 48.00 MiB');
  // Once this resolves, the listening server alone keeps the process alive.
  await serve(
    {
      ...(host.endsWith('.sock') ? { socketPath: host } : { port: Number(after('--port')) }),
      apiKey: process.env.LLAMA_API_KEY ?? '',
    },
    {
      answer: answerFromFile,
      slots,
      ctxPerSlot: Number(after('-c')) / slots,
      slotFolder: after('--slot-save-path'),
    },
  );
}

// Tests that import this module start nothing; the arguments are read only when it is run as a
// program.
if (import.meta.main) await run();
