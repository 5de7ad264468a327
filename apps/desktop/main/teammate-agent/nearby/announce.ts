// Says in the local network that this computer is there, in a form that only the person's other devices can read.
import { randomBytes } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { isProof, type Pair, proof } from './pair-secrets.ts';

const GROUP = '239.255.76.88';
const PORT = 47688;
const EACH_MS = 5000;
/** Three words that got lost. */
const GONE_MS = 16_000;
const MOST_BYTES = 1400;
const MOST_PAIRS = 20;

export interface AnnounceOptions {
  publicKey: string;
  /** Where this computer answers. */
  port: number;
  /** The person's other devices now. */
  pairs(): readonly Pair[];
  /** False while this computer answers nobody: it only hears the others. */
  isOpen(): boolean;
  /** The address of the one network to speak in; the system's choice by default. */
  via?: string | undefined;
}

export interface Place {
  address: string;
  port: number;
}

export interface Announcer {
  /** By the device. */
  places(): ReadonlyMap<string, Place>;
  end(): void;
}

/** Fails when the system has no such network. */
export async function announce({ publicKey, port, pairs, isOpen, via }: AnnounceOptions): Promise<Announcer> {
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  const heard = new Map<string, Place & { until: number }>();

  function say(): void {
    const now = isOpen() ? pairs().slice(0, MOST_PAIRS) : [];
    if (now.length === 0) return;
    const nonce = randomBytes(16).toString('base64');
    const tags = now.map((pair) => proof(pair, 'here', publicKey, nonce, port).toString('base64'));
    socket.send(JSON.stringify({ v: 1, nonce, port, tags }), PORT, GROUP, () => {});
  }

  function forgetGone(): void {
    for (const [id, { until }] of heard) if (until < Date.now()) heard.delete(id);
  }

  socket.on('message', (bytes, { address }) => {
    const said = read(bytes);
    if (!said) return;
    const from = pairs().find((pair) => {
      const expected = proof(pair, 'here', pair.publicKey, said.nonce, said.port);
      return said.tags.some((tag) => isProof(tag, expected));
    });
    if (!from) return;
    const known = heard.get(from.id);
    heard.set(from.id, { address, port: said.port, until: Date.now() + GONE_MS });
    // It has just come, and hasn't heard of this one yet.
    if (known?.address !== address || known.port !== said.port) say();
  });
  await new Promise<void>((resolve, reject) => {
    socket.once('error', reject);
    socket.bind(PORT, resolve);
  });
  socket.on('error', () => {});
  if (via) socket.setMulticastInterface(via);
  socket.addMembership(GROUP, via);
  // It doesn't leave the local network.
  socket.setMulticastTTL(1);
  socket.unref();
  say();
  const timer = setInterval(() => {
    forgetGone();
    say();
  }, EACH_MS).unref();
  return {
    places: () => heard,
    end() {
      clearInterval(timer);
      socket.close();
    },
  };
}

function read(bytes: Buffer): { nonce: string; port: number; tags: unknown[] } | null {
  if (bytes.length > MOST_BYTES) return null;
  try {
    const { v, nonce, port, tags } = JSON.parse(bytes.toString());
    const isWord = v === 1 && typeof nonce === 'string' && Number.isInteger(port) && port > 0 && port < 65_536;
    return isWord && Array.isArray(tags) && tags.length <= MOST_PAIRS ? { nonce, port, tags } : null;
  } catch {
    return null;
  }
}
