// Searching a workspace of 20,000 pages: entering the field, which collects what can be found, and each letter typed.
// The reference looks for the letters in all names.
import type { TreeNode } from '#shared/files/tree-node.ts';
import { atOnce } from '../model/in-slices.ts';
import { rankItems } from './fuzzy-score.ts';
import { collectSearchableItems } from './searchable-items.ts';

const COUNT = 20_000;
const WORDS = ['Letter', 'Report', 'Plan', 'Minutes', 'Budget', 'Trip'];

function pages(): TreeNode[] {
  return Array.from({ length: COUNT }, (_, place) => {
    const name = `${WORDS[place % WORDS.length]} ${place}.html`;
    return { name, type: 'file', path: `ws/Archive/${place % 50}/${name}` };
  });
}

/** The middle of several runs, in milliseconds. */
function timeOf(run: () => unknown): number {
  const times = Array.from({ length: 9 }, () => {
    const began = performance.now();
    run();
    return performance.now() - began;
  });
  return times.sort((a, b) => a - b)[4]!;
}

const tree = pages();
const collect = () =>
  atOnce(collectSearchableItems([{ name: 'Archive', path: 'ws/Archive', tree }], [], false, String));
const reference = () => timeOf(() => tree.filter(({ name }) => name.toLowerCase().includes('re')));

export const measures = [
  {
    name: '20,000 pages are made ready for a search, ms',
    async run() {
      return { ours: timeOf(() => collect()), reference: reference(), aim: { under: 50 } };
    },
  },
  {
    name: 'each letter of that search, ms',
    async run() {
      const items = collect();
      return { ours: timeOf(() => rankItems(items, 're')), reference: reference(), aim: { under: 16 } };
    },
  },
];
