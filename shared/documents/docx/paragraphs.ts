// The words of a paragraph with their formats, links, pictures and equations.
import { Element } from 'domhandler';
import { equationHtml } from '../../math/tex-to-mathml.ts';
import { escapeHtml } from '../../text/escape-html.ts';
import { FIELD_ATTR, FIELD_REF_ATTR } from '../document-markup.ts';
import { isFontOfSigns, withCommonSigns } from '../symbol-fonts.ts';
import { attr, childrenOf, type DocxPart, first, isOn, nameOf, textOf, within } from './archive.ts';
import { captionReference } from './captions.ts';
import type { DocxNotes } from './notes.ts';
import { mathTex } from './office-math.ts';
import { renderDrawing } from './pictures.ts';
import { type DocxStyles, faceOf, inherited, letterStyle, plainFace } from './styles.ts';
import { isStationery, wordArtIn } from './watermark.ts';
import { addressInField, allowedAddress, numberInField, WordField } from './word-fields.ts';

export interface InlineContext {
  styles: DocxStyles;
  links: DocxPart['links'];
  pictureAt(id: string): string | null;
  noteMark: DocxNotes['markFor'];
  /** In a header or footer, the number of the page is a field; in the text it is what was written. */
  hasPageNumbers?: boolean;
  /** A note has no lines of their own for equations. */
  isInNote?: boolean;
  /** The words stand on a colour of their own, not on paper. */
  isOnColour?: boolean;
  /** That colour is so dark that words without one are white. */
  isOnDark?: boolean;
  /** The words lead somewhere. */
  isLink?: boolean;
  /** The typeface of the words, where they or their style name one. */
  face?: string | undefined;
  /** Of the paragraph, where its words look as it says: headings have a rule of their own in the page. */
  paragraphStyle?: string;
  /** What the style of the table around says of them; the first that says something of a thing holds. */
  tableLetters?: readonly Element[];
  /** The bookmarks that some link names. */
  targets: ReadonlySet<string>;
  /** Those at captions that count themselves. */
  captions: ReadonlySet<string>;
}

/** Where a page ends by a command of the writer's. */
export const PAGE_BREAK = '\f';
/** The same for a column. */
export const COLUMN_BREAK = '\v';

/** A word processor cuts a sentence into many runs; those that look alike become one again. */
export function inlineHtml(paragraph: Element, context: InlineContext): string {
  const pieces = collected(paragraph, context, '');
  let html = '';
  for (let at = 0; at < pieces.length; ) {
    const { wrap } = pieces[at]!;
    let content = '';
    for (; at < pieces.length && pieces[at]!.wrap === wrap; at++) content += pieces[at]!.html;
    const [open, close] = wrap.split('\0');
    html += (open ?? '') + content + (close ?? '');
  }
  return html;
}

interface Piece {
  html: string;
  /** The tags before and behind it. */
  wrap: string;
}

const PASSED_THROUGH = new Set([
  'ins',
  'moveTo',
  'smartTag',
  'sdt',
  'sdtContent',
  'customXml',
  'fldSimple',
  'bdo',
  'dir',
]);

/** A field can begin before words that somebody has added and end among them, so `field` goes on there. */
function collected(
  parent: Element,
  context: InlineContext,
  link: string,
  field: WordField = new WordField(),
): Piece[] {
  return childrenOf(parent)
    .flatMap(inParts)
    .flatMap((el, at, all): Piece[] => {
      const name = nameOf(el);
      if (name === 'r') {
        const unshown = field.read(el);
        const address = link || field.address;
        if (unshown && isFollowed(unshown, context))
          return [inLink(numberField(unshown, el, context), address), ...runPieces(el, context)];
        if (field.number && isFollowed(field.number, context)) {
          const isFirst = field.shows(el);
          return isFirst ? [inLink(numberField(field.number, el, context, wordsFrom(all, at)), address)] : [];
        }
        if (field.words) {
          const wrap = formatTags(first(el, 'rPr'), context);
          return [inLink({ html: escapeHtml(field.words), wrap }, address)];
        }
        // They are only there for a condition or a sum.
        if (field.isPartOfOther) return [];
        return runPieces(el, address ? { ...context, isLink: true } : context).map((piece) =>
          inLink(piece, address),
        );
      }
      if (name === 'hyperlink') return collected(el, context, hyperlinkAddress(el, context));
      if (name === 'oMath' || name === 'oMathPara')
        return [equation(el, name === 'oMathPara', context.isInNote)];
      if (name === 'bookmarkStart') {
        const id = attr(el, 'name') ?? '';
        return context.targets.has(id) ? [{ html: `<a id="${escapeHtml(id)}"></a>`, wrap: '' }] : [];
      }
      if (name === 'fldSimple') {
        const which = numberInField(attr(el, 'instr') ?? '');
        if (which && isFollowed(which, context))
          return [inLink(numberField(which, first(el, 'r'), context, wordsFrom(childrenOf(el), 0)), link)];
      }
      if (name === 'fldSimple') return collected(el, context, link || addressInField(attr(el, 'instr') ?? ''));
      return PASSED_THROUGH.has(name) ? collected(el, context, link, field) : [];
    });
}

