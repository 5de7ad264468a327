// One run, with its calls. One that waits or is at work can be stopped here.
import { type ReactNode, useState } from 'react';
import { sessionIdOf } from '#shared/service/admin/ai-sessions.ts';
import type { GenRunDetail, GenRunRow } from '#shared/service/admin/generation.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { StatTile } from '../kit/pieces.tsx';
import { SectionLink } from '../kit/section-link.tsx';
import { VendorPill } from '../kit/vendor-pill.tsx';
import { fmtTime } from '../machines/machine-words.ts';
import { adminFetch } from '../requests/admin-fetch.ts';
import { fmtSec } from './durations.ts';
import './generation.css';
import { OutcomeChip } from './outcomes.tsx';
import { ActorBadge, CountryCell, FailureReason, RoutingSplit, StatusPill } from './run-pieces.tsx';
import { fmtUsd } from './usage.ts';

/**
 * Shows one run with its facts, its failure if there is one, and a table of its calls, and lets
 * staff kill it while it is open. The view draws from the `run` it is given and keeps no copy, so
 * a change becomes visible only when `load` makes the parent pass a new one. Killing goes through
 * `useKill`, which asks first, then sends the request, tells the outcome in a toast and calls
 * `load`. Its busy flag is the only state held here.
 */
const log = createLogger('sys-admin-gen-runs');
/**
 * Counted in characters, not words: it caps how much of a refused answer's body goes into the
 * toast.
 */
const MOST_WORDS = 160;

/**
 * Takes only the status, so that a row of a list can be asked as well as a whole run. A status
 * other than these two counts as closed.
 */
export const isOpenRun = ({ status }: Pick<GenRunRow, 'status'>): boolean =>
  status === 'QUEUED' || status === 'RUNNING';

export interface GenRunDetailViewProps {
  run: GenRunDetail;
  /** Reads it anew. */
  load(): Promise<void>;
}

/**
 * The button stays while a kill is under way even if the reloaded run is no longer open. Without
 * `isKilling` in that condition it would vanish as soon as `load` brought the new status, before
 * the kill had finished. A run without a page path is headed by its id, and one without calls gets
 * a dash instead of an empty row of pills.
 */
export function GenRunDetailView({ run, load }: GenRunDetailViewProps): ReactNode {
  const { t } = useTranslation();
  const { isKilling, kill } = useKill(run.generationId, load);
  return (
    <>
      <div className="pst-head">
        <h2 dir="auto">{run.pagePath || run.generationId}</h2>
        <StatusPill status={run.status} />
      </div>
      <FailureReason {...run} />
      {(isOpenRun(run) || isKilling) && (
        <div className="pst-buttons">
          <Button look="danger" busy={isKilling} onClick={() => void kill()}>
            {t('sysadmin.genRuns.killConfirmLabel')}
          </Button>
        </div>
      )}
      <div className="sag-tiles">
        <StatTile label="Calls" value={run.callCount} />
        <StatTile label="At work" value={fmtSec(run.runSec)} />
        <StatTile label="Cost" value={fmtUsd(run.costUsd)} />
      </div>
      <dl className="sag-facts">
        <KV label="For">{run.person || '—'}</KV>
        <KV label="Who that is">
          <ActorBadge actorType={run.actorType} />
        </KV>
        <KV label="Country">
          <CountryCell code={run.country} />
        </KV>
        <KV label="Asked for">{fmtTime(run.createdAt)}</KV>
        <KV label="Mostly by">
          <VendorPill vendor={run.vendor} />
        </KV>
        <KV label="Answered by">{run.callCount > 0 ? <RoutingSplit {...run} /> : '—'}</KV>
        <KV label="Id">{run.generationId}</KV>
        <KV label="What it was sent">
          <SectionLink
            to={`/sys-admin/agentic-test?sessionId=${sessionIdOf(run.generationId)}`}
            needs="isAdmin"
          >
            Its session
          </SectionLink>
        </KV>
      </dl>
      <Calls calls={run.calls} />
    </>
  );
}

function KV({ label, children }: { label: string; children: ReactNode }): ReactNode {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}

/**
 * Tokens in and out are shown as one sum, and time is turned from milliseconds into seconds with
 * one decimal, so 2400 becomes "2.4 s". The time of the call is only in the title of its first
 * cell. The two groups of heads must keep the order of the cells below them; the second group is
 * the numeric one.
 */
