// Who of the history's people has done something.
import { personNamed } from '../history-people.ts';
import type { Doer } from '../product-events.ts';

export function doerOf(id: string): Doer & { person: string } {
  const { kind, country } = personNamed(id);
  return { person: id, by: kind, country };
}
