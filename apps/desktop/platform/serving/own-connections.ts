// Everybody who uses this computer can reach our port. On Linux, the system's list of connections tells who is at the other end of one.
import { readFileSync } from 'node:fs';
import type { Socket } from 'node:net';
import { release } from 'node:os';

const known = new WeakMap<Socket, boolean>();

/**
 * Whether a connection comes from a program of the person's own, or from the system. A look takes some milliseconds: there is one for
 * each connection. Where nobody can tell, everybody is let in.
 */
export function isOwnConnection(socket: Socket): boolean {
  const isKnown = known.get(socket);
  if (isKnown !== undefined) return isKnown;
  const isOwn = isOwnEnd(socket, process.getuid?.() ?? 0, listConnections);
  known.set(socket, isOwn);
  return isOwn;
}

export type Ends = Pick<Socket, 'remoteAddress' | 'remotePort' | 'localAddress' | 'localPort'>;

/** `list` answers the system's connections, for both kinds of addresses; null where it has no such list. */
export function isOwnEnd(ends: Ends, person: number, list: () => string | null): boolean {
  // The browser of a program that runs as root may be another user's.
  if (person === 0) return true;
  const text = list();
  if (text === null) return true;
  const there = inList(ends.remoteAddress, ends.remotePort);
  const here = inList(ends.localAddress, ends.localPort);
  const connections = there.map((end, i) => ` ${end} ${here[i]} `);
  const found = text.split('\n').find((line) => connections.some((connection) => line.includes(connection)));
  if (!found) return false;
  const [, , , , , , , user, , inode] = found.trim().split(/\s+/);
  // Whoever has hung up already stands there as root, and without an inode.
  return inode !== '0' && (user === String(person) || user === '0');
}

function listConnections(): string | null {
  // There, the browser may run on the Windows around it.
  if (process.platform !== 'linux' || /microsoft/i.test(release())) return null;
  const older = readList('tcp');
  return older === null ? null : `${older}\n${readList('tcp6') ?? ''}`;
}

function readList(name: string): string | null {
  try {
    return readFileSync(`/proc/net/${name}`, 'latin1');
  } catch {
    return null;
  }
}

/** As the list writes them. From 127.0.0.2, somebody else can use the same port as the person's browser. */
const ADDRESSES: Record<string, string[]> = {
  // A program may also use a connection of the newer kind for it.
  '127.0.0.1': ['0100007F', '0000000000000000FFFF00000100007F'],
  '::1': ['00000000000000000000000001000000'],
};

function inList(address = '', port = 0): string[] {
  const written = port.toString(16).toUpperCase().padStart(4, '0');
  return (port && ADDRESSES[address] ? ADDRESSES[address] : []).map((one) => `${one}:${written}`);
}
