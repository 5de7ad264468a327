// What a run of a scheduled job has said and touched.
import type { ReactNode } from 'react';
import type { JobPage, JobRun } from '#shared/service/admin/jobs.ts';
import { fmtNum } from '../kit/numbers.ts';
import './jobs.css';

/**
 * Draws up to three parts: the log or a line saying there is none, the pages, and whatever else
 * the details hold.
 */
export function RunDetailPanel({ run }: { run: JobRun }): ReactNode {
  // The default stands in for a log that is undefined, so the length can be read below without a
  // check.
  const { log = [], details } = run;
  // Taking `pages` out leaves the rest for the raw JSON. Details of { pages, count: 2 } show just
  // the count there, and details with pages alone show no JSON block.
  const { pages = [], ...others } = details ?? {};
  return (
    <div className="saj-detail">
      {log.length === 0 ? <p className="saj-none">It has said nothing.</p> : <LogTimeline log={log} />}
      {pages.length > 0 && <Pages pages={pages} />}
      {Object.keys(others).length > 0 && (
        <details>
          <summary>Raw details JSON</summary>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it. */}
          <pre tabIndex={0} role="region" aria-label="Raw details JSON">
            {JSON.stringify(others, null, 2)}
          </pre>
        </details>
      )}
    </div>
  );
}

/**
 * The position serves as key, which holds as long as new lines are added at the end. Times are
 * written in the reader's own time zone and without a day; the full value stays in `dateTime`.
 */
function LogTimeline({ log }: { log: NonNullable<JobRun['log']> }): ReactNode {
  return (
    <ol className="saj-log" aria-label="Log">
      {log.map(({ at, text, isError }, index) => (
        <li key={index} data-error={isError}>
          <time dateTime={at}>{new Date(at).toLocaleTimeString()}</time>
          <span>{text}</span>
        </li>
      ))}
    </ol>
  );
}

function Pages({ pages }: { pages: readonly JobPage[] }): ReactNode {
  // Groups come in the order in which each status first appears: done, failed, done gives "2 done"
  // and then "1 failed". No pill can show 0, as a group exists only once it has a page.
  const counts = [...Map.groupBy(pages, ({ status }) => status)];
  return (
    <section aria-label="Pages">
      <p className="saj-counts">
        {counts.map(([status, { length }]) => (
          <CountPill key={status} status={status} count={length} />
        ))}
      </p>
      <ul className="saj-pages">
        {pages.map(({ path, status }, index) => (
          <li key={index}>
            <span dir="auto">{path}</span>
            <span className="saj-item" data-item={status}>
              {status}
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * The same `data-item` value is set here and on the page rows, so one style rule for a status can
 * reach both.
 */
function CountPill({ status, count }: { status: string; count: number }): ReactNode {
  return (
    <span className="saj-count" data-item={status}>
      <b>{fmtNum(count)}</b> <span>{status}</span>
    </span>
  );
}
