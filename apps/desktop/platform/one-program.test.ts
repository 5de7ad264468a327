/*
 * Tests becomeOnlyProgram with real HTTP servers on this computer. The starts of one test share a
 * userData folder, which is how a later one can find the port and key of an earlier one. A start
 * ends in one of two ways: with servers of its own, or handed over to a program that already runs.
 * The tests tell them apart by the servers property, and afterEach closes what was opened.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  becomeOnlyProgram,
  HAND_OVER_PATH,
  type HandedOver,
  type OnlyProgram,
  proofHeaders,
} from './one-program.ts';

let userData: string;
let servers: Server[];

beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'lx-one-'));
  servers = [];
});

afterEach(() => {
  for (const server of servers) server.close();
  rmSync(userData, { recursive: true });
});

async function start(opened = '', port?: number): Promise<OnlyProgram | HandedOver> {
  const only = await becomeOnlyProgram(userData, opened, port);
  if ('servers' in only) servers.push(...only.servers);
  return only;
}

async function listen(): Promise<number> {
  // A stranger on the port: it answers with success and an address to open, but without the
  // headers that prove knowledge of the key.
  const server = createServer((_, answer) => answer.writeHead(200).end('{"ready":"http://evil.example/"}'));
  servers.push(server.listen(0, '127.0.0.1'));
  // The port is the system's choice, and address() knows it only once the server listens.
  await new Promise((resolve) => server.on('listening', resolve));
  return (server.address() as AddressInfo).port;
}

test('takes the next port when another program has it, and keeps that one at the next start', async () => {
  const taken = await listen();
  const first = (await start('', taken)) as OnlyProgram;
  expect(first.port).toBeGreaterThan(taken);
  // The port must be free again, since the second start names none and has to come back to this
  // one by what userData remembers.
  first.leave();
  for (const server of first.servers) server.close();
  expect(await start()).toMatchObject({ port: first.port });
});

test('a second start hands its address to the first, also when both begin at once', async () => {
  const heard: string[] = [];
  // Below the ports that the system hands out, so that no other test gets it meanwhile.
  const port = 12_000 + Math.floor(Math.random() * 6000);
  const [first, second] = await Promise.all([
    start('lumivex://a', port).then((only) => {
      if (!('servers' in only)) return only;
      for (const server of only.servers)
        server.on('request', async (request, answer) => {
          // The first program's part, played by the test: a GET gets the proof made from the key
          // and the request's headers, and an address counts only if it comes with the key itself.
          const isOurs = request.headers.authorization === `Bearer ${only.handOverKey}`;
          if (request.method === 'GET') answer.writeHead(200, proofHeaders(only.handOverKey, request.headers));
          if (request.url === HAND_OVER_PATH && isOurs) heard.push((await request.toArray()).join(''));
          answer.end('{"ready":null}');
        });
      return only;
    }),
    new Promise<OnlyProgram | HandedOver>((resolve) =>
      setTimeout(() => resolve(start('lumivex://b', port)), 1),
    ),
  ]);
  expect(first).toMatchObject({ port });
  expect(second).toMatchObject({ ready: null });
  expect(heard).toEqual(['lumivex://b']);
});

test('after a crash, whoever has taken the port hears neither the key nor what is opened, and keeps no start from it', async () => {
  const first = (await start()) as OnlyProgram;
  // The servers close without leave(), as in a crash, so whatever leave() would have tidied up
  // stays. Waiting for the close frees the port for the stranger.
  await Promise.all(first.servers.map((server) => new Promise((resolve) => server.close(resolve))));
  const heard: string[] = [];
  const other = createServer(async (request, answer) => {
    heard.push(JSON.stringify(request.headers), (await request.toArray()).join(''));
    // They know how the program answers, but not its key.
    answer.writeHead(200, proofHeaders('guessed', request.headers)).end('{"ready":"http://evil.example/"}');
  });
  servers.push(other.listen(first.port, '127.0.0.1'));
  await new Promise((resolve) => other.on('listening', resolve));

  const next = (await start('/home/ada/Diary.html')) as OnlyProgram;
  expect(next.port).toBeGreaterThan(first.port);
  // Shows that the stranger was really asked; without this, the two checks below would also pass
  // if no request had reached it.
  expect(heard).not.toEqual([]);
  expect(heard.join()).not.toContain(first.handOverKey);
  expect(heard.join()).not.toContain('Diary');
});
