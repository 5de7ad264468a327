// Looking for private data in 200,000 characters that somebody sent to keep the program busy: one sign, over and over.
// The slowest of them counts. The reference folds such a text once.
import type { Measure } from '#shared/measure.ts';
import { foldDoc } from '#shared/text/fold.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { MAX_SCAN, sensitiveChecks } from './checks.ts';

const HOSTILE = ['a', '1', '<', '-', ' ', '1 ', 'a: ', '123-45-6789 '].map((sign) =>
  sign.repeat(MAX_SCAN / sign.length),
);

function timeOf(run: () => unknown): number {
  const times = Array.from({ length: 5 }, () => {
    const before = workedMs();
    run();
    return workedMs() - before;
  });
  return times.sort((a, b) => a - b)[2]!;
}

export const measures: Measure[] = [
  {
    name: '200,000 hostile characters are checked for secrets, ms of work',
    async run() {
      const check = (text: string) => () => sensitiveChecks(text, 'file.txt')!.map(([, isIt]) => isIt());
      return {
        ours: Math.max(...HOSTILE.map((text) => timeOf(check(text)))),
        reference: timeOf(() => foldDoc(HOSTILE[0])),
        aim: { under: 100 },
      };
    },
  },
];
