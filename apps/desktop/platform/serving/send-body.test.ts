/*
 * Runs `sendBody` between a real HTTP server and client on this computer and looks at both sides:
 * what arrived, and how the sending settled. `sent` returns once the answer's headers are there,
 * while the body may still be flowing, so a test can read, wait or hang up before it awaits the
 * outcome. The server is kept in a shared variable, where the hook after each test closes it even
 * if an expectation failed.
 */
import { createServer, get, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { sendBody } from './send-body.ts';

let server: Server | undefined;
afterEach(() => {
  server?.closeAllConnections();
  server?.close();
});

type Pull = (to: ReadableStreamController<Uint8Array>) => void | Promise<void>;

/**
 * One piece exceeds what a response buffers before `write` answers false, so `sendBody` has to
 * wait for the drain.
 */
const PIECE = new Uint8Array(256 * 1024).fill(7);

/** What came of sending a body, and the answer that somebody gets. */
async function sent(pull: Pull) {
  const ended = Promise.withResolvers<string>();
  let isCancelled = false;
  const body = new ReadableStream<Uint8Array>({
    pull,
    cancel() {
      isCancelled = true;
    },
  });
  server = createServer((_, outgoing) => {
    // `sendBody` resolves both when all was sent and when the client left; the flag, read only
    // afterwards, tells the two apart.
    const outcome = sendBody(body, outgoing).then(() => (isCancelled ? 'cancelled' : 'sent'));
    ended.resolve(outcome.catch((error: Error) => error.message));
  });
  await new Promise<void>((listening) => server!.listen(0, '127.0.0.1', listening));
  const { port } = server.address() as AddressInfo;
  const answer = await new Promise<IncomingMessage>((resolve) => get({ port, agent: false }, resolve));
  return { answer, outcome: ended.promise };
}

/** How many bytes came; null when the connection broke. */
async function lengthOf(answer: IncomingMessage): Promise<number | null> {
  let length = 0;
  try {
    for await (const piece of answer) length += piece.length;
    return length;
  } catch {
    return null;
  }
}

test('a long body arrives whole, however slowly it is taken', async () => {
  let left = 40;
  // Pulls 1 to 40 each give a piece and the 41st closes the stream, which makes 10 MiB.
  const { answer, outcome } = await sent((to) => (left-- > 0 ? to.enqueue(PIECE) : to.close()));
  await new Promise((later) => setTimeout(later, 50));
  expect(await lengthOf(answer)).toBe(40 * PIECE.length);
  expect(await outcome).toBe('sent');
});

test.each<[string, Pull]>([
  ['that has no end', (to) => to.enqueue(PIECE)],
  ['of which nothing more comes', waitingAfterOne()],
])('a body %s is given up when nobody takes it any more', async (_what, pull) => {
  const { answer, outcome } = await sent(pull);
  answer.destroy();
  expect(await outcome).toBe('cancelled');
});

test('whoever left before there was an answer gets none, however long it would be', async () => {
  const ended = Promise.withResolvers<string>();
  const body = new ReadableStream<Uint8Array>({
    pull: (to) => to.enqueue(PIECE),
    cancel: () => ended.resolve('cancelled'),
  });
  // By now 'close' has already fired, so `sendBody` must notice the destroyed response at once; a
  // listener added here would wait forever.
  server = createServer((_, outgoing) => outgoing.once('close', () => void sendBody(body, outgoing)));
  await new Promise<void>((listening) => server!.listen(0, '127.0.0.1', listening));
  const { port } = server.address() as AddressInfo;
  const asked = get({ port, agent: false });
  // Destroying a request that has no answer yet emits an error, which would be thrown without a
  // handler.
  asked
    .on('error', () => {})
    .once('socket', (socket) => socket.once('connect', () => setTimeout(() => asked.destroy(), 50)));
  expect(await ended.promise).toBe('cancelled');
});

test('a body that fails half-way breaks the connection, so that nobody takes it for whole', async () => {
  let count = 0;
  const { answer, outcome } = await sent((to) => {
    // The first three pulls succeed and the fourth throws. The status has already gone out by
    // then, so only a broken connection can show the failure.
    if (count++ < 3) to.enqueue(PIECE);
    else throw new Error('The disk is gone');
  });
  expect(await lengthOf(answer)).toBeNull();
  expect(await outcome).toBe('The disk is gone');
});

function waitingAfterOne(): Pull {
  let isFirst = true;
  return (to) => {
    // A promise that never settles leaves the read pending; only cancelling the reader ends it.
    if (!isFirst) return new Promise(() => {});
    isFirst = false;
    return to.enqueue(PIECE);
  };
}
