// How much there was on each of the last days, as bars.
import type { ReactNode } from 'react';
import './day-bars.css';

export interface DayBar {
  date: string;
  count: number;
  /** Under the pointer. */
  tip?: string;
  isWeekend?: boolean;
  /** Stands out among the others. */
  isBusiest?: boolean;
}

export interface DayBarsProps {
  /** The newest last. */
  days: readonly DayBar[];
  /** What they tell, for those who don't see them. */
  label: string;
  /** Below the first day and the last. */
  ends: readonly [string, string];
  heightPx?: number;
  /** Of the day under the pointer; null when there is none. */
  onPoint?(at: number | null): void;
}

/** So much, in hundredths, is drawn of a day with anything in it. */
const LEAST_HEIGHT = 3;

export function DayBars({ days, label, ends, heightPx = 140, onPoint }: DayBarsProps): ReactNode {
  const most = Math.max(1, ...days.map(({ count }) => count));
  return (
    <>
      <div
        className="ds-days"
        role="img"
        aria-label={label}
        style={{ height: heightPx }}
        onPointerLeave={() => onPoint?.(null)}
      >
        {days.map(({ date, count, tip, isWeekend, isBusiest }, at) => (
          <span
            key={date}
            title={tip}
            data-weekend={isWeekend || undefined}
            data-busiest={isBusiest || undefined}
            onPointerEnter={() => onPoint?.(at)}
          >
            <i style={{ height: `${count && Math.max(LEAST_HEIGHT, (count / most) * 100)}%` }} />
          </span>
        ))}
      </div>
      <div className="ds-days-ends" aria-hidden="true">
        <span>{ends[0]}</span>
        <span>{ends[1]}</span>
      </div>
    </>
  );
}
