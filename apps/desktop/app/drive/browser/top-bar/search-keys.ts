// The keys of a search field with a list of results below it.

import type { KeyboardEvent } from 'react';

export interface SearchKeysHost {
  /** How many results there are, and which one is marked. */
  count: number;
  cursor: number;
  moveTo(cursor: number): void;
  choose(place: number): void;
  /** The person is done with searching. */
  leave(): void;
}

/** Other keys are left to the field. */
export function onSearchKey(event: Pick<KeyboardEvent, 'key' | 'preventDefault'>, host: SearchKeysHost): void {
  const { count, cursor } = host;
  if (event.key === 'Escape') host.leave();
  if (event.key === 'Escape' || count === 0) return;
  if (event.key === 'ArrowDown') host.moveTo(cursor + 1 < count ? cursor + 1 : 0);
  else if (event.key === 'ArrowUp') host.moveTo(cursor > 0 ? Math.min(cursor, count) - 1 : count - 1);
  else if (event.key === 'Enter') host.choose(cursor < count ? cursor : 0);
  else return;
  event.preventDefault();
}
