// What a run is shown by, in its list and when it is opened.
import type { ReactNode } from 'react';
import type { GenRunRow } from '#shared/service/admin/generation.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { countryName } from '../countries/names.ts';
import { Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { parseFailure } from './failure.ts';
import './generation.css';

/**
 * Small pieces that turn the fields of a run into pills, badges and short texts. They hold no
 * state: each works from its props, and most look up their words by a key built or chosen from the
 * value. Missing values are handled here, by a dash, by the kind "unknown" or by rendering
 * nothing, so callers can pass fields on unchecked.
 */
export const RUN_STATUSES = ['COMPLETED', 'RUNNING', 'QUEUED', 'FAILED', 'CANCELLED'] as const;
export const ACTOR_KINDS = ['admin', 'dogfood', 'test', 'user', 'guest'] as const;
/**
 * Decides only which hint a badge carries. A kind outside this set, "unknown" included, gets the
 * hint for real people.
 */
const INTERNAL_ACTOR_TYPES: ReadonlySet<string> = new Set(['admin', 'dogfood', 'test']);

/**
 * Statuses without an entry are drawn with no tone. The raw status is also put on the wrapper as
 * `data-status`, where a stylesheet can reach it.
 */
const STATUS_TONES: Readonly<Record<string, Tone>> = { COMPLETED: 'good', FAILED: 'bad' };

/** "sysadmin.genRuns.statusCompleted" */
export function statusKey(status: string): string {
  // Only the first letter keeps its case, so "RUNNING" ends in "statusRunning". The status is not
  // checked against `RUN_STATUSES`: a new one gives a new key, which needs its own words.
  return `sysadmin.genRuns.status${status.slice(0, 1)}${status.slice(1).toLowerCase()}`;
}

export function StatusPill({ status }: { status?: string | null }): ReactNode {
  const { t } = useTranslation();
  if (!status) return <span className="sag-none">—</span>;
  return (
    <span className="sag-status" data-status={status}>
      <Pill tone={STATUS_TONES[status]}>{t(statusKey(status))}</Pill>
    </span>
  );
}

type Routed = Pick<GenRunRow, 'callCount' | 'localCount' | 'claudeCount' | 'fallbackCount'>;

/**
 * Splits the calls of a run by who answered them. The fallback count is not part of the sum; it is
 * shown beside the others as a separate fact about the same calls.
 */
export function RoutingSplit({ callCount, localCount, claudeCount, fallbackCount }: Routed): ReactNode {
  const { t } = useTranslation();
  // What neither local nor Claude accounts for. Of 10 calls with 6 local and 3 Claude, 1 is left.
  // The counts can add up to more than the total, and the floor at 0 keeps a negative number out.
  const other = Math.max(0, callCount - localCount - claudeCount);
  // A count of 0 yields false, which React renders as nothing. The count is handed over as a
  // string, as the parameters of the text.
  const pill = (vendor: string, key: string, count: number): ReactNode =>
    count > 0 && (
      <span className="sa-vendor" data-vendor={vendor}>
        {t(key, { count: String(count) })}
      </span>
    );
  return (
    <span className="sag-split">
      {pill('local', 'sysadmin.genRuns.localSplit', localCount)}
      {pill('anthropic', 'sysadmin.genRuns.claudeSplit', claudeCount)}
      {pill('other', 'sysadmin.genRuns.otherSplit', other)}
      {pill('fallback', 'sysadmin.genRuns.fallbackBadge', fallbackCount)}
    </span>
  );
}

/** Says what the pills of `RoutingSplit` mean. */
export function Legend(): ReactNode {
  // The `data-vendor` values must match those in `RoutingSplit`, or the legend would show other
  // colours than the pills it explains.
  const { t } = useTranslation();
  return (
    <p className="sag-legend">
      <span>
        <span className="sa-vendor" data-vendor="local">
          local
        </span>{' '}
        {t('sysadmin.genRuns.legendLocal')}
      </span>
      <span>
        <span className="sa-vendor" data-vendor="anthropic">
          Claude
        </span>{' '}
        {t('sysadmin.genRuns.legendClaude')}
      </span>
      <span>
        <i aria-hidden="true" /> {t('sysadmin.genRuns.legendFallback')}
      </span>
    </p>
  );
}

export function ActorBadge({ actorType }: { actorType?: string | null }): ReactNode {
  const { t } = useTranslation();
  // An empty string counts as missing too, hence `||`. The kind also becomes the end of a text
  // key, so each kind in use needs its own words.
  const kind = actorType || 'unknown';
  const hint = INTERNAL_ACTOR_TYPES.has(kind)
    ? 'sysadmin.genRuns.actorInternalHint'
    : 'sysadmin.genRuns.actorRealHint';
  return (
    <span className="sa-pill sag-actor" data-actor={kind} title={t(hint)}>
      {t(`sysadmin.genRuns.actor.${kind}`)}
    </span>
  );
}

export function CountryCell({ code }: { code?: string | null }): ReactNode {
  if (!code) return <span className="sag-none">—</span>;
  // When the lookup gives back the code itself, it is written once; otherwise the code follows the
  // name in small print.
  const name = countryName(code);
  return (
    <span className="sag-country">
      {name}
      {name !== code && <small>{code}</small>}
    </span>
  );
}

/**
 * Splits the error into code and message and shows whichever is there: "TIMEOUT" gives only a
 * code, "no answer came" only a message. The title keeps the error unsplit. Attempts appear only
 * if both numbers are known, and they are compared with undefined so that an attempt count of 0
 * still shows.
 */
export function FailureReason(props: Pick<GenRunRow, 'lastError' | 'attempts' | 'maxAttempts'>): ReactNode {
  const { lastError, attempts, maxAttempts } = props;
  const failure = parseFailure(lastError);
  // Blank text parses to null, so a run without an error takes up no room.
  if (!failure) return null;
  return (
    <div className="sag-failure" title={lastError}>
      {failure.code && <code>{failure.code}</code>}
      {failure.message && <p>{failure.message}</p>}
      {attempts !== undefined && maxAttempts !== undefined && (
        <small>
          {attempts}/{maxAttempts}
        </small>
      )}
    </div>
  );
}
