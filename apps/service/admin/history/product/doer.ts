// Who of the history's people has done something.
import { chanceOf } from '../chance-of.ts';
import { personNamed } from '../history-people.ts';
import type { Doer } from '../product-events.ts';

export function doerOf(id: string): Doer & { person: string } {
  const { kind, country } = personNamed(id);
  return { person: id, by: kind, country };
}

/** Some have allowed the app to tell more of what they do than how often. */
export const isSampled = (person: string): boolean => chanceOf('sampled', person) < 0.4;
