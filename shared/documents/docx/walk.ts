// Writes the body of a Word file as the blocks of a document's tab.
import type { Element } from 'domhandler';
import { escapeHtml } from '../../text/escape-html.ts';
import { TOC_ATTR } from '../document-markup.ts';
import { attr, childrenOf, first, isOn, nameOf, textOf, unwrapped, within } from './archive.ts';
import { isGone, joinedParagraphs } from './joined-paragraphs.ts';
import type { ListMark, ListMarks } from './lists.ts';
import { alignmentAtTab, alignmentOf, borderOf, NO_BORDER, roomCss, tabStops } from './paragraph-look.ts';
import {
  COLUMN_BREAK,
  fillOf,
  type InlineContext,
  inlineHtml,
  isHidden,
  onColour,
  PAGE_BREAK,
} from './paragraphs.ts';
import { COLUMN_END, endSection, PAGE_END } from './sections.ts';
import {
  faceOf,
  headingLevel,
  inherited,
  isMonoFace,
  namedStyle,
  paragraphProperties,
  styleIsCode,
  tableStyle,
} from './styles.ts';
import { tableLook } from './table-look.ts';

export interface WalkContext extends InlineContext {
  listMark: ListMarks['markFor'];
  /** The contents of the file list its headings, as those of a page do. */
  listsHeadings?: boolean;
  /** Its words stand in the letters of a typewriter, as a manuscript's do: that makes no code of them. */
  isTypescript?: boolean;
  /** In a cell or a text box no page begins. */
  isInBox?: boolean;
}

export interface Walked {
  blocks: string[];
  paragraphs: number;
  tables: number;
}

export function walk(container: Element, context: WalkContext, walked: Walked = emptyWalk()): Walked {
  const { blocks } = walked;
  const lists: ListMark[] = [];
  let code: string[] | null = null;
  let pendingBlank = 0;
  /** A text box has no place in a list: its words stand below. */
  let boxes: Element[] = [];
  let sectionFrom = blocks.length;

  function closeLists(until: number): void {
    while (lists.length > until) blocks.push(`</${lists.pop()!.kind}>`);
    if (until > 0) return;
    const closed = boxes;
    boxes = [];
    for (const box of closed) walk(box, { ...context, ...onColour(''), isInBox: true }, walked);
  }
  /** Blank lines behind the last line of code are paragraphs again. */
  function closeCode(): void {
    if (!code) return;
    blocks.push(`<pre><code>${escapeHtml(code.join('\n'))}</code></pre>`);
    for (; pendingBlank > 0; pendingBlank--) blocks.push('<p><br></p>');
    code = null;
  }

  for (const el of joinedParagraphs(unwrapped(container))) {
    const name = nameOf(el);
    if (name === 'p') {
      walked.paragraphs++;
      const section = first(el, 'pPr', 'sectPr');
      if (context.listsHeadings && isContentsLine(el, context)) {
        closeCode();
        closeLists(0);
        if (blocks.at(-1) !== CONTENTS) blocks.push(CONTENTS);
        if (section) sectionFrom = endSection(blocks, sectionFrom, section);
        continue;
      }
      if (!section && isGone(el)) continue;
      const line = codeTextOf(el, context);
      if (line !== null) {
        closeLists(0);
        code = [...(code ?? []), ...Array<string>(code ? pendingBlank : 0).fill(''), line];
        pendingBlank = 0;
        if (section) {
          closeCode();
          sectionFrom = endSection(blocks, sectionFrom, section);
        }
        continue;
      }
      const { html, list, isBlank = false, begins, ends } = paragraphHtml(el, context);
      const held = [...within(el, 'txbxContent', ['txbxContent', 'Fallback', 'del', 'moveFrom'])];
      if (isBlank && code && !held.length && !section) {
        pendingBlank++;
        continue;
      }
      closeCode();
      if (begins) {
        closeLists(0);
        // Nothing may stand on this one yet.
        if (blocks.length > 0 && !blocks.at(-1)!.endsWith(PAGE_END)) blocks.push(PAGE_END);
      }
      if (list) {
        closeLists(list.level + 1);
        if (lists.length === list.level + 1 && !goesOn(lists.at(-1)!, list)) closeLists(list.level);
        while (lists.length < list.level + 1) {
          // A level that was left out has no items of its own.
          const isOwn = lists.length === list.level;
          lists.push(isOwn ? list : { ...list, number: Number.NaN });
          blocks.push(isOwn ? listTag(list) : `<${list.kind}>`);
        }
        lists[list.level] = list;
      } else closeLists(0);
      // A paragraph may be there only to hold a text box, or to end a section.
      if (!isBlank || !(held.length || section)) blocks.push(html);
      boxes.push(...held);
      if (!list || section || ends) closeLists(0);
      if (ends) blocks.push(PAGE_END);
      if (section) sectionFrom = endSection(blocks, sectionFrom, section);
    } else if (name === 'tbl') {
      const table = tableHtml(el, context, walked);
      if (!table) continue;
      walked.tables++;
      closeCode();
      closeLists(0);
      blocks.push(table);
    }
  }
  closeCode();
  closeLists(0);
  const [last] = childrenOf(container, 'sectPr');
  if (last) endSection(blocks, sectionFrom, last);
  return walked;
}

