// A paragraph of a Word file as a block of a document: a heading, an item of a list, a line across the page, or plain words.
import type { Element } from 'domhandler';
import { escapeWords } from '../../text/escape-html.ts';
import { attr, first, isOn, within } from './archive.ts';
import { fillOf, onColour } from './letter-looks.ts';
import type { ListMark, ListMarks } from './lists.ts';
import { alignmentAtTab, alignmentOf, borderOf, NO_BORDER, roomCss, tabStops } from './paragraph-look.ts';
import { type InlineContext, inlineHtml } from './paragraphs.ts';
import { COLUMN_BREAK, PAGE_BREAK } from './run-content.ts';
import { COLUMN_END, PAGE_END } from './sections.ts';
import { headingLevel, namedStyle, paragraphProperties, styleIsQuote, styleOf } from './styles.ts';

export interface ParagraphContext extends InlineContext {
  listMark: ListMarks['markFor'];
  /** In a cell or a text box no page begins. */
  isInBox?: boolean;
}

export interface RenderedParagraph {
  html: string;
  /** Nothing stands in it. */
  isBlank?: boolean;
  /** It begins a page, or what follows it does. A list goes on there. */
  begins?: boolean;
  ends?: boolean;
  list?: ListMark & { level: number };
}

export function paragraphHtml(paragraph: Element, context: ParagraphContext): RenderedParagraph {
  const properties = first(paragraph, 'pPr');
  const style = styleOf(paragraph);
  const level = headingLevel(context.styles, style);
  const named = namedStyle(context.styles, style);
  const isHead = level !== null || named !== null;
  const isQuote = !isHead && styleIsQuote(context.styles, style);
  const fill = fillOf(properties);
  const isStyled = !isHead && !isQuote && !OWN_LOOK.test(context.styles.styles.get(style ?? '')?.name ?? '');
  const parts = partsOf(paragraph, {
    ...context,
    ...(fill && onColour(fill)),
    ...(isStyled && style && { paragraphStyle: style }),
  });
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
  const border = list || isHead || isQuote ? NO_BORDER : borderOf(context.styles, paragraph);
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
  const words = isQuote ? 'blockquote' : 'p';
  const tag = list ? 'li' : level === null ? words : `h${Math.min(6, level)}`;
  const block = (content: string) =>
    `<${tag}${named && !list ? ` data-lx-style="${named}"` : ''}${list?.checked ? ' data-lx-checked' : ''}${attrs}>${content || '<br>'}</${tag}>`;
  const isOnNextPage = !context.isInBox && !context.hasPageNumbers && says('pageBreakBefore');
  if (list) return { ...itemHtml(parts, isOnNextPage, block), list };
  if (item?.words) putInFront(parts, `${escapeWords(item.words)}${isHead ? ' ' : '\u2003'}`);
  // Words that only end a page make no paragraph.
  const html = parts.map((part, at) => {
    if (isEquation(part)) return part;
    if (at % 2 === 1) return part === PAGE_BREAK ? PAGE_END : COLUMN_END;
    return part || parts.length === 1 ? block(part) : '';
  });
  const isBlank = !isHead && !isOnNextPage && parts.join('') === '';
  return { html: html.join(''), isBlank, begins: isOnNextPage };
}

/** Its words, in turns with breaks and with equations on lines of their own. */
function partsOf(paragraph: Element, context: ParagraphContext): string[] {
  const parts = withWritingLines(paragraph, inlineHtml(paragraph, context), context).split(BREAKS);
  // The space around an equation is no paragraph.
  return parts.some(isEquation) ? parts.map((part, at) => (at % 2 || part.trim() ? part : '')) : parts;
}

/** Breaks can't stand in an item: one at its beginning or its end stands before it or behind it. */
function itemHtml(
  parts: readonly string[],
  isOnNextPage: boolean,
  block: (content: string) => string,
): RenderedParagraph {
  const words = parts.filter((part, at) => at % 2 === 0 || isEquation(part));
  return {
    html: block(words.join('')),
    begins: isOnNextPage || (!words[0] && parts[1] === PAGE_BREAK),
    ends: words.length > 1 && !words.at(-1) && words.some(Boolean) && parts.at(-2) === PAGE_BREAK,
  };
}

/** Before the first words, or in a line of its own above an equation. */
function putInFront(parts: string[], number: string): void {
  const firstWords = parts.findIndex((part, at) => part && at % 2 === 0);
  const at = parts.some(isEquation) ? Math.max(0, firstWords) : firstWords;
  if (at >= 0) parts[at] = number + parts[at];
}

/** Tabs that draw a line below them are there to be written on. */
function withWritingLines(paragraph: Element, html: string, { styles }: ParagraphContext): string {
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

function listOf(
  properties: Element | undefined,
  { styles, listMark }: ParagraphContext,
): RenderedParagraph['list'] {
  const numbering = paragraphProperties(styles, properties).flatMap((said) => first(said, 'numPr') ?? []);
  const id = numbering.map((one) => attr(first(one, 'numId'), 'val')).find(Boolean);
  const level = Math.min(8, Number(attr(first(numbering[0], 'ilvl'), 'val')) || 0);
  const mark = id && id !== '0' ? listMark(id, level) : null;
  return mark ? { ...mark, level } : undefined;
}
