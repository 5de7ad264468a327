// What the panels of the studio are made of: a field for words, a slider for seconds, and icons.
import { type CSSProperties, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { StudioField } from './fields.ts';
import { HOLD_STEP, MAX_HOLD } from './strip-layout.ts';

export interface WordFieldProps {
  field: StudioField;
  /** What is written there now, also when the page hasn't taken it yet. */
  value: string;
  label: string;
  onChange(text: string): void;
  onBlur(): void;
  multiline?: boolean;
  /** It takes the keyboard, with the caret at `focusAt`. */
  autoFocus?: boolean;
  /**
   * Counted in UTF-16 units. Missing or negative leaves the caret where focusing puts it, and a
   * number past the end lands at the end.
   */
  focusAt?: number;
  /** Its name for guides. */
  guide?: string;
}

const PICKED_MS = 1200;

/**
 * Keeps no text of its own: each keystroke goes out through `onChange` and shows only once the
 * caller hands it back as `value`.
 */
export function WordField(props: WordFieldProps): ReactNode {
  const { field, value, label, onChange, onBlur, multiline, autoFocus, focusAt, guide } = props;
  const box = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const id = useId();
  const [isPicked, setPicked] = useState(false);
  useEffect(() => {
    if (!autoFocus) return;
    const el = box.current!;
    // Focusing alone could make the browser jump, so its scrolling is held back and the next line
    // moves the panel no further than needed.
    el.focus({ preventScroll: true });
    el.scrollIntoView({ block: 'nearest' });
    if (focusAt !== undefined && focusAt >= 0) el.setSelectionRange(focusAt, focusAt);
    setPicked(true);
    const timer = setTimeout(() => setPicked(false), PICKED_MS);
    return () => clearTimeout(timer);
  }, [autoFocus, focusAt]);
  // The capital letter matters: JSX would take a lowercase name for a literal tag. Switching
  // `multiline` on a mounted field makes a new element, which loses focus and caret.
  const Box = multiline ? 'textarea' : 'input';
  return (
    <label htmlFor={id} className={`vs-field${isPicked ? ' is-picked' : ''}`}>
      <span>{label}</span>
      <Box
        ref={box}
        id={id}
        className="ds-field"
        dir="auto"
        {...(multiline && { rows: 4 })}
        maxLength={1000}
        aria-label={label}
        data-path={field.path}
        data-studio-text=""
        data-guide={guide}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onBlur={onBlur}
      />
    </label>
  );
}

export interface HoldSliderProps {
  /** In seconds. */
  value: number;
  label: string;
  /** In words. */
  shown(seconds: number): string;
  onCommit(value: number): void;
}

/** Shows its own value while it is dragged, and tells the new one when it is let go. */
export function HoldSlider({ value, label, shown, onCommit }: HoldSliderProps): ReactNode {
  const [own, setOwn] = useState(value);
  // A value that changes from outside replaces whatever the slider shows, even in the middle of a
  // drag.
  useEffect(() => setOwn(value), [value]);
  // Letting go, a key coming up and losing focus all end here. Dragged from 3 to 4, the pointer's
  // release tells 4; once `value` is 4 too, the later blur tells nothing.
  const commit = () => {
    if (own !== value) onCommit(own);
  };
  // The low end stays on the left in right-to-left languages too. `--f` hands the stylesheet the
  // filled share, from 0 to 1.
  return (
    <label className="vs-field vs-slider">
      <span>
        {label}
        <output>{shown(own)}</output>
      </span>
      <input
        type="range"
        dir="ltr"
        min={0}
        max={MAX_HOLD}
        step={HOLD_STEP}
        value={own}
        aria-label={label}
        aria-valuetext={shown(own)}
        style={{ '--f': own / MAX_HOLD } as CSSProperties}
        onChange={({ target }) => setOwn(target.valueAsNumber)}
        onPointerUp={commit}
        onKeyUp={commit}
        onBlur={commit}
      />
    </label>
  );
}

/**
 * Drawn in the colour of the surrounding text and hidden from screen readers, so the button around
 * it needs a label. A shape in `inner` can override the stroke and fill set here, as play and
 * pause do.
 */
export function iconSvg(inner: ReactNode): ReactNode {
  return (
    <svg
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.9}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {inner}
    </svg>
  );
}

export const ICONS = {
  earlier: iconSvg(<path d="M19 12H5m6-6-6 6 6 6" />),
  later: iconSvg(<path d="M5 12h14m-6-6 6 6-6 6" />),
  copy: iconSvg(<path d="M9 9h11v11H9zM5 15H4V4h11v1" />),
  remove: iconSvg(<path d="M4 7h16M9.5 7V4h5v3M6.5 7l1 13h9l1-13M10 11v5m4-5v5" />),
  undo: iconSvg(<path d="M8 5 4 9l4 4M4 9h10a5.5 5.5 0 0 1 0 11h-3" />),
  play: iconSvg(<path d="M7 4.8v14.4L19 12z" fill="currentColor" />),
  pause: iconSvg(<path d="M8 5v14M16 5v14" strokeWidth={3.4} />),
  redo: iconSvg(<path d="m16 5 4 4-4 4M20 9H10a5.5 5.5 0 0 0 0 11h3" />),
};
