// The one client of the service's HTTP API. It adds the credential, keeps a time-out, tries again where that is
// safe, and turns every failed answer into an `ApiError`. What the person sees of a failure is the caller's choice.

import { AiUnavailableError } from '#shared/device-ai/ai-unavailable.ts';
import { WINDOW_ENDED } from '#shared/shell/window-ended.ts';
import { objectIn } from '#shared/values/given.ts';
import { readJson } from '#shared/values/read-json.ts';
import { createLogger } from '../log/logger.ts';
import { getAuthToken, hasSessionHint } from '../session/auth-token.ts';
import { session } from '../session/session.ts';
import {
  GUEST_LIMIT_EVENT,
  INVITATION_REQUIRED_EVENT,
  SESSION_EXPIRED_EVENT,
  sendWindowEvent,
  WINDOW_ENDED_EVENT,
} from '../window-events.ts';
import { apiBase } from './api-address.ts';
import { inOwnWords } from './in-own-words.ts';

/** The status of an answer that never came, and of one that took too long. */
export const NO_ANSWER = 0;
export const TIMED_OUT = 408;

export class ApiError extends Error {
  override name = 'ApiError';
  readonly status: number;
  /** The parsed JSON body of the answer, or null. */
  readonly data: unknown;
  /** A short identifier for support, when the service gave one. */
  errorCode?: string;
  /** Why no usable answer came. */
  code?: 'OFFLINE' | 'NETWORK' | 'TIMEOUT' | 'NOT_JSON';

  constructor(status: number, message: string, data: unknown = null) {
    super(message);
    this.status = status;
    this.data = data;
  }
}

export interface ApiOptions {
  credentials?: RequestCredentials;
  timeoutMs?: number;
  /** Send it once only: for everything that must not happen twice. */
  noRetry?: boolean;
  /** The caller handles a failure itself; the client writes no log line about it. */
  silent?: boolean;
  signal?: AbortSignal;
  fetcher?: typeof fetch;
  headers?: Record<string, string>;
}

export const BRIDGE_TIMEOUT_MS = 30_000;
/** For what is done to whole folders and large files: the answer comes after the last byte. Whoever gives up earlier does it twice. */
export const FOLDERS_TAKE_MS = 3_600_000;
const STANDARD_TIMEOUT_MS = 30_000;
/** Characters in a millisecond. A line as slow as this still gets a large page through: its time comes on top. */
const SLOW_LINE = 60;
const RETRY_WAITS_MS = [400, 1200];
/** A lost answer may hide work done, so only a GET is sent again after one. */
const RETRIED_FOR_GET = [NO_ANSWER, 502, 503, 504];
const RETRIED_FOR_ALL = [503];

const log = createLogger('api');

/** Sends a request below the API base and gives the parsed JSON of its answer (null for an empty one). */
export async function apiFetch<T = unknown>(
  method: string,
  path: string,
  body?: unknown,
  options: ApiOptions = {},
): Promise<T> {
  const waits = options.noRetry ? [] : RETRY_WAITS_MS;
  const retried = method.toUpperCase() === 'GET' ? RETRIED_FOR_GET : RETRIED_FOR_ALL;
  for (let attempt = 0; ; attempt++) {
    try {
      return (await sendOnce(method, path, body, options)) as T;
    } catch (error) {
      const wait = waits[attempt];
      if (wait === undefined || !(error instanceof ApiError) || !retried.includes(error.status)) {
        if (!options.silent && error instanceof ApiError) {
          log.warn(`[api] ${method} failed`, { status: error.status, route: path.split(/[/?]/)[1] });
        }
        throw error;
      }
      await pause(wait, options.signal);
    }
  }
}

/** The variant for the bridge object: answers that concern the whole session also become window events. */
export async function apiCall<T = unknown>(method: string, path: string, body?: unknown): Promise<T> {
  try {
    return await apiFetch<T>(method, path, body, { credentials: 'include', timeoutMs: BRIDGE_TIMEOUT_MS });
  } catch (error) {
    if (error instanceof ApiError) announce(error);
    throw error;
  }
}

/** The credential header that every request to the service carries while a token is held. */
export function credentialHeaders(): Record<string, string> {
  const token = getAuthToken();
  return token ? { Authorization: `Bearer ${token}` } : {};
}

/** Who has to be asked before a request may go. Their time isn't the request's; an answer stands in the service's place. */
export const beforeSending: {
  ask?: (method: string, address: string, body?: unknown) => Promise<Response | undefined>;
} = {};

/** While the window goes, what is sent must outlive it. */
export const windowGoes = { isGoing: false };

/** The browser lets no more than this outlive a window; a longer request goes as ever, and may be cut off. */
const MOST_OUTLIVING_BYTES = 60_000;

