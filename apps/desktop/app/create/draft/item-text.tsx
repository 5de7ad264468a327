// A line of a part, which is read until somebody presses it, and a field that grows with its text.
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';

/**
 * Swaps a line between a button that reads as text and a text area, and supplies that area for
 * longer texts too. The text itself stays with the parent: each keystroke goes out through
 * `onChange` and comes back as `value`. Leaving the field closes it unless the text is blank,
 * since an empty button would leave nothing to press.
 */
export function ItemText({ value, onChange }: { value: string; onChange(value: string): void }): ReactNode {
  const [isEdited, setEdited] = useState(value === '');
  // Taken once, at the first render: a line that starts empty opens as a field without pulling the
  // focus to itself.
  const [hadText] = useState(value !== '');
  if (!isEdited) {
    return (
      <button type="button" className="dbd-item-read" data-testid="draft-item" onClick={() => setEdited(true)}>
        {value}
      </button>
    );
  }
  return (
    <AutoText
      value={value}
      onChange={onChange}
      testId="draft-item"
      autoFocus={hadText}
      onBlur={() => setEdited(value.trim() === '')}
    />
  );
}

export interface AutoTextProps {
  value: string;
  onChange(value: string): void;
  label?: string;
  placeholder?: string;
  testId?: string;
  autoFocus?: boolean;
  onBlur?(): void;
}

export function AutoText({
  value,
  onChange,
  label,
  placeholder,
  testId,
  autoFocus,
  onBlur,
}: AutoTextProps): ReactNode {
  const field = useRef<HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the field grows with its text.
  useLayoutEffect(() => {
    const el = field.current;
    if (!el) return;
    // Without this reset `scrollHeight` would not fall below the height set last time, and the
    // field could grow but not shrink.
    el.style.height = 'auto';
    el.style.height = `${el.scrollHeight + 2}px`;
  }, [value]);
  useEffect(() => {
    if (autoFocus) field.current?.focus();
  }, [autoFocus]);
  return (
    <textarea
      ref={field}
      rows={1}
      dir="auto"
      className="dbd-input dbd-area"
      data-testid={testId}
      aria-label={label ?? placeholder}
      placeholder={placeholder}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onBlur={onBlur}
    />
  );
}
