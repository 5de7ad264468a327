// A request to an engine of this computer that answers bit by bit: what came of it is always a record, never an error.
import { aiFetch } from '../../core/ai/ai-fetch.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { readEventFrames } from './event-frames.ts';

export type EngineFailure = { done?: true; error: string };

export interface EngineAsk {
  path: string;
  body: object;
  signal?: AbortSignal;
  onEvent(event: Record<string, unknown>): void;
  /** In the log: what asks, and what it asked for. */
  tag: string;
  what: string;
}

const log = createLogger('device-events');

export async function askEngine<Result extends object>(asked: EngineAsk): Promise<Result | EngineFailure> {
  const { path, body, signal, onEvent, tag, what } = asked;
  const broken = (error: string): EngineFailure => ({ error: signal?.aborted ? 'cancelled' : error });
  let response: Response;
  try {
    response = await postToEngine(path, body, signal);
  } catch (error) {
    log.warn(`${tag} ${what} failed`, String(error).slice(0, 120));
    return broken('unavailable');
  }
  if (!response.ok || !response.body)
    return { error: response.status === 409 || response.status === 503 ? 'busy' : 'failed' };
  try {
    return (await readEventFrames<Result>(response.body, onEvent, tag)) ?? broken('failed');
  } catch (error) {
    log.warn(`${tag} the answer broke off`, String(error).slice(0, 120));
    return broken('failed');
  }
}

export function postToEngine(path: string, body: object, signal?: AbortSignal): Promise<Response> {
  return aiFetch(apiBase() + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify(body),
    signal,
  });
}