/** Some programs write a whole field into one run. */
function inParts(el: Element): Element[] {
  if (nameOf(el) !== 'r' || !first(el, 'fldChar')) return [el];
  const look = childrenOf(el, 'rPr');
  const content = childrenOf(el).filter((part) => nameOf(part) !== 'rPr');
  return content.map((part) => new Element(el.name, el.attribs, [...look, part]));
}

function inLink(piece: Piece, address: string): Piece {
  if (!address) return piece;
  const [open = '', close = ''] = piece.wrap.split('\0');
  return { ...piece, wrap: `<a href="${escapeHtml(address)}">${open}\0${close}</a>` };
}

function equation(el: Element, isBlock: boolean, isInNote = false): Piece {
  const tex = isBlock ? childrenOf(el, 'oMath').map(mathTex).join(' ') : mathTex(el);
  const html = tex.trim() ? equationHtml(tex.trim(), { display: isBlock && !isInNote }) : '';
  return { html, wrap: '' };
}

function hyperlinkAddress(el: Element, { links }: InlineContext): string {
  const anchor = attr(el, 'anchor');
  const target = links.get(attr(el, 'id') ?? '')?.target;
  return allowedAddress(target ? target + (anchor ? `#${anchor}` : '') : `#${anchor ?? ''}`);
}

/** The page of a bookmark is told anywhere, and so is the number of a caption. */
function isFollowed(which: string, { hasPageNumbers = false, captions }: InlineContext): boolean {
  const [kind, place = ''] = which.split(' ');
  return kind === 'number-of' ? captions.has(place) : hasPageNumbers || kind === 'page-of';
}

/** Until the field ends: a number may be cut into several runs, too. */
function wordsFrom(runs: readonly Element[], from: number): string {
  let words = '';
  for (let at = from; at < runs.length && !first(runs[at], 'fldChar'); at++)
    words += childrenOf(runs[at], 't').map(textOf).join('');
  return words;
}

function numberField(which: string, run: Element | undefined, context: InlineContext, shown = ''): Piece {
  const [kind = '', place] = which.split(' ');
  const wrap = formatTags(first(run, 'rPr'), context);
  if (!place) return { html: `<span ${FIELD_ATTR}="${kind}" contenteditable="false">1</span>`, wrap };
  const write = kind === 'number-of' ? captionReference : pageOf;
  return { html: write(escapeHtml(place), escapeHtml(shown)), wrap };
}

function pageOf(place: string, shown: string): string {
  return `<span ${FIELD_ATTR}="page-of" ${FIELD_REF_ATTR}="${place}" contenteditable="false">${shown}</span>`;
}

/** The page of a bookmark that didn't come along stays the number that it was. */
export function withKnownPlaces(html: string): string {
  const places = new Set(
    Array.from(html.matchAll(/<(?:a|figcaption [^>]*) id="([^"]*)"/g), ([, place]) => place),
  );
  return html.replace(PAGE_OF, (field, place: string, shown: string) => (places.has(place) ? field : shown));
}

const PAGE_OF = new RegExp(pageOf('([^"]*)', '([^<]*)'), 'g');

function runPieces(run: Element, context: InlineContext): Piece[] {
  const properties = first(run, 'rPr');
  if (isHidden(properties, context)) return [];
  const wrap = formatTags(properties, context);
  const inFace = { ...context, face: faceIn(properties, context) };
  return childrenOf(run).flatMap((el): Piece[] => {
    const html = contentOf(el, inFace);
    // Pictures and the marks of notes have no letters to format.
    const isBare =
      /^(?:<a [^>]*>)?<(?:img|span data-lx-crop|sup data-lx-fn)\b/.test(html) ||
      html === PAGE_BREAK ||
      html === COLUMN_BREAK;
    return html ? [{ html, wrap: isBare ? '' : wrap }] : [];
  });
}

/** Words that their writer shows to nobody: by themselves, or by a style such as "Answers". */
export function isHidden(
  properties: Element | undefined,
  { styles, paragraphStyle }: { styles: DocxStyles; paragraphStyle?: string | undefined },
): boolean {
  const own = attr(first(properties, 'rStyle'), 'val');
  const [said] = [
    first(properties, 'vanish'),
    letterStyle(styles, own, 'vanish'),
    letterStyle(styles, paragraphStyle, 'vanish'),
  ].filter((one) => one !== undefined);
  return isOn(said) === true;
}

