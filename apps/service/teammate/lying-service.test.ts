// The service carries everything between devices, and is trusted with nothing: this one changes what it answers.
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type IncomingMessage, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { TrustEntry } from '#shared/teammate/records/trust.ts';
import { startService } from '../service.ts';
import { testAgent } from './test-agent.ts';

/**
 * A lie changes the parsed answer in place and returns nothing. The fields are optional because
 * one function is used on both the answer about devices and the one about the log.
 */
type Lie = (answer: { devices?: TeammateDevice[]; entries?: TrustEntry[]; head?: unknown }) => void;

/** Between a computer and the service. What it says of devices and their log is changed by `line.lie`. */
async function lyingLine(service: string) {
  const { port } = new URL(service);
  const open = (asked: IncomingMessage) =>
    request({ port, host: '127.0.0.1', method: asked.method, path: asked.url, headers: asked.headers });
  const server = createServer((asked, answer) => {
    const passed = open(asked).on('response', async (said) => {
      // Only GET requests whose path ends in /teammate/devices or /teammate/trust are changed, and
      // only while a lie is set. Everything else is streamed through as it came.
      const isPlain = !/\/teammate\/(?:devices|trust)$/.test(asked.url!) || asked.method !== 'GET' || !line.lie;
      if (isPlain) return void said.pipe(answer.writeHead(said.statusCode!, said.headers));
      const told = (await json(said)) as Parameters<Lie>[0];
      line.lie!(told);
      // The headers are written anew, because a changed body no longer fits the content length
      // that the service gave.
      answer.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(told));
    });
    // If the service can't be reached the caller's connection is broken off, so it sees a failed
    // request instead of waiting.
    asked.pipe(passed.on('error', () => answer.destroy()));
  });
  // Node hands upgrades to this event and not to the handler above. The 101 answer has to be
  // written out by hand before the two sockets are joined.
  server.on('upgrade', (asked, socket) => {
    const passed = open(asked).on('upgrade', (said, other, first) => {
      // Bytes that came along with the handshake are put back, or the first message could be lost.
      other.unshift(first);
      // `rawHeaders` is a flat list of names and values in turn, so even places are names:
      // 'Upgrade', 'websocket' becomes 'Upgrade: websocket'.
      const headers = said.rawHeaders.flatMap((name, at) =>
        at % 2 ? [] : [`${name}: ${said.rawHeaders[at + 1]}`],
      );
      socket.write(`HTTP/1.1 101 Switching Protocols\r\n${headers.join('\r\n')}\r\n\r\n`);
      // A socket error that nobody listens for would be thrown and bring down the test run.
      for (const end of [socket, other]) end.on('error', () => {});
      socket.pipe(other).pipe(socket);
    });
    // No body is piped into this request, so it has to be ended here to be sent at all.
    passed.on('error', () => socket.destroy()).end();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // Made after listening, as port 0 lets the system choose and the port is known only then. The
  // handlers above may name `line` because they run only once a request comes in.
  const line = {
    lie: null as Lie | null,
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      // Closing the server alone would wait for connections that are still open.
      server.closeAllConnections();
      server.close();
    },
  };
  return line;
}

/**
 * The key is a real one of the right form, so it can't be turned down merely for being malformed.
 */
const invented = {
  id: 'evil',
  kind: 'client',
  platform: 'web',
  name: 'Phone',
  publicKey: newBoxKeys().publicKey,
};

/** Each is told to Ada's computer, which knows her laptop by their log. */
const LIES: Record<string, Lie> = {
  'has a device that she never had': ({ devices }) => void devices?.push(invented as unknown as TeammateDevice),
  'calls it confirmed, and part of the log': ({ devices }) =>
    void devices?.push({ ...invented, confirmedBy: ['pc'], inChain: true } as unknown as TeammateDevice),
  'gives all devices its own key': ({ devices }) =>
    devices?.forEach((device) => {
      device.publicKey = invented.publicKey;
    }),
  'changes a key in the log, too': ({ devices, entries }) => {
    // The device list and the log are changed alike, so comparing one with the other would not
    // show the lie.
    devices?.forEach((device) => {
      device.publicKey = invented.publicKey;
    });
    entries?.forEach(({ body }) => {
      if ('boxPk' in body) body.boxPk = invented.publicKey;
    });
  },
  'hides the log': (answer) => {
    // The head goes together with the entries, so the answer looks like that of somebody who has
    // no log yet.
    if (answer.entries) Object.assign(answer, { entries: [], head: null });
  },
  'cuts the log short': ({ entries }) => void entries?.pop(),
};

