// Which record is picked. It lies outside of the screen's own state: a held key then draws two cards anew, not all of them.
import type { Overview } from '#shared/service/growth/kelvora.ts';
import { createStore, type Store } from '../../../core/store.ts';
import type { BoardItem } from '../model/board-items.ts';

export type Picked = Store<string | null>;

export function noneYetPicked(): Picked {
  return createStore<string | null>(null);
}

/** Whatever kind it is of. */
export function recordOf(
  { beliefs, evidence, experiments, decisions }: Overview,
  id: string | null,
): BoardItem | null {
  const all: readonly (readonly BoardItem[])[] = [beliefs, evidence, experiments, decisions];
  return all.flatMap((items) => items.find((item) => item.id === id) ?? [])[0] ?? null;
}
