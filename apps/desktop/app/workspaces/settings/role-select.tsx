// The roles of a workspace: their names, and the choice of one.
import type { ReactNode } from 'react';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Choice, namedOptions } from '../../core/kit/controls/choice.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './forms.css';

/**
 * Keyed by the whole WorkspaceRole union, so a role added there doesn't compile until it has a
 * name here.
 */
const ROLE_LABELS: Record<WorkspaceRole, string> = {
  OWNER: 'workspaceSettings.roleOwner',
  ADMIN: 'workspaceSettings.roleAdmin',
  EDITOR: 'workspaceSettings.roleUser',
  VIEWER: 'workspaceSettings.roleViewer',
};

/** The key of a role's name. */
export function roleLabel(role: string): string {
  // The cast checks nothing at run time. A role without an entry, say 'GUEST', finds undefined and
  // gets the EDITOR name instead of an empty label.
  return ROLE_LABELS[role as WorkspaceRole] ?? ROLE_LABELS.EDITOR;
}

export function RoleSelect(props: {
  label: string;
  roles: readonly WorkspaceRole[];
  chosen: WorkspaceRole;
  disabled?: boolean;
  onChoose(role: WorkspaceRole): void;
}): ReactNode {
  const { t } = useTranslation();
  // `roles` is taken out because Choice wants options; label, chosen, disabled and onChoose go
  // through as they are.
  const { roles, ...rest } = props;
  return <Choice className="wss-role" options={namedOptions(roles, (role) => t(roleLabel(role)))} {...rest} />;
}
