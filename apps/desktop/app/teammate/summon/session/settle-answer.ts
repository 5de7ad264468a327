// What is on the screen, and what a new answer to the same text may change of it.
import type { FindRow, RowCut } from '#shared/asks/records/find-row.ts';
import { steadyCut } from '#shared/asks/results/cut.ts';
import type { MineResult } from '#shared/teammate/records/mine.ts';
import { cutView } from '../words/cut-view.ts';
import type { Marks } from './latency.ts';

/** More rows than this are only counted. */
export const LIST_MAX = 60;

/** What an answer may hold beside its rows. */
const EXTRAS = [
  'glance',
  'drives',
  'spell',
  'allOf',
  'help',
  'cueQuestion',
  'pictures',
  'listening',
  'cut',
  'people',
  'whoseKnown',
] as const satisfies readonly (keyof MineResult)[];

type Extras = Pick<MineResult, (typeof EXTRAS)[number]>;

export interface ShownMine extends Extras {
  /** The text that it answers. */
  q: string;
  seq: number;
  stage: MineResult['stage'];
  complete: boolean;
  ms: number;
  lat?: Marks;
  all: readonly FindRow[];
  rows: readonly FindRow[];
  cut?: RowCut;
  /** The person has opened what lies behind the cut. */
  more: boolean;
}

export type NewMine = Omit<ShownMine, 'more'>;

/** Those that the answer has. Null for `help` says something, too. */
export function extras(answer: MineResult): Extras {
  return Object.fromEntries(
    EXTRAS.filter((name) => answer[name] !== undefined).map((name) => [name, answer[name]]),
  );
}

/** Rows that the person was looking at stay, and so does a list that they have opened. */
export function settleMine(current: ShownMine | null, next: NewMine): ShownMine {
  const more = current !== null && current.q === next.q && current.more;
  const { cut: newCut, ...answer } = next;
  const cut = newCut && steadyCut(current?.cut ? shownOf(current, current.cut) : null, shownOf(next, newCut));
  const { rows } = cutView(next.all, cut, more, LIST_MAX);
  return { ...answer, ...(cut && { cut }), more, rows };
}

function shownOf({ q, all }: Pick<ShownMine, 'q' | 'all'>, cut: RowCut) {
  return { q, refs: all.map(({ ref }) => ref), cut };
}
