// What the steps of a session are drawn with.
import { type ReactNode, useState } from 'react';
import { CopyButton } from '../kit/copy-button.tsx';
import { fmtNum } from '../kit/numbers.ts';
import type { Tone } from '../kit/tones.ts';
import './ai-sessions.css';
import { type CallSizes, fmtSize, pretty } from './values.ts';

/**
 * The keys have to be in lower case, because statusStyle lowers the status before it looks here.
 */
const TONES: Readonly<Record<string, Tone>> = {
  ok: 'good',
  success: 'good',
  succeeded: 'good',
  error: 'bad',
  failed: 'bad',
  warn: 'warn',
  warning: 'warn',
  running: 'info',
};
/** More marks than that in one text would hold the window up. */
const MOST_MARKS = 5000;

/**
 * "Failed" and "FAILED" both come out as bad. A missing status becomes an empty text, which has no
 * entry and so is neutral.
 */
export function statusStyle(status = ''): Tone {
  return TONES[status.toLowerCase()] ?? 'neutral';
}

/** Finds a text whatever its case. Null for an empty one. */
export function finderFor(q: string): RegExp | null {
  // Escaping makes typed characters such as "(" or "." stand for themselves instead of breaking or
  // widening the pattern. matchAll demands the g flag, but with it test() remembers where it
  // stopped: use a new finder for each test(), or search(), which starts at the beginning.
  return q ? new RegExp(RegExp.escape(q), 'giu') : null;
}

/**
 * Cuts the text at its matches and puts the pieces back in order. For "Go on, go" and "go" the
 * matches are at 0 and 7, which gives an empty text, a marked "Go", " on, ", a marked "go" and an
 * empty end.
 */
export function Highlighted({ text, q = '' }: { text: string; q?: string }): ReactNode {
  const finder = finderFor(q);
  if (!finder) return text;
  const parts: ReactNode[] = [];
  let from = 0;
  // The matches are found one by one as the loop asks for them, so the search itself also stops
  // after MOST_MARKS.
  for (const { 0: found, index } of text.matchAll(finder).take(MOST_MARKS)) {
    parts.push(text.slice(from, index), <mark key={index}>{found}</mark>);
    from = index + found.length;
  }
  // Whatever follows the last mark, including matches beyond the limit, is added as plain text, so
  // nothing of the text is lost.
  return [...parts, text.slice(from)];
}

export interface FieldProps {
  label: string;
  value: unknown;
  q?: string;
}

/**
 * A value without text draws nothing, not even its label. The count is of the text as shown, after
 * pretty, and copying gives that same text without the marks.
 */
export function Field({ label, value, q }: FieldProps): ReactNode {
  const text = pretty(value);
  if (!text) return null;
  return (
    <TextBox label={label} text={text} about={<small>{fmtNum(text.length)} chars</small>}>
      <Highlighted text={text} q={q} />
    </TextBox>
  );
}

export interface TextBoxProps {
  label: string;
  /** What is copied, and shown unless there are `children`. */
  text: string;
  about?: ReactNode;
  isLong?: boolean;
  children?: ReactNode;
}

/**
 * Copying always takes `text`, whatever the children show. That lets Field draw marks inside
 * without changing what lands on the clipboard.
 */
export function TextBox({ label, text, about, isLong, children = text }: TextBoxProps): ReactNode {
  return (
    <div className="sas-field" data-long={isLong || undefined}>
      <div>
        <span className="sas-label">{label}</span>
        {about}
        <CopyButton getText={() => text} />
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it. */}
      <pre tabIndex={0} role="group" aria-label={label}>
        {children}
      </pre>
    </div>
  );
}

/**
 * A side with 0 characters gets no chip, but the running total is shown even when this call has
 * added nothing.
 */
export function SizeChips({ call }: { call: CallSizes }): ReactNode {
  const { inputChars, outputChars, cumChars } = call;
  return (
    <span className="sas-sizes">
      {inputChars > 0 && (
        <span data-size="in" title={`input payload: ${fmtNum(inputChars)} chars`}>
          ↓ {fmtSize(inputChars)}
        </span>
      )}
      {outputChars > 0 && (
        <span data-size="out" title={`output payload: ${fmtNum(outputChars)} chars`}>
          ↑ {fmtSize(outputChars)}
        </span>
      )}
      <span title={`cumulative payload through this call: ${fmtNum(cumChars)} chars`}>
        Σ {fmtSize(cumChars)}
      </span>
    </span>
  );
}

export interface OpenedProps {
  className: string;
  summary: ReactNode;
  children(): ReactNode;
}

/** What is in it may be megabytes: it is drawn when somebody opens it. */
export function Opened({ className, summary, children }: OpenedProps): ReactNode {
  // Follows the browser's own toggle event. Closing takes the content out again, so anything
  // opened within it is closed the next time.
  const [isOpen, setOpen] = useState(false);
  return (
    <details className={className} onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>{summary}</summary>
      {isOpen && children()}
    </details>
  );
}
