// What a guest has typed and no file holds belongs to the account that they have logged in to, at the pages' new places.
import { listDrafts, moveDraft, setDraftOwner } from '../../../drive/files/drafts/page-draft.ts';

/** From now on, drafts are the account's. `newPlaceOf` answers the path that a page has now. */
export function passDrafts(guest: string, account: string, newPlaceOf: (path: string) => string): void {
  setDraftOwner(guest);
  const drafts = listDrafts().filter(({ owner }) => owner === guest);
  setDraftOwner(account);
  for (const draft of drafts) {
    const filePath = newPlaceOf(draft.filePath);
    // In the account's workspace, the page has another id.
    moveDraft(draft, { filePath, owner: account, holder: undefined, pageId: undefined });
  }
}
