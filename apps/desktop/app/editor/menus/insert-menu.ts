import { INSERTIONS, type InsertionName, type InsertionPage } from '#shared/frame/insertions.ts';
import { SHORTCUTS } from '#shared/frame/shortcuts.ts';
import type { DocumentDialogName } from './document-menus.ts';
import type { MenuPage, MenuPart, MenuRow } from './menu-part.ts';

/**
 * What is wanted often stands in the menu itself, which fits in a low window. `own` has the rows of what the shell puts in
 * by itself, as far as this page has a use for them. A sheet takes charts and formulas only, which its own bar offers.
 */
export function insertMenu(
  on: readonly MenuPage[],
  own: (...names: ('tab' | DocumentDialogName)[]) => MenuRow[],
): MenuPart[] {
  const part = (under: string | null, ...rows: (InsertionName | MenuRow)[]): MenuPart => ({
    menu: 'insert',
    ...(under && { under }),
    rows: rows.flatMap((row) => (typeof row !== 'string' ? [row] : isFor(row, on) ? insertionRows(row) : [])),
  });
  return [
    part(null, 'picture', 'table', 'link'),
    part('drawn', 'drawing', 'textBox', 'arrow', 'line', 'elbowArrow', 'curvedArrow'),
    { ...part('lists', 'checklist', 'bullets', 'numbers'), needs: 'text' },
    part(
      'form',
      ...(['textField', 'longField', 'boxesField', 'choiceField', 'listField', 'dateField'] as const),
      ...(['contactFields', 'addressUs', 'addressIntl'] as const),
    ),
    part('chips', ...own('fileChip', 'placeChip', 'placeholderChip'), 'choiceChip'),
    part('signs', 'equation', 'inlineEquation', 'characters'),
    part(null, 'cover', 'contents', 'footnote', 'divider'),
    part('breaks', 'pageBreak', 'columnBreak'),
    part('margins', 'header', 'footer', 'pageNumbers', ...own('watermark')),
    part('marks', 'caption', ...own('bookmark', 'reference')),
    part(null, ['comment', { act: 'comment' }, SHORTCUTS.comment], ...own('tab')),
    part('more', 'video', 'sound', 'button'),
    part('more', 'signatureLine', 'slides'),
  ];
}

/** The rows of things that can be put into a page, for whichever menu has them. */
export function insertionRows(...names: InsertionName[]): MenuRow[] {
  return names.map((name) => {
    const { run } = INSERTIONS[name];
    return name === 'link' ? [name, run, SHORTCUTS.link] : [name, run];
  });
}

function isFor(name: InsertionName, on: readonly MenuPage[]): boolean {
  const pages: readonly InsertionPage[] = INSERTIONS[name].on;
  return pages.some((page) => on.includes(page));
}
