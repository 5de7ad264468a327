// Tables. In a document a table is a plain one: the document's styles dress it, and people write in it as in their own.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { listIn, objectIn } from '#shared/values/given.ts';
import type { ElementBuildOptions } from './build-options.ts';
import { line, lines } from './spec-values.ts';

export interface TableSpec {
  caption: string;
  columns: string[];
  /** Each has a text for every column. */
  rows: string[][];
}

export function readTableSpec(value: unknown): TableSpec | undefined {
  const answer = objectIn(value);
  const columns = lines(answer.columns, 8, 40);
  if (columns.length === 0) return undefined;
  const rows = readRows(answer.rows, columns.length, 30, 160).filter((cells) => cells.some(Boolean));
  return { caption: line(answer.caption, 120), columns, rows };
}

/** The first rows of a list, each with so many cells. */
export function readRows(value: unknown, columns: number, most: number, length: number): string[][] {
  return listIn(value)
    .slice(0, most)
    .map((row) => Array.from({ length: columns }, (_, at) => line(listIn(row)[at], length)));
}

export interface TableMarkupOptions {
  id?: string;
  /** Numbers stand below each other. */
  numeric?: boolean;
  /** The caption counts itself among the document's tables. */
  isCounted?: boolean;
  style?: string;
}

export function tableMarkup(
  { caption, columns, rows }: TableSpec,
  { id, numeric = false, isCounted = false, style }: TableMarkupOptions = {},
): string {
  const body = rows.length > 0 ? rows : [1, 2, 3].map(() => columns.map(() => ''));
  const isNumber = (text: string | undefined) => numeric && NUMERIC.test(text ?? '');
  // A head stands over its numbers.
  const heads = columns.map((_, at) => {
    const texts = body.map((cells) => cells[at]).filter(Boolean);
    return texts.length > 0 && texts.every(isNumber);
  });
  const cell = (tag: string, text: string, isRight: boolean) =>
    `<${tag}${isRight ? ' style="text-align:right"' : ''}>${escapeHtml(text) || '<br>'}</${tag.split(' ')[0]}>`;
  const words = escapeHtml(caption);
  return [
    `<table${id ? ` id="${escapeHtml(id)}"` : ''}${style ? ` style="${style}"` : ''}>`,
    caption &&
      `<caption>${isCounted ? `<figcaption data-lx-caption="table">${words}</figcaption>` : words}</caption>`,
    `<thead><tr>${columns.map((text, at) => cell('th scope="col"', text, heads[at]!)).join('')}</tr></thead>`,
    '<tbody>',
    ...body.map((cells) => `<tr>${cells.map((text) => cell('td', text, isNumber(text))).join('')}</tr>`),
    '</tbody></table>',
  ].join('');
}

export function buildTable(spec: TableSpec, { id, lang, surface, spot }: ElementBuildOptions): string {
  if (surface === 'doc') {
    // Many columns need narrower words.
    const style = spec.columns.length > 6 ? 'font-size:.78em' : undefined;
    return tableMarkup(spec, { numeric: true, isCounted: true, style });
  }
  const root = `lx-el-t-${id}`;
  const css = surface === 'deck' ? slideCss(spec, spot) : PAGE_CSS;
  return (
    `<div class="${root}" lang="${escapeHtml(lang)}"><style>${css.replaceAll('&', `.${root}`)}</style>` +
    `${tableMarkup(spec, { numeric: true })}</div>`
  );
}

/** A figure, with its sign, its unit and its marks: "1,200", "-3.5 %", "€ 40", "12 km". */
const NUMERIC =
  /^[+\-−–±~≈<>]?\s?(?:[$€£¥₫₹]|[A-Z]{3}\s)?\s?[+\-−]?\d[\d.,'’\s\u00a0\u202f]*(?:%|‰|°[CF]?|[$€£¥₫₹]|[A-Z]{3}|[a-zµ]{1,3}[²³]?)?$/u;

const PAGE_CSS =
  '&{overflow-x:auto}' +
  '& table{width:100%;border-collapse:collapse;font-variant-numeric:tabular-nums;line-height:1.45}' +
  '& :is(th,td){padding:.6em .8em;border-bottom:1px solid color-mix(in srgb,currentColor 18%,transparent);text-align:start;vertical-align:top}' +
  '& th{font-weight:600;border-bottom-width:2px}' +
  '& :is(th,td):first-child{padding-inline-start:0}& :is(th,td):last-child{padding-inline-end:0}' +
  '& caption{padding-bottom:.6em;font-weight:600;text-align:start}';

/** The slide's own styles dress the table. A long one is set smaller, so that it stays on its slide. */
function slideCss({ caption, columns, rows }: TableSpec, spot?: { w: number; h: number }): string {
  // In hundredths of the slide's width, as slides count. Most spots are two thirds of a slide.
  const ratio = spot?.w && spot.h ? spot.h / spot.w : 0.42;
  const room = 88 * Math.min(ratio, 0.5);
  const lineCount = rows.reduce((sum, cells) => {
    const most = Math.max(...cells.map((text, at) => text.length / Math.max(6, shareOf(rows, at) * 88)));
    return sum + Math.max(1, Math.ceil(most));
  }, 0);
  const sizeWith = (padding: number) => {
    const needed = (lineCount || 3) * 1.25 + (rows.length || 3) * padding + 2 + (caption ? 2 : 0);
    return Math.min(1.8, room / needed, 16 / columns.length);
  };
  const isTight = sizeWith(1.3) < 1.3;
  const size = Math.max(0.7, sizeWith(isTight ? 0.5 : 1.3));
  return (
    `& table{font-size:${Math.round(size * 100) / 100}cqw;line-height:1.25}` +
    (isTight ? '& :is(th,td){padding-block:.2em}' : '') +
    '& caption{padding-bottom:.5em;font-weight:600;text-align:start}' +
    '& :is(th,td):last-child{padding-inline-end:0}'
  );
}

/** How much of the width a column takes, about. */
function shareOf(rows: string[][], at: number): number {
  const longest = (column: number) => Math.max(4, ...rows.map((cells) => Math.min(40, cells[column]!.length)));
  const all = (rows[0] ?? []).reduce((sum, _, column) => sum + longest(column), 0);
  return longest(at) / all;
}