/** The contents follow the headings by themselves. */
const CONTENTS = `<nav ${TOC_ATTR}></nav>`;

/** Whether the headings are all that the contents of the file list. */
export function contentsAreHeadings(body: Element, context: Pick<WalkContext, 'styles'>): boolean {
  const lines = [...within(body, 'p')].filter((line) => textOf(line).trim());
  const entries = lines.filter((line) => isContentsLine(line, context));
  const headings = lines.filter((line) => headingLevel(context.styles, styleOf(line)) !== null);
  return entries.length > 0 && entries.length <= headings.length;
}

function isContentsLine(paragraph: Element, { styles }: Pick<WalkContext, 'styles'>): boolean {
  const style = styleOf(paragraph);
  return style !== undefined && /^toc ?[1-9]$/i.test(styles.styles.get(style)?.name ?? style);
}

function styleOf(paragraph: Element): string | undefined {
  return attr(first(paragraph, 'pPr', 'pStyle'), 'val');
}

/** Whether most of it is written as on a typewriter, and in paragraphs, not in lines. */
export function isTypescript(body: Element, context: Pick<WalkContext, 'styles'>): boolean {
  let [all, typed, longest] = [0, 0, 0];
  for (const paragraph of within(body, 'p')) {
    all += textOf(paragraph).length;
    const line = codeTextOf(paragraph, context);
    if (line === null || styleIsCode(context.styles, styleOf(paragraph))) continue;
    typed += line.length;
    longest = Math.max(longest, ...line.split('\n').map((part) => part.length));
  }
  return typed > all / 2 && longest > LONGEST_LINE;
}

/** Nobody writes longer lines of code, or hardly ever. */
const LONGEST_LINE = 200;

/** The text of a paragraph that is a line of code, or null. */
export function codeTextOf(
  paragraph: Element,
  { styles, isTypescript: isTyped = false }: Pick<WalkContext, 'styles' | 'isTypescript'>,
): string | null {
  const properties = first(paragraph, 'pPr');
  const style = attr(first(properties, 'pStyle'), 'val');
  if (headingLevel(styles, style) !== null || first(properties, 'numPr')) return null;
  let text = '';
  let isMono = !isTyped;
  for (const run of within(paragraph, 'r', ['del', 'moveFrom'])) {
    if (isHidden(first(run, 'rPr'), { styles, paragraphStyle: style })) continue;
    const own = childrenOf(run)
      .map((el) => {
        const name = nameOf(el);
        if (name === 't') return textOf(el);
        if (name === 'tab') return '\t';
        if (name === 'noBreakHyphen') return '-';
        return name === 'br' && attr(el, 'type') !== 'page' ? '\n' : '';
      })
      .join('');
    text += own;
    const face =
      faceOf(first(run, 'rPr'), styles.faces) ?? inherited(styles, style, 'font') ?? styles.defaults.font;
    if (own.trim() && !isMonoFace(face)) isMono = false;
  }
  if (!text.trim() || !(isMono || styleIsCode(styles, style))) return null;
  // Code has no place for these.
  const held = ['drawing', 'pict', 'footnoteReference', 'endnoteReference'];
  const holdsMore = held.some((one) => !within(paragraph, one).next().done);
  return holdsMore ? null : text.replaceAll('\r', '');
}