test('nothing is sealed to what the service invents or changes, and nobody decides by its word', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-lies-'));
  const service = await startService({
    port: 0,
    folder: join(folder, 'service'),
    built: folder,
    desktopPort: 0,
  });
  const line = await lyingLine(service.origin);
  // Only this computer talks through the changing line. The laptop goes straight to the service,
  // so what it reads and writes is untouched.
  const pc = await testAgent({ origin: line.origin, folder }, 'ada', 'Ada Lindqvist');
  const agents = [pc];
  try {
    const { devices, device } = pc.core;
    await expect
      .poll(async () => (await pc.call('w3:chain:view', {})) as object)
      .toMatchObject({ status: 'member' });
    const laptop = await testAgent({ origin: service.origin, folder }, 'ada', 'Ada Lindqvist', 'laptop');
    agents.push(laptop);
    await expect.poll(() => laptop.core.service!.connected).toBe(true);
    // The same pairing id goes through all the steps, which alternate between the two computers
    // and end with the first one adding the other to the log.
    const pairing = await laptop.call('w3:chain:joinByCode', undefined);
    await pc.call('w3:chain:pick', pairing);
    await laptop.call('w3:chain:joinCode', pairing);
    await pc.call('w3:chain:codeOf', pairing);
    await pc.call('w3:chain:add', { pairingId: pairing, answer: 'computer' });
    const keys = [device.boxPublicKey, laptop.core.device.boxPublicKey];
    const sealedTo = async () => (await devices.offerTo()).map(({ publicKey }) => publicKey);
    // The honest state comes first: both computers, in this order. The lies are measured against
    // it.
    expect(await sealedTo()).toEqual(keys);

    for (const [name, lie] of Object.entries(LIES)) {
      line.lie = lie;
      // Under a lie the list may shrink, even to nothing, but it may not hold a key other than
      // these two.
      expect(keys, name).toEqual(expect.arrayContaining(await sealedTo()));
      expect(await devices.mayDecide('evil'), name).toBeNull();
      const decider = await devices.mayDecide(laptop.core.device.id);
      // Either nobody decides or the laptop does with its real key; an exchanged key would fail
      // here.
      expect([null, keys[1]], name).toContain(decider);
    }
    line.lie = null;
    // With the lies gone both are back, so none of them left a lasting mark.
    expect(await sealedTo()).toEqual(keys);

    // What this computer has once read of a removal outlives it, and whatever it is told then.
    const gone = laptop.core.device.id;
    expect(await laptop.call('w3:chain:joinConfirm', pairing)).toBe('joined');
    await laptop.call('w3:chain:remove', { deviceId: gone });
    // Makes the first computer read the removal while the line is still honest. Then it ends, and
    // only its successor is told that there is no log.
    await pc.call('w3:chain:view', {});
    await pc.end();
    line.lie = LIES['hides the log']!;
    // Started with the same folder and person as the first, so it can build on what that one had
    // kept.
    const again = await testAgent({ origin: line.origin, folder }, 'ada', 'Ada Lindqvist');
    agents.push(again);
    await expect.poll(() => again.core.service!.connected).toBe(true);
    expect(await again.core.devices.mayDecide(gone)).toBeNull();
  } finally {
    // The first computer may have been ended above already, so `end` has to bear a second call.
    // Agents go before the line and the service that they talk to, and the folder last.
    await Promise.all(agents.map((agent) => agent.end()));
    line.close();
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  }
});
