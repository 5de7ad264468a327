// Remembers over a reload that a guest's pages have moved into an account.

/** In the tab's session store. */
const PAGES_MOVED = 'lx_pages_moved';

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
