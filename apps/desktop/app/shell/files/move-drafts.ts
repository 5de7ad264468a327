// What was typed and not saved yet belongs to the page at its new place.
import { isInside } from '#shared/files/drive-path.ts';
import { type DraftEntry, listDrafts, moveDraft } from '../../drive/files/drafts/page-draft.ts';

/** The item has another path: its drafts go along, and those of all that lies in it. With `pageId`, those of that page alone. */
export function moveDrafts(oldPath: string, newPath: string, pageId?: string): void {
  for (const draft of draftsIn(oldPath)) {
    if (pageId && draft.pageId && draft.pageId !== pageId) continue;
    // It may lie in another workspace, which knows it by another id.
    moveDraft(draft, { filePath: newPath + draft.filePath.slice(oldPath.length), pageId: undefined });
  }
}

export function draftsIn(path: string): DraftEntry[] {
  return listDrafts().filter((draft) => isInside(draft.filePath, path));
}
