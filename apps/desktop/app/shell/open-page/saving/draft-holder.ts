// The draft of an open page belongs to the window that writes it. As long as the page is open there, nobody else is
// asked about it: its words may be half of what somebody is typing at this moment.
import { type DraftEntry, THIS_WINDOW } from '../../../drive/files/drafts/page-draft.ts';
import { type LivePage, livePage } from '../live-page.ts';

const WINDOW = `lx-draft-holder:${THIS_WINDOW}`;
/** A window that is being left or loaded again holds its locks a moment longer. */
const WINDOW_ENDS_MS = 300;
const held = new WeakMap<LivePage, { name: string; letGo: () => void }>();
let count = 0;
let isOver = false;

/** The name of a lock that this window holds until it lets the page's draft go, or ends. A page that was left gets none any more. */
export function holderOf(page: LivePage): string | undefined {
  const known = held.get(page);
  if (known || isOver || livePage() !== page) return known?.name;
  const { promise, resolve } = Promise.withResolvers<void>();
  const name = `${WINDOW}:${++count}`;
  navigator.locks?.request(name, () => promise).catch(() => {});
  held.set(page, { name, letGo: resolve });
  return name;
}

/** From now on the draft is offered to whoever opens the page. */
export function letDraftGo(page: LivePage): void {
  held.get(page)?.letGo();
  held.delete(page);
}

/** This window no longer saves: what it still keeps is offered in another one. */
export function letAllDraftsGo(): void {
  isOver = true;
  const page = livePage();
  if (page) letDraftGo(page);
}

export async function isHeldElsewhere({ holder }: DraftEntry): Promise<boolean> {
  if (!holder || holder.startsWith(WINDOW) || !navigator.locks) return false;
  const signal = AbortSignal.timeout(WINDOW_ENDS_MS);
  return navigator.locks
    .request(holder, { signal }, () => false)
    .catch((error: Error) => error.name === 'TimeoutError');
}
