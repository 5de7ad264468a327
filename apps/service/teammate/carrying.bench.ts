// A large file from one program to another, each a process of its own as on two desks, and what it costs them.
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sodium } from '#shared/crypto/sodium.ts';
import type { Figures, Measure } from '#shared/measure.ts';
import type { Cost } from './bench-computer.ts';

const MIB = 1_048_576;
const SIZE_MIB = 1024;

/**
 * All three measures read the same run, so the file is carried once, however many of them are
 * asked for.
 */
export const measures: Measure[] = [
  {
    name: '1 GiB from program to program (ms)',
    run: async () => {
      const { ms, bare } = await carried();
      return { ours: ms, reference: bare, aim: { times: 2 }, note: 'sealing alone is the reference' };
    },
  },
  { name: 'Memory that it takes at either of them (MiB)', run: () => most('memory', 200) },
  { name: 'The longest that either of them is held up by it (ms)', run: () => most('held', 50) },
];

/**
 * Takes the worse of the two computers: with 120 at one and 90 at the other, the figure is 120.
 */
async function most(what: keyof Cost, under: number): Promise<Figures> {
  const { costs } = await carried();
  return { ours: Math.max(...costs.map((cost) => cost[what])), reference: 1, aim: { under } };
}

let measured: Promise<{ ms: number; bare: number; costs: Cost[] }> | undefined;

/**
 * Keeps the promise rather than its result, so a measure that comes while the run is still going
 * joins it. A failed run is kept as well and fails each measure that asks.
 */
function carried() {
  measured ??= carry();
  return measured;
}

async function carry() {
  const folder = await mkdtemp(join(tmpdir(), 'lumivex-bench-'));
  const children: ChildProcess[] = [];
  const start = async (...role: string[]) => {
    // The child reads these as its folder, who it is and, for a computer, the service's address.
    const child = fork(join(import.meta.dirname, 'bench-computer.ts'), [folder, ...role]);
    children.push(child);
    const ended = once(child, 'exit').then(([code]) => {
      throw new Error(`“${role[0]}” has ended too early (${code})`);
    });
    // Each child also exits when it is killed at the end, and nobody is waiting on `ended` by
    // then. Without this handler that would be an unhandled rejection.
    ended.catch(() => {});
    const heard = async () => (await Promise.race([once(child, 'message'), ended]))[0];
    const ready = await heard();
    const answer = <T>(question: object): Promise<T> => {
      // Listens before it sends, so the answer can't slip by. Any message counts as the answer, so
      // a child may be asked only one thing at a time.
      const answered = heard();
      child.send(question);
      return answered;
    };
    return { answer, ready };
  };
  try {
    const path = join(folder, 'film.mp4');
    const file = await open(path, 'w');
    const piece = crypto.getRandomValues(new Uint8Array(65_536));
    // 16 pieces of 65,536 bytes make 1 MiB, so 16,384 of them are written for 1 GiB.
    for (let at = 0; at < SIZE_MIB * 16; at++) await file.write(piece);
    await file.close();
    const { ready: origin } = await start('service');
    const ben = await start('ben', origin);
    const ada = await start('ada', origin);
    const asked = await ada.answer<{ askId: string; targetId: string }>({ ask: 'the film' });
    // The service's own sample computers read the ask meanwhile, their first: that carries nothing.
    await ben.answer({ decide: true, ...asked });
    // The clock starts once Ben has decided. His process keeps the ask from that step and needs it
    // for the sending.
    const started = performance.now();
    const costs = await Promise.all([ada.answer<Cost>({ receive: true }), ben.answer<Cost>({ send: path })]);
    // The fields are worked out in this order, so the time is taken before the bare sealing starts
    // and doesn't include it.
    return { ms: performance.now() - started, bare: bareSealing(), costs };
  } finally {
    // The children go first, as they work in the folder that is removed next.
    for (const child of children) child.kill();
    await rm(folder, { recursive: true, force: true });
  }
}

function bareSealing(): number {
  const piece = new Uint8Array(MIB).fill(7);
  const started = performance.now();
  for (let at = 0; at < SIZE_MIB; at++) {
    sodium.crypto_secretbox_easy(piece, new Uint8Array(24), new Uint8Array(32));
  }
  return performance.now() - started;
}
