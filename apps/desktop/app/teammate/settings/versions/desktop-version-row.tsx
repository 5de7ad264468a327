// The computer's own program: its version, and its updates where it has any.
import { type ReactNode, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { computerFacts } from '../report/computer-facts.ts';
import { SettingRow } from '../you/setting-row.tsx';
import { MoveButton } from './move-button.tsx';
import { settledAction, type UpdateAction, type UpdateStatus } from './settled-action.ts';

/**
 * The row calls `status` and `onChange` on this object, but hands `check`, `restartNow` and
 * `moveToApplications` on as bare functions. Those three run without `this`, so a host must not
 * rely on it in them. `onChange` returns the function that ends the listening.
 */
export interface UpdatesHost {
  status(): Promise<UpdateStatus>;
  onChange(hear: (status: UpdateStatus) => void): () => void;
  check(): Promise<unknown>;
  restartNow(): Promise<unknown>;
  later(): Promise<unknown>;
  dismissNote(): Promise<unknown>;
  /** Only where the system has such a folder. */
  moveToApplications?(): Promise<{ outcome: string }>;
}

export interface DesktopVersionRowProps {
  t: Translate;
  updates?: UpdatesHost | undefined;
}

/**
 * Draws the version as soon as one is known. The line and the buttons wait for the first update
 * status, so a program without `updates` shows its version alone.
 */
export function DesktopVersionRow({ t, updates }: DesktopVersionRowProps): ReactNode {
  const facts = useAnswer('tiravel-version', 'facts', computerFacts, '').answer;
  const status = useUpdates(updates);
  // Starts as false with each mount. Without it a check made earlier would read as up to date at
  // once: with `checkedAt` 1 and `asked` false `settledAction` gives 'check', and with `asked`
  // true it gives 'up-to-date'.
  const [asked, setAsked] = useState(false);
  const run = useAction(
    'tiravel-version',
    (act: () => Promise<unknown>) => act(),
    t('teammate.app.update.failed'),
  );
  // The updates' own word comes first. The facts fill in while the status is null or carries no
  // version.
  const version = status?.version ?? facts?.appVersion;
  if (!version) return null;
  const action = status && settledAction(status, asked);
  // `updates!` holds because this reaches only the ActionButton, which is drawn only where
  // `updates` is there.
  const check = (): void => {
    setAsked(true);
    void run.run(updates!.check);
  };
  const restart = () => void run.run(updates!.restartNow);
  // A failed action's message takes the place of the usual line, and `aria-live` has a screen
  // reader speak the changes.
  return (
    <SettingRow
      title={t('teammate.app.update.appVersion', { version })}
      sub={action && <span aria-live="polite">{run.failure ?? lineOf(t, action)}</span>}
      control={
        updates &&
        action && (
          <>
            <ActionButton {...{ t, action, check, restart }} isBusy={run.isBusy} />
            {updates.moveToApplications && <MoveButton t={t} move={updates.moveToApplications} />}
          </>
        )
      }
    />
  );
}

const log = createLogger('teammate');

/**
 * Listens first and asks second, so that no change falls between the two. When the first answer
 * can't be read, the status stays null until a change is heard.
 */
function useUpdates(updates: UpdatesHost | undefined): UpdateStatus | null {
  const [status, setStatus] = useState<UpdateStatus | null>(null);
  useEffect(() => {
    if (!updates) return;
    // True once a change was heard or the effect has ended. If 'downloading' is heard while an
    // older 'idle' is still on its way from `status()`, the 'idle' is dropped.
    let isKnown = false;
    const off = updates.onChange((now) => {
      isKnown = true;
      setStatus(now);
    });
    updates.status().then(
      // What has changed since it was asked is newer.
      (now) => !isKnown && setStatus(now),
      (error) => log.warn('[tiravel-version] updates unreadable', { code: errCode(error) }),
    );
    return () => {
      // Keeps a late answer of the old host from being set over that of a new one.
      isKnown = true;
      off();
    };
  }, [updates]);
  // The state outlives a host that goes away, so it is hidden here.
  return updates ? status : null;
}

/**
 * Null for 'check' and 'none', which have nothing to report.
 */
function lineOf(t: Translate, action: UpdateAction): string | null {
  switch (action.kind) {
    case 'checking':
      return t('teammate.app.update.checking');
    case 'up-to-date':
      return t('teammate.app.update.upToDate');
    case 'retry':
      return t('teammate.app.update.failed');
    case 'update':
    case 'get':
      return t('teammate.app.update.available', { version: action.version });
    case 'downloading':
      // Compared with null, because 0 is a percentage to show. `settledAction` gives null while
      // verifying, and for a download whose progress isn't a number.
      return action.pct === null
        ? t('teammate.app.update.verifying')
        : t('teammate.app.update.downloading', { pct: action.pct });
    case 'restart':
      return t('teammate.app.update.ready', { version: action.version });
    case 'restart-waiting':
      return t('teammate.app.update.restartWaiting');
    default:
      return null;
  }
}

interface ActionButtonProps {
  t: Translate;
  action: UpdateAction;
  isBusy: boolean;
  /** It also fetches what it finds. */
  check(): void;
  restart(): void;
}

/**
 * Kinds that leave nothing to press, such as 'checking', 'downloading' or 'restart-waiting', draw
 * no button. 'check', 'retry' and 'update' share one call and differ in words and look.
 */
function ActionButton({ t, action, isBusy, check, restart }: ActionButtonProps): ReactNode {
  switch (action.kind) {
    case 'check':
      return (
        <Button busy={isBusy} onClick={check}>
          {t('teammate.app.update.check')}
        </Button>
      );
    case 'retry':
      return (
        <Button busy={isBusy} onClick={check}>
          {t('common.retry')}
        </Button>
      );
    case 'update':
      return (
        <Button look="primary" busy={isBusy} onClick={check}>
          {t('teammate.app.update.get')}
        </Button>
      );
    // A manual build can't fetch the update itself, so this is a link out and has no busy state.
    case 'get':
      return (
        <a className="ds-button" data-look="primary" href={action.url} target="_blank" rel="noopener">
          {t('teammate.app.update.get')}
        </a>
      );
    case 'restart':
      return (
        <Button look="primary" busy={isBusy} onClick={restart}>
          {t('teammate.app.update.restart')}
        </Button>
      );
    default:
      return null;
  }
}
