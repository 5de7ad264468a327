// The draft of an open page is held by the window that writes it.
import { type DraftHold, holdDraft } from '../../../drive/files/drafts/draft-hold.ts';
import { type LivePage, livePage } from '../live-page.ts';

const held = new WeakMap<LivePage, DraftHold>();

/** The name of what holds the page's draft until it is let go. A page that was left gets none any more. */
export function holderOf(page: LivePage): string | undefined {
  const hold = held.get(page) ?? (livePage() === page ? holdDraft() : null);
  if (hold) held.set(page, hold);
  return hold?.name;
}

/** From now on the draft is offered to whoever opens the page. */
export function letDraftGo(page: LivePage): void {
  held.get(page)?.letGo();
  held.delete(page);
}
