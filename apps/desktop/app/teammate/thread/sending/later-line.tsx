// A file that is sent waits for its time. It can go at once after all.
import { Clock } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { laterWhen } from './later-when.ts';
import './sending.css';

export interface LaterLineProps extends Pick<ThreadEnv, 't' | 'host' | 'say'> {
  ask: ReceivedAsk;
  /** Who gets the file. */
  name: string;
}

export function LaterLine({ t, host, say, ask, name }: LaterLineProps): ReactNode {
  // For drawing only: it disables the button. The ref below is what keeps a second call out.
  const [isBusy, setBusy] = useState(false);
  /** A second press comes before the line has been drawn again. */
  const isRunning = useRef(false);
  const { scheduled } = ask.target;
  // Stands after the hooks, which have to run in the same order on every drawing.
  if (!scheduled) return null;

  async function sendNow(): Promise<void> {
    // The ref changes at once, the state only with the next drawing.
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      // No time means now. The method is there, because the button is drawn only where the host
      // has it. The line itself stays until the ask comes without `scheduled`.
      await host.schedule!(ask, null);
    } catch (failure) {
      // Of the failure, just the status is logged.
      log.warn('[teammate-later] send now failed', { status: statusOf(failure) });
      say(t('teammate.later.failed'));
    } finally {
      // Also after a failure, so that the person can press again.
      isRunning.current = false;
      setBusy(false);
    }
  }

  const when = laterWhen(Date.parse(scheduled.at), t);
  return (
    <div className="ts-waits" data-testid="teammate-later">
      <Clock size={14} aria-hidden="true" />
      <div>
        <p>
          {t('teammate.later.goes', { name, when })}{' '}
          {host.schedule && (
            <button type="button" className="tt-link" disabled={isBusy} onClick={() => void sendNow()}>
              {t('teammate.later.now')}
            </button>
          )}
        </p>
        <p>{t(scheduled.ready ? 'teammate.later.ready' : 'teammate.later.notReady')}</p>
      </div>
    </div>
  );
}

/**
 * Made after the component, which is fine: it is read when a press fails, long after the module
 * has run.
 */
const log = createLogger('teammate');
