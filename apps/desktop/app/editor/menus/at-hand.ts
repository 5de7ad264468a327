// What there is for the commands of the menus to act on, where the person is in the page. Where that can't be told, it is
// taken to be there.
import type { PageState } from '../reports/page-state.ts';

/** "text" is told of slides alone: there, whoever has nothing selected writes nowhere. */
export type MenuThing = 'object' | 'picture' | 'table' | 'numbers' | 'text' | 'form';

/** A word for each thing, in one text. A form is found wherever it stands on the page, so its text tells of it. */
export function thingsAtHand(page: Pick<PageState, 'formatting' | 'selected' | 'count'>): string {
  const { formatting, selected, count } = page;
  const { doc, editing, paragraph } = formatting ?? {};
  const markup = selected?.outerHTML ?? '';
  // Only documents and slides tell where the caret is.
  const isUntold = Boolean(editing && !doc);
  const things: Record<Exclude<MenuThing, 'form'>, boolean> = {
    object: selected !== null,
    picture: /<(?:img|picture)\b/i.test(markup),
    table: isUntold || Boolean(doc?.cell) || /<(?:table|t[dhr])\b/i.test(markup),
    // Of several, only the first is told.
    text: count > 1 || (selected !== null && (editing === selected.cssSelector || holdsText(markup))),
    numbers: paragraph ? paragraph.isNumbered : isUntold || doc?.list === 'ol',
  };
  return Object.entries(things)
    .filter(([, isThere]) => isThere)
    .map(([thing]) => thing)
    .join(' ');
}

function holdsText(markup: string): boolean {
  return LINE.test(markup) || /\S/.test(markup.replace(/<[^>]*>/g, ''));
}

/** Where words are written, or can be. */
const LINE = /<(?:p|h[1-6]|li|blockquote|t[dh])\b|\sdata-lx-shape-text\b/i;
