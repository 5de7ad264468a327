// The blocks of a document as OpenDocument markup.
import { beginsRtl } from '../../text/begins-rtl.ts';
import {
  type DocBlock,
  type DocEquation,
  type DocInline,
  type DocList,
  type DocMarks,
  type DocModelPaper,
  type DocPicture,
  type FetchedPictures,
  plainOf,
  USUAL_PAPER,
} from '../model/doc-model.ts';
import { CAPTION_LINE, roomOnSheet, type Size, shownSize } from '../model/image-size.ts';
import { xmlEscape } from '../xml-escape.ts';
import { odtFormula } from './odt-formula.ts';
import { CELL_PADDING_CM, LIST_STEP_CM, numberStyle, QUOTE_INDENT_CM, turnedStyle } from './odt-styles.ts';

/**
 * Writes a document's blocks, one call each, as the markup of an OpenDocument body, and gathers on
 * the way what that markup refers to by name or path: text styles, turned paragraph styles,
 * formulas and pictures. Words go from `block` through `runs`, which hands each run to the text,
 * picture or formula writer. The gathered parts grow with each call, so they are complete only
 * after the last block, and must then be stored under the very names that the markup uses.
 */
export interface OdtWriter {
  /** `first` begins a page. */
  block(block: DocBlock, first: boolean): string;
  /** What the blocks written so far need beside them. */
  textStyles(): string;
  formulas: { path: string; xml: string }[];
  /** Paths in the package by the pictures' addresses. */
  pictures: ReadonlyMap<string, string>;
}

/**
 * Names such as T1, Formula1 and Table1 are counted within one writer, so all blocks of a document
 * must go through the same one. Rooms for pictures are in pixels, 96 to an inch.
 */
