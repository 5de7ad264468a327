// Asks the service's AI and reads its reply as it arrives. Each reply has a request of its own, so several can be read
// side by side.
import type { AiStreamEvent } from '#shared/service/generation.ts';
import { apiBase } from './api-address.ts';
import { ApiError, credentialHeaders } from './api-client.ts';
import { inOwnWords } from './in-own-words.ts';

export interface ReplyHearer {
  /** The service has taken the request: it may finish the reply also when nobody hears it any more. */
  onTaken?(): void;
  onChunk(text: string): void;
  /** The reply starts over. */
  onRetry?(attempt: number): void;
}

/** Not `confirmed`: the reply ended without the word that it is whole. */
export interface StreamEnd {
  confirmed: boolean;
}

/** Fails with the service's refusal, or with what it says of a failure on the way. */
export async function readAiReply(
  request: unknown,
  hear: ReplyHearer,
  signal?: AbortSignal,
): Promise<StreamEnd> {
  const response = await fetch(`${apiBase()}/ai/stream`, {
    method: 'POST',
    credentials: 'include',
    signal,
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify(request),
  });
  if (!response.ok || !response.body) {
    const data = await response.json().catch(() => null);
    const message = inOwnWords(
      typeof data?.message === 'string' ? data.message : `The request failed (${response.status}).`,
    );
    throw new ApiError(response.status, message, data);
  }
  hear.onTaken?.();
  for await (const event of dataLines<AiStreamEvent>(response.body)) {
    if (event.type === 'chunk') hear.onChunk(event.text ?? '');
    if (event.type === 'retry') hear.onRetry?.(event.attempt ?? 1);
    if (event.type === 'error') throw new Error(event.message ?? 'The reply broke off.');
    if (event.type === 'end') return { confirmed: true };
  }
  return { confirmed: false };
}

/** The JSON of each "data:" line of a server-sent stream; other lines and broken JSON are passed over. */
export async function* dataLines<Event>(body: ReadableStream<Uint8Array>): AsyncGenerator<Event> {
  let rest = '';
  for await (const text of body.pipeThrough(
    new TextDecoderStream() as ReadableWritablePair<string, Uint8Array>,
  )) {
    const lines = (rest + text).split('\n');
    rest = lines.pop() ?? '';
    for (const line of lines) {
      const event = line.startsWith('data:') ? (parsed(line.slice(5)) as Event | null) : null;
      if (event) yield event;
    }
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
