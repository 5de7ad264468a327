// Saves what came. A large file is fetched only now.
import { useRef, useState } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { errText } from '../../../../core/service/network-error.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import type { ArrivalItem } from '../../view-model/thread.ts';
import { noteSeen } from './seen.ts';

/**
 * Gives one arrived item a save function and a busy flag. save takes the file it is handed or gets
 * one through openFile, then passes it to saveFile; when no file comes back, or either call
 * throws, the person is told in words instead.
 */
const log = createLogger('teammate');

export function useSave(
  { tm, t, say }: Pick<ThreadEnv, 'tm' | 't' | 'say'>,
  { ask, target }: Pick<ArrivalItem, 'ask' | 'target'>,
): { save(opened?: ReceivedFile | null): Promise<void>; isBusy: boolean } {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  return {
    isBusy,
    async save(opened) {
      // The ref changes at once, while isBusy shows only after the next render, so a second press
      // in between is stopped here.
      if (isRunning.current) return;
      isRunning.current = true;
      setBusy(true);
      noteSeen(target.id);
      try {
        const file = opened ?? (await tm.actions.openFile(ask, target.id));
        if (file) await tm.actions.saveFile(file);
        else say(t('teammate.file.failed'));
      } catch (error) {
        log.warn('[teammate-save] failed', { message: errText(error, '').slice(0, 80) });
        say(t('teammate.file.saveFailed'));
      } finally {
        isRunning.current = false;
        setBusy(false);
      }
    },
  };
}
