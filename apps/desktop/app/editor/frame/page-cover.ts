// Whoever waits for a page presses where it will be, and means that one. Until it can be written in, a press there is none on the page
// before it, on its picture in a dialog, or in what can be seen of it already. `document-frame.css` lays the cover.
import { onFrameReport } from '../reports/frame-reports.ts';
import { toEditorFrame } from './frame-target.ts';

const MARK = 'data-page-covered';
/** A page that can be seen, and still can't be written in, is pressed all the same. */
const READY_WITHIN_MS = 10_000;
let timer: ReturnType<typeof setTimeout> | undefined;

export function coverPages(atMostMs = READY_WITHIN_MS): void {
  clearTimeout(timer);
  timer = setTimeout(uncoverPages, atMostMs);
  document.documentElement.setAttribute(MARK, '');
}

export function uncoverPages(): void {
  clearTimeout(timer);
  timer = undefined;
  document.documentElement.removeAttribute(MARK);
}

/**
 * A press that comes before the first words would lead them to another place of the page. They stand there by its next picture, and
 * nobody presses what they haven't seen.
 */
export function coverUntilDrawn(): void {
  coverPages();
  const cover = timer;
  toEditorFrame('frame:draw');
  const endHearing = onFrameReport('frame:drawn', () => {
    endHearing();
    // The browser sends it no press before the window, too, has been drawn with it.
    requestAnimationFrame(() => requestAnimationFrame(() => timer === cover && uncoverPages()));
  });
}

/** A press can reach a page that was covered right before. */
export const arePagesCovered = (): boolean => timer !== undefined;
