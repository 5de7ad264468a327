// The letters of a shared text. Each keeps its name while its place changes, also when it is taken away.
import * as Y from 'yjs';
import { firstWhere } from '#shared/values/first-where.ts';

/** The letter at a place; null behind the last. */
export function letterAt(text: Y.Text, place: number): Y.ID | null {
  return Y.createRelativePositionFromTypeIndex(text, place).item;
}

/** The same for many places of a text that stays as it is. */
export function lettersOf(text: Y.Text): (place: number) => Y.ID {
  const runs: { id: Y.ID; at: number }[] = [];
  let end = 0;
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    runs.push({ id: item.id, at: end });
    end += item.length;
  }
  return (place) => {
    const { id, at } = runs[firstWhere(runs, (run) => run.at > place) - 1]!;
    return { client: id.client, clock: id.clock + place - at };
  };
}

/** Where the letter stands, or where it would; null when nobody here has heard of it. */
export function placeOf({ doc }: Y.Text, letter: Y.ID): number | null {
  const place = Y.createRelativePositionFromJSON({ item: letter });
  return Y.createAbsolutePositionFromRelativePosition(place, doc!)?.index ?? null;
}

/** What the letter was put in with; null when that is forgotten. */
export function itemOf({ doc }: Y.Text, letter: Y.ID | null): Y.Item | null {
  const item: unknown = letter && Y.getItem(doc!.store, letter);
  return item instanceof Y.Item ? item : null;
}
