// What the service takes of a request, over a real connection.
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { expect, onTestFinished, test } from 'vitest';
import { eventStream } from './event-stream.ts';
import { createHttpServer } from './http-server.ts';

const MIB = 2 ** 20;

// The path picks the limit through `mostBytesAt`, so 2 MiB pass as a file and are refused at the
// login. Where `announced` is false there is no content-length to refuse by, and `bodyOf` has to
// count the pieces as they arrive.
test.each<[what: string, path: string, bytes: number, announced: boolean, status: number]>([
  ['a page', '/api/v1/files/ws/Fair.html', 2 * MIB, true, 200],
  ['a name and a password', '/api/v1/auth/login', 100, true, 200],
  ['a film in place of a password', '/api/v1/auth/login', 2 * MIB, true, 413],
  ['one that doesn’t say how long it is', '/api/v1/auth/login', 2 * MIB, false, 413],
  ['more than a part of a file', '/api/v1/teammate/deliveries/d1/parts/0', 17 * MIB, false, 413],
])('%s', async (_what, path, bytes, announced, status) => {
  // Answers with the number of bytes that came through, so that a 200 also shows that the body
  // arrived whole.
  const server = createHttpServer(async (request) => Response.json((await request.arrayBuffer()).byteLength));
  onTestFinished(() => void server.close());
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const { port } = server.address() as AddressInfo;
  // Right for sizes up to 1 MiB and for whole multiples of it: 100 bytes make one piece of 100, 17
  // MiB make 17 pieces of 1 MiB.
  const pieces = Array.from({ length: Math.ceil(bytes / MIB) }, () => Buffer.alloc(Math.min(bytes, MIB)));
  // A buffer has a known length, which fetch announces; a stream has none and goes out in chunks.
  const body = announced ? Buffer.concat(pieces) : Readable.toWeb(Readable.from(pieces));
  const options = { method: 'POST', body, duplex: 'half' } as RequestInit;
  const answer = await fetch(`http://127.0.0.1:${port}${path}`, options);
  expect(answer.status).toBe(status);
  if (status === 200) expect(await answer.json()).toBe(bytes);
  // The next request finds the server in order.
  expect((await fetch(`http://127.0.0.1:${port}/`)).status).toBe(200);
});

test('cookies that a page has set, however many, shut nobody out', async () => {
  const server = createHttpServer(async () => new Response('here'));
  onTestFinished(() => void server.close());
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  // About 720,000 characters: far more than the 16 KiB that Node.js takes by itself, yet below
  // `LONGEST_HEADERS`. The 20,000 slashes further down exceed the 16,384 left for everything but
  // cookies.
  const cookie = Array.from({ length: 180 }, (_, number) => `c${number}=${'x'.repeat(4000)}`).join('; ');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  expect((await fetch(address, { headers: { cookie } })).status).toBe(200);
  // An address has no reason to be as long, and much is looked for in it.
  expect((await fetch(address + '/'.repeat(20_000), { headers: { cookie } })).status).toBe(431);
});

test('whoever asks for something that takes a while knows at once that their request has arrived', async () => {
  const made = Promise.withResolvers<void>();
  const server = createHttpServer(async () =>
    eventStream<{ n: number }>(async (send) => {
      await made.promise;
      send({ n: 1 });
    }),
  );
  onTestFinished(() => void server.close());
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  // Resolves once the headers are here. The first event waits for `made`, which is resolved only
  // afterwards, so without the early flush both sides would wait for each other.
  const answer = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
  made.resolve();
  expect(await answer.text()).toBe('data: {"n":1}\n\n');
});