function emptyWalk(): Walked {
  return { blocks: [], paragraphs: 0, tables: 0 };
}

interface RenderedParagraph {
  html: string;
  /** Nothing stands in it. */
  isBlank?: boolean;
  /** It begins a page, or what follows it does. A list goes on there. */
  begins?: boolean;
  ends?: boolean;
  list?: ListMark & { level: number };
}

function goesOn(last: ListMark, next: ListMark): boolean {
  if (next.kind === 'ol') return last.kind === 'ol' && next.number === last.number + 1;
  return last.kind === 'ul' && (last.checked === undefined) === (next.checked === undefined);
}

function listTag({ kind, number, format, checked }: ListMark): string {
  if (kind === 'ul') return checked === undefined ? '<ul>' : '<ul data-lx-list="check">';
  const start = number === 1 ? '' : ` start="${number}"`;
  return `<ol${start}${format ? ` style="list-style-type:${format}"` : ''}>`;
}

function paragraphHtml(paragraph: Element, context: WalkContext): RenderedParagraph {
  const properties = first(paragraph, 'pPr');
  const style = attr(first(properties, 'pStyle'), 'val');
  const level = headingLevel(context.styles, style);
  const named = namedStyle(context.styles, style);
  const isHead = level !== null || named !== null;
  const fill = fillOf(properties);
  const isStyled = !isHead && !OWN_LOOK.test(context.styles.styles.get(style ?? '')?.name ?? '');
  const inline = {
    ...context,
    ...(fill && onColour(fill)),
    ...(isStyled && style && { paragraphStyle: style }),
  };
  // Words in turns with breaks and equations on lines of their own.
  const written = withWritingLines(paragraph, inlineHtml(paragraph, inline), context).split(BREAKS);
  const hasEquation = written.some(isEquation);
  // The space around an equation is no paragraph.
  const parts = hasEquation ? written.map((part, at) => (at % 2 || part.trim() ? part : '')) : written;
  // A heading counts among the items below it. Its number becomes part of its words, as that of a clause such as "2.1" does:
  // the text names them by that.
  const item = listOf(properties, context);
  const list = isHead || item?.spelt ? undefined : item;
  /** By the paragraph, or by its styles. */
  const says = (name: string) =>
    isOn(paragraphProperties(context.styles, properties).flatMap((said) => first(said, name) ?? [])[0]) ===
    true;
  const isRtl = says('bidi');
  const tabbed = context.hasPageNumbers ? LEADING_TABS.exec(parts[0]!) : null;
  const stop = tabbed && alignmentAtTab(context.styles, paragraph, tabbed[2]!.length);
  if (stop) parts[0] = tabbed[1]! + parts[0]!.slice(tabbed[0].length);
  const border = list || isHead ? NO_BORDER : borderOf(context.styles, paragraph);
  // A line across the page is an empty paragraph with a border, or one that holds only such a shape.
  const isLine = /^(?:top|bottom)$/.test(border.sides) || hasRule(paragraph);
  if (isLine && parts.join('') === '') return { html: '<hr>' };
  const css = [
    stop || alignmentOf(context.styles, properties, isRtl),
    fill && `background-color:${fill}`,
    // Room for a hanging indent comes behind that of the border.
    border.css,
    ...(list || !isStyled ? [] : roomCss(context.styles, properties, { isRtl, level: item?.spelt, border })),
  ].filter(Boolean);
  const attrs =
    (border.sides && ` data-lx-border="${border.sides}"`) +
    (isRtl ? ' dir="rtl"' : '') +
    (css.length ? ` style="${css.join(';')}"` : '');
  const tag = list ? 'li' : level === null ? 'p' : `h${Math.min(6, level)}`;
  const block = (content: string) =>
    `<${tag}${named && !list ? ` data-lx-style="${named}"` : ''}${list?.checked ? ' data-lx-checked' : ''}${attrs}>${content || '<br>'}</${tag}>`;
  const isOnNextPage = !context.isInBox && !context.hasPageNumbers && says('pageBreakBefore');
  if (list) {
    const words = parts.filter((part, at) => at % 2 === 0 || isEquation(part));
    const begins = isOnNextPage || (!words[0] && parts[1] === PAGE_BREAK);
    const ends = words.length > 1 && !words.at(-1) && words.some(Boolean) && parts.at(-2) === PAGE_BREAK;
    return { html: block(words.join('')), list, begins, ends };
  }
  const firstWords = parts.findIndex((part, at) => part && at % 2 === 0);
  const begin = hasEquation ? Math.max(0, firstWords) : firstWords;
  if (item?.words && begin >= 0)
    parts[begin] = `${escapeHtml(item.words)}${isHead ? ' ' : '\u2003'}${parts[begin]}`;
  // Words that only end a page make no paragraph.
  const html = parts.map((part, at) => {
    if (isEquation(part)) return part;
    if (at % 2 === 1) return part === PAGE_BREAK ? PAGE_END : COLUMN_END;
    return part || parts.length === 1 ? block(part) : '';
  });
  const isBlank = !isHead && !isOnNextPage && parts.join('') === '';
  return { html: html.join(''), isBlank, begins: isOnNextPage };
}

