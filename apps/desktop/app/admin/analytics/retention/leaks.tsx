// Where people are lost, the largest loss first.
import type { ReactNode } from 'react';
import type { LeakList } from '#shared/service/admin/analytics/retention.ts';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { RateRows } from './rate.tsx';
import { SoWhat, type SoWhatProps } from './section.tsx';

/**
 * Headings by the key of the leak, with the loss put as what people did or didn't do.
 */
const TITLES = {
  made_nothing: 'Signed up, and had nothing made',
  never_back: 'Signed up, and never came back in the first week',
  made_once: 'Had something made on one day, and on no other',
  faded: 'Came back in the first week, and were gone after a month',
};
/**
 * Unlike the headings, these name what was achieved, because the rates beside them are of those
 * who did it.
 */
const STEPS = {
  made_first_day: 'Made something on the day they signed up',
  made_first_week: 'Made something by the end of the first week',
  back_next_day: 'Back on the next day',
  back_first_week: 'Back within a week',
  again_next_day: 'Made something on the next day, too',
  again_two_weeks: 'Made something again within two weeks',
  there_second_week: 'There in the second week',
  there_month: 'There in the third or fourth week',
};

/**
 * Nothing is sorted here: the rank is the place in the list, so the leaks have to arrive with the
 * largest loss first, or both the numbers and the takeaway on the first card are wrong. With 0 or
 * null people, even the first card makes no such claim. A step with 5 returned of 20 eligible has
 * a rate of 25, and one with nobody eligible has null.
 */
export function Leaks({ leaks }: Pick<LeakList, 'leaks'>): ReactNode {
  return leaks.map(({ key, people, steps }, index) => (
    <LeakCard
      key={key}
      title={labelFor(TITLES, key)}
      people={people}
      note="people lost"
      rank={index + 1}
      takeaway={index === 0 && people ? 'More people are lost here than anywhere else.' : undefined}
      tone="bad"
    >
      <RateRows
        rows={steps.map(({ key: step, eligible, returned }) => ({
          key: step,
          label: labelFor(STEPS, step),
          rate: eligible > 0 ? (returned / eligible) * 100 : null,
          retained: returned,
          n: eligible,
        }))}
      />
    </LeakCard>
  ));
}

/**
 * The tone is borrowed from SoWhat, since it colours nothing but the takeaway.
 */
export interface LeakCardProps extends Pick<SoWhatProps, 'tone'> {
  title: string;
  /** Null when nobody could be measured. */
  people: number | null;
  note: string;
  rank: number;
  /**
   * Left out, the card ends with its children, and `tone` has no effect.
   */
  takeaway?: ReactNode;
  children: ReactNode;
}

/**
 * `data-none` is set for null and for 0 alike, and is absent otherwise. The card takes its rows as
 * children, so it knows nothing of rates.
 */
export function LeakCard({ title, people, note, rank, takeaway, tone, children }: LeakCardProps): ReactNode {
  return (
    <article className="sh-card rt-leak">
      <header>
        <h3>
          <span>{rank}.</span> {title}
        </h3>
        <p data-none={!people || undefined}>
          <b>{fmtInt(people)}</b>
          <small>{note}</small>
        </p>
      </header>
      {children}
      {takeaway && <SoWhat tone={tone}>{takeaway}</SoWhat>}
    </article>
  );
}