export function odtWriter(
  fetched: FetchedPictures,
  paper: DocModelPaper = USUAL_PAPER,
  isRightToLeft = false,
): OdtWriter {
  const sheet = roomOnSheet(paper);
  const formulas: OdtWriter['formulas'] = [];
  const styles = new Map<string, string>();
  const pictures = new Map<string, string>();
  const turned = new Set<string>();
  let tables = 0;

  /** The style for a line that is read from the right in a document that isn't. */
  function styleFor(style: string, inlines: readonly DocInline[], isInTurned = false): string {
    // In a document that is itself read from the right, the default style has the direction
    // already. Elsewhere the name is noted, so that `textStyles` defines its `_R` form once,
    // however many lines use it.
    if (isRightToLeft || !(isInTurned || beginsRtl(plainOf(inlines)))) return style;
    turned.add(style);
    return `${style}_R`;
  }

  function textStyle(run: DocMarks): string | null {
    // The order is that of `MARKS`, so equal combinations give equal keys. Raised and lowered text
    // set the same attribute, and `sup` wins when a run has both. An address is no mark here: it
    // becomes a link around the span.
    const key = MARKS.filter((mark) => run[mark] && !(mark === 'sub' && run.sup)).join('-');
    if (!key) return null;
    if (!styles.has(key)) styles.set(key, `T${styles.size + 1}`);
    return styles.get(key)!;
  }

  // The path is written into the frame and noted with the formula's XML; the two must agree for
  // the object to be found in the package.
  function formulaFrame({ mathml, linear, tex }: DocEquation): string {
    const path = `Formula${formulas.length + 1}`;
    formulas.push({ path, xml: `<?xml version="1.0" encoding="UTF-8"?>\n${odtFormula(mathml)}` });
    return (
      '<draw:frame draw:style-name="Fml" text:anchor-type="as-char">' +
      `<draw:object xlink:href="./${path}" xlink:type="simple" xlink:show="embed" xlink:actuate="onLoad"/>` +
      `<svg:desc>${xmlEscape(linear || tex)}</svg:desc></draw:frame>`
    );
  }

  function picture(shown: DocPicture, room: Size): string {
    const found = fetched.get(shown.src);
    // A picture that wasn't fetched leaves nothing behind, and `block` then drops its paragraph
    // but keeps its caption.
    if (!found) return '';
    // A picture that comes twice is stored once, under its first path. Its size is still worked
    // out for each place, as the room may differ.
    const known = pictures.get(shown.src) ?? `Pictures/${pictures.size + 1}${endingOf(found.type)}`;
    pictures.set(shown.src, known);
    const { width, height } = shownSize(shown, found.bytes, room);
    return (
      `<draw:frame draw:style-name="Pic" text:anchor-type="as-char" svg:width="${cm(width)}" svg:height="${cm(height)}">` +
      `<draw:image xlink:href="${known}" xlink:type="simple" xlink:show="embed" xlink:actuate="onLoad"/>` +
      `<svg:desc>${xmlEscape(shown.alt)}</svg:desc></draw:frame>`
    );
  }

  function runs(inlines: readonly DocInline[], room = sheet): string {
    return inlines
      .map((run, at) => {
        if ('br' in run) return '<text:line-break/>';
        if ('img' in run) return picture(run.img, room);
        if ('math' in run) return formulaFrame(run.math);
        const style = textStyle(run);
        const text = spacedText(run.text, at === 0);
        const span = style ? `<text:span text:style-name="${style}">${text}</text:span>` : text;
        return run.href
          ? `<text:a xlink:type="simple" xlink:href="${xmlEscape(run.href)}">${span}</text:a>`
          : span;
      })
      .join('');
  }

  function list({ ordered, check, start, format, items }: DocList, depth = 1): string {
    // Each depth takes 0.7 cm from the width: at depth 2 a picture has 1.4 cm, or about 53 pixels,
    // less than on the sheet.
    const room = narrower(sheet, LIST_STEP_CM * depth);
    const style = check ? 'LCheck' : ordered ? numberStyle(format) : 'LBullet';
    const written = items.map(({ inlines, checked, children }, at) => {
      // Only the first item states a number, and the others count on from it: with a start of 4
      // the second item is 5. A nested list with letters or roman numerals states its start even
      // when that is 1.
      const begins = start !== 1 || (depth > 1 && format !== undefined);
      const from = ordered && at === 0 && begins ? ` text:start-value="${start}"` : '';
      // The box is part of the words, because the `LCheck` style draws no number of its own.
      const box = check ? (checked ? '☑ ' : '☐ ') : '';
      return `<text:list-item${from}>${paragraph(styleFor('Standard', inlines), box + runs(inlines, room))}${children.map((inner) => list(inner, depth + 1)).join('')}</text:list-item>`;
    });
    return `<text:list text:style-name="${style}">${written.join('')}</text:list>`;
  }

  function table({ rows, rtl }: Extract<DocBlock, { kind: 'table' }>): string {
    if (!rows.length) return '';
    // The widest row sets the number of columns, and shorter rows are filled up with empty cells.
    // Without the return above, a table without rows would give minus infinity here.
    const width = Math.max(...rows.map(({ cells }) => cells.length));
    const name = `Table${++tables}`;
    // On the usual paper the sheet is 624 pixels wide, so each of three columns has 208, and about
    // 197 within its padding.
    const room = narrower(
      { width: sheet.width / width, height: sheet.height - CAPTION_LINE },
      2 * CELL_PADDING_CM,
    );
    const written = rows.map(({ header, cells }) => {
      const content = Array.from({ length: width }, (_, at) => {
        const cell = cells[at] ?? [];
        const style = styleFor(header ? 'TableHead' : 'Standard', cell, rtl);
        return `<table:table-cell table:style-name="Cell" office:value-type="string">${paragraph(style, runs(cell, room))}</table:table-cell>`;
      });
      return `<table:table-row>${content.join('')}</table:table-row>`;
    });
    // They are repeated on every page, and never stand alone at the end of one.
    const heads = Math.max(
      0,
      rows.findIndex(({ header }) => !header),
    );
    // Only header rows at the top count; one further down stays among the others. If all rows are
    // headers, `findIndex` gives -1, which is raised to 0, and they are written as ordinary rows.
    const headed = heads
      ? `<table:table-header-rows>${written.slice(0, heads).join('')}</table:table-header-rows>`
      : '';
    return `<table:table table:name="${name}" table:style-name="${rtl ? 'Tbl_R' : 'Tbl'}"><table:table-column table:number-columns-repeated="${width}"/>${headed}${written.slice(heads).join('')}</table:table>`;
  }

  function block(one: DocBlock, first: boolean): string {
    // `first` matters only to titles, headings and paragraphs with neither subtitle nor alignment.
    // A page break writes nothing itself.
    switch (one.kind) {
      case 'heading':
        return one.title
          ? paragraph(styleFor(first ? 'TitleBreak' : 'Title', one.inlines), runs(one.inlines))
          : `<text:h text:style-name="${styleFor(first ? `H${one.level}Break` : `Heading_20_${one.level}`, one.inlines)}" text:outline-level="${one.level}">${runs(one.inlines)}</text:h>`;
      case 'para':
        return paragraph(styleFor(paragraphStyle(one, first), one.inlines), runs(one.inlines));
      case 'quote':
        return paragraph(
          styleFor('Quotations', one.inlines),
          runs(one.inlines, narrower(sheet, 2 * QUOTE_INDENT_CM)),
        );
      case 'code':
        // A line break inside a paragraph would be read as a space, so each line is a paragraph:
        // "a", an empty line and "b" make three. Counting each as a start keeps its indentation.
        return one.text
          .split('\n')
          .map((line) => paragraph('Preformatted_20_Text', spacedText(line, true)))
          .join('');
      case 'rule':
        return '<text:p text:style-name="Rule"/>';
      case 'page':
        return '';
      case 'math':
        return paragraph('P_center', formulaFrame(one.math));
      case 'picture': {
        const frame = picture(one.picture, sheet);
        return (
          (frame && paragraph('P_center', frame)) +
          (one.caption.length ? paragraph(styleFor('Caption', one.caption), runs(one.caption)) : '')
        );
      }
      case 'list':
        return list(one);
      case 'table':
        return table(one);
    }
  }

  return {
    block,
    formulas,
    pictures,
    // A function, not a string, because the styles are known only once the blocks are written.
    textStyles: () =>
      [...styles].map(([key, name]) => textStyleXml(key, name)).join('') +
      [...turned].map(turnedStyle).join(''),
  };
}

