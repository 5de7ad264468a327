// How far the chosen models have come, how long that will still take, and what is in the way.
import { type ReactNode, useEffect, useRef } from 'react';
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { progress } from '#shared/device-ai/setup-progress.ts';
import { useNow } from '../../core/kit/use-now.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { formatElapsedTime } from '../status/clocks.ts';
import { RateMeter, roughDuration } from './rate-meter.ts';
import { Ring } from './ring.tsx';
import { installNotice } from './setup-view.ts';

/**
 * Shows how an installation stands: a ring with the share done and the time taken, one line of
 * words, and a bar for each pack that progress() lists. The byte count also goes into a RateMeter,
 * which is read during the render and fed after it, so a new sample counts from the next render
 * on. Whatever installNotice() has to say takes the place of the time left.
 */
const KNOWN_ERRORS = ['signed-out', 'unavailable', 'corrupt', 'space', 'limit', 'network'];

export function InstallStep({ status }: { status: PrivateSetupStatus }): ReactNode {
  const { t } = useTranslation();
  const now = useNow();
  const meter = useRef(new RateMeter());
  const { total, done, pct, packs } = progress(status);
  // Runs only when the byte count changes. After more than 8 s without a change, the next sample
  // makes the meter start anew.
  useEffect(() => meter.current.add(Date.now(), done), [done]);
  const notice = installNotice(status, now);
  const left = meter.current.secondsLeft(total - done, now);
  const elapsed = status.run.phase === 'idle' ? 0 : (now - status.run.startedAt) / 1000;

  const line = (): string => {
    if (notice?.kind === 'stopped') {
      // An error outside the list gets the words for 'failed', so no key is built from an unknown
      // code.
      return t(`privateSetup.stopped.${KNOWN_ERRORS.includes(notice.error) ? notice.error : 'failed'}`);
    }
    if (notice) return t(`privateSetup.notice.${notice.kind}`, { ...notice });
    return left === null
      ? t('privateSetup.measuring')
      : t('privateSetup.left', { time: (locale: string) => roughDuration(left, locale) });
  };
  return (
    <div className="ps-install">
      <Ring pct={pct} clock={formatElapsedTime(elapsed, ' s')} clockLabel={t('privateSetup.elapsed')} />
      <p className="ps-line" role="status" data-kind={notice?.kind}>
        {line()}
      </p>
      <ul className="ps-packs">
        {packs.map(({ id, phase, pct: own }) => (
          <li key={id} data-phase={phase}>
            <span>{t(`privateSetup.pack.${id}`)}</span>
            <progress max={100} value={own} aria-label={t(`privateSetup.pack.${id}`)} />
          </li>
        ))}
      </ul>
    </div>
  );
}
