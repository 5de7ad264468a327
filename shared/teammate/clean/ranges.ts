import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import type { TextRange } from '../records/offers.ts';

/** Marked places of a text, in order and beside each other; nothing when there are none. */
export function clampRanges(raw: unknown, text: string): TextRange[] | undefined {
  if (!Array.isArray(raw) || !text) return undefined;
  const kept: TextRange[] = [];
  for (const range of raw) {
    if (!Array.isArray(range) || range.length !== 2 || !range.every(Number.isInteger)) continue;
    const start = Math.max(0, range[0]);
    const end = Math.min(text.length, range[1]);
    if (start >= end || start < (kept.at(-1)?.[1] ?? 0)) continue;
    kept.push([start, end]);
    if (kept.length === TEAMMATE_LIMITS.highlightsMax) break;
  }
  return kept.length ? kept : undefined;
}
