// Answers that a panel of AIs grades, as it happens.
import type { ReactNode } from 'react';
import type { GradingRun, GradingWork } from '#shared/service/admin/jobs.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import '../../core/staff/staff.css';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { StatTile } from '../kit/pieces.tsx';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import { GradingJobs } from './grading-jobs.tsx';
import { GradingRuns } from './grading-runs.tsx';
import './jobs.css';

/**
 * Polls the state of grading and lays it out as tiles, jobs and runs. One response feeds all
 * three, so they show the same moment. The parts below fetch no lists of their own: after a stop,
 * the jobs call the `refresh` of this poll, which renews the tiles and runs too.
 */
const REFRESH_MS = 5000;

export function SysAdminGrading(): ReactNode {
  const live = usePolledFetch<GradingWork>('/api/v1/sys-admin/grading', REFRESH_MS);
  // The skeleton needs both a missing `data` and `loading`, so a later refresh does not blank what
  // is already on the screen.
  const { data, loading } = live;
  return (
    <div className="pst-section">
      <LiveHead title="Grading" live={live} />
      {!data && loading && <Skeleton h={320} r={10} />}
      {data && (
        <>
          <Summary runs={data.runs} />
          <GradingJobs jobs={data.jobs} refresh={live.refresh} />
          <GradingRuns runs={data.runs} configuredSize={data.panel.configuredSize} />
        </>
      )}
    </div>
  );
}

function Summary({ runs }: { runs: readonly GradingRun[] }): ReactNode {
  // Adds up one figure over the runs and gives 0 for an empty list. "At work" uses it to count: an
  // unfinished run adds 1 and a finished one 0, so two open runs out of three give 2.
  const sum = (countOf: (run: GradingRun) => number) => runs.reduce((all, run) => all + countOf(run), 0);
  // Kept by itself because the tile needs the raw number for its tone as well as the formatted
  // text.
  const needReview = sum((run) => run.needReview);
  return (
    <div className="saj-tiles">
      <StatTile label="At work" value={sum(({ finishedAt }) => Number(!finishedAt))} sub="runs" />
      <StatTile label="Answers" value={fmtNum(sum(({ answers }) => answers))} sub="in 24 hours" />
      <StatTile label="Verdicts" value={fmtNum(sum((run) => run.panelVerdicts))} sub="by whole panels" />
      <StatTile
        label="Need review"
        value={fmtNum(needReview)}
        sub="by a teacher"
        tone={needReview > 0 ? 'warn' : undefined}
      />
    </div>
  );
}