/** The look of one combination of marks, such as "b-i". */
export function textStyleXml(key: string, name: string): string {
  // Undoes the `join` in `textStyle`, which works as long as no mark has a hyphen in its name.
  const marks = new Set(key.split('-'));
  const look = MARKS.filter((mark) => marks.has(mark)).map((mark) => LOOKS[mark]);
  return `<style:style style:name="${name}" style:family="text"><style:text-properties ${look.join(' ')}/></style:style>`;
}

const LOOKS = {
  b: 'fo:font-weight="bold"',
  i: 'fo:font-style="italic"',
  u: 'style:text-underline-style="solid" style:text-underline-width="auto" style:text-underline-color="font-color"',
  s: 'style:text-line-through-style="solid"',
  sup: 'style:text-position="super 58%"',
  sub: 'style:text-position="sub 58%"',
  code: `fo:font-family="'Courier New'"`,
};
/**
 * Taken from `LOOKS`, so a mark that gets a look there is also noticed in runs, and the order
 * there is the order within the keys.
 */
const MARKS = Object.keys(LOOKS) as (keyof typeof LOOKS)[];

/**
 * The content is markup already; escape words before they come here.
 */
function paragraph(style: string, content: string): string {
  return `<text:p text:style-name="${style}">${content}</text:p>`;
}

/**
 * The order decides: a subtitle ignores its alignment, and an aligned paragraph ignores `first`.
 */
function paragraphStyle({ subtitle, align }: Extract<DocBlock, { kind: 'para' }>, first: boolean): string {
  if (subtitle) return 'Subtitle';
  if (align) return `P_${align}`;
  return first ? 'PBreak' : 'Standard';
}

/** Spaces in a row, and those that a line begins with, would be read as one or none. */
function spacedText(text: string, isStart: boolean): string {
  // Escaping comes first, or it would spoil the tags that are put in afterwards.
  return xmlEscape(text)
    .replace(/ {2,}|^ /g, (spaces, at: number) => {
      // Three spaces between words become one real space and a tag for two; at the start of a line
      // all three go into the tag. A single space at the start of a later run stays as it is.
      const kept = at === 0 && isStart ? 0 : 1;
      const more = spaces.length - kept;
      return ' '.repeat(kept) + (more ? `<text:s text:c="${more}"/>` : '');
    })
    .replaceAll('\t', '<text:tab/>');
}

/**
 * Only the width shrinks: 2.54 cm, an inch, takes 96 pixels.
 */
function narrower({ width, height }: Size, indentCm: number): Size {
  return { width: width - (indentCm / 2.54) * 96, height };
}

/**
 * Rounded to hundredths: 48 pixels are half an inch, so "1.27cm".
 */
function cm(pixels: number): string {
  return `${Math.round((pixels / 96) * 254) / 100}cm`;
}

/**
 * The letters after the slash up to the first other sign: image/svg+xml gives `.svg`, image/jpeg
 * gives `.jpg`, and a type that isn't an image's gives `.png`.
 */
export function endingOf(type: string): string {
  const [, kind = 'png'] = /^image\/([a-z]+)/.exec(type) ?? [];
  return `.${kind === 'jpeg' ? 'jpg' : kind}`;
}
