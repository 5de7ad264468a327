// Everything that is made by these flows, by where it was begun.
import type { ReactNode } from 'react';
import type { EntryRow } from '#shared/service/admin/analytics/create-flows.ts';
import { Card } from '../sheet/figures.tsx';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { entrySections, type ViewRow } from './entry-sections.ts';
import { leftAtLabel } from './leave-labels.ts';

/**
 * Shows the runs of all flows by where they began, with a row for each thing that can be made. The
 * grouping and adding is done by entrySections. A section's sums and the rows that have runs go to
 * the same Finished, so both rates are worked out in one way. A row without runs stays in the list
 * and says “none”.
 */
export function EntriesCard({ entries }: { entries: readonly EntryRow[] }): ReactNode {
  return (
    <Card
      title="All flows, by where they begin"
      subtitle="How many have finished, and where the others were left most often."
      wide
      index={4}
    >
      <div className="cf-entries">
        {entrySections(entries).map(({ entry, title, rows, ...all }) => (
          <section key={entry}>
            <h3>
              <span>{title}</span>
              <Finished {...all} />
              <small>of {plural(all.started, 'run', 'runs')}</small>
            </h3>
            <ul>
              {rows.map((row) => (
                <Row {...row} key={row.key} />
              ))}
            </ul>
          </section>
        ))}
      </div>
    </Card>
  );
}

function Row({ label, leave, ...counts }: ViewRow): ReactNode {
  // Read out of counts and not taken from the parameters, because counts has to go whole to
  // Finished.
  const { started } = counts;
  return (
    <li data-none={started === 0 || undefined}>
      <span>{label}</span>
      {started === 0 ? <small>none</small> : <Finished {...counts} />}
      {started > 0 && (
        <small>
          of {fmtInt(started)}
          {leave && ` · ${fmtInt(leave.n)} left at: ${leftAtLabel(leave.key)}`}
        </small>
      )}
    </li>
  );
}

function Finished({ started, finished, going }: Record<'started' | 'finished' | 'going', number>): ReactNode {
  // A run that is still going may yet finish, so it isn't held against the rate: 10 started, 6
  // finished and 2 going give 6 of 8.
  const { pct } = rate(finished, started - going);
  return (
    <span className="cf-finished">
      {fmtInt(finished)}
      {pct !== null && (
        <>
          {' · '}
          <b>{pct}</b>
        </>
      )}
      {going > 0 && <small title="Still going — not counted in the rate yet"> +{fmtInt(going)} going</small>}
    </span>
  );
}
