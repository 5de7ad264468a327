// Where a finished picture, film or recording is shown, and what a film is called there.

import { leafOf } from '#shared/files/drive-path.ts';
import { oneLine } from '#shared/text/one-line.ts';

export type KindDestination = { kind: 'chat' } | { kind: 'folder'; path: string };

export interface FinishedKindRun {
  /** "page", "video", "audio" or another. */
  kind: string;
  /** It was asked for in a chat. */
  chatHosted?: boolean;
  imageFolder?: string | null;
  folderEdit?: string | null;
  workspaceRoot?: string | null;
}

/** Null: pages open in the editor, and for others there is no place. */
export function kindDestination(run: FinishedKindRun): KindDestination | null {
  const { kind, chatHosted, imageFolder, folderEdit, workspaceRoot } = run;
  const path = imageFolder || folderEdit;
  if (kind === 'page') return null;
  if (chatHosted && (kind === 'video' || (kind === 'audio' && !path))) return { kind: 'chat' };
  if (path) return { kind: 'folder', path };
  const isMedia = kind === 'video' || kind === 'audio';
  return isMedia && workspaceRoot ? { kind: 'folder', path: workspaceRoot } : null;
}

/** Null when its folder says it already. */
export function videoTitle(about: {
  pageTitle?: string | null;
  projectName?: string | null;
  dest: KindDestination | null;
  workspaceRoot?: string | null;
}): string | null {
  const { dest, workspaceRoot } = about;
  const [pageTitle, projectName] = [about.pageTitle?.trim() || null, about.projectName?.trim() || null];
  const isOwnFolder = dest?.kind === 'folder' && dest.path.includes('/') && dest.path !== workspaceRoot;
  if (!isOwnFolder) return pageTitle ?? projectName;
  const known = [leafOf(dest.path), projectName].filter((name) => name !== null).map(plain);
  return pageTitle && !known.includes(plain(pageTitle)) ? pageTitle : null;
}

function plain(name: string): string {
  return oneLine(name.toLocaleLowerCase().normalize('NFC'));
}
