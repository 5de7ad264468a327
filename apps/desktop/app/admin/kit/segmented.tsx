// A row of tabs, one of which is chosen. Arrow keys go from one to the next.
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { fmtNum } from './numbers.ts';
import './pieces.css';
import { type Tone, toned } from './tones.ts';

export interface SegmentedOption<Id extends string> {
  id: Id;
  label: ReactNode;
  /** Shown when it is above 0. */
  count?: number;
  tone?: Tone;
}

export interface SegmentedProps<Id extends string> {
  /** What is chosen here, for screen readers. */
  label?: string;
  value: Id;
  options: readonly SegmentedOption<Id>[];
  onChange(id: Id): void;
}

/**
 * Keys that aren't listed here, nor Home or End, move nothing.
 */
const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowLeft: -1 };

/**
 * Holds no choice itself: a click or key reports an id, and the tab changes once the caller passes
 * it back as `value`. Only one tab is in the Tab order, the chosen one, or the first when `value`
 * matches none.
 */
export function Segmented<Id extends string>(props: SegmentedProps<Id>): ReactNode {
  const { label, value, options, onChange } = props;
  const list = useRef<HTMLDivElement>(null);
  const chosen = options.findIndex(({ id }) => id === value);
  const step = (event: KeyboardEvent): void => {
    // Home gives 0, which `??` lets through. An unknown key adds NaN, so the sum is NaN and the
    // key keeps its usual effect.
    const to = { Home: 0, End: options.length - 1 }[event.key] ?? chosen + (STEPS[event.key] ?? Number.NaN);
    if (Number.isNaN(to)) return;
    event.preventDefault();
    // Wraps at both ends. With three tabs, right from the last is (3 + 3) % 3 = 0, and left from
    // the first is (-1 + 3) % 3 = 2.
    const index = (to + options.length) % options.length;
    // Tabs are drawn in the order of `options`, so one index serves for both the element and its
    // id.
    list.current?.querySelectorAll<HTMLElement>('[role="tab"]')[index]?.focus();
    onChange(options[index]!.id);
  };
  return (
    <div ref={list} className="sa-segmented" role="tablist" aria-label={label} onKeyDown={step}>
      {options.map(({ id, label: name, count = 0, tone }, index) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === value}
          tabIndex={index === Math.max(0, chosen) ? 0 : -1}
          onClick={() => onChange(id)}
        >
          {name}
          {count > 0 && (
            <span className="sa-count" {...(tone && toned(tone))}>
              {fmtNum(count)}
            </span>
          )}
        </button>
      ))}
    </div>
  );
}
