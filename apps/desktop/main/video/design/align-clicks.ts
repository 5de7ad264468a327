// Which phrase of the narration each click of a slide belongs to: the one that speaks of it, spread evenly where none
// does, and never backwards.
import { matchScore } from './match-score.ts';

export function alignClicks(clicks: readonly string[], phrases: readonly string[]): number[] {
  if (!clicks.length || !phrases.length) return clicks.map(() => 0);
  let totals: number[] = [];
  const cameFrom: number[][] = [];
  for (const [index, click] of clicks.entries()) {
    const expected = Math.min(
      phrases.length - 1,
      Math.floor(((index + 1) * phrases.length) / (clicks.length + 1)),
    );
    const scores = phrases.map((phrase, at) => 10 * matchScore(phrase, click) - Math.abs(at - expected));
    if (!index) {
      totals = scores;
      continue;
    }
    const from: number[] = [];
    let best = 0;
    totals = scores.map((score, at) => {
      // The best before this phrase; staying on it costs a little.
      if (at > 0 && totals[at - 1]! > totals[best]!) best = at - 1;
      const stays = at === 0 || totals[at]! - 2 > totals[best]!;
      from.push(stays ? at : best);
      return score + (stays ? totals[at]! - 2 : totals[best]!);
    });
    cameFrom.push(from);
  }
  const path = [totals.indexOf(Math.max(...totals))];
  for (const from of cameFrom.toReversed()) path.unshift(from[path[0]!]!);
  return path;
}
