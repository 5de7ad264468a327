// Columns on paper: the browser would part a text between its lines where a page ends, and the screen parts them between blocks.
import { COLUMNS_ATTR, DOC_MODE_ATTR, DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { outermost } from './flow-units.ts';
import { measurePages } from './measured-pages.ts';
import { sheetOf } from './sheet-of-paper.ts';

/** Parts the column sections of a document in pages as on the screen, for good. The page is thrown away after its print. */
export function partColumns(): void {
  const tabs = document.querySelectorAll<HTMLElement>(`[${DOC_MODE_ATTR}="paged"] [${DOC_TAB_ATTR}]`);
  for (const tab of tabs) {
    if (!tab.querySelector(`[${COLUMNS_ATTR}]`)) continue;
    const sheet = sheetOf(tab);
    if (tab.offsetHeight > MOST_PAGES * sheet.room) continue;
    const { units, pages } = measurePages(tab, sheet);
    for (const { next, cut, isForced } of pages.ends) {
      if (cut !== null || isForced) continue;
      // Headings go along with the section below them.
      const first = units.slice(next).find(({ keepsWithNext }) => !keepsWithNext);
      if (first?.el.hasAttribute(COLUMNS_ATTR))
        outermost(units[next]!.el, tab).style.setProperty('break-before', 'page', 'important');
    }
  }
}

/** For each part, the whole text is laid out anew: a book would take minutes. */
const MOST_PAGES = 60;
