// Two people have filtered a sheet at the same moment. One filter stands, but all rows would be hidden that either of them hides: perhaps
// every one. So whoever has chosen the filter that stands hides and shows the rows by it.
import { ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { fromEnd } from '../shared-text.ts';
import type { Changes } from './changed-places.ts';

/** Whether the changes, made in the text `before`, are also in the tag of a table that is filtered there. */
export function changeFiltered(before: string, changes: Changes): boolean {
  return changes.some(({ was }) => isInTag(before, was) && tagAt(before, was).includes(FILTER_NAME));
}

/** What hides and shows the rows as in the text `before`, where a filter stands in both texts that is meant. */
export function rowsByFilter(before: string, now: string, isMeant: (at: number) => boolean): TextSplice[] {
  const splices = Array.from(now.matchAll(FILTER)).flatMap((filter) => {
    // Until somebody has mended that, both filters may stand in the tag. The first one counts.
    if (now.indexOf(FILTER_NAME, now.lastIndexOf('<', filter.index)) < filter.index) return [];
    const [mark] = tagAt(now, filter.index).match(ID_IN_TAG) ?? [];
    const was = mark ? before.indexOf(mark) : -1;
    if (was < 0 || !tagAt(before, was).includes(filter[0]) || !isMeant(filter.index + filter[0].length - 2))
      return [];
    const hidden = new Map(rowsFrom(before, was).map(({ id, tag }) => [id, HIDDEN.test(tag)]));
    return rowsFrom(now, filter.index).flatMap(({ id, tag, index }) => {
      const mark = HIDDEN.exec(tag);
      if ((hidden.get(id) ?? mark !== null) === (mark !== null)) return [];
      return mark
        ? { index: index + mark.index, deleteCount: mark[0].length, insert: '' }
        : { index: index + tag.length - 1, deleteCount: 0, insert: ' hidden=""' };
    });
  });
  return fromEnd(splices);
}

function tagAt(text: string, at: number): string {
  return text.slice(text.lastIndexOf('<', at), text.indexOf('>', at) + 1);
}

function rowsFrom(text: string, start: number): { id: string; tag: string; index: number }[] {
  const end = text.indexOf('</table', start);
  return Array.from(text.slice(start, end).matchAll(ROW), ({ 0: tag, index }) => ({
    id: tag.match(ID_IN_TAG)?.[0] ?? '',
    tag,
    index: start + index,
  }));
}

const FILTER_NAME = ` ${GRID_VIEW_ATTRS.filter}="`;
const FILTER = new RegExp(`${FILTER_NAME}[^"]*"`, 'g');
const ROW = /<tr\b[^<>]*>/g;
const HIDDEN = / hidden=""/;
