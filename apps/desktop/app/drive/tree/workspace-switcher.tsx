// The workspace that the person is in, and the menu that leads to their others.
import { ChevronsUpDown, LaptopMinimal, MailPlus, Plus, Settings2, UserPlus } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { isLocalWorkspace } from '../../core/session/local-identity.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { WorkspaceAvatar } from '../../core/workspace/workspace-avatar.tsx';
import { workspaceAvatarColor } from '../../core/workspace/workspace-colour.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { isLiveCanvas } from '../places/drive-switches.ts';
import './workspaces.css';

/** A workspace as the tabs and the switcher show it. */
export type WorkspaceItem = WorkspaceSummary;

/**
 * What the optional handlers do is offered only where they are given: without one, its row is
 * missing from the switcher's menu.
 */
export interface WorkspaceChoice {
  workspaces: readonly WorkspaceItem[];
  active: WorkspaceItem;
  /** Never with the active one. */
  onSelectWorkspace(workspace: WorkspaceItem): void;
  onNewWorkspace?(): void;
  onJoinWorkspace?(): void;
  /** For the active one, as the next. */
  onWorkspaceSettings?(): void;
  onInvite?(): void;
}

/** So many are taken in at a glance; a longer list gets a field that filters it. */
export const SHEET_INLINE_WORKSPACES = 7;
/**
 * Shared by the avatar, the local tile and the menu's icons, so that they have the same corners
 * unless a caller asks for others.
 */
const RADIUS = 9;

/**
 * Shows the active workspace, as a button if there is anything to choose and as plain content if
 * not. The menu lists all workspaces as radio rows, followed by the ways to invite, to change
 * settings, to create and to join.
 */
export function WorkspaceSwitcher(props: WorkspaceChoice): ReactNode {
  const { workspaces, active, onSelectWorkspace, onNewWorkspace, onJoinWorkspace, onWorkspaceSettings } = props;
  const { onInvite } = props;
  const { t } = useTranslation();
  const menu = useDriveMenu();
  // The name is used three times: as the visible text, as its tooltip for when it is cut short,
  // and in the button's label.
  const name = shownWorkspaceName(active.name, t);
  // Made once for both forms below, so the workspace looks the same with and without a menu.
  const face = (
    <>
      <span className="ws-face" data-testid="drive-ws-avatar">
        <WsAvatar workspace={active} />
      </span>
      <span className="ws-name" title={name}>
        {name}
      </span>
    </>
  );
  // All four ways are written out and those without a handler are then filtered away, which keeps
  // their order fixed whichever are given.
  const ways: DriveMenuItem[] = [
    {
      id: 'invite',
      label: t('workspace.invite'),
      icon: <MailPlus size={17} />,
      onSelect: onInvite,
    },
    {
      id: 'workspace-settings',
      label: t('workspaceSettings.open'),
      icon: <Settings2 size={17} />,
      onSelect: onWorkspaceSettings,
    },
    {
      id: 'new-workspace',
      label: t('createWorkspace.title'),
      icon: <Plus size={17} />,
      onSelect: onNewWorkspace,
    },
    {
      id: 'join-workspace',
      label: t('workspace.joinTitle'),
      icon: <UserPlus size={17} />,
      onSelect: onJoinWorkspace,
    },
  ].filter(({ onSelect }) => onSelect);
  // A single workspace still gets the button if at least one way is left, since its menu then has
  // something to offer.
  if (workspaces.length < 2 && ways.length === 0) return <div className="ws-switcher">{face}</div>;

  // A function, so the rows are built at each click and not at each drawing. Seven workspaces
  // still get a plain header; the eighth brings the filter field in its place. The separator comes
  // only with ways below it.
  const rows = (): DriveMenuItem[] => [
    workspaces.length > SHEET_INLINE_WORKSPACES
      ? { filter: { placeholder: t('nav.findWorkspace'), noMatch: (query) => t('search.none', { query }) } }
      : { header: t('account.workspaces') },
    ...workspaces.map((workspace) => ({
      id: `ws-${workspace.slug}`,
      label: shownWorkspaceName(workspace.name, t),
      icon: <WsAvatar workspace={workspace} size={28} radius={isLiveCanvas() ? 14 : RADIUS} />,
      marks: { 'data-ws-id': workspace.id, 'data-ws-slug': workspace.slug },
      radio: true,
      checked: workspace.id === active.id,
      onSelect: () => {
        // Choosing the checked row changes nothing. This keeps the promise that onSelectWorkspace
        // is not called with the active workspace.
        if (workspace.id !== active.id) onSelectWorkspace(workspace);
      },
    })),
    ...(ways.length > 0 ? [{ separator: true }, ...ways] : []),
  ];
  return (
    <>
      <button
        type="button"
        className="ws-switcher"
        data-testid="workspace-switcher"
        aria-label={t('nav.switchWorkspace', { name })}
        aria-haspopup="menu"
        aria-expanded={menu.isOpen}
        onClick={(event) => menu.openAt(rows(), { el: event.currentTarget }, t('account.workspaces'))}
      >
        {face}
        <ChevronsUpDown size={15} aria-hidden="true" />
      </button>
      {menu.node}
    </>
  );
}

/**
 * The workspace on this computer gets a tile with a laptop, even if it has a name and a picture.
 * Any other goes to WorkspaceAvatar, with its own colour as the background.
 */
export function WsAvatar({
  workspace,
  size = 30,
  radius = RADIUS,
}: {
  workspace: WorkspaceItem;
  size?: number;
  radius?: number;
}): ReactNode {
  if (isLocalWorkspace(workspace)) return <LocalWsTile size={size} radius={radius} />;
  const { name, avatarUrl } = workspace;
  return (
    <WorkspaceAvatar
      name={name}
      avatarUrl={avatarUrl}
      size={size}
      radius={radius}
      background={workspaceAvatarColor(workspace)}
    />
  );
}

/** The workspace on this computer. */
export function LocalWsTile({ size, radius = RADIUS }: { size: number; radius?: number }): ReactNode {
  // The size is set inline because callers choose it. The icon takes six tenths of it, rounded: a
  // tile of 30 gets an icon of 18, and one of 28 gets 17.
  const tile: CSSProperties = { width: size, height: size, borderRadius: radius };
  return (
    <span className="ws-local" data-local-workspace="" style={tile}>
      <LaptopMinimal size={Math.round(size * 0.6)} aria-hidden="true" />
    </span>
  );
}
