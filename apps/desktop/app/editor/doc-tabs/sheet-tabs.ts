// The tabs of a sheet page, as its text names them.
import { elementsMarked } from './tab-tags.ts';

export interface SheetTabEntry {
  title: string;
}

const MOST_LETTERS = 60;

export function parseTabs(content: string): SheetTabEntry[] {
  return elementsMarked(content, 'data-lx-sheet-tab').map((tab, index) => {
    const title = tab.getAttribute('data-lx-sheet-tab-title')?.trim() || `Sheet${index + 1}`;
    return { title: title.slice(0, MOST_LETTERS) };
  });
}