/** Tabs that draw a line below them are there to be written on. */
function withWritingLines(paragraph: Element, html: string, { styles }: WalkContext): string {
  if (!html.includes(TAB)) return html;
  const stops = tabStops(styles, paragraph);
  const isLine = (tab: number) => attr(stops[tab], 'leader') === 'underscore';
  let tab = 0;
  return stops.some((_, at) => isLine(at))
    ? html.replaceAll(TAB, () => (isLine(tab++) ? `<u>${TAB.repeat(LINE_TABS)}</u>` : TAB))
    : html;
}

const TAB = '\u2003';
const LINE_TABS = 12;

function hasRule(paragraph: Element): boolean {
  return [...within(paragraph, 'rect', ['txbxContent'])].some((shape) => attr(shape, 'hr') === 't');
}

const LEADING_TABS = /^((?:<(?!img)[^>]*>)*)(\u2003+)/;

/** What a page draws in a way of its own. */
const OWN_LOOK = /^(?:header|footer|table text)$/i;

const EQUATION = '<div data-lx-equation="block"';
const BREAKS = new RegExp(`([${PAGE_BREAK}${COLUMN_BREAK}]|${EQUATION}[^]*?</div>)`);
const isEquation = (part: string) => part.startsWith(EQUATION);

function listOf(properties: Element | undefined, { styles, listMark }: WalkContext): RenderedParagraph['list'] {
  const numbering = paragraphProperties(styles, properties).flatMap((said) => first(said, 'numPr') ?? []);
  const id = numbering.map((one) => attr(first(one, 'numId'), 'val')).find(Boolean);
  const level = Math.min(8, Number(attr(first(numbering[0], 'ilvl'), 'val')) || 0);
  const mark = id && id !== '0' ? listMark(id, level) : null;
  return mark ? { ...mark, level } : undefined;
}

