// What a workspace has on the web, and taking all of it down at once.
import type {
  FoundWorkspace,
  MatchedOn,
  UnpublishResult,
  WorkspacePreview,
} from '#shared/service/admin/accounts.ts';
import { sitesOf } from '../../publishing/published-sites.ts';
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { textIn } from '../../serving/text-in.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';
import { auditOf } from '../audit.ts';
import { staff } from '../staff-route.ts';

const MOST_REASON = 1000;

/**
 * Looks a workspace up, takes its public pages down, and lifts that mark again. The lookup accepts
 * many kinds of identifier, while the two routes that change something take only the exact id,
 * which the lookup's answer contains. Both of them write to the audit before they touch the
 * workspace, and both turn on publicUnpublishedAt, which the preview shows too.
 */
export function workspaceStaffRoutes(world: World): Routes {
  const { workspaces } = world;
  const audit = auditOf(world);

  return {
    'GET /sys-admin/workspaces/lookup': staff('admin', ({ query }): FoundWorkspace | Response => {
      const found = findWorkspace(workspaces, textIn(query.get('identifier'), 500));
      if (!found) return noWorkspace();
      const { id, slug, name } = found.workspace;
      return {
        workspace: { id, slug, name },
        matchedOn: found.matchedOn,
        preview: previewOf(found.workspace),
      };
    }),

    'POST /sys-admin/workspaces/unpublish': staff('admin', async ({ person, json }) => {
      const { identifier, confirmSlug, reason } = await json();
      // Only the id will do here. A slug or handle could mean another workspace by now.
      const workspace = workspaces.find(({ id }) => id === identifier);
      if (!workspace) return noWorkspace();
      // It may have got another address since it was shown.
      if (confirmSlug !== workspace.slug)
        return refusal(409, `The workspace’s address is “${workspace.slug}” now. Look it up again.`);
      audit.add({ by: person.id, about: workspace.id, did: 'unpublish', why: textIn(reason, MOST_REASON) });
      // Set before the pages are taken down, so the mark stands even if that fails.
      workspace.publicUnpublishedAt = new Date().toISOString();
      const errors: string[] = [];
      // A failure doesn't reject the request. It becomes a line in errors, with 0 as the number of
      // pages, and the caller has to read errors to notice it.
      const pages = await sitesOf(workspace)
        .unpublishAll()
        .catch((error: unknown) => {
          errors.push(`Its published pages: ${String(error)}`);
          return 0;
        });
      return { slug: workspace.slug, pages, errors } satisfies UnpublishResult;
    }),

    'POST /sys-admin/workspaces/restore-public-page': staff('admin', async ({ person, json }) => {
      const { identifier, reason } = await json();
      const workspace = workspaces.find(({ id }) => id === identifier);
      if (!workspace) return noWorkspace();
      const { slug } = workspace;
      // Without the mark there is nothing to lift: the answer says so, and no audit entry is made.
      if (!workspace.publicUnpublishedAt) return { restored: false, slug };
      audit.add({ by: person.id, about: workspace.id, did: 'restore', why: textIn(reason, MOST_REASON) });
      workspace.publicUnpublishedAt = null;
      return { restored: true, slug };
    }),
  };
}

/** A host or an address of the web is a handle, a bare word an address of the app or an id. */
export function findWorkspace(
  workspaces: readonly Workspace[],
  identifier: string,
): { workspace: Workspace; matchedOn: MatchedOn } | null {
  // “Harbour.sites.” with anything behind it, with or without http in front, gives “harbour”. For
  // other input the handle is undefined, which equals no slug.
  const handle = /^(?:https?:\/\/)?([^./]+)\.sites\./i.exec(identifier)?.[1]?.toLowerCase();
  // In lower case for the comparison with slugs. The id is compared below with the identifier as
  // it was given.
  const word = identifier.toLowerCase();
  // The order decides. Addresses in use come before former ones, so if one workspace is called
  // “quay” now and another one was once, “quay” finds the first. The last way takes the handle if
  // there is one, otherwise the bare word.
  const ways: [MatchedOn, (workspace: Workspace) => boolean][] = [
    ['sites-handle', ({ slug }) => slug === handle],
    ['slug', ({ slug }) => slug === word],
    ['publicId', ({ id }) => id === identifier],
    ['old-slug', ({ formerSlugs = [] }) => formerSlugs.includes(handle ?? word)],
  ];
  for (const [matchedOn, matches] of ways) {
    // Of several that have had an address, the last one to leave it is meant.
    const workspace = workspaces.findLast(matches);
    // The first way that finds something wins, and its name tells the staff why they see this
    // workspace.
    if (workspace) return { workspace, matchedOn };
  }
  return null;
}

/**
 * Counts for the staff to check before they act. What is visible but not “public” counts as
 * unlisted: of 5 visible pages with 2 public ones, 3 are unlisted.
 */
function previewOf(workspace: Workspace): WorkspacePreview {
  const pages = [...sitesOf(workspace).visiblePages().values()];
  const publicPages = pages.filter((visibility) => visibility === 'public').length;
  return {
    members: Object.keys(workspace.roles).length,
    publicPages,
    unlistedPages: pages.length - publicPages,
    publicUnpublishedAt: workspace.publicUnpublishedAt ?? null,
  };
}

function noWorkspace(): Response {
  return refusal(404, 'There is no such workspace.');
}
