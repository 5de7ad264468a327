// A file came that nobody had asked for: its receiver can let it be the last one from that person.
import { type ReactNode, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { deviceStorage, storedTexts } from '../../../../core/host/device-storage.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';

/**
 * Under this key lies a JSON list of sender ids, oldest first.
 */
const QUIET_KEY = 'lx.tm.gifts.quiet';
const MOST_QUIET = 200;

const log = createLogger('teammate');

export interface GiftLineProps {
  env: Pick<ThreadEnv, 't' | 'host' | 'say'>;
  senderId: string;
  name: string;
  /** The person has decided. */
  done?(): void;
}

export function GiftLine({ env: { t, host, say }, senderId, name, done }: GiftLineProps): ReactNode {
  // Read once, when the line mounts. A choice made in another line for the same sender shows here
  // only after the next mount.
  const [isQuiet, setQuiet] = useState(() => storedTexts(QUIET_KEY).includes(senderId));
  const [isBusy, setBusy] = useState(false);
  if (isQuiet || !host.blockGifts) return null;
  const first = firstOf(name);
  // Both answers end here; `stop` gets here only after the host has agreed.
  const close = (): void => {
    markGiftLineDone(senderId);
    setQuiet(true);
    done?.();
  };
  const stop = async (): Promise<void> => {
    setBusy(true);
    try {
      // Must come before `close`: if it rejects, nothing is stored and the line stays, so the
      // person can press again.
      await host.blockGifts!(senderId);
      close();
      say(t('teammate.gift.stoppedFrom', { name: first }));
    } catch (error) {
      log.warn('[gift-block] failed', { code: errCode(error) });
      say(t('teammate.settings.saveFailed'));
    } finally {
      // Also after a failure, or the button would stay disabled.
      setBusy(false);
    }
  };
  return (
    <p className="tt-quiet">
      {t('teammate.gift.notExpected', { name: first })}{' '}
      <button type="button" className="tt-link" disabled={isBusy} onClick={() => void stop()}>
        {t('teammate.gift.stopFrom', { name: first })}
      </button>
      {' · '}
      <button type="button" className="tt-link" onClick={close}>
        {t('teammate.gift.fine')}
      </button>
    </p>
  );
}

/** The line is never shown for that sender again, on this device. */
export function markGiftLineDone(senderId: string): void {
  // Read anew, so that senders added by other lines in the meantime aren't overwritten.
  const quiet = storedTexts(QUIET_KEY);
  if (quiet.includes(senderId)) return;
  try {
    // Cut from the front: with 200 stored, one more pushes out the oldest, who can then be asked
    // about again.
    deviceStorage()?.setItem(QUIET_KEY, JSON.stringify([...quiet, senderId].slice(-MOST_QUIET)));
  } catch {
    // It is asked again.
  }
}