const BREAKS: Record<string, string> = { page: PAGE_BREAK, column: COLUMN_BREAK };

function contentOf(el: Element, context: InlineContext): string {
  const name = nameOf(el);
  if (name === 't')
    return escapeHtml(withCommonSigns(textOf(el), context.face ?? '')).replace(/ {2,}/g, (spaces) =>
      ' \u00a0'.repeat(spaces.length).slice(0, spaces.length),
    );
  if (name === 'tab' || name === 'ptab') return '\u2003';
  if (name === 'br') return BREAKS[attr(el, 'type') ?? ''] ?? '<br>';
  if (name === 'cr') return '<br>';
  if (name === 'noBreakHyphen') return '\u2011';
  if (name === 'softHyphen') return '\u00ad';
  if (name === 'drawing' || name === 'pict' || name === 'object') return drawnHtml(el, context);
  if (name === 'footnoteReference') return context.noteMark(el, 'footnote');
  if (name === 'endnoteReference') return context.noteMark(el, 'endnote');
  if (name === 'sym') return symbol(el);
  if (name === 'fldChar') return answerIn(first(el, 'ffData'));
  if (name === 'ruby') {
    const part = (which: string) =>
      childrenOf(first(el, which), 'r')
        .flatMap((run) => childrenOf(run))
        .map((child) => contentOf(child, context))
        .join('');
    return `<ruby>${part('rubyBase')}<rt>${part('rt')}</rt></ruby>`;
  }
  if (name === 'AlternateContent') {
    const shown = (version: string) =>
      childrenOf(first(el, version))
        .map((child) => contentOf(child, context))
        .join('');
    const hasBox = !within(el, 'txbxContent', ['Fallback']).next().done;
    // What was drawn with a pen is there a second time as a picture. The words of a box are written by themselves.
    return shown('Choice') || (hasBox ? '' : shown('Fallback'));
  }
  return '';
}

/** Its pictures, and where they lead; or words that were drawn by a program without text boxes for them. */
function drawnHtml(drawing: Element, context: InlineContext): string {
  // Before the text, it would push that off the page.
  if (context.hasPageNumbers && isStationery(drawing)) return '';
  const pictures = renderDrawing(drawing, context.pictureAt, { canFloat: !context.hasPageNumbers });
  if (!pictures) return escapeHtml(wordArtIn(drawing));
  const [link] = within(drawing, 'hlinkClick', ['txbxContent']);
  const target = context.isLink ? undefined : context.links.get(attr(link, 'id') ?? '')?.target;
  const address = target && !target.startsWith('#') && allowedAddress(target);
  return address ? `<a href="${escapeHtml(address)}">${pictures}</a>` : pictures;
}

/** What somebody has ticked or chosen in an older form. What they have written there stands in the text. */
function answerIn(field: Element | undefined): string {
  const [box, list] = [first(field, 'checkBox'), first(field, 'ddList')];
  if (box) return isOn(first(box, 'checked') ?? first(box, 'default')) ? '☒' : '☐';
  const chosen = Number(attr(first(list, 'result') ?? first(list, 'default'), 'val')) || 0;
  return escapeHtml(attr(childrenOf(list, 'listEntry')[chosen], 'val') ?? '');
}

/** Forms and lists have boxes to tick; in other places they are ornaments. */
const BOXES: Record<number, string> = { 111: '☐', 168: '☐', 251: '✗', 252: '✓' };

function symbol(el: Element): string {
  const code = Number.parseInt(attr(el, 'char') ?? '', 16);
  const font = attr(el, 'font') ?? '';
  if (!(code > 0x20 && (code < 0xd800 || code >= 0xe000) && code <= 0xffff)) return '';
  const box = /^wingdings$/i.test(font) ? BOXES[code & 0xff] : undefined;
  return box ?? escapeHtml(withCommonSigns(String.fromCodePoint(code), font, ''));
}

const HIGHLIGHTS: Record<string, string> = {
  yellow: '#fff59d',
  green: '#a5f3a5',
  cyan: '#a5f0f3',
  magenta: '#f5b5f5',
  blue: '#b5c7ff',
  red: '#ffb3b3',
  lightGray: '#e0e0e0',
  // With these, people strike out what nobody shall read.
  black: '#000000',
  darkGray: '#808080',
  darkBlue: '#000080',
  darkCyan: '#008080',
  darkGreen: '#008000',
  darkMagenta: '#800080',
  darkRed: '#800000',
  darkYellow: '#808000',
};

