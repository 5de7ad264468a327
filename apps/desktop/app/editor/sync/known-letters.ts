// The shared text knows each of its letters. Whoever puts what others have changed beside what a person is typing is told which of them
// are still there, as "s" that became "s s" doesn't say which one is new.
import type * as Y from 'yjs';
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import { firstWhere } from '#shared/values/first-where.ts';

interface LetterRun {
  clock: number;
  at: number;
  length: number;
}

/** By their authors, each author's letters in the order in which they were written. */
export type KnownLetters = ReadonlyMap<number, readonly LetterRun[]>;

/** Null where people have written in so many places that looking through them for each letter of somebody else would hold up the page. */
export function knownLetters({ _start }: Y.Text): KnownLetters | null {
  const known = new Map<number, LetterRun[]>();
  let at = 0;
  let count = 0;
  for (let item = _start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    if (count++ > MOST_RUNS) return null;
    const { id, length } = item;
    const runs = known.get(id.client);
    if (runs) runs.push({ clock: id.clock, at, length });
    else known.set(id.client, [{ clock: id.clock, at, length }]);
    at += length;
  }
  for (const runs of known.values()) runs.sort((one, other) => one.clock - other.clock);
  return known;
}

const MOST_RUNS = 20_000;

/** Those of them that the text still holds. */
export function keptLetters(before: KnownLetters, { _start }: Y.Text): KeptLetters[] {
  const kept: KeptLetters[] = [];
  let at = 0;
  for (let item = _start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const { clock, client } = item.id;
    const end = clock + item.length;
    const runs = before.get(client) ?? [];
    for (let place = firstWhere(runs, (run) => run.clock + run.length > clock); runs[place]; place++) {
      const run = runs[place]!;
      if (run.clock >= end) break;
      const first = Math.max(run.clock, clock);
      const length = Math.min(run.clock + run.length, end) - first;
      const [was, is] = [run.at + first - run.clock, at + first - clock];
      const last = kept.at(-1);
      if (last && last.was + last.length === was && last.is + last.length === is) last.length += length;
      else kept.push({ was, is, length });
    }
    at += item.length;
  }
  return kept;
}
