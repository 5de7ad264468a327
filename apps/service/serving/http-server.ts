// The service's HTTP server: each request becomes a web `Request` with its whole body, and is answered by a `Response`.
import { createServer, type IncomingMessage, type Server } from 'node:http';
import { giveBack } from '#shared/crypto/stream/give-back.ts';
import { localFamilyOf } from '#shared/shell/local-hosts.ts';
import { sendBody, uncopied } from '../../desktop/platform/serving/send-body.ts';
import { mostBytesAt } from './body-limits.ts';
import { refusal } from './refusal.ts';

/** Only these names, and those of the app and its documents: a foreign page whose name leads to this computer gets nothing. */
const OWN_HOST = /^(?:127\.0\.0\.1|(?:phone\.|demo\.|[\w-]+\.sites\.)?localhost)(?::\d+)?$/i;
/**
 * Documents share the site with the app: the cookies that their scripts set come along with the app's own requests. With many of
 * them, a person would be refused until somebody deletes them by hand.
 */
const LONGEST_HEADERS = 1024 * 1024;
/** The address and all other headers together are no longer than Node.js takes them by itself. */
const LONGEST_WITHOUT_COOKIES = 16 * 1024;
const isOwnHost = (host: string) => OWN_HOST.test(host) || localFamilyOf(host) === 'lxservice';

const passing = new WeakMap<ReadableStream, Uint8Array>();

/** The body of an answer, for bytes that nobody needs once it has gone. Left to the garbage collector, they keep it busy. */
export function passingOn(bytes: Uint8Array): ReadableStream {
  const body = uncopied([bytes]);
  passing.set(body, bytes);
  return body;
}

export function createHttpServer(answer: (request: Request) => Promise<Response>): Server {
  return createServer({ maxHeaderSize: LONGEST_HEADERS }, async (incoming, outgoing) => {
    try {
      const response = await answerTo(incoming, answer);
      const headers = Object.fromEntries(response.headers);
      outgoing.writeHead(response.status, { ...headers, 'set-cookie': response.headers.getSetCookie() });
      // Its first event may be minutes away. Whoever asks knows at once that their request has arrived.
      if (headers['content-type'] === 'text/event-stream') outgoing.flushHeaders();
      const { body } = response;
      if (body) await sendBody(body, outgoing);
      else outgoing.end();
      const gone = body && passing.get(body);
      if (gone) giveBack(gone);
    } catch (error) {
      // Nobody waits for the answer any more.
      if (outgoing.destroyed) return;
      console.error('[service] a request failed:', String(error).slice(0, 200));
      if (!outgoing.headersSent) outgoing.writeHead(500);
      outgoing.end();
    }
  });
}

async function answerTo(
  incoming: IncomingMessage,
  answer: (request: Request) => Promise<Response>,
): Promise<Response> {
  if (lengthWithoutCookies(incoming) > LONGEST_WITHOUT_COOKIES) return new Response(null, { status: 431 });
  const { host = '', ...headers } = incoming.headers;
  const address = `http://${host}${incoming.url}`;
  if (!isOwnHost(host) || !URL.canParse(address)) return new Response(null, { status: 421 });
  const pieces = await bodyOf(incoming, mostBytesAt(new URL(address).pathname));
  if (!pieces) {
    // Whoever is still sending hears of it only afterwards.
    incoming.resume();
    return refusal(413, 'This is too large to take in one piece');
  }
  return answer(
    new Request(address, {
      // The body of a HEAD's answer is left out as it is sent.
      method: incoming.method === 'HEAD' ? 'GET' : incoming.method,
      headers: Object.entries(headers).map(([name, value]): [string, string] => [name, String(value)]),
      body: pieces.length > 0 ? uncopied(pieces) : null,
      duplex: 'half',
    } as RequestInit),
  );
}

function lengthWithoutCookies({ url = '', headers }: IncomingMessage): number {
  const others = Object.entries(headers).filter(([name]) => name !== 'cookie');
  return others.reduce((sum, [name, value]) => sum + name.length + String(value).length, url.length);
}

/** Null when it is longer. */
async function bodyOf(incoming: IncomingMessage, mostBytes: number): Promise<Uint8Array[] | null> {
  if (Number(incoming.headers['content-length']) > mostBytes) return null;
  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of incoming.iterator({ destroyOnReturn: false })) {
    size += piece.length;
    if (size > mostBytes) return null;
    pieces.push(piece);
  }
  return pieces;
}
