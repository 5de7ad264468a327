// Searching in a long file: the reference only takes its accents apart.
import type { Measure } from '#shared/measure.ts';
import { fold } from './find-fold.ts';
import { findIn } from './find-in.ts';

const LINE = 'Hợp đồng thuê nhà số 7, ký ngày mùng một tháng ba năm hai nghìn không trăm hai mươi tư. ';
const TEXT = LINE.repeat(Math.ceil(1_000_000 / LINE.length));
const ROUNDS = 7;

function middleOf(run: () => unknown): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const began = performance.now();
    run();
    return performance.now() - began;
  });
  // The middle one of seven sorted times is at index 3, so up to three slow rounds can't lift the
  // result above the slowest of the other four. The comparer is needed, since a plain sort
  // compares as strings and puts 10 before 9.
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]!;
}

const reference = (): number => middleOf(() => TEXT.normalize('NFKD').toLowerCase());

export const measures: Measure[] = [
  {
    name: 'a million letters of Vietnamese are made ready for a search, ms',
    run: async () => ({ ours: middleOf(() => fold(TEXT)), reference: reference(), aim: { under: 300 } }),
  },
  {
    name: 'and searched for a phrase that stands nowhere, ms',
    run: async () => {
      // Folded before the clock starts, so only findIn is timed. The phrase differs from each line
      // of the text in its last character alone, 8 for 7.
      const text = fold(TEXT);
      return {
        ours: middleOf(() => findIn(text, 'thuê nhà số 8')),
        reference: reference(),
        aim: { under: 100 },
      };
    },
  },
];
