// What the person has typed into Vyr's panel stays in the tab until Vyr has done it: closing the panel, a reload or a run
// that fails takes no words away. Each folder and each file has a request of its own.
import type { AiFolderRequest } from '../create-panel.ts';

/** Begins their names in the tab's session store. */
export const UNSENT_REQUEST_PREFIX = 'lx_unsent_request:';

export function unsentRequest(about: AiFolderRequest): string {
  try {
    return sessionStorage.getItem(keyOf(about)) ?? '';
  } catch {
    return '';
  }
}

export function keepRequest(about: AiFolderRequest, text: string): void {
  try {
    if (text.trim()) sessionStorage.setItem(keyOf(about), text);
    else sessionStorage.removeItem(keyOf(about));
  } catch {
    // It lasts as long as the panel is open.
  }
}

/** Unless the person has begun another one meanwhile. */
export function forgetRequest(about: AiFolderRequest, sent: string): void {
  if (unsentRequest(about).trim() !== sent) return;
  keepRequest(about, '');
  keepMaterials(about, []);
}

/** The materials that go with the request, as long as the window lives. */
export function unsentMaterials(about: AiFolderRequest): readonly string[] {
  return materials.get(keyOf(about)) ?? [];
}

export function keepMaterials(about: AiFolderRequest, ids: readonly string[]): void {
  materials.set(keyOf(about), ids);
}

const materials = new Map<string, readonly string[]>();

function keyOf({ folderPath, focusFile, changesFolder }: AiFolderRequest): string {
  return (
    UNSENT_REQUEST_PREFIX +
    (focusFile ? `file:${focusFile.path}` : `${changesFolder ? 'folder' : 'new'}:${folderPath}`)
  );
}
