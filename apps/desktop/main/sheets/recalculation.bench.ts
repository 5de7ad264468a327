// What an edit costs that a long chain of formulas depends on, against the additions alone.
import type { Figures, Measure } from '#shared/measure.ts';
import type { GridSource } from '#shared/sheets/grid/grid-model.ts';
import { readersIn, recalcGridChanged } from '#shared/sheets/grid/recalculation.ts';

const CELLS = 100_000;
const ROUNDS = 9;

export const measures: Measure[] = [
  { name: 'working out an edit that a chain of 100,000 cells depends on, ms of work', run: chain },
];

/** A2 adds 1 to A1, A3 to A2, and so on. */
async function chain(): Promise<Figures> {
  let first = 0;
  const source: GridSource = {
    rows: CELLS + 1,
    cols: () => 1,
    text: (row) => String(row ? '' : first),
    formula: (row) => (row ? `=A${row}+1` : undefined),
    locale: { decimal: '.' },
  };
  const formulas = Array.from({ length: CELLS }, (_, at) => ({ row: at + 1, col: 0 }));
  // A sheet reads its formulas once, not for each edit.
  const readers = readersIn(source, formulas);
  const ours: number[] = [];
  const reference: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    first = round;
    ours.push(
      timed(() => {
        const last = recalcGridChanged(source, readers, [{ row: 0, col: 0 }]).at(-1);
        if (last?.result.display !== String(CELLS + round)) throw new Error('the end of the chain is wrong');
      }),
    );
    reference.push(
      timed(() => formulas.reduce((texts, _, at) => texts.set(at, String(first + at)), new Map())),
    );
  }
  return { ours: quick(ours), reference: quick(reference), aim: { under: 250 } };
}

/** The thread's own time: others may want the same processor. */
function timed(run: () => unknown): number {
  const begun = process.threadCpuUsage();
  run();
  const { user, system } = process.threadCpuUsage(begun);
  return (user + system) / 1000;
}

/** What else the computer does makes the others slower. */
function quick(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 2]!;
}
