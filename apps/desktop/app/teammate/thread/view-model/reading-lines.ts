// How far a computer is with reading the files that it shares, one line for each thing it reads.
import type { ReadingPass } from '#shared/teammate/records/host-event.ts';
import { toBcp47 } from '../../../core/words/locales.ts';

export interface ReadingLine {
  key: string;
  params: Readonly<Record<string, string>>;
  /** From 0 to 1; null for a line that only says what is waited for. */
  progress: number | null;
}

const LINE = 'teammate.thread.reading.';
const PASS_WORD: Readonly<Record<string, string>> = { text: 'text' };
const WAIT_WORD = { battery: 'waitPower', thermal: 'waitCool', 'idle-wait': 'waitIdle' } as const;
const MINUTE = 60_000;

export function perceptionLines(passes: readonly ReadingPass[], locale = 'en'): ReadingLine[] {
  const lines = new Map<string, ReadingLine>();
  for (const reported of passes) {
    // Object() turns null or undefined into an empty object, so a malformed report drops out at
    // the next check instead of throwing here.
    const { pass = '', paused, etaMs, ...counts } = Object(reported) as Partial<ReadingPass>;
    if (!Object.hasOwn(PASS_WORD, pass)) continue;
    const total = wholeOf(counts.total);
    const done = Math.min(total, wholeOf(counts.done));
    // Leaves out finished passes and those with nothing to read, paused or not. Past this point
    // the total is at least 1, so the progress can't become 0 / 0.
    if (done === total) continue;
    const isWaiting = paused !== undefined && Object.hasOwn(WAIT_WORD, paused);
    const word = isWaiting ? WAIT_WORD[paused] : PASS_WORD[pass]!;
    // The first pass to claim a word keeps its line, since the word makes the key.
    if (lines.has(word)) continue;
    if (isWaiting) {
      lines.set(word, { key: LINE + word, params: {}, progress: null });
      continue;
    }
    // 20 seconds give 1 and the key's ending "Minute"; 90 seconds round to 2 and give "Minutes".
    // Without a positive estimate it is 0, and both the ending and the parameter are left out.
    const minutes = etaMs && etaMs > 0 ? Math.max(1, Math.round(etaMs / MINUTE)) : 0;
    lines.set(word, {
      key: `${LINE}${word}${minutes > 1 ? 'Minutes' : minutes ? 'Minute' : ''}`,
      params: {
        done: numberIn(locale, done),
        total: numberIn(locale, total),
        ...(minutes > 0 && { minutes: String(minutes) }),
      },
      progress: done / total,
    });
  }
  return [...lines.values()];
}

/**
 * Missing, unreadable and negative counts become 0, and fractions are cut: 3.9 gives 3.
 */
function wholeOf(count: unknown): number {
  return Math.max(0, Math.floor(Number(count) || 0));
}

function numberIn(locale: string, count: number): string {
  try {
    return count.toLocaleString(toBcp47(locale));
  } catch {
    return String(count);
  }
}
