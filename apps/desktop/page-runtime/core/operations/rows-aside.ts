import { PARKED_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';

/** What nearly every row of a long sheet has, as browsers write it: a text has no "<", and a value no quotes. */
const PAD = `<td ${SHEET_PADCOL_ATTR}=""></td>`;
const PARKED = new RegExp(`(<tr(?: [^\\s"'<>=/]+="[^"]*")*?) ${PARKED_ATTR}=""`, 'g');
/** In these, a row may be no row. */
const HOLDS_OTHER_TEXT = /<(?:!--|script|style|template|textarea|title|xmp|iframe|noembed|noframes|noscript)/i;
const ROW_END = '</tr>';
const ASIDE = /<tr rows-aside="(\d+)"><\/tr>/g;

/** Cleans markup, but leaves the rows out that are clean already: of a long sheet, that is all but those in view. */
export function cleanWithoutRows(
  html: string,
  isClean: (row: string) => boolean,
  clean: (html: string) => string,
): string {
  if (HOLDS_OTHER_TEXT.test(html)) return clean(html);
  const [start, ...rows] = html
    .replaceAll(PAD, '')
    .replace(PARKED, '$1')
    .split(/(?=<tr[ >])/);
  const aside: string[] = [];
  let rest = start!;
  let together = '';
  const putAside = () => {
    if (together) rest += `<tr rows-aside="${aside.push(together) - 1}"></tr>`;
    together = '';
  };
  for (const row of rows) {
    const isWhole = row.indexOf(ROW_END) === row.trimEnd().length - ROW_END.length;
    if (isWhole && isClean(row)) together += row;
    else {
      putAside();
      rest += row;
    }
  }
  putAside();
  return clean(rest).replace(ASIDE, (_, at) => aside[Number(at)]!);
}
