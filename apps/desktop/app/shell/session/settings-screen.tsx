// The person's settings over the application: saving first what a new name would leave behind, and ending an account.
import type { ReactNode } from 'react';
import type { AccountSettingsHost } from '../../accounts/settings/settings-host.ts';
import { SettingsPage } from '../../accounts/settings/settings-page.tsx';
import { forgetAskOutboxesHere } from '../../core/asks/forget-outboxes.ts';
import { isLocalContext } from '../../core/host/host.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { clearAuthToken } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { giveUpPages, livePage, pagesLeft } from '../open-page/live-page.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { forgetRetry } from '../open-page/saving/retry-save.ts';
import { whileMoving } from '../open-page/saving/while-moving.ts';
import { holdWrites } from '../open-page/saving/write-page.ts';
import { closeSettings } from '../place/close-settings.ts';
import { forgetPerson } from './forget-person.ts';

/** `about`: the section to open first. */
export function SettingsScreen({ about }: OverlayProps<string | null>): ReactNode {
  useReturnToWriting();
  const hasAccount = useStore(session, ({ user }) => user !== null && !user.isGuest) && !isLocalContext();
  return <SettingsPage section={about} hasAccount={hasAccount} host={HOST} onClose={closeSettings} />;
}

const HOST: AccountSettingsHost = { whileMoving, endAccount };

/** Nothing is written into workspaces that are on their way out, and nothing of them stays on this device. */
async function endAccount(remove: () => Promise<unknown>): Promise<void> {
  // Should the service refuse, the last words are in their file.
  await flushPendingSave({ all: true });
  const releases = [livePage(), ...pagesLeft()].map((page) => page && holdWrites(page));
  try {
    await remove();
  } catch (error) {
    for (const release of releases) release?.(true);
    throw error;
  }
  forgetRetry();
  giveUpPages();
  clearAuthToken();
  await forgetAskOutboxesHere();
  forgetPerson();
  location.assign('/app');
}
