// A guest's pages have moved into an account: what has to be remembered of it over a reload.
import { itemOfAddress } from '../../../core/address/workspace-address.ts';
import { type MovedWork, noteMovedWork } from '../../workspaces/former-addresses.ts';

/** In the tab's session store. */
const PAGES_MOVED = 'lx_pages_moved';

/** Answers where the person goes on who wanted to go to `next`. */
export function goOnWithPages(work: MovedWork, next: string): string {
  noteMovedWork(work);
  notePagesMoved();
  // The start finds a page at its new place; the guest's workspace itself is gone.
  const movedTo = work.renames[0]?.newSlug.split('/')[0];
  const isPage = itemOfAddress(new URL(next, location.origin).pathname) !== null;
  return isPage || !movedTo ? next : `/app/${encodeURIComponent(movedTo)}/?view=files`;
}

export function notePagesMoved(): void {
  try {
    sessionStorage.setItem(PAGES_MOVED, '1');
  } catch {
    // It goes without saying.
  }
}

export function takePagesMoved(): boolean {
  try {
    const was = sessionStorage.getItem(PAGES_MOVED) !== null;
    sessionStorage.removeItem(PAGES_MOVED);
    return was;
  } catch {
    return false;
  }
}
