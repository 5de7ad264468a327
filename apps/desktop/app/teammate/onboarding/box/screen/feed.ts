// Whether the search engine of this computer tells a first box what it has understood.
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { UnderstoodMine } from '#shared/teammate/records/understood.ts';

export interface BoxMine extends Pick<MineHost, 'thumbnail' | 'picture' | 'frameTimes'> {
  understood: UnderstoodMine;
}

/** Null where this computer's search tells no first box anything: then there is none to offer. */
export function boxMine(mine: MineHost | null | undefined): BoxMine | null {
  const feed: Partial<UnderstoodMine> | undefined = mine?.understood;
  return typeof feed?.since === 'function' && typeof feed.match === 'function' ? (mine as BoxMine) : null;
}