function tableHtml(table: Element, context: WalkContext, walked: Walked): string {
  // A row that was deleted, and not accepted yet, is gone.
  const lines = [...unwrapped(table)].filter((el) => nameOf(el) === 'tr' && !first(el, 'trPr', 'del'));
  if (!lines.length) return '';
  const emptyBefore = (row: Element) => Number(attr(first(row, 'trPr', 'gridBefore'), 'val')) || 0;
  const rows = lines.map((row) => {
    let col = emptyBefore(row);
    const inRow = [...unwrapped(row)].filter((el) => nameOf(el) === 'tc');
    return inRow.map((cell) => {
      const properties = first(cell, 'tcPr');
      const span = Math.max(1, Number(attr(first(properties, 'gridSpan'), 'val')) || 1);
      const merge = first(properties, 'vMerge');
      const from = col;
      col += span;
      return { cell, span, from, goesOn: merge !== undefined && attr(merge, 'val') !== 'restart', rows: 1 };
    });
  });
  for (const [at, cells] of rows.entries()) {
    for (const one of cells) {
      if (one.goesOn) continue;
      while (rows[at + one.rows]?.some(({ from, goesOn }) => goesOn && from === one.from)) one.rows++;
    }
  }
  const columns = Math.max(...rows.map((cells) => (cells.at(-1)?.from ?? 0) + (cells.at(-1)?.span ?? 0)));
  const lookOf = tableLook(table, context.styles, { rows: rows.length, columns });
  const isBare = !hasLines(table, context);
  // Its first column is the one on the right; what its cells say has a direction of its own.
  const isRtl = isOn(first(table, 'tblPr', 'bidiVisual')) === true;
  const [around, inside] = isRtl ? [' dir="rtl"', ' dir="ltr"'] : ['', ''];
  const isHeadAt = (at: number) => isOn(first(lines[at], 'trPr', 'tblHeader')) === true;
  const html = rows.map((cells, at) => {
    const isHead = isHeadAt(at);
    const tag = isHead ? 'th' : 'td';
    const written = cells
      .filter(({ goesOn }) => !goesOn)
      .map(({ cell, span, from, rows: height }) => {
        const spans = (span > 1 ? ` colspan="${span}"` : '') + (height > 1 ? ` rowspan="${height}"` : '');
        const own = first(cell, 'tcPr');
        const look = lookOf({ row: at, from, span });
        const fill = first(own, 'shd') ? fillOf(own) : look.fill;
        const inner = walk(cell, {
          ...context,
          ...(fill && onColour(fill)),
          tableLetters: look.letters,
          isInBox: true,
        });
        walked.paragraphs += inner.paragraphs;
        walked.tables += inner.tables;
        const { align, html: content } = cellContent(inner.blocks);
        const css = [align, fill && `background-color:${fill}`, isBare && 'border:none']
          .filter(Boolean)
          .join(';');
        return `<${tag}${inside}${spans}${css && ` style="${css}"`}>${content}</${tag}>`;
      });
    // Its first cell stands below another than the first of the table.
    const left = emptyBefore(lines[at]!);
    if (left) written.unshift(`<td${left > 1 ? ` colspan="${left}"` : ''} style="border:none"><br></td>`);
    return `<tr>${written.join('')}</tr>`;
  });
  // Only those at the top are on every page. A cell that reaches out of them holds them to the others.
  const top = Math.max(
    0,
    lines.findIndex((_, at) => !isHeadAt(at)),
  );
  const isHeld = rows.slice(0, top).some((cells, at) => cells.some((one) => at + one.rows > top));
  const heads = isHeld ? 0 : top;
  const head = heads ? `<thead>${html.slice(0, heads).join('')}</thead>` : '';
  return `<table${around}>${columnsOf(table)}${head}<tbody>${html.slice(heads).join('')}</tbody></table>`;
}

/** Some tables only put words side by side. One whose style isn't in the file looks as those of a page do. */
function hasLines(table: Element, { styles }: WalkContext): boolean {
  const properties = first(table, 'tblPr');
  const style = attr(first(properties, 'tblStyle'), 'val');
  if (!properties || (style && !styles.styles.has(style))) return true;
  const lines = first(properties, 'tblBorders') ?? tableStyle(styles, style, 'tblBorders');
  const ofCells = [table, styles.styles.get(style ?? '')?.element].flatMap((el) =>
    el ? [...within(el, 'tcBorders')] : [],
  );
  return [lines, ...ofCells].some((borders) =>
    childrenOf(borders).some((side) => !['nil', 'none'].includes(attr(side, 'val') ?? 'none')),
  );
}

/** The widths of the columns, as they were last laid out. */
function columnsOf(table: Element): string {
  const widths = childrenOf(first(table, 'tblGrid'), 'gridCol').map((column) => Number(attr(column, 'w')) || 0);
  const total = widths.reduce((sum, width) => sum + width, 0);
  if (widths.length < 2 || Math.min(...widths) <= 0) return '';
  const cols = widths.map((width) => `<col style="width:${((width / total) * 100).toFixed(2)}%">`);
  return `<colgroup>${cols.join('')}</colgroup>`;
}

/** A cell's only paragraph needs no element of its own: the cell is aligned in its place, as those of new rows will be. */
function cellContent(blocks: readonly string[]): { html: string; align?: string } {
  const only = blocks.length === 1 ? /^<p(?: style="([^"]*)")?>(.*)<\/p>$/s.exec(blocks[0]!) : null;
  // The room above and below its lines is the cell's.
  const look =
    only?.[1]
      ?.split(';')
      .filter((declaration) => !/^(?:margin-(?:top|bottom)|line-height):/.test(declaration)) ?? [];
  const isPlain = look.every((declaration) => declaration.startsWith('text-align:'));
  if (!only || !isPlain || only[2]!.includes('<p')) return { html: blocks.join('') };
  return { html: only[2]!, ...(look[0] && { align: look[0] }) };
}
