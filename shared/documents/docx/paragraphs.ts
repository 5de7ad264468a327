// The words of a paragraph with their formats, links, pictures and equations.
import { Element } from 'domhandler';
import { equationHtml } from '../../math/tex-to-mathml.ts';
import { escapeHtml, escapeWords } from '../../text/escape-html.ts';
import { FIELD_ATTR, FIELD_REF_ATTR } from '../document-markup.ts';
import { attr, childrenOf, type DocxPart, first, nameOf, textOf } from './archive.ts';
import { captionReference } from './captions.ts';
import { faceIn, formatTags, isHidden } from './letter-looks.ts';
import type { DocxNotes } from './notes.ts';
import type { NumberedEquation } from './numbered-equations.ts';
import { mathTex } from './office-math.ts';
import { COLUMN_BREAK, contentOf, PAGE_BREAK } from './run-content.ts';
import type { DocxStyles } from './styles.ts';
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
  /** Those with a number. */
  equations: ReadonlyMap<Element, NumberedEquation>;
}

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
      if (name === 'r') return runInField(el, () => wordsFrom(all, at), context, link, field);
      if (name === 'hyperlink') return collected(el, context, hyperlinkAddress(el, context));
      if (name === 'oMath' || name === 'oMathPara') return [equation(el, name === 'oMathPara', context)];
      if (name === 'bookmarkStart') {
        const id = attr(el, 'name') ?? '';
        return context.targets.has(id) ? [{ html: `<a id="${escapeHtml(id)}"></a>`, wrap: '' }] : [];
      }
      if (name === 'fldSimple') {
        const said = attr(el, 'instr') ?? '';
        const which = numberInField(said);
        if (which && isFollowed(which, context))
          return [inLink(numberField(which, first(el, 'r'), context, wordsFrom(childrenOf(el), 0)), link)];
        return collected(el, context, link || addressInField(said));
      }
      return PASSED_THROUGH.has(name) ? collected(el, context, link, field) : [];
    });
}

/** A run that may belong to a field: what the field says is written in place of what it showed last. `shown` answers that. */
function runInField(
  run: Element,
  shown: () => string,
  context: InlineContext,
  link: string,
  field: WordField,
): Piece[] {
  const unshown = field.read(run);
  const address = link || field.address;
  if (unshown && isFollowed(unshown, context))
    return [inLink(numberField(unshown, run, context), address), ...runPieces(run, context)];
  if (field.number && isFollowed(field.number, context)) {
    const isFirst = field.shows(run);
    return isFirst ? [inLink(numberField(field.number, run, context, shown()), address)] : [];
  }
  if (field.words) {
    const wrap = formatTags(first(run, 'rPr'), context);
    return [inLink({ html: escapeWords(field.words), wrap }, address)];
  }
  // They are only there for a condition or a sum.
  if (field.isPartOfOther) return [];
  return runPieces(run, address ? { ...context, isLink: true } : context).map((piece) =>
    inLink(piece, address),
  );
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

function equation(el: Element, isBlock: boolean, { isInNote, equations }: InlineContext): Piece {
  const known = equations.get(el);
  if (known) {
    const { tex, typedNumber } = known;
    const tag = typedNumber === null ? '' : ` \\tag{${typedNumber}}`;
    return { html: equationHtml(tex + tag, { display: true, numbered: !tag }), wrap: '' };
  }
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