/** Empty for none, and for one that follows the paper. */
export function colourIn(written: string | undefined): string {
  return written && /^[\da-f]{6}$/i.test(written) ? `#${written.toLowerCase()}` : '';
}

/** The colour behind a cell, a paragraph or some words; empty for paper. */
export function fillOf(properties: Element | undefined): string {
  const fill = colourIn(attr(first(properties, 'shd'), 'fill'));
  return fill === '#ffffff' ? '' : fill;
}

/** For what stands on this colour; on paper for none. */
export function onColour(fill: string): Pick<InlineContext, 'isOnColour' | 'isOnDark'> {
  return { isOnColour: fill !== '', isOnDark: isDark(fill) };
}

/** So that a word processor writes on it in white. */
function isDark(colour: string): boolean {
  if (!colour) return false;
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));
  return red * 76 + green * 151 + blue * 29 < 63 * 256;
}

const LINK_COLOURS = new Set(['#0000ff', '#0563c1', '#1155cc', '#467886', '#0000ee', '#000080']);

function faceIn(
  properties: Element | undefined,
  { styles, paragraphStyle }: InlineContext,
): string | undefined {
  const own = attr(first(properties, 'rStyle'), 'val');
  return (
    faceOf(properties, styles.faces) ??
    inherited(styles, own, 'font') ??
    inherited(styles, paragraphStyle, 'font')
  );
}

/** What words take over from the style of the table that they stand in. */
const OF_TABLES = new Set(['b', 'i', 'color']);

function formatTags(properties: Element | undefined, context: InlineContext): string {
  const { styles, isOnColour, paragraphStyle } = context;
  const own = attr(first(properties, 'rStyle'), 'val');
  // Some programs write the look of a link into its words. A page has a look for them.
  const isLink =
    /hyperlink/i.test(own ?? '') ||
    (context.isLink && LINK_COLOURS.has(colourIn(attr(first(properties, 'color'), 'val'))));
  /** What the words themselves say holds, then their style, then that of the paragraph. */
  const told = (name: string) =>
    first(properties, name) ??
    (isLink ? undefined : letterStyle(styles, own, name)) ??
    letterStyle(styles, paragraphStyle, name) ??
    (OF_TABLES.has(name) ? context.tableLetters?.flatMap((said) => first(said, name) ?? [])[0] : undefined);
  const value = (name: string) => attr(told(name), 'val');
  /** Hebrew and Arabic words have settings of their own. */
  const isRtl = isOn(first(properties, 'rtl')) || isOn(first(properties, 'cs'));
  const toldOfLetters = (name: string) => (isRtl && told(`${name}Cs`)) || told(name);
  const raised = attr(first(properties, 'vertAlign'), 'val');
  const tags: [isSet: boolean | undefined, tag: string][] = [
    [isOn(toldOfLetters('b')), 'strong'],
    [isOn(toldOfLetters('i')), 'em'],
    [isOn(told('u')) && !isLink, 'u'],
    [isOn(told('strike')) || isOn(told('dstrike')), 's'],
    [raised === 'superscript', 'sup'],
    [raised === 'subscript', 'sub'],
  ];
  const size = Number(attr(toldOfLetters('sz'), 'val'));
  const highlight = HIGHLIGHTS[attr(first(properties, 'highlight'), 'val') ?? ''] ?? fillOf(properties);
  const isOnDark = highlight ? isDark(highlight) : context.isOnDark;
  const color = isLink ? '' : colourIn(value('color')) || (isOnDark ? '#ffffff' : '');
  // White words come from a box or a table whose colour isn't known here. On paper nobody would see them.
  const isSeen = isOnColour || highlight || !/^#(?:[ef][\da-f]){3}$/.test(color);
  const face = faceIn(properties, context);
  const css = [
    color && (color !== '#000000' || isOnDark) && isSeen && `color:${color}`,
    highlight && `background-color:${highlight}`,
    face &&
      face !== styles.defaults.font &&
      !isFontOfSigns(face) &&
      plainFace(face) &&
      `font-family:'${plainFace(face)}',system-ui,sans-serif`,
    size > 0 && size / 2 !== styles.defaults.sizePt && `font-size:${size / 2}pt`,
    isOn(told('smallCaps')) && 'font-variant:small-caps',
    isOn(told('caps')) && 'text-transform:uppercase',
  ].filter(Boolean);
  const open = tags.filter(([isSet]) => isSet).map(([, tag]) => tag);
  const span = css.length ? [`<span style="${escapeHtml(css.join(';'))}">`, '</span>'] : ['', ''];
  const before = span[0] + open.map((tag) => `<${tag}>`).join('');
  return (
    before &&
    `${before}\0${open
      .reverse()
      .map((tag) => `</${tag}>`)
      .join('')}${span[1]}`
  );
}
