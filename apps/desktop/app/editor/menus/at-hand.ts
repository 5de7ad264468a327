// What there is for the commands of the menus to act on, where the person is in the page. Where that can't be told, it is
// taken to be there.
import type { PageState } from '../reports/page-state.ts';

export type MenuThing = 'object' | 'picture' | 'table' | 'numbers' | 'form';

/** A word for each thing, in one text. A form is found wherever it stands on the page, so its text tells of it. */
export function thingsAtHand({ formatting, selected }: Pick<PageState, 'formatting' | 'selected'>): string {
  const { doc, editing, paragraph } = formatting ?? {};
  const markup = selected?.outerHTML ?? '';
  // Only documents and slides tell where the caret is.
  const isUntold = Boolean(editing && !doc);
  const things: Record<Exclude<MenuThing, 'form'>, boolean> = {
    object: selected !== null,
    picture: /<(?:img|picture)\b/i.test(markup),
    table: isUntold || Boolean(doc?.cell) || /<(?:table|t[dhr])\b/i.test(markup),
    numbers: paragraph ? paragraph.isNumbered : isUntold || doc?.list === 'ol',
  };
  return Object.entries(things)
    .filter(([, isThere]) => isThere)
    .map(([thing]) => thing)
    .join(' ');
}
