// Who is signed in, their workspaces, and the way out.
import {
  Bug,
  FileLock,
  Gauge,
  Globe,
  HandHelping,
  LogOut,
  Send,
  Settings2,
  UserCog,
  UserPlus,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { JOIN_WORKSPACE } from '../../accounts/gates/joining/join-workspace.ts';
import { branding } from '../../core/account/branding.ts';
import { isElectronRuntime, isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { DriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { isPhone } from '../../core/kit/use-phone.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { WsAvatar } from '../../drive/tree/workspace-switcher.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { openPhoneCopies } from '../../private-share/phone/open-copies.ts';
import { hasKeptCopies } from '../../private-share/phone/phone-records.ts';
import { reportBug } from '../../support/bugs/report-doors.ts';
import { hasWorkspaceSettings, openWorkspaceSettings } from '../../workspaces/settings/open-settings.ts';
import { teammateFlag } from '../teammate/teammate-flag.ts';
import { openScreen } from '../teammate/teammate-route.ts';
import { useWorkspacesToSwitchTo } from '../workspaces/local-workspace.ts';
import { switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { languageRows } from './language-menu.tsx';
import { handleLogout } from './sign-out.ts';

/**
 * Fetched apart from the menu, because Person draws it for ambassadors only; for other people the
 * menu never renders it.
 */
const AmbassadorBadge = lazyNamed(
  () => import('../../partners/ambassador/ambassador-badge.tsx'),
  'AmbassadorBadge',
);

/**
 * AccountButton mounts the menu only while its open flag is set and its button element exists, and
 * it works out `name` once for both the button's picture and the head of the menu.
 */
export interface AccountMenuProps {
  user: CurrentUser;
  /** As people read it. */
  name: string;
  anchor: HTMLElement | null;
  /**
   * The open flag lives in AccountButton's store, not here. The menu goes away because this call
   * clears that flag and the button stops rendering it.
   */
  onClose(): void;
}

/**
 * Builds the rows anew at each drawing, and their order in the array is the order handed to
 * DriveMenu. Helpers for rows that may be missing answer a list, so an empty one spreads to
 * nothing. In the local context the console row and everything from waysOut are left out, signing
 * out included.
 */
export function AccountMenu({ user, name, anchor, onClose }: AccountMenuProps): ReactNode {
  useKeyboardReturn();
  // Kept whole as well as taken apart: languageRows is handed the entire object, the other helpers
  // only `t`.
  const translation = useTranslation();
  const { t } = translation;
  const workspace = useStore(activeWorkspace);
  // Undefined while no workspace is active. Then no row is checked, and choosing any of them
  // switches.
  const here = workspace?.id;
  const workspaces = useWorkspacesToSwitchTo();
  const rows: DriveMenuItem[] = [
    { id: 'person', banner: <Person user={user} name={name} /> },
    { id: 'line', separator: true },
    { id: 'workspaces', header: t('account.workspaces') },
    ...workspaces.map((one) => ({
      id: `workspace-${one.slug}`,
      label: shownWorkspaceName(one.name, t),
      icon: <WsAvatar workspace={one} size={20} radius={5} />,
      checked: one.id === here,
      // The checked row can still be chosen, but that must not start a switch to where the person
      // already is.
      onSelect: () => {
        if (one.id !== here) void switchToWorkspace(one);
      },
    })),
    ...workspaceSettingsRow(workspace, t),
    { id: 'language-line', separator: true },
    {
      id: 'language',
      label: t('settings.language'),
      icon: <Globe size={16} />,
      submenu: languageRows(translation),
    },
    ...teammateRow(t),
    ...privateCopiesRow(user, t),
    settingsRow(t),
    ...(isLocalContext() ? [] : [...consoleRow(user, t), ...waysOut(user, t)]),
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

/**
 * Takes null too, so the caller passes the active workspace on without a check;
 * hasWorkspaceSettings decides for both cases.
 */
function workspaceSettingsRow(workspace: WorkspaceSummary | null, t: Translate): DriveMenuItem[] {
  if (!hasWorkspaceSettings(workspace)) return [];
  return [
    {
      id: 'workspace-settings',
      label: t('workspaceSettings.open'),
      icon: <Settings2 size={16} />,
      onSelect: () => openWorkspaceSettings(workspace),
    },
  ];
}

/**
 * Answers a single row instead of a list, because this one is there for everybody, guests and the
 * local context included.
 */
function settingsRow(t: Translate): DriveMenuItem {
  return {
    id: 'settings',
    label: t('settings.title'),
    icon: <UserCog size={16} />,
    onSelect: () => openOverlay('settings'),
  };
}

/** Also the way there on a phone. */
function teammateRow(t: Translate): DriveMenuItem[] {
  // A plain read, not a subscription: a flag that changes while the menu is open shows at the next
  // drawing.
  if (!teammateFlag.get().on) return [];
  const icon = <HandHelping size={16} />;
  return [{ id: 'teammate', label: t('nav.teammate'), icon, onSelect: () => void openScreen() }];
}

/** On a computer with the program they are files of its own workspace. */
function privateCopiesRow({ id, isGuest }: CurrentUser, t: Translate): DriveMenuItem[] {
  // Guests and the desktop program never get the row. In a browser, a phone gets it even with no
  // copies kept, while a computer gets it only if copies are kept under this person's id.
  if (isGuest || isElectronRuntime() || !(isPhone() || hasKeptCopies(id))) return [];
  const icon = <FileLock size={16} />;
  return [{ id: 'private-copies', label: t('phoneCopies.title'), icon, onSelect: () => openPhoneCopies() }];
}

/** For who runs the service. In the program's window, no address can be typed. */
function consoleRow({ isAdmin, isSupport }: CurrentUser, t: Translate): DriveMenuItem[] {
  // Either role is enough.
  if (!isAdmin && !isSupport) return [];
  // Loads a new page instead of opening an overlay, so the running app is left behind.
  const onSelect = () => location.assign('/sys-admin');
  return [{ id: 'console', label: t('account.console'), icon: <Gauge size={16} />, onSelect }];
}

/**
 * A guest gets one row, signing out. Others get three, or four when reportBug has a screen to
 * open.
 */
function waysOut(user: CurrentUser, t: Translate): DriveMenuItem[] {
  // This row and the next two are built for guests as well and dropped below. That costs nothing,
  // as their work waits in `onSelect`.
  const join: DriveMenuItem = {
    id: 'join',
    label: t('workspace.joinTitle'),
    icon: <UserPlus size={16} />,
    onSelect: () => openOverlay(JOIN_WORKSPACE),
  };
  const invite: DriveMenuItem = {
    id: 'invite',
    label: t('invitation.open', { brand: branding().name }),
    icon: <Send size={16} />,
    onSelect: () => openOverlay('sendInvitation'),
  };
  const report: DriveMenuItem = {
    id: 'report-bug',
    label: t('bug.open'),
    icon: <Bug size={16} />,
    onSelect: () => reportBug.open(true),
  };
  return [
    ...(user.isGuest ? [] : [join, invite]),
    ...(user.isGuest || !reportBug.hasScreen() ? [] : [report]),
    {
      id: 'sign-out',
      label: t('account.signOut'),
      icon: <LogOut size={16} />,
      onSelect: () => void handleLogout(),
    },
  ];
}

/**
 * The name may itself be the email, when the person has set no display name; the second line then
 * stays empty so that the address isn't shown twice. The picture is decorative because the name
 * stands beside it as text.
 */
function Person({ user, name }: Pick<AccountMenuProps, 'user' | 'name'>): ReactNode {
  return (
    <div className="ab-person">
      <UserAvatar name={name} avatarUrl={user.avatarUrl} size={36} decorative />
      <strong>
        {name} {user.isAmbassador && <AmbassadorBadge size={16} />}
      </strong>
      <span>{user.email !== name ? user.email : null}</span>
    </div>
  );
}
