// How far a file has come, and what keeps it.
import { Clock } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Transfer } from '#shared/teammate/records/asks.ts';
import { retryTimeText } from '#shared/teammate/words/relative-time.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../people/names.ts';
import { laterWhen } from '../sending/later-when.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { bytesPair } from './byte-texts.ts';
import { ProgressBar } from './progress-bar.tsx';
import type { TransferView } from './transfer-state.ts';
import './transfers.css';
import { useTransfer } from './use-transfer.ts';

export interface AmountLine {
  amount: string;
  eta: string | null;
}

/**
 * Gives a time only while the file moves and one is known; otherwise `eta` is null and the amount
 * stands alone.
 */
export function amountLine(
  { kind, done, total, eta }: Pick<TransferView, 'kind' | 'done' | 'total' | 'eta'>,
  { t, locale }: { t: Translate; locale: string },
): AmountLine {
  return {
    amount: t('teammate.transfer.amount', { ...bytesPair(done, total, locale) }),
    eta: kind === 'moving' && eta ? t(`teammate.transfer.eta.${eta.key}`, { n: figure(eta.n, locale) }) : null,
  };
}

/** For whoever sends, and whoever waits for it. */
export function TransferLine({
  env,
  transfer,
}: {
  env: Pick<ThreadEnv, 't' | 'locale' | 'host'>;
  transfer: Transfer;
}): ReactNode {
  const { t, host } = env;
  const view = useTransfer(host, transfer);
  const { amount, eta } = amountLine(view, env);
  // While it moves, the time left follows the amount; in any other state a word for that state
  // does. Moving without a time yet gives null, and the dot is left out too.
  const held = view.kind === 'moving' ? eta : t(`teammate.transfer.${view.kind}`);
  return (
    <div className="tt-transfer" data-kind={view.kind} aria-live="off">
      <ProgressBar label={t('teammate.transfer.label')} fraction={view.fraction} />
      <span>
        {amount}
        {held && ` · ${held}`}
      </span>
    </div>
  );
}

/** `name`: of whoever sends, for the side that waits. */
export function DelayedLine({
  env: { t },
  delayed,
  side,
  name,
}: {
  env: Pick<ThreadEnv, 't'>;
  delayed: { until: string };
  side: 'owner' | 'asker';
  name: string;
}): ReactNode {
  const until = Date.parse(delayed.until);
  // Passed on as a function of the locale, not as finished text.
  const time = (locale: string) => retryTimeText(until, locale);
  // Compares calendar days in the device's own time zone, not a span of hours: at 23:50, a retry
  // at 00:30 is no longer today. Only the asker's side makes use of it.
  const isToday = new Date(until).toDateString() === new Date().toDateString();
  const owner = firstOf(name);
  return (
    <p className="tt-wait" role="status">
      <Clock size={14} aria-hidden="true" />
      {side === 'owner'
        ? t('teammate.transfer.delayedOwner', { time })
        : isToday
          ? t('teammate.transfer.delayedAsker', { name: owner, time })
          : t('teammate.later.theirs', { name: owner, when: laterWhen(until, t) })}
    </p>
  );
}

export interface ReceiveProblem {
  /** "browser-cant-hold", or that there is no room. */
  reason: string;
  /**
   * Missing, null and 0 all lead to the short text without a size.
   */
  needBytes?: number | null;
  /** Nothing more comes of this transfer. */
  ended?: boolean;
}

/**
 * The reason "browser-cant-hold" goes before everything else, and `ended` before the size, so a
 * transfer that is over never tells how much room it needs.
 */
export function ReceiveProblemLine({
  env: { t, locale },
  problem: { reason, needBytes, ended = false },
}: {
  env: Pick<ThreadEnv, 't' | 'locale'>;
  problem: ReceiveProblem;
}): ReactNode {
  // The same number goes in twice because only the total and its unit are read from the pair.
  const size = needBytes ? bytesPair(needBytes, needBytes, locale) : null;
  return (
    <p className="tt-wait" data-look="warn" data-reason={reason} data-ended={ended} role="status">
      <Clock size={14} aria-hidden="true" />
      {reason === 'browser-cant-hold'
        ? t('teammate.transfer.browserCantHold')
        : ended
          ? t('teammate.transfer.noRoomEnded')
          : size
            ? t('teammate.transfer.noRoomHere', { size: `${size.total} ${size.unit}` })
            : t('teammate.transfer.noRoomHereShort')}
    </p>
  );
}

/**
 * Keeps one decimal, since hours come in tenths: 1.2 reads "1.2" in English and "1,2" in German. A
 * malformed locale makes Intl throw, and the bare number is shown.
 */
function figure(value: number, locale: string): string {
  try {
    return new Intl.NumberFormat(locale, { maximumFractionDigits: 1 }).format(value);
  } catch {
    return String(value);
  }
}
