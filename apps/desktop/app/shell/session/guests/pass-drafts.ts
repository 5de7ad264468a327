// What a guest has typed and no file holds belongs to the account that they have logged in to, at the pages' new places.
import {
  clearDraft,
  draftBase,
  listDrafts,
  persistDraft,
  readDraft,
  setDraftOwner,
} from '../../../drive/files/drafts/page-draft.ts';

/** From now on, drafts are the account's. `newPlaceOf` answers the path that a page has now. */
export function passDrafts(guest: string, account: string, newPlaceOf: (path: string) => string): void {
  setDraftOwner(guest);
  const drafts = listDrafts().filter(({ owner }) => owner === guest);
  setDraftOwner(account);
  for (const draft of drafts) {
    const filePath = newPlaceOf(draft.filePath);
    // Another window of theirs may have been there first.
    const there = readDraft(filePath);
    if (!there || there.savedAt < draft.savedAt)
      persistDraft(filePath, draft.content, draftBase(draft) ?? undefined);
  }
  setDraftOwner(guest);
  for (const { filePath } of drafts) clearDraft(filePath);
  setDraftOwner(account);
}
