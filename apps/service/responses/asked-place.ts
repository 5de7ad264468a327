// Where the answers lie that a request asks for, with the way down to it from the top of its workspace.

import { pageName } from '#shared/exports/export-name.ts';
import { isInside, isMainPageName, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { ResponsesForms, ScopeInfo } from '#shared/responses/routes.ts';
import type { AskedKind, AskedPlace } from '../../desktop/main/data/responses/responses-service.ts';
import { openDatasets } from '../forms/form-datasets.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { addressOf } from '../publishing/publishing-area.ts';
import { folderIdOf } from '../workspaces/folder-ids.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** `rel` is empty for the whole workspace. */
export async function askedPlace(workspace: Workspace, kind: AskedKind, rel: string): Promise<AskedPlace> {
  const scope = scopeInfo(workspace, kind, rel);
  if (kind === 'pages') return { page: rel, name: pageName(rel), scope };
  const entries = await openDatasets(workspace).entries();
  const pages = [...new Set(entries.map(({ page }) => page))].filter((page) => !rel || isInside(page, rel));
  return { page: rel, name: scope.name, pages: pages.sort(), scope };
}

/** What only the service knows of a scope: where it is on the web, and what may be done with it. */
export function siteFacts(workspace: Workspace, rel: string, request: Request): Partial<ResponsesForms> {
  const site = rel ? sitesOf(workspace).siteOf(rel) : undefined;
  const token = site?.visibility === 'unlisted' ? site.token : null;
  const folder = parentOf(rel);
  return {
    folderId: folder ? folderIdOf(workspace, folder) : null,
    published: site !== undefined,
    visibility: site?.visibility ?? 'private',
    publicUrl: site ? addressOf({ workspace, request }, token, rel) : null,
    permissions: { publish: true },
  };
}

function scopeInfo(workspace: Workspace, kind: AskedKind, rel: string): Required<ScopeInfo> {
  const around = segmentsOf(kind === 'pages' ? parentOf(rel) : rel);
  // What a chat has made lies in hidden folders, which nobody opens: its own is named for the person and the chat.
  const hidden = around[0] === CHATS ? 3 : 0;
  const folders = around.flatMap((name, at) =>
    at < hidden || name.startsWith('.') ? [] : { name, rel: around.slice(0, at + 1).join('/') },
  );
  const nodes = folders.map((folder) => ({ type: 'folder', id: folderIdOf(workspace, folder.rel) }));
  const breadcrumb = [workspace.name, ...folders.map(({ name }) => name)];
  if (kind === 'pages') {
    breadcrumb.push(isMainPageName(leafOf(rel)) ? MAIN_PAGE : pageName(rel));
    nodes.push({ type: 'page', id: pageIdOf(workspace.store.keyOf(rel)) });
  }
  return {
    name: kind === 'pages' ? pageName(rel) : breadcrumb.at(-1)!,
    type: kind.replace(/s$/, ''),
    breadcrumb,
    nodes: [{ type: 'workspace', id: workspace.id }, ...nodes],
  };
}

const CHATS = '.chat';

/** Screens have a word of their own for it. */
const MAIN_PAGE = 'Main Page';
