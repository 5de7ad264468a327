// Values of a session's steps, as staff read them.
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { inOrder } from './call-latency.ts';
import { stepChannel } from './channels.ts';
import { logPretty } from './log-text.ts';

/** A text as it is, and the lines of texts in anything else as lines. Empty for what is missing. */
export function pretty(value: unknown): string {
  if (value === undefined || value === null) return '';
  return typeof value === 'string' ? value : logPretty(value);
}

/** "850", "12.3k", "4.8M" */
export function fmtSize(chars: number): string {
  if (chars < 1000) return String(chars);
  // 999,950 would round to "1000.0k".
  return chars < 999_950 ? `${(chars / 1000).toFixed(1)}k` : `${(chars / 1e6).toFixed(1)}M`;
}

export interface CallSizes {
  inputChars: number;
  outputChars: number;
  /** Of all calls up to this one, with it. */
  cumChars: number;
}

/** By the numbers of the steps that an AI was sent, or has sent. */
export function callSizes(steps: readonly AiStep[]): Map<number, CallSizes> {
  const sizes = new Map<number, CallSizes>();
  let cumChars = 0;
  for (const { seq, type, input, output } of inOrder(steps)) {
    if (stepChannel(type).kind !== 'ai') continue;
    const [inputChars, outputChars] = [charsIn(input), charsIn(output)];
    cumChars += inputChars + outputChars;
    sizes.set(seq, { inputChars, outputChars, cumChars });
  }
  return sizes;
}

/** Of all texts in a value. Megabytes aren't written anew to be counted. */
function charsIn(value: unknown): number {
  if (typeof value === 'string') return value.length;
  if (typeof value !== 'object' || value === null) return 0;
  return Object.values(value).reduce((sum: number, one) => sum + charsIn(one), 0);
}
