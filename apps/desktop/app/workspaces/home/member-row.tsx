// One of the people who belong to the workspace: their face, their name and their role.
import type { ReactNode } from 'react';
import { normalizeRole } from '#shared/service/workspace-admin.ts';
import { useViewerFace, withLiveFace } from '../../core/account/viewer-face.ts';
import { quietAvatarColor, UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export interface HubMember {
  userId: string;
  role: string;
  user: { displayName?: string | null; email?: string | null; avatarUrl?: string | null };
}

export function MemberRow({ member, isYou }: { member: HubMember; isYou: boolean }): ReactNode {
  const { t } = useTranslation();
  const viewer = useViewerFace();
  const { userId, user } = member;
  const { displayName = null, email, avatarUrl = null } = user;
  const face = withLiveFace({ id: userId, displayName, avatarUrl }, viewer);
  const name =
    face.displayName?.trim() || (email ?? '').split('@')[0]!.trim() || t('workspaceHub.team.unknownMember');
  const role = normalizeRole(member.role).toLowerCase();
  return (
    <li className="hub-member" data-ds-item="">
      <UserAvatar
        decorative
        size={36}
        name={name}
        color={quietAvatarColor(userId)}
        avatarUrl={face.avatarUrl}
      />
      <span className="hub-member-name">
        <b dir="auto">{name}</b>
        {isYou && <small>{t('workspaceHub.team.you')}</small>}
      </span>
      <span className="hub-role" data-role={role}>
        {t(`workspaceHub.role.${role}`)}
      </span>
    </li>
  );
}

export function TeamSkeleton(): ReactNode {
  return (
    <div className="hub-team" aria-hidden="true">
      {['30%', '22%', '30%'].map((width, at) => (
        <div className="hub-member" key={at}>
          <Skeleton w={36} h={36} r={999} />
          <Skeleton w={width} h={12} />
        </div>
      ))}
    </div>
  );
}
