// What was sent from here didn't leave: why, and what to do.
import { Clock } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ReceivedAsk, SendFailure } from '#shared/teammate/records/asks.ts';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';

/**
 * The `Record` type makes a new `SendFailure` without a text here a compile error.
 */
const REASONS: Readonly<Record<SendFailure, string>> = {
  gone: 'teammate.requests.failedGone',
  changed: 'teammate.requests.failedChanged',
  blocked: 'teammate.requests.failedBlocked',
  'too-large': 'teammate.requests.failedTooLarge',
  unreadable: 'teammate.requests.failedUnreadable',
  unreachable: 'teammate.requests.failedUnreachable',
  several: 'teammate.requests.failedSeveral',
  'over-limit': 'teammate.requests.failedOverLimit',
  'sender-disk-full': 'teammate.requests.failedSenderDiskFull',
  'too-big-for-receiver': 'teammate.requests.failedTooBigForReceiver',
  'uv-required': 'teammate.requests.failedUvRequired',
};

/**
 * Draws nothing unless the target carries a failed send. Otherwise it names the computer if it
 * can, gives the reason, and adds the next step, which is worded differently where the ask has the
 * scope "self".
 */
export function SendFailed({ r, env }: { r: ReceivedAsk; env: ThreadEnv }): ReactNode {
  const { t } = env;
  const { sendFailed, offers } = r.target;
  if (!sendFailed) return null;
  const { agentDeviceId, reason } = sendFailed;
  // Stays undefined when no offer comes from the failed device or the offer has no agent name; the
  // title then does without a computer.
  const computer = offers.find((offer) => offer.agentDeviceId === agentDeviceId)?.agentName;
  const name = firstOf(r.requester.displayName);
  // A reason that isn't an own key of `REASONS` is told in the words for "gone", while
  // `data-reason` still carries it unchanged.
  return (
    <div className="tt-failed" role="status" data-reason={reason}>
      <Clock size={18} aria-hidden="true" />
      <div>
        <strong>
          {computer ? t('teammate.requests.failedTitle', { computer }) : t('teammate.requests.failedTitleAny')}
        </strong>
        <p>
          {t(Object.hasOwn(REASONS, reason) ? REASONS[reason] : REASONS.gone, { name })}{' '}
          {t(r.scope === 'self' ? 'teammate.requests.failedNextOwn' : 'teammate.requests.failedNext', { name })}
        </p>
      </div>
    </div>
  );
}
