/*
 * Checks how `isOwnEnd` judges the far end of a connection, first against a made-up list, then on
 * Linux against the real files in `/proc/net` with a live socket. Each case in the table names
 * just the ends in which it differs from a common connection. The list is handed in as a function,
 * so those cases need no network and no particular system.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { expect, test } from 'vitest';
import { type Ends, isOwnEnd } from './own-connections.ts';

const PERSON = 1000;
/**
 * The rows write this port in hex: 47831 is BAD7, and 40000 to 40006 are 9C40 to 9C46.
 */
const HERE = { localAddress: '127.0.0.1', localPort: 47_831 };
const row = (there: string, user: number, inode: number, here = '0100007F:BAD7') =>
  `  12: ${there} ${here} 01 00000000:00000000 00:00000000 00000000  ${user}        0 ${inode} 1 00000000f83f3e26 20 4 0 10 -1`;
/** The other end of each connection stands there, too: it is the program's own. */
const LIST = [
  '  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode',
  row('0100007F:BAD7', PERSON, 1, '0100007F:9C40'),
  row('0100007F:9C40', PERSON, 2),
  row('0100007F:9C41', 0, 3),
  row('0100007F:9C42', 1001, 4),
  row('0100007F:9C43', 0, 0),
  row('0200007F:9C44', 1001, 5),
  row('0000000000000000FFFF00000100007F:9C45', PERSON, 6, '0000000000000000FFFF00000100007F:BAD7'),
].join('\n');

test.each<[who: string, ends: Partial<Ends>, isOwn: boolean]>([
  ['the person’s browser', { remotePort: 40_000 }, true],
  ['the system', { remotePort: 40_001 }, true],
  ['another user', { remotePort: 40_002 }, false],
  ['somebody who has hung up', { remotePort: 40_003 }, false],
  ['another user from an address of their own', { remoteAddress: '127.0.0.2', remotePort: 40_004 }, false],
  ['a browser with connections of the newer kind', { remotePort: 40_005 }, true],
  ['nobody in the list', { remotePort: 40_006 }, false],
  ['a connection that was reset', { remoteAddress: undefined }, false],
])('%s', (_who, ends, isOwn) => {
  // `ends` comes last so that a case can replace an address, even with an explicit `undefined`,
  // which matches no row.
  const asked = { remoteAddress: '127.0.0.1', remotePort: undefined, ...HERE, ...ends };
  expect(isOwnEnd(asked, PERSON, () => LIST)).toBe(isOwn);
  expect(isOwnEnd(asked, PERSON, () => null)).toBe(true);
  // User 0 is let in before the list is consulted, so even the refused cases turn true.
  expect(isOwnEnd(asked, 0, () => LIST)).toBe(true);
});

test.runIf(process.platform === 'linux').each(['127.0.0.1', '::1'])(
  'the system’s own list names who has connected to %s',
  async (host) => {
    const server = createServer().listen(0, host);
    await once(server, 'listening');
    const client = connect((server.address() as { port: number }).port, host);
    const [socket] = (await once(server, 'connection')) as [Socket];
    const list = () => ['tcp', 'tcp6'].map((name) => readFileSync(`/proc/net/${name}`, 'latin1')).join('\n');
    // As root, `getuid` gives 0 and `isOwnEnd` would agree without looking. With PERSON instead it
    // must find the row, whose user 0 still counts.
    expect(isOwnEnd(socket, process.getuid!() || PERSON, list)).toBe(true);
    client.destroy();
    socket.destroy();
    server.close();
  },
);
