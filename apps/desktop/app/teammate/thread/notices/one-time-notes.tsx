// Two things that a person is told once, as soon as they are so: that files go without a question, and that their other
// devices reach their files.
import { Info, Laptop } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { grantedTeams } from '#shared/teammate/rules/rule-tests.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { Note } from './note.tsx';

type NoteEnv = Pick<ThreadEnv, 't' | 'tm' | 'host' | 'openSheet' | 'openYou'>;

/**
 * Shows while the flag is on and some folder rule grants at least one team. Either button clears
 * the flag; the one that opens the sheet is left out where the host can't share folders.
 */
export function AutoSendNotice({ env }: { env: Omit<NoteEnv, 'openYou'> }): ReactNode {
  const { t, tm, host, openSheet } = env;
  // Called before the early return, because React needs the same hooks in the same order at each
  // render.
  const { isBusy, read } = useRead(tm, 'autoSendNotice', 'auto-notice');
  const { settings, folders } = tm.state;
  const isSending = folders.some((rule) => grantedTeams(rule).length > 0);
  if (settings.autoSendNotice !== true || !isSending) return null;
  return (
    <Note
      testId="teammate-auto-notice"
      icon={<Info size={18} />}
      title={t('teammate.thread.autoNotice.title')}
      ways={
        <>
          {host.caps.shareFolders && (
            <Button disabled={isBusy} onClick={() => read(() => openSheet('share'))}>
              {t('teammate.thread.autoNotice.open')}
            </Button>
          )}
          <Button disabled={isBusy} onClick={() => read()}>
            {t('teammate.thread.autoNotice.ok')}
          </Button>
        </>
      }
    >
      <p>{t('teammate.thread.autoNotice.body')}</p>
    </Note>
  );
}

export function OwnReachNotice({ env }: { env: Omit<NoteEnv, 'host'> }): ReactNode {
  const { t, tm, openSheet, openYou } = env;
  const { isBusy, read } = useRead(tm, 'ownReachNotice', 'own-reach-notice');
  const { settings, myDevices } = tm.state;
  // This device counts as well, so it takes a second one that isn't revoked: one active and one
  // revoked give 1, and nothing is told.
  const isReached = myDevices.filter(({ revokedAt }) => !revokedAt).length > 1;
  if (settings.ownReachNotice !== true || !isReached) return null;
  // Where the env has no `openYou`, the settings sheet stands in for it.
  const open = (): void => (openYou ? openYou('devices') : openSheet('settings'));
  return (
    <Note
      testId="teammate-own-reach-notice"
      icon={<Laptop size={18} />}
      title={t('teammate.thread.ownReach.title')}
      ways={
        <>
          <Button disabled={isBusy} onClick={() => read(open)}>
            {t('teammate.thread.ownReach.open')}
          </Button>
          <Button disabled={isBusy} onClick={() => read()}>
            {t('teammate.thread.ownReach.ok')}
          </Button>
        </>
      }
    >
      <p>{t('teammate.thread.ownReach.body')}</p>
    </Note>
  );
}

/** `read` opens what it is given, and marks the notice read, once at a time. */
function useRead({ actions }: ThreadEnv['tm'], flag: 'autoSendNotice' | 'ownReachNotice', tag: string) {
  const [isBusy, setBusy] = useState(false);
  // A ref changes at once, while `isBusy` only disables the buttons after the next render. A
  // second press in between would otherwise save twice.
  const isRunning = useRef(false);
  async function read(open?: () => void): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    // Opened before the save is awaited, so the person gets there even if the save fails.
    open?.();
    try {
      // Nothing is hidden here: the notice goes once `tm.state.settings` holds the new value, and
      // so stays after a failure.
      await actions.setSettings({ [flag]: false });
      log.info(`[${tag}] read`, { opened: open !== undefined });
    } catch (error) {
      // Caught here because the click handlers don't await `read`, and a rejection would go
      // unhandled.
      log.warn(`[${tag}] not marked read`, { name: errCode(error) });
    } finally {
      // Released after failure too, so that the person can press again.
      isRunning.current = false;
      setBusy(false);
    }
  }
  return { isBusy, read };
}

/**
 * Declared last, but only used when `read` runs, by which time the module has been evaluated.
 */
const log = createLogger('teammate');
