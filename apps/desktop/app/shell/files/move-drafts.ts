// What was typed and not saved yet belongs to the page at its new place.
import { isInside } from '#shared/files/drive-path.ts';
import { noteDraftCause } from '../../drive/files/drafts/draft-index.ts';
import {
  clearDraft,
  type DraftEntry,
  draftBase,
  listDrafts,
  persistDraft,
  readDraft,
} from '../../drive/files/drafts/page-draft.ts';

/** The item has another path: its drafts go along, and those of all that lies in it. */
export function moveDrafts(oldPath: string, newPath: string): void {
  for (const draft of draftsIn(oldPath)) {
    const filePath = newPath + draft.filePath.slice(oldPath.length);
    // The open page may have gone there first, and been written in since.
    const there = readDraft(filePath);
    if (!there || there.savedAt < draft.savedAt) keepAt(filePath, draft);
    clearDraft(draft.filePath);
  }
}

export function draftsIn(path: string): DraftEntry[] {
  return listDrafts().filter((draft) => isInside(draft.filePath, path));
}

export function keepAt(filePath: string, draft: DraftEntry): void {
  persistDraft(filePath, draft.content, draftBase(draft) ?? undefined);
  if (draft.cause) noteDraftCause(filePath, draft.cause);
}
