// The door to inviting people, below the list of threads, and the sheet behind it: other places of the app open it, too.
import { UserPlus } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { lazyNamed } from '../../../../core/host/lazy-named.ts';
import { createStore, useStore } from '../../../../core/store.ts';
import { TEAMMATE_INVITE_EVENT } from '../../../../core/window-events.ts';
import '../../../summon/panel/entries.css';
import type { SlotProps } from '../../../thread/extensions/extension.ts';
import { sayInScreen } from '../../../thread/screen/use-thread-env.ts';
import type { SeamEnv } from '../../layer/seam-env.ts';
import { mayInvite, teamOf } from '../may-invite.ts';

const InviteFrame = lazyNamed(() => import('./invite-frame.tsx'), 'InviteFrame');

const isOpen = createStore(false);

export function RailInvite({ env }: Pick<SlotProps, 'env'>): ReactNode {
  const { t } = env;
  if (!mayInvite(env.tm.state)) return null;
  return (
    <button
      type="button"
      className="sm-entry"
      aria-haspopup="dialog"
      data-testid="invite-people"
      onClick={() => isOpen.set(true)}
    >
      <UserPlus size={16} aria-hidden="true" />
      {t('tmo.invite.open')}
    </button>
  );
}

/** On a phone, the door is out of sight while a thread is open; the sheet isn't. */
export function InviteLayer({ env }: { env: SeamEnv }): ReactNode {
  const { tm, host, t } = env;
  const isShown = useStore(isOpen);
  const may = mayInvite(tm.state);
  useEffect(() => {
    if (!may) return;
    const open = (): void => isOpen.set(true);
    window.addEventListener(TEAMMATE_INVITE_EVENT, open);
    return () => {
      window.removeEventListener(TEAMMATE_INVITE_EVENT, open);
      isOpen.set(false);
    };
  }, [may]);
  if (!isShown || !may) return null;
  return (
    <InviteFrame
      team={teamOf(tm.state, t('teammateStandalone.invite.newTeam'))}
      shares={host.caps.shareFolders}
      say={sayInScreen}
      // Without an answer, the new team is there with the next opening.
      onTeamMade={(teamId) => void tm.actions.reloadWorkspaces(teamId).catch(() => {})}
      onClose={() => isOpen.set(false)}
    />
  );
}
