// Those who belong to the workspace, with their roles. People change the roles below their own.
import type { ReactNode } from 'react';
import type { WorkspaceMember, WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../../core/kit/notices/notices.ts';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { Row } from '../../../core/kit/rows/rows.tsx';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { RoleSelect, roleLabel } from '../role-select.tsx';
import '../forms.css';

/**
 * Draws a row for each member and reports what the person wants changed, without sending anything
 * itself. Removing somebody and handing over the ownership both wait for a confirmation before the
 * parent's callback runs, while other role changes are passed on at once. The list comes from the
 * parent, so a change shows only when the parent hands down new members.
 */
export interface MemberRowsProps {
  members: readonly WorkspaceMember[];
  /**
   * Decides two things: which roles can be chosen, and whose rows have controls at all.
   */
  roles: readonly WorkspaceRole[];
  /** The person is the owner, and may make somebody else it. */
  isOwner: boolean;
  onChangeRole(member: WorkspaceMember, role: WorkspaceRole): void;
  onRemove(member: WorkspaceMember): void;
}

export function MemberRows({ members, roles, isOwner, onChangeRole, onRemove }: MemberRowsProps): ReactNode {
  const { t } = useTranslation();
  // Undefined while nobody is signed in, and then no row counts as the person's own.
  const own = useStore(session, ({ user }) => user?.id);
  const remove = async (member: WorkspaceMember): Promise<void> => {
    const name = member.displayName;
    const isSure = await showConfirmOverlay(t('wss.members.removeWithLinks', { name }), {
      title: t('wss.members.removeTitle', { name }),
      confirmLabel: t('wss.members.remove'),
      danger: true,
    });
    // Declining ends here, and the parent hears nothing.
    if (isSure) onRemove(member);
  };
  const choose = async (member: WorkspaceMember, role: WorkspaceRole): Promise<void> => {
    const name = member.displayName;
    // The question is asked only for "OWNER"; for another role the first half is true and the
    // overlay is never opened.
    const isSure =
      role !== 'OWNER' ||
      (await showConfirmOverlay(t('wss.members.handOverBody', { name }), {
        title: t('wss.members.handOverTitle', { name }),
        confirmLabel: t('wss.members.handOver'),
        danger: true,
      }));
    if (isSure) onChangeRole(member, role);
  };
  // A row has controls if it isn't the person's own and its present role is one they may give.
  // With roles of just "EDITOR", an editor's row gets the select and the button, and an owner's
  // row only a label. For an owner, "OWNER" is added to the choices but not to that test, so it
  // can be given to an editor without making owners' rows editable.
  return members.map((member) => {
    const { id, displayName, email, avatarUrl, role } = member;
    return (
      <Row
        key={id}
        face={<UserAvatar name={displayName} avatarUrl={avatarUrl} size={36} decorative />}
        title={id === own ? t('wss.members.you', { name: displayName }) : displayName}
        sub={email}
        control={
          id !== own && roles.includes(role) ? (
            <>
              <RoleSelect
                label={t('wss.members.roleOf', { name: displayName })}
                roles={isOwner ? [...roles, 'OWNER'] : roles}
                chosen={role}
                onChoose={(next) => void choose(member, next)}
              />
              <Button className="wss-quiet-danger" onClick={() => void remove(member)}>
                {t('wss.members.remove')}
              </Button>
            </>
          ) : (
            <span className="wss-quiet">{t(roleLabel(role))}</span>
          )
        }
      />
    );
  });
}
