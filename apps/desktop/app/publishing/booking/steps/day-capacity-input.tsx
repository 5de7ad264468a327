// How many people one day takes at once.
import { type ReactNode, useEffect, useState } from 'react';
import { useDraft } from './use-draft.ts';

export interface DayCapacityInputProps {
  current: number;
  disabled: boolean;
  /** Something else is being saved: what is typed meanwhile is committed afterwards. */
  waits?: boolean;
  testId: string;
  ariaLabel: string;
  onCommit(value: number): void;
}

const MOST = 999;

export function DayCapacityInput(props: DayCapacityInputProps): ReactNode {
  const { current, disabled, waits = false, testId, ariaLabel, onCommit } = props;
  const [text, type] = useDraft(String(current));
  // The number still to be sent, or null for none. 0 is a real capacity, hence the comparison with
  // null in the effect.
  const [held, setHeld] = useState<number | null>(null);

  useEffect(() => {
    if (held === null || waits) return;
    // Emptied before the commit, so that a later run of the effect, as with a new `onCommit`,
    // doesn't send the number twice.
    setHeld(null);
    onCommit(held);
  }, [held, waits, onCommit]);

  const commit = (): void => {
    const typed = Number.parseInt(text, 10);
    // "1200" becomes 999, "-3" becomes 0, and an empty field goes back to `current`.
    const value = Number.isNaN(typed) ? current : Math.min(MOST, Math.max(0, typed));
    type(String(value));
    if (value !== current) setHeld(value);
  };
  return (
    <input
      className="ds-field bk-number"
      type="number"
      inputMode="numeric"
      min={0}
      max={MOST}
      value={text}
      disabled={disabled}
      data-testid={testId}
      aria-label={ariaLabel}
      onFocus={(event) => event.target.select()}
      onChange={(event) => type(event.target.value)}
      onBlur={commit}
      onKeyDown={(event) => {
        // Leaving the field is what commits, so Enter only leaves it and the number isn't
        // committed twice.
        if (event.key === 'Enter') event.currentTarget.blur();
      }}
    />
  );
}
