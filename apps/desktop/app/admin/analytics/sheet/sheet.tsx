// A sheet of figures: its question, one sentence that answers it, the controls, and then the cards. It shows what comes before it
// is there, dims figures that are no longer asked for, and says why there are none.
import type { ReactNode } from 'react';
import type { SheetWindow } from '#shared/service/admin/analytics/window.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { LiveFreshness } from './freshness.tsx';
import { shortDay } from './numbers.ts';
import type { Figures } from './read-figures.ts';
import './sheet.css';

export interface SheetProps<Value> {
  question: string;
  figures: Figures<Value>;
  controls?: ReactNode;
  /** The sentence that answers the question. */
  lede?(value: Value): ReactNode;
  /** The cards. */
  children(value: Value): ReactNode;
}

export function Sheet<Value extends object>(props: SheetProps<Value>): ReactNode {
  const { question, figures, controls, lede, children } = props;
  const { answer, failure, isBusy, again, live } = figures;
  const hasFailed = failure !== null && !isBusy;
  const shown = hasFailed ? undefined : answer;
  return (
    <div className="sh-sheet">
      <header>
        <h1>{question}</h1>
        {lede && shown && <p data-old={isBusy || undefined}>{lede(shown)}</p>}
        {lede && isBusy && !shown && <Skeleton w="60%" h={20} />}
      </header>
      <div className="sh-controls">
        {controls}
        <span>
          {live ? <LiveFreshness live={live} /> : shown && <WindowDates of={shown} />}
          <Button look="outline" onClick={() => void again()}>
            Refresh
          </Button>
        </span>
      </div>
      {hasFailed && <Unread failure={failure} again={again} />}
      {isBusy && !shown && <Coming />}
      {shown && (
        <div className="sh-cards" data-old={isBusy || undefined} aria-busy={isBusy}>
          {children(shown)}
        </div>
      )}
    </div>
  );
}

/** The days that the figures are of, which aren't those of the controls while others are asked for. */
function WindowDates({ of }: { of: object }): ReactNode {
  const { window } = of as { window?: SheetWindow };
  return (
    window && (
      <small>
        {shortDay(window.since)} to {shortDay(window.until)}, UTC
      </small>
    )
  );
}

function Coming(): ReactNode {
  return (
    <div className="sh-cards" role="status" aria-label="Loading">
      <div className="sh-card" data-wide>
        <Skeleton h={96} r={10} />
      </div>
      {[280, 280].map((height, index) => (
        <div className="sh-card" key={index}>
          <Skeleton h={height} r={10} />
        </div>
      ))}
    </div>
  );
}
