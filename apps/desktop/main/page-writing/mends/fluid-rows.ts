// A section laid out in rows takes the page's number of rows when it names none of its own, and stands too tall. Those
// that need fewer are told so.
import { attributeSpans } from '#shared/page/markup-tags.ts';
import { declarationIn } from '#shared/page/style-text.ts';
import { type Element, elementsIn, isEl, parsePage, placeOf, textOf } from '../source/page-tree.ts';
import { applySplices } from '../source/tag-splices.ts';

export interface UndeclaredRows {
  /** Before the end of the start tag. */
  insertAt: number;
  /** The value of the tag's style. */
  style: { start: number; end: number; text: string } | null;
  rows?: number;
  mrows?: number;
  /** For the log. */
  label: string;
}

const NOT_LAID_OUT = new Set(['script', 'style', 'template']);

/** By the rows that the children name; null when one can't be read. */
export function rowsNeeded(children: readonly Element[], property: '--dy' | '--my'): number | null {
  let end = 1;
  let automatic = 0;
  for (const child of children) {
    const place = declarationIn(child.attribs.style ?? '', property)?.trim();
    if (!place) {
      automatic++;
      continue;
    }
    const line = /^\d+\s*\/\s*(\d+)$/.exec(place)?.[1];
    if (!line) return null;
    end = Math.max(end, Number(line));
  }
  return Math.max(end - 1 + automatic, 1);
}

export function undeclaredFluidRows(html: string): UndeclaredRows[] {
  if (!html.includes('lx-fluid')) return [];
  const page = parsePage(html);
  const styles = elementsIn(page, 'style').map(textOf).join('\n');
  const byDefault = { '--rows': defaultOf(styles, '--rows'), '--mrows': defaultOf(styles, '--mrows') };
  if (!byDefault['--rows'] && !byDefault['--mrows']) return [];

  return elementsIn(page, '.lx-fluid').flatMap((section) => {
    const tag = placeOf(section)?.startTag;
    const children = section.children.filter(
      (child): child is Element =>
        isEl(child) && !NOT_LAID_OUT.has(child.name) && child.attribs.hidden === undefined,
    );
    if (!tag || children.length === 0) return [];
    const fewer = (name: '--rows' | '--mrows', property: '--dy' | '--my') => {
      const most = byDefault[name];
      if (!most || declarationIn(section.attribs.style ?? '', name) !== null) return undefined;
      const needed = rowsNeeded(children, property);
      return needed !== null && needed < most ? needed : undefined;
    };
    const rows = fewer('--rows', '--dy');
    const mrows = fewer('--mrows', '--my');
    if (rows === undefined && mrows === undefined) return [];
    return {
      insertAt: tag.endOffset - (html[tag.endOffset - 2] === '/' ? 2 : 1),
      style: styleValue(html, tag.startOffset + 1 + section.name.length),
      rows,
      mrows,
      label: `<${section.name} class="${(section.attribs.class ?? '').slice(0, 40)}">`,
    };
  });
}

export function declareFluidRows(html: string): string {
  const splices = undeclaredFluidRows(html).map(({ insertAt, style, rows, mrows }) => {
    const declared = [rows && `--rows:${rows}`, mrows && `--mrows:${mrows}`].filter(Boolean).join(';');
    if (!style) return { start: insertAt, end: insertAt, text: ` style="${declared}"` };
    const before = style.text.trim().replace(/;\s*$/, '').trimEnd();
    return { start: style.start, end: style.end, text: before ? `${before};${declared}` : declared };
  });
  return applySplices(html, splices);
}

/** What the page's styles set for all sections. */
function defaultOf(styles: string, name: string): number {
  return Number(new RegExp(`(?<![\\w-])${name}\\s*:\\s*(\\d+)`).exec(styles)?.[1] ?? 0);
}

/** Only a value in quotes can be added to. */
function styleValue(html: string, nameEnd: number): UndeclaredRows['style'] {
  const span = attributeSpans(html, nameEnd).find(({ name }) => name === 'style');
  const opening = span && /^[^=]*=\s*["']/.exec(html.slice(span.start, span.end));
  if (!span || !opening) return null;
  const start = span.start + opening[0].length;
  return { start, end: span.end - 1, text: html.slice(start, span.end - 1) };
}
