// The person's settings over the application: what a new name would leave behind is saved first.
import type { ReactNode } from 'react';
import type { AccountSettingsHost } from '../../accounts/settings/settings-host.ts';
import { SettingsPage } from '../../accounts/settings/settings-page.tsx';
import { isLocalContext } from '../../core/host/host.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { whileMoving } from '../open-page/saving/while-moving.ts';
import { closeSettings } from '../place/close-settings.ts';
import { endAccount } from './end-account.ts';

/** `about`: the section to open first. */
export function SettingsScreen({ about }: OverlayProps<string | null>): ReactNode {
  useReturnToWriting();
  const hasAccount = useStore(session, ({ user }) => user !== null && !user.isGuest) && !isLocalContext();
  return <SettingsPage section={about} hasAccount={hasAccount} host={HOST} onClose={closeSettings} />;
}

const HOST: AccountSettingsHost = { whileMoving, endAccount };
