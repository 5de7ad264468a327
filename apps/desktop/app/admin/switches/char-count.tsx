// How much of the room for a prompt its text takes.
import type { ReactNode } from 'react';
import { MAX_PROMPT_CHARS } from '#shared/service/prompt-links.ts';

/**
 * The share of the limit above which the count begins to warn.
 */
const NEARLY_FULL = 0.9;

/**
 * A text of exactly the limit still fits. `length` counts UTF-16 units, so most emoji take two or
 * more.
 */
export const isTooLong = (text: string): boolean => text.length > MAX_PROMPT_CHARS;

export function CharCount({ text }: { text: string }): ReactNode {
  const limit = MAX_PROMPT_CHARS.toLocaleString();
  const over = text.length - MAX_PROMPT_CHARS;
  // With a limit of 1,000, for example, 900 is still muted, 901 to 1,000 warn, and 1,001 is
  // danger.
  const tone = over > 0 ? 'danger' : text.length > MAX_PROMPT_CHARS * NEARLY_FULL ? 'warn' : 'muted';
  return (
    <p className="sas-count" data-tone={tone}>
      {text.length.toLocaleString()} / {limit} characters
      {over > 0 && (
        <strong>
          {` — ${over.toLocaleString()} too many. Saving is blocked: the composer cuts anything past ${limit}, so the end of this prompt would never reach the reader.`}
        </strong>
      )}
    </p>
  );
}
