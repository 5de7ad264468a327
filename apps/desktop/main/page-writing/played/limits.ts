// How much a played block or a game holds, and how long its texts may be.

/** The least and the most of each. */
export type Range = readonly [least: number, most: number];

export const COUNT = {
  cards: [2, 20],
  events: [2, 12],
  pairs: [2, 8],
  items: [3, 10],
  groups: [2, 4],
  groupItems: [1, 6],
  gamePairs: [3, 8],
  rounds: [3, 10],
  wrong: [1, 3],
  bins: [2, 4],
  binItems: [2, 6],
  binTotal: [6, 16],
  order: [3, 8],
} as const satisfies Record<string, Range>;

/** From so many pairs on they are always a game of pairs, also when several things belong to one answer. */
export const FULL_PAIRS = 6;

/** The most characters of a game's texts. */
export const LEN = { a: 40, b: 40, prompt: 120, answer: 40, bin: 24, binItem: 32, step: 60 } as const;

/** The same of the played blocks. */
export const BLOCK_LEN = {
  front: 120,
  back: 240,
  date: 24,
  event: 80,
  detail: 320,
  side: 80,
  item: 80,
  group: 32,
  groupItem: 48,
} as const;

export const HEAD_LEN = { title: 80, howTo: 160 } as const;
