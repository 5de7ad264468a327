/**
 * A step takes rows or a column out of a table, and others have written there since: these stay as they are, with all of their cells. If
 * single cells went, those behind them would move into other columns.
 */
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementAt } from '#shared/page/mend-blocks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/**
 * `written` without the rows and columns that stay, and with the others that `wanted` lacks as they are `now`. Null when the step can only
 * be taken as a whole: it has changed formulas or merged cells along with what stays.
 */
export function withRowsWhole(written: string, wanted: string, now: string): string | null {
  const cells = goingOf(written, wanted, now, CELL);
  if (!cells.length) return written;
  const going = withoutInner([...goingOf(written, wanted, now, ROW), ...cells]);
  const rows = going.filter(isRow);
  const ofColumns = going.filter((one) => !isRow(one) && !one.staysBeside);
  const known = placesOf(written, CELL);
  const isColumn = ofColumns.length > 0 && [...placesOf(wanted, CELL).keys()].every((id) => known.has(id));
  const isColumnKept = isColumn && ofColumns.some(hasOthersWords);
  const splices = [
    ...rows.map((row) => spliceOf(row, hasOthersWords(row))),
    ...(isColumn ? ofColumns.map((cell) => spliceOf(cell, isColumnKept)) : []),
    ...going.filter((one) => one.staysBeside).map((cell) => spliceOf(cell, true)),
  ];
  const left = withSplices(
    written,
    splices.sort((one, other) => other.index - one.index),
  );
  const columnsOf = (html: string) => html.split('<col ').length;
  const isShared =
    (isColumnKept && columnsOf(written) !== columnsOf(wanted)) ||
    ((isColumnKept || rows.some(hasOthersWords)) && changesShape(left, wanted));
  return isShared ? null : left;
}

/**
 * A word that somebody has typed beside or below a table has made a column or row of it, which stays where others need it: `html` without that
 * word, as long as it stands there as it was `written`.
 */
export function withoutTypedWord(html: string, written: string, wanted: string): string {
  const left = placesOf(wanted, CELL);
  const typed = [...placesOf(written, CELL)].flatMap(([id, index]) => {
    const cell = left.has(id) ? null : elementAt(written, index);
    return cell && wordsIn(cell).length ? [{ id, cell }] : [];
  });
  const [one, another] = typed;
  const index = one && !another ? placesOf(html, CELL).get(one.id) : undefined;
  if (index === undefined || !html.startsWith(one!.cell, index)) return html;
  const { id, cell } = one!;
  // Without them, others' words behind a merged cell would move into other columns.
  const spans = cell.slice(0, cell.indexOf('>')).match(SPAN) ?? [];
  const insert = `<td ${ELEMENT_ID_ATTR}="${id}"${spans.join('')}></td>`;
  return withSplices(html, [{ index, deleteCount: cell.length, insert }]);
}

const SPAN = / (?:col|row)span="[^"]*"/g;

/** A row or cell that the step takes away, as it was then and as it is now. */
interface Going {
  index: number;
  was: string;
  is: string;
  /** An empty cell beside a table in which others have written: without it, that one would move into another column. */
  staysBeside?: boolean;
}

const ROW = 'tr';
const CELL = 't[dh]';

function goingOf(written: string, wanted: string, now: string, tag: string): Going[] {
  const [known, left, there] = [written, wanted, now].map((html) => placesOf(html, tag)) as [
    Places,
    Places,
    Places,
  ];
  return [...known].flatMap(([id, index]) => {
    const at = left.has(id) ? undefined : there.get(id);
    const was = at === undefined ? null : elementAt(written, index);
    const is = was && elementAt(now, at!);
    return was && is ? [{ index, was, is }] : [];
  });
}

/** What stands in one that goes, goes with it. A row that has no words beside another table, as mails have them, only holds the rows of that one. */
function withoutInner(all: Going[]): Going[] {
  let end = 0;
  const around: { after: number; isKept: boolean }[] = [];
  return all
    .sort((one, other) => one.index - other.index)
    .flatMap((one) => {
      const after = one.index + one.was.length;
      if (one.index < end) return [];
      const holder = isRow(one) ? undefined : around.findLast((row) => one.index < row.after);
      const hasTable = one.was.includes('<table');
      if (holder) {
        const staysBeside = holder.isKept && !hasTable && !wordsIn(one.is).length;
        return staysBeside ? [{ ...one, staysBeside }] : [];
      }
      if (isRow(one) && hasTable && !wordsIn(withoutTables(one.is)).length) {
        around.push({ after, isKept: hasOthersWords(one) });
        return [];
      }
      end = after;
      return [one];
    });
}

/** What stands in a row beside the tables in its cells. */
function withoutTables(row: string): string {
  let own = row;
  for (let at = own.indexOf('<table'); at >= 0; at = own.indexOf('<table', at)) {
    const { length } = elementAt(own, at) ?? '<table';
    own = own.slice(0, at) + own.slice(at + length);
  }
  return own;
}

function isRow({ was }: Going): boolean {
  return was.startsWith('<tr');
}

/** Where each begins, by its id. */
type Places = ReadonlyMap<string, number>;

function placesOf(html: string, tag: string): Places {
  const tags = new RegExp(`<${tag}\\b[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"`, 'g');
  return new Map(Array.from(html.matchAll(tags), ({ 1: id, index }) => [id!, index]));
}

function spliceOf({ index, was, is }: Going, isKept: boolean) {
  return { index, deleteCount: was.length, insert: isKept ? '' : is };
}

/** Whether others have written in what stood there as `was` and stands there as `is`. */
export function hasOthersWords({ was, is }: Pick<Going, 'was' | 'is'>): boolean {
  const known = wordsIn(was);
  return wordsIn(is).some((word) => {
    const at = known.indexOf(word);
    if (at >= 0) known.splice(at, 1);
    return at < 0;
  });
}

/** Of a formula, what it works out: the result changes by itself, and so do the cells that it names. */
function wordsIn(html: string): string[] {
  const words = html.replace(
    FORMULA_CELL,
    (_, formula: string) => ` ${formula.replace(/#REF!|\$?[a-z]+\$?\d+|\s/gi, '#')} `,
  );
  return words.replace(/<[^<>]*>|&nbsp;|\u200b/g, ' ').match(/\S+/g) ?? [];
}

const FORMULA_CELL = new RegExp(`<(?=t[dh]\\b)[^<>]* ${GRID_ATTRS.formula}="([^"]*)"[^]*?</t[dh]>`, 'g');

/** Of cells that both have. Formulas name rows and columns by their numbers. */
function changesShape(written: string, wanted: string): boolean {
  const known = shapesOf(written);
  return [...shapesOf(wanted)].some(([id, shape]) => (known.get(id) ?? shape) !== shape);
}

function shapesOf(html: string): Map<string, string> {
  return new Map(
    Array.from(placesOf(html, CELL), ([id, index]) => {
      const tag = html.slice(index, html.indexOf('>', html.indexOf(`="${id}"`, index)) + 1);
      return [id, (tag.match(SHAPE) ?? []).join('')];
    }),
  );
}

const SHAPE = new RegExp(` (?:${GRID_ATTRS.formula}|colspan|rowspan)="[^"]*"`, 'g');
