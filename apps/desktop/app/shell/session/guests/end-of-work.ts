// Notices when a guest has read their page to its end: a good moment to offer them to keep it. Offered once for each page
// in a tab.
import { useEffect, useRef } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { editorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';

export interface GuestEndOfWork {
  /** The offer may be made at all. */
  armed: boolean;
  uid: string | null;
  filePath: string | null;
  /** Something else has the person's attention. */
  busy: boolean;
  offer(): void;
}

export const TICK_MS = 700;
const NEAR_END_PX = 80;
const ASKED_KEY = 'lx_asked_at_end';
const MOST_PATHS = 50;

/** Turns readings of a page into one arrival at its end. A page that opens there must be left and come back to first. */
export class EndWatch {
  #state: 'new' | 'at-end-from-start' | 'reading' | 'at-end' | 'over' = 'new';

  /** True once, for the second reading in a row at the end. */
  note(isAtEnd: boolean): boolean {
    switch (this.#state) {
      case 'new':
        this.#state = isAtEnd ? 'at-end-from-start' : 'reading';
        return false;
      case 'at-end-from-start':
        if (!isAtEnd) this.#state = 'reading';
        return false;
      case 'reading':
        if (isAtEnd) this.#state = 'at-end';
        return false;
      case 'at-end':
        this.#state = isAtEnd ? 'over' : 'reading';
        return isAtEnd;
      case 'over':
        return false;
    }
  }
}

/** Null when the page can't be read: it isn't there yet, or has an origin of its own. */
export function readEnd(view: Window | null): boolean | null {
  try {
    const page = view!.document;
    const height = view!.innerHeight || page.documentElement.clientHeight;
    const slides = [...page.querySelectorAll('[data-lumivex-slide]')];
    if (slides.length >= 2) return lastSlideInView(slides.at(-1)!.getBoundingClientRect(), height);
    const { scrollTop, scrollHeight } = page.scrollingElement ?? page.documentElement;
    return nearEnd(scrollTop, height, scrollHeight);
  } catch {
    return null;
  }
}

/** Most of it, or all that fits. */
export function lastSlideInView(
  { top, bottom, height }: Pick<DOMRect, 'top' | 'bottom' | 'height'>,
  viewHeight: number,
): boolean {
  const visible = Math.min(bottom, viewHeight) - Math.max(top, 0);
  return height > 0 && visible >= Math.min(height, viewHeight) * 0.6;
}

export function nearEnd(scrollTop: number, viewHeight: number, scrollHeight: number): boolean {
  return scrollTop + viewHeight >= scrollHeight - NEAR_END_PX;
}

export function useGuestEndOfWork(work: GuestEndOfWork): void {
  const now = useRef(work);
  now.current = work;
  const { armed, uid, filePath } = work;
  useEffect(() => {
    if (!armed || !uid || !filePath || wasAskedAtEnd(uid, filePath)) return;
    const watch = new EndWatch();
    let frame: Element | null = null;
    let isWaiting = false;
    /** What a page that can't be looked into has said last. */
    let told: boolean | null = null;
    const ends = [
      onFrameReport('page:reading-at', ({ isAtEnd }) => {
        if (isAtEnd === undefined) return;
        // It speaks once its reader has moved: they began elsewhere.
        if (told === null) watch.note(false);
        told = isAtEnd;
      }),
      onFrameReport('deck:counter', ({ text }) => {
        const [, slide, slides] = /^\s*(\d+)\s*\/\s*(\d+)/.exec(text) ?? [];
        if (Number(slides) > 1) told = slide === slides;
      }),
    ];
    const timer = setInterval(() => {
      const shown = editorFrame();
      const reading = readEnd(shown?.contentWindow ?? null) ?? told;
      if (shown !== frame) {
        frame = shown;
        if (!isWaiting && reading !== null) watch.note(reading);
        return;
      }
      if (reading === null) return;
      const hasArrived = isWaiting ? reading : watch.note(reading);
      if (!hasArrived) return;
      isWaiting = now.current.busy;
      if (isWaiting) return;
      clearInterval(timer);
      noteAskedAtEnd(uid, filePath);
      try {
        now.current.offer();
      } catch (error) {
        log.warn('[guest-end] offer failed', error);
      }
    }, TICK_MS);
    return () => {
      clearInterval(timer);
      for (const end of ends) end();
    };
  }, [armed, uid, filePath]);
}

export function noteAskedAtEnd(uid: string, filePath: string): void {
  try {
    const asked = readAsked();
    const paths = [...(asked[uid] ?? []).filter((path) => path !== filePath), filePath].slice(-MOST_PATHS);
    sessionStorage.setItem(ASKED_KEY, JSON.stringify({ ...asked, [uid]: paths }));
  } catch {
    // It may be offered again after a reload.
  }
}

const log = createLogger('guest');

function wasAskedAtEnd(uid: string, filePath: string): boolean {
  return readAsked()[uid]?.includes(filePath) === true;
}

/** By the person's id. */
function readAsked(): Record<string, string[]> {
  try {
    return JSON.parse(sessionStorage.getItem(ASKED_KEY) ?? '{}') ?? {};
  } catch {
    return {};
  }
}