async function sendOnce(method: string, path: string, body: unknown, options: ApiOptions): Promise<unknown> {
  const refused = beforeSending.ask && (await beforeSending.ask(method, apiBase() + path, body));
  if (refused) return readAnswer(refused.status, refused.ok, await refused.text());
  const text = body === undefined ? undefined : JSON.stringify(body);
  const timer = new AbortController();
  let until = performance.now() + (options.timeoutMs ?? STANDARD_TIMEOUT_MS);
  let timeout: ReturnType<typeof setTimeout> | undefined;
  const allowFor = (size: number): void => {
    clearTimeout(timeout);
    until += size / SLOW_LINE;
    timeout = setTimeout(() => timer.abort(), until - performance.now());
  };
  allowFor(text?.length ?? 0);
  const signal = options.signal ? AbortSignal.any([options.signal, timer.signal]) : timer.signal;
  try {
    const response = await (options.fetcher ?? fetch)(apiBase() + path, {
      method,
      signal,
      credentials: options.credentials ?? 'same-origin',
      headers: {
        ...(text === undefined ? {} : { 'Content-Type': 'application/json' }),
        ...credentialHeaders(),
        ...options.headers,
      },
      ...(text === undefined
        ? {}
        : outlives(text)
          ? { body: text, keepalive: true }
          : { body: bodyOf(text, options) }),
    });
    return await readAnswer(response.status, response.ok, await textOf(response, allowFor));
  } catch (error) {
    if (error instanceof ApiError || error instanceof AiUnavailableError || options.signal?.aborted)
      throw error;
    throw timer.signal.aborted ? timedOut() : unreachable();
  } finally {
    clearTimeout(timeout);
  }
}

/** `onPiece` hears the size of each piece as it comes: few services say before how long an answer is. */
async function textOf(response: Response, onPiece: (size: number) => void): Promise<string> {
  if (!response.body) return response.text();
  const pieces = response.body.getReader();
  const letters = new TextDecoder();
  for (let text = ''; ; ) {
    const { done, value } = await pieces.read();
    if (done) return text + letters.decode();
    onPiece(value.length);
    text += letters.decode(value, { stream: true });
  }
}

/** A Blob is handed over in one piece; a long string would be converted while the person types. AI calls are read on the way. */
function bodyOf(text: string, { fetcher }: ApiOptions): BodyInit {
  return fetcher ? text : new Blob([text]);
}

function outlives(text: string): boolean {
  return windowGoes.isGoing && new Blob([text]).size < MOST_OUTLIVING_BYTES;
}

async function readAnswer(status: number, ok: boolean, text: string): Promise<unknown> {
  let data: unknown = null;
  let readable = true;
  try {
    data = text.trim() === '' ? null : await readJson(text);
  } catch {
    readable = false;
  }
  if (!ok) throw refusal(status, data);
  if (readable) return data;
  const error = new ApiError(status, inOwnWords('The answer could not be read.'));
  error.code = 'NOT_JSON';
  throw error;
}

function refusal(status: number, data: unknown): ApiError {
  const fields = objectIn(data);
  const message = inOwnWords(
    typeof fields.message === 'string' ? fields.message : `The request failed (${status}).`,
  );
  const error = new ApiError(status, message, data);
  const errorCode = fields.errorCode ?? fields.errorId;
  if (typeof errorCode === 'string') error.errorCode = errorCode;
  return error;
}

function timedOut(): ApiError {
  const error = new ApiError(TIMED_OUT, inOwnWords('The service took too long to answer.'));
  error.code = 'TIMEOUT';
  return error;
}

function unreachable(): ApiError {
  const offline = typeof navigator !== 'undefined' && navigator.onLine === false;
  const said = offline ? 'You are offline.' : 'The service could not be reached.';
  const error = new ApiError(NO_ANSWER, inOwnWords(said));
  error.code = offline ? 'OFFLINE' : 'NETWORK';
  return error;
}

function announce(error: ApiError): void {
  const data = objectIn(error.data);
  const codes = [data.code, objectIn(data.message).code];
  if (error.status === 403 && codes.includes('INVITATION_REQUIRED')) sendWindowEvent(INVITATION_REQUIRED_EVENT);
  if (error.status === 403 && codes.includes('GUEST_PAGE_LIMIT')) sendWindowEvent(GUEST_LIMIT_EVENT);
  if (error.status === 403 && codes.includes(WINDOW_ENDED)) sendWindowEvent(WINDOW_ENDED_EVENT);
  if (error.status === 401 && hadSession()) sendWindowEvent(SESSION_EXPIRED_EVENT);
}

/** The hint of a session may run out together with it. */
function hadSession(): boolean {
  return session.get().user !== null || hasSessionHint();
}

function pause(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, ms);
    signal?.addEventListener(
      'abort',
      () => {
        clearTimeout(timer);
        reject(signal.reason);
      },
      { once: true },
    );
  });
}
