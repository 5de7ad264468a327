// Over how many days the figures look back.
import type { CSSProperties, KeyboardEvent, ReactNode } from 'react';
import { RANGES } from '../skeletons/analytics-range.ts';
import './range-switch.css';

export interface RangeSwitchProps {
  value: number;
  onChange(range: number): void;
  /** One for each range, in their order. */
  labels: readonly string[];
  /** What is chosen here, for screen readers. */
  aria: string;
}

export function RangeSwitch({ value, onChange, labels, aria }: RangeSwitchProps): ReactNode {
  // `value` has to be one of RANGES; for another number this is -1 and no button is checked.
  const chosen = (RANGES as readonly number[]).indexOf(value);
  const move = (event: KeyboardEvent<HTMLElement>): void => {
    const group = event.currentTarget;
    // Where text runs from right to left the later ranges lie to the left, so the left arrow must
    // step on and the right arrow back.
    const forward = getComputedStyle(group).direction === 'rtl' ? -1 : 1;
    const steps: Record<string, number> = {
      ArrowDown: 1,
      ArrowUp: -1,
      ArrowRight: forward,
      ArrowLeft: -forward,
      Home: -RANGES.length,
      End: RANGES.length,
    };
    const step = steps[event.key];
    if (step === undefined) return;
    event.preventDefault();
    // Home and End are steps as long as the whole row, and the clamp makes them land on an end.
    // With four ranges and place 2 chosen, Home gives 2 - 4 = -2, so 0, and End gives 2 + 4 = 6,
    // so 3.
    const next = Math.min(RANGES.length - 1, Math.max(0, chosen + step));
    if (next !== chosen) onChange(RANGES[next]!);
    // Focus is moved by hand, as a new `tabIndex` alone wouldn't take it along.
    group.querySelectorAll<HTMLElement>('[role="radio"]')[next]?.focus();
  };
  return (
    <div
      className="ds-range"
      role="radiogroup"
      aria-label={aria}
      style={{ '--ds-range-i': chosen, '--ds-range-n': RANGES.length } as CSSProperties}
      onKeyDown={move}
    >
      <span className="ds-range-thumb" aria-hidden="true" />
      {RANGES.map((range, at) => (
        <button
          key={range}
          type="button"
          role="radio"
          aria-checked={at === chosen}
          tabIndex={at === chosen ? 0 : -1}
          onClick={() => onChange(range)}
        >
          {labels[at]}
        </button>
      ))}
    </div>
  );
}
