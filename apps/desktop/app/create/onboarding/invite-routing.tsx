// What it means to invite people to a workspace. One's own has no members: there a project is shared, or a team gets a workspace
// of its own.
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { isSystemPath } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';

/**
 * Loaded on demand, so the dialog's code is fetched when the overlay is first rendered and not
 * together with this hook.
 */
const PersonalInviteOverlay = lazyNamed(() => import('./personal-invite-overlay.tsx'), 'PersonalInviteOverlay');
const log = createLogger('invite');

export interface ShareableProject {
  path: string;
  name: string;
  id: string;
}

export interface InviteOperations {
  openWorkspaceInvite(workspaceId: string): void;
  shareProject(project: ShareableProject): void;
  makeTeamSpace(): void;
}

type Invited = Partial<Pick<WorkspaceSummary, 'id' | 'slug' | 'kind'>>;

export interface InviteRouting {
  start(workspace: Invited): void;
  /** Null while nothing is asked. */
  element: ReactNode;
}

/**
 * `start` takes one of two ways: a personal workspace puts its slug into state, which brings up
 * the overlay, and any other goes straight to `openWorkspaceInvite`. The caller has to render
 * `element`, or a personal invitation shows nothing.
 */
export function useInviteRouting(
  folders: readonly FolderEntry[],
  { openWorkspaceInvite, shareProject, makeTeamSpace }: InviteOperations,
): InviteRouting {
  // Null means that the overlay is closed. An empty string is an open overlay without projects, so
  // the check below has to be against null and not for truthiness.
  const [slug, setSlug] = useState<string | null>(null);
  const projects = useMemo(() => shareableProjects(folders, slug), [folders, slug]);
  const start = useCallback(
    (workspace: Invited) => {
      const route = inviteRouteFor(workspace);
      log.debug('[invite] route', route, workspace.id?.slice(0, 8));
      if (route === 'personal') setSlug(workspace.slug ?? '');
      else if (workspace.id) openWorkspaceInvite(workspace.id);
      else log.warn('[invite] no workspace id to invite into');
    },
    [openWorkspaceInvite],
  );
  // Wraps an operation so that the overlay goes away before it runs; the arguments pass through
  // unchanged.
  const closing =
    <Given extends unknown[]>(act: (...given: Given) => void) =>
    (...given: Given) => {
      setSlug(null);
      act(...given);
    };
  const element =
    slug === null ? null : (
      <PersonalInviteOverlay
        projects={projects}
        onShare={closing(shareProject)}
        onTeamSpace={closing(makeTeamSpace)}
        onClose={() => setSlug(null)}
      />
    );
  return { start, element };
}

/** The workspace's own folders that the person may share, the newest first. */
export function shareableProjects(folders: readonly FolderEntry[], slug: string | null): ShareableProject[] {
  if (!slug) return [];
  return folders
    .flatMap(({ id, path, name, permissions, updatedAt, createdAt }) => {
      // With the slug "mine", "mine/Old" leaves "Old" and counts; "mine/a/b" leaves "a/b", which
      // lies too deep; "other/Plan" leaves nothing. The slash in the prefix keeps "mine2/Old" out.
      const below = path.startsWith(`${slug}/`) ? path.slice(slug.length + 1) : '';
      const isProject = below !== '' && !below.includes('/');
      // Sharing must be granted outright: a folder without permissions is left out, as is one
      // without an id.
      if (!isProject || !id || permissions?.share !== true || isSystemName(name)) return [];
      return [{ path, name, id, time: updatedAt ?? createdAt ?? 0 }];
    })
    .sort((a, b) => b.time - a.time)
    .map(({ path, name, id }) => ({ path, name, id }));
}

/**
 * A workspace whose kind isn't known counts as a shared one.
 */
export function inviteRouteFor({ kind }: Invited): 'personal' | 'workspace' {
  return kind === 'PERSONAL' ? 'personal' : 'workspace';
}

function isSystemName(name: string): boolean {
  return name === TRASH_FOLDER || isSystemPath('', name);
}
