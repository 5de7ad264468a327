// Between Node's HTTP server and the web's Request and Response, which the main process works with.
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { RequestType } from '../host.ts';
import { sendBody } from './send-body.ts';

/** Null when the address can't be read. */
export function toRequest(incoming: IncomingMessage, origin: string): Request | null {
  const url = addressOf(incoming, origin);
  if (!url) return null;
  const headers = new Headers();
  for (let at = 0; at < incoming.rawHeaders.length; at += 2) {
    headers.append(incoming.rawHeaders[at]!, incoming.rawHeaders[at + 1]!);
  }
  const method = incoming.method ?? 'GET';
  const hasBody = method !== 'GET' && method !== 'HEAD';
  const init = { method, headers, body: hasBody ? bodyOf(incoming) : null, duplex: 'half' };
  return new Request(url, init as RequestInit);
}

/** Touches the connection only when somebody reads: a request that is sent on is read there. */
function bodyOf(incoming: IncomingMessage): ReadableStream<Uint8Array> {
  let chunks: AsyncIterator<Uint8Array> | null = null;
  return new ReadableStream(
    {
      async pull(controller) {
        chunks ??= incoming[Symbol.asyncIterator]();
        const { done, value } = await chunks.next();
        if (done) controller.close();
        else controller.enqueue(value);
      },
    },
    { highWaterMark: 0 },
  );
}

export function addressOf(incoming: IncomingMessage, origin: string): string | null {
  const address = origin + (incoming.url ?? '/');
  return incoming.url?.startsWith('/') && URL.canParse(address) ? address : null;
}

/** Sends the answer whole, or breaks the connection when it can't be read to its end. */
export async function sendResponse(response: Response, outgoing: ServerResponse): Promise<void> {
  outgoing.statusCode = response.status;
  for (const [name, value] of response.headers) {
    if (name !== 'set-cookie') outgoing.setHeader(name, value);
  }
  const cookies = response.headers.getSetCookie();
  if (cookies.length > 0) outgoing.setHeader('set-cookie', cookies);
  if (!response.body || outgoing.req.method === 'HEAD') {
    await response.body?.cancel();
    outgoing.end();
    return;
  }
  await sendBody(response.body, outgoing).catch(() => {});
}

const TYPES: Record<string, RequestType> = {
  document: 'page',
  iframe: 'frame',
  frame: 'frame',
  fencedframe: 'frame',
  style: 'stylesheet',
  script: 'script',
  worker: 'script',
  sharedworker: 'script',
  serviceworker: 'script',
  image: 'image',
  font: 'font',
  audio: 'media',
  video: 'media',
  track: 'media',
  embed: 'object',
  object: 'object',
  empty: 'fetch',
};

/** What a request is for, from its `Sec-Fetch-Dest`. */
export function requestTypeOf(destination: string): RequestType {
  return TYPES[destination] ?? 'other';
}