function Calls({ calls }: Pick<GenRunDetail, 'calls'>): ReactNode {
  if (calls.length === 0) return <EmptyNote title="There are no calls of it." />;
  return (
    <TableScroll>
      <table className="ds-table sag-table" aria-label="Calls">
        <thead>
          <tr>
            {['Call', 'Vendor', 'Outcome'].map((head) => (
              <th key={head} scope="col">
                {head}
              </th>
            ))}
            {['Time', 'Tokens', 'Cost'].map((head) => (
              <th key={head} scope="col" data-numeric="">
                {head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {calls.map(({ id, at, callId, vendor, outcome, fellBack, ms, tokensIn, tokensOut, costUsd }) => (
            <tr key={id}>
              <td title={fmtTime(at)}>{callId}</td>
              <td>
                <VendorPill vendor={vendor} />
              </td>
              <td>
                <OutcomeChip outcome={outcome}>{outcome}</OutcomeChip>
                {fellBack && <small>fell back</small>}
              </td>
              <td data-numeric="">{(ms / 1000).toFixed(1)} s</td>
              <td data-numeric="">{fmtNum(tokensIn + tokensOut)}</td>
              <td data-numeric="">{fmtUsd(costUsd)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}

/**
 * `kill` is the outer step that asks and keeps the busy flag, and `send` is the inner one that
 * talks to the server. Failures from both paths, a refused answer and a thrown error, end in the
 * same toast through `failed`.
 */
function useKill(id: string, load: () => Promise<void>): { isKilling: boolean; kill(): Promise<void> } {
  const { t } = useTranslation();
  const [isKilling, setKilling] = useState(false);
  const failed = (error: string) => showToast(t('sysadmin.genRuns.killError', { error }), { kind: 'error' });

  async function send(): Promise<void> {
    // The id is encoded because it may contain a slash: "gen/1" goes out as "gen%2F1" and stays
    // one segment.
    const path = `/api/v1/sys-admin/analytics/gen-runs/${encodeURIComponent(id)}/kill`;
    const answer = await adminFetch(path, { method: 'POST' });
    if (!answer.ok) {
      // A body that cannot be read counts as no words, so the status is still reported. With
      // words, a 409 reads "HTTP 409 — " and up to 160 characters; without them the dash is left
      // out too.
      const words = (await answer.text().catch(() => '')).slice(0, MOST_WORDS);
      failed(`HTTP ${answer.status}${words && ` — ${words}`}`);
      // A refused kill ends here without `load`, so the run stays on the screen as it was.
      return;
    }
    // A body that is not JSON becomes null, and `Object(null)` is an empty object, so taking it
    // apart does not throw. `killed` is then undefined and the notice for nothing killed is shown.
    const { killed, priorStatus } = Object(await answer.json().catch(() => null)) as Record<string, unknown>;
    // Only a literal true counts as killed. Otherwise the text is given the earlier status, or
    // "done" if the answer names none.
    if (killed === true) showToast(t('sysadmin.genRuns.killSuccess'), { kind: 'success' });
    else showToast(t('sysadmin.genRuns.killNoop', { status: priorStatus || 'done' }), { kind: 'info' });
    // Awaited, so the button stays busy until the reload has settled. It runs for a kill that
    // found nothing to do as well, since the run on the screen is then out of date.
    await load();
  }

  async function kill(): Promise<void> {
    const isSure = await showConfirmOverlay(t('sysadmin.genRuns.killConfirm'), {
      title: t('sysadmin.genRuns.killTitle'),
      confirmLabel: t('sysadmin.genRuns.killConfirmLabel'),
      danger: true,
    });
    // Nothing has been changed yet, so a refusal leaves no busy flag to take back.
    if (!isSure) return;
    setKilling(true);
    try {
      await send();
    } catch (error) {
      // Reached when something throws, such as a request that fails outright. An answer with an
      // error status does not come here, because `send` has already reported it.
      log.error('failed to kill gen job', error);
      failed(error instanceof Error ? error.message : String(error));
    }
    // Reached after success and failure alike, since the catch does not throw again.
    setKilling(false);
  }
  return { isKilling, kill };
}
