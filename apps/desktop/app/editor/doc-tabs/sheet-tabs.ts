// The tabs of a sheet page, as its text names them.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { elementsMarked } from './tab-tags.ts';

export interface SheetTabEntry {
  /** Its element id; empty for a tab without one. */
  id: string;
  title: string;
}

const MOST_LETTERS = 60;

export function parseTabs(content: string): SheetTabEntry[] {
  return elementsMarked(content, 'data-lx-sheet-tab').map((tab, index) => {
    const title = tab.getAttribute('data-lx-sheet-tab-title')?.trim() || `Sheet${index + 1}`;
    return { id: elementIdOf(tab) ?? '', title: title.slice(0, MOST_LETTERS) };
  });
}
