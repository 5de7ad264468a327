// A view that may take the whole tab down with it leaves a mark while it is up. Whoever finds the mark at the start knows
// that the last page ended without saying goodbye.

export const HEAVY_VIEW_KEY = 'lx_heavy_view';
export const LIVE_VIDEO_VIEW = 'video-live';

export interface HeavyView {
  view: string;
  /** When it came up, in milliseconds since the epoch. */
  at: number;
}

let holders = 0;
/** Undefined until somebody has asked. */
let crash: HeavyView | null | undefined;

/** Answers how to give the hold back, which works once. */
export function holdHeavyView(view: string): () => void {
  // The mark of the last page is about to be written over.
  crashBefore();
  // The same listener is added once only.
  window.addEventListener('pagehide', clearMark);
  holders++;
  try {
    sessionStorage.setItem(HEAVY_VIEW_KEY, JSON.stringify({ view, at: Date.now() }));
  } catch {
    // Only the next page's knowledge of a crash is lost.
  }
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    holders = Math.max(0, holders - 1);
    if (holders === 0) clearMark();
  };
}

/** What was up when the tab died; null after an ordinary end. It stays the same for as long as the page lives. */
export function crashBefore(): HeavyView | null {
  if (crash !== undefined) return crash;
  crash = null;
  try {
    const { view, at } = JSON.parse(sessionStorage.getItem(HEAVY_VIEW_KEY) ?? 'null') ?? {};
    if (typeof view === 'string' && typeof at === 'number') crash = { view, at };
  } catch {
    // Nobody knows.
  }
  return crash;
}

function clearMark(): void {
  try {
    sessionStorage.removeItem(HEAVY_VIEW_KEY);
  } catch {
    // It wasn't written either.
  }
}
