// For tests of the shell's doors: a workspace with folders, an open page, and a service that answers from a table.
import { vi } from 'vitest';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { type FolderRow, folderRowToImported } from '../../drive/model/folder-entry.ts';
import { folderTree } from '../files/tree/folder-tree.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { NOWHERE, place } from '../place/place.ts';

export interface SentRequest {
  /** Method and decoded address below the API's base. */
  route: string;
  body: unknown;
}

/** A number is a refusal with that status. What the table doesn't name is not found. */
export function serviceAnswers(table: Record<string, object | number>): SentRequest[] {
  const sent: SentRequest[] = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    const route = `${method} ${decodeURIComponent(address.replace('/api/v1', ''))}`;
    sent.push({ route, body: body ? await new Response(body).json() : undefined });
    const answer = table[route] ?? 404;
    return typeof answer === 'number' ? new Response(null, { status: answer }) : Response.json(answer);
  });
  return sent;
}

/** Nothing is open, and the workspace "ws" has these folders. */
export function startInWorkspace(folders: FolderRow[]): void {
  const workspace = { id: 'w1', slug: 'ws', name: 'Team', kind: 'STANDARD', role: 'OWNER' } as WorkspaceSummary;
  for (const { id } of currentNotices().toasts) dismissToast(id);
  for (const name of openOverlays.get().keys()) closeOverlay(name);
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  place.set(NOWHERE);
  openFile.set(null);
  allWorkspaces.set([workspace]);
  activeWorkspace.set(workspace);
  folderTree.update((tree) => ({ ...tree, folders: folders.map((row) => folderRowToImported(row, 'ws')) }));
}

let openings = 0;

export function showPage(filePath: string, content = ''): void {
  openFile.set({ opening: ++openings, filePath, fileName: filePath.split('/').at(-1), content } as OpenFile);
}

export const openedOverlays = () => Object.fromEntries(openOverlays.get());
export const toastTexts = () => currentNotices().toasts.map(({ message }) => message);
