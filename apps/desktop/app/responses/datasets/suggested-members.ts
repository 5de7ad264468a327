// Whom a new dataset is offered to: the others who reach the folder of its page.
import type { DatasetRole } from '#shared/service/datasets.ts';
import { isUuid } from '#shared/text/uuid.ts';

export interface SuggestedMember {
  userId: string;
  email: string;
  displayName: string;
  avatarUrl: string | null;
  folderRole: string;
  dsRole: DatasetRole;
  included: boolean;
}

interface Person {
  id?: string;
  email?: string | null;
  displayName?: string | null;
  avatarUrl?: string | null;
}

/** The service puts who it is at the top, or into a record of its own. */
export interface FolderMember extends Person {
  userId?: string;
  role?: string;
  user?: Person | null;
}

export function suggestedMembers(
  members: readonly FolderMember[],
  ownId: string | undefined,
): SuggestedMember[] {
  return members
    .map((member) => {
      const { user, role: folderRole = 'VIEWER' } = member;
      const { email: ownEmail = null } = member;
      return {
        userId: member.userId ?? user?.id ?? '',
        email: ownEmail ?? user?.email ?? '',
        displayName: member.displayName ?? user?.displayName ?? ownEmail ?? '',
        avatarUrl: member.avatarUrl ?? user?.avatarUrl ?? null,
        folderRole,
        dsRole: folderRole === 'EDITOR' || folderRole === 'OWNER' ? 'EDITOR' : 'READER',
        included: true,
      } satisfies SuggestedMember;
    })
    .filter(({ userId }) => userId && userId !== ownId);
}

/** A dataset that the service knows by a lasting id. */
export function isResolvedDatasetId(id: unknown): id is string {
  return isUuid(id);
}
