// The words of a file that are shown: where the ask stands in them, and one that a person could try.
import type { FirstBoxCard } from '#shared/teammate/records/understood.ts';

export interface Run {
  text: string;
  inked: boolean;
}

/** Cuts the snippet where matched words begin and end. */
export function inked(snippet: string, spans: readonly (readonly [start: number, end: number])[]): Run[] {
  const within = (at: number): number => Math.max(0, Math.min(snippet.length, at));
  const merged: [start: number, end: number][] = [];
  const real = spans.map(([start, end]) => [within(start), within(end)] as const).filter(([a, b]) => b > a);
  for (const [start, end] of real.toSorted(([a], [b]) => a - b)) {
    const last = merged.at(-1);
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else merged.push([start, end]);
  }
  const runs: Run[] = [];
  let at = 0;
  for (const [start, end] of merged) {
    runs.push(
      { text: snippet.slice(at, start), inked: false },
      { text: snippet.slice(start, end), inked: true },
    );
    at = end;
  }
  runs.push({ text: snippet.slice(at), inked: false });
  return runs.filter(({ text }) => text !== '');
}

/** A telling word of what was understood, which the name doesn't have. */
export function wordOf(card: FirstBoxCard): string | null {
  if (card.private || !card.seen) return null;
  const name = card.name.toLowerCase();
  const words = card.seen
    .split(/\P{L}+/u)
    .filter((word) => word.length >= 4 && word.length <= 14 && !name.includes(word.toLowerCase()));
  const [longest] = words.slice(0, 3).sort((a, b) => b.length - a.length);
  return longest?.toLowerCase() ?? null;
}
