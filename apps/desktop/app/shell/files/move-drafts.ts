// What was typed and not saved yet belongs to the page at its new place.
import { isInside } from '#shared/files/drive-path.ts';
import { type DraftEntry, listDrafts, moveDraft } from '../../drive/files/drafts/page-draft.ts';

/** The item has another path: its drafts go along, and those of all that lies in it. */
export function moveDrafts(oldPath: string, newPath: string): void {
  for (const draft of draftsIn(oldPath))
    moveDraft(draft, { filePath: newPath + draft.filePath.slice(oldPath.length) });
}

export function draftsIn(path: string): DraftEntry[] {
  return listDrafts().filter((draft) => isInside(draft.filePath, path));
}
