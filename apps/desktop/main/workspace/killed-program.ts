// For tests: a program that is killed right before one of its changes of files. From then on nothing that it still does reaches the
// disk, and the next start can be tried at once, in the same process.
import { AsyncLocalStorage } from 'node:async_hooks';
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

interface Program {
  /** So many changes are still made. */
  changesLeft: number;
  killed: () => void;
}

const running = new AsyncLocalStorage<Program>();

const COUNTED = ['rename', 'link', 'unlink', 'rm', 'rmdir', 'copyFile', 'mkdir', 'writeFile', 'appendFile'];

/** To be called once. The programs of other tests go on as before. */
export function watchFiles(): () => void {
  const givenBack = COUNTED.flatMap((name) => [
    watch(fs, `${name}Sync`, () => {
      throw new Error('killed');
    }),
    watch(fs.promises, name, () => new Promise(() => {})),
  ]);
  syncBuiltinESMExports();
  return () => {
    for (const giveBack of givenBack) giveBack();
    syncBuiltinESMExports();
  };
}

/** Answers whether the work came to its end, or was killed before that. */
export function killedAfter(changes: number, work: () => Promise<unknown>): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const program = { changesLeft: changes, killed: () => resolve(false) };
    running.run(program, work).then(() => resolve(program.changesLeft >= 0), reject);
  });
}

function watch(owner: object, name: string, end: () => unknown): () => void {
  const functions = owner as Record<string, (...given: unknown[]) => unknown>;
  const real = functions[name]!;
  functions[name] = (...given) => {
    const program = running.getStore();
    if (!program || program.changesLeft-- > 0) return real.apply(owner, given);
    program.killed();
    return end();
  };
  return () => {
    functions[name] = real;
  };
}
