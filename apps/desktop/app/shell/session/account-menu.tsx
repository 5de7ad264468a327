// Who is signed in, their workspaces, and the way out.
import { LogOut, UserPlus } from 'lucide-react';
import type { ReactNode } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { DriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { openOverlay } from '../place/open-overlays.ts';
import { useStore } from '../store.ts';
import { activeWorkspace, allWorkspaces, type WorkspaceSummary } from '../workspaces/active-workspace.ts';
import { JOIN_WORKSPACE } from '../workspaces/join-workspace.ts';
import { switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { WorkspaceAvatar } from '../workspaces/workspace-avatar.tsx';
import { workspaceAvatarColor } from '../workspaces/workspace-colour.ts';
import { shownWorkspaceName } from '../workspaces/workspace-name.ts';
import type { CurrentUser } from './session.ts';
import { handleLogout } from './sign-out.ts';

export interface AccountMenuProps {
  user: CurrentUser;
  /** As people read it. */
  name: string;
  anchor: HTMLElement | null;
  onClose(): void;
}

export function AccountMenu({ user, name, anchor, onClose }: AccountMenuProps): ReactNode {
  const { t } = useTranslation();
  const here = useStore(activeWorkspace)?.id;
  const workspaces = useStore(allWorkspaces);
  const rows: DriveMenuItem[] = [
    { id: 'person', banner: <Person user={user} name={name} /> },
    { id: 'line', separator: true },
    { id: 'workspaces', header: t('account.workspaces') },
    ...workspaces.map((workspace) => ({
      id: `workspace-${workspace.slug}`,
      label: shownWorkspaceName(workspace.name, t),
      icon: <Face workspace={workspace} />,
      checked: workspace.id === here,
      onSelect: () => {
        if (workspace.id !== here) void switchToWorkspace(workspace);
      },
    })),
    ...(isLocalContext() ? [] : waysOut(user, t)),
  ];
  return (
    <DriveMenu
      items={rows}
      anchor={{ el: anchor, align: 'right' }}
      label={t('account.menu')}
      onClose={onClose}
    />
  );
}

function waysOut(user: CurrentUser, t: Translate): DriveMenuItem[] {
  const join: DriveMenuItem = {
    id: 'join',
    label: t('workspace.joinTitle'),
    icon: <UserPlus size={16} />,
    onSelect: () => openOverlay(JOIN_WORKSPACE),
  };
  return [
    ...(user.isGuest ? [] : [join]),
    { id: 'last-line', separator: true },
    {
      id: 'sign-out',
      label: t('account.signOut'),
      icon: <LogOut size={16} />,
      onSelect: () => void handleLogout(),
    },
  ];
}

function Person({ user, name }: Pick<AccountMenuProps, 'user' | 'name'>): ReactNode {
  return (
    <div className="ab-person">
      <UserAvatar name={name} avatarUrl={user.avatarUrl} size={36} decorative />
      <strong>{name}</strong>
      <span>{user.email !== name ? user.email : null}</span>
    </div>
  );
}

function Face({ workspace }: { workspace: WorkspaceSummary }): ReactNode {
  const { name, avatarUrl } = workspace;
  return (
    <WorkspaceAvatar
      name={name}
      avatarUrl={avatarUrl}
      size={20}
      radius={5}
      background={workspaceAvatarColor(workspace)}
    />
  );
}
