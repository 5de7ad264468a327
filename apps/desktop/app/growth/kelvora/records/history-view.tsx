// What has happened to a company, the newest first.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { kl } from '../frame/kl.ts';
import { shortDate } from '../kit/when.ts';
import { type HistoryRow, historyRows } from './history-rows.ts';
import './records.css';

export interface HistoryViewProps {
  company: string;
  /** Another one asks anew: the record has changed. */
  revision: string | number;
  /** Stands above the history. */
  children?: ReactNode;
}

export function HistoryView(props: HistoryViewProps): ReactNode {
  // The key makes another company start from a fresh component. Without it, the last answer that
  // keepsLast holds on to could stand under the wrong company until the new one arrives.
  return <CompanyHistory key={props.company} {...props} />;
}

function CompanyHistory({ company, revision, children }: HistoryViewProps): ReactNode {
  // Company and revision form one key together, so a new revision of the same company asks again.
  // The rows read before stay in view meanwhile, and also next to the alert when the new request
  // fails.
  const events = useAnswer(
    'history',
    `${company} ${revision}`,
    () => kl.events(company),
    'The history could not be read.',
    { keepsLast: true },
  );
  // Stays empty until there is an answer, which is when the skeleton shows. An answer without
  // events gives an empty list, which is truthy, and so leads to the note instead.
  const rows = events.answer && historyRows(events.answer.events);
  return (
    <div className="kl-light-history">
      {children}
      {events.failure && (
        <EmptyNote role="alert" action={<Button onClick={() => void events.again()}>Try again</Button>}>
          {events.failure}
        </EmptyNote>
      )}
      {!rows && !events.failure && <Skeleton h={160} />}
      {rows?.length === 0 && <EmptyNote>Nothing has happened yet.</EmptyNote>}
      {rows && rows.length > 0 && <Rows rows={rows} />}
    </div>
  );
}

function Rows({ rows }: { rows: readonly HistoryRow[] }): ReactNode {
  // A Map keeps the order in which its keys were first met, so the days run as the rows do, newest
  // first. A row of several moves stands under the day of its newest event.
  const days = Map.groupBy(rows, ({ event }) => shortDate(event.createdAt));
  return [...days].map(([day, ofDay]) => (
    <section key={day} aria-label={day}>
      <h3>{day}</h3>
      <ol>
        {ofDay.map(({ event, line, sub, n }) => (
          <li key={event.id}>
            <p>{line}</p>
            <small>
              {sub}
              {n > 1 && line.includes('→') && ` · in ${n} moves`}
            </small>
          </li>
        ))}
      </ol>
    </section>
  ));
}
