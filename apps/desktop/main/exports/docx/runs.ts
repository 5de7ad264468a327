// The words of a paragraph as the package writes them, with their pictures and links.
import {
  ExternalHyperlink,
  FootnoteReferenceRun,
  HorizontalPositionAlign,
  HorizontalPositionRelativeFrom,
  type IFloating,
  ImageRun,
  InternalHyperlink,
  type IRunOptions,
  PageNumber,
  PageReference,
  type Paragraph,
  type ParagraphChild,
  ShadingType,
  Tab,
  TextRun,
  TextWrappingSide,
  TextWrappingType,
  UnderlineType,
  VerticalPositionRelativeFrom,
} from 'docx';
import type { DocxBlock, DocxRun } from '#shared/exports/docx-model.ts';
import { isFileBeside } from '#shared/files/file-beside.ts';
import { isOutsideAddress } from '#shared/files/outside-address.ts';
import { isDefaultColor, legibleTextColor, plainTextColor } from './colors.ts';
import { captionNumber, numberOfCaption } from './fields.ts';
import { DOCX_CONTENT_WIDTH_PX, DOCX_PAGE_BG } from './measures.ts';

/**
 * Turns the runs of a paragraph into the children that docx writes: text, breaks, tabs, links,
 * fields, footnotes and pictures. `buildRuns` sends each run down the first branch that fits it;
 * formatting comes from `optionsOf`, and both words and pictures get their link from `linkAround`.
 * `RunPlace` goes along to all of them and says what is behind the words, how much room there is
 * and which places exist. Where it is silent, colour and width fall back to the page's defaults.
 */
export interface RunPlace {
  /** What is behind the text, in six hexadecimal digits. */
  behind?: string;
  /** The most that a picture can take, in CSS pixels. */
  width?: number;
  /**
   * Without it, the height sets no limit to a picture.
   */
  height?: number;
  /** The width of the sheet, for pictures that reach its edges. */
  sheetWidth?: number;
  /** The names of the places that links lead to, by their ids. */
  places?: ReadonlyMap<string, string>;
  /** In the contents, links look like the text around them. */
  plainLinks?: boolean;
  /**
   * Makes the paragraphs of a footnote; without it the note is written empty.
   */
  note?: (blocks: readonly DocxBlock[]) => Paragraph[];
}

/** `explicit` writes also the colours that text has by default. */
export function buildRuns(
  runs: readonly DocxRun[],
  pictures: ReadonlyMap<string, Uint8Array>,
  explicit: boolean,
  place: RunPlace = {},
): ParagraphChild[] {
  return runs.flatMap((run): ParagraphChild[] => {
    // The order counts: a picture, a note or a field may have no text, so they come before the
    // check that drops empty runs.
    if (run.imageRef) return pictureOf(run, pictures, place);
    if (run.note) return [new FootnoteReferenceRun({ children: place.note?.(run.note) ?? [] })];
    if (run.field) return fieldOf(run, optionsOf(run, explicit, place), place);
    if (!run.text) return [];
    if (run.text === '\n') return [new TextRun({ break: 1 })];
    const options = optionsOf(run, explicit, place);
    if (run.text === '\t') return [new TextRun({ ...options, children: [new Tab()] })];
    const link = run.link && linkAround(run.link, place);
    if (link && place.plainLinks) {
      // `optionsOf` underlines whatever has a link, so the underline is taken out again here.
      const { underline: _, ...plain } = options;
      return [link([new TextRun({ ...plain, text: run.text })])];
    }
    if (link)
      return [link([new TextRun({ ...options, color: options.color ?? LINK_BLUE, text: oneLine(run.text) })])];
    // Two lines give two runs with the same look, the second with a break before its words.
    return run.text
      .split('\n')
      .map((line, at) => new TextRun({ ...options, text: line, ...(at > 0 && { break: 1 }) }));
  });
}

const LINK_BLUE = '0563C1';
const CODE_FONT = 'Consolas';

/**
 * A blank with a newline in it becomes one space, so the words of a link stay in one run; two
 * ordinary spaces stay two.
 */
const oneLine = (text: string) => text.replace(/\s+/g, (blank) => (blank.includes('\n') ? ' ' : blank));

function optionsOf(run: DocxRun, explicit: boolean, { behind = DOCX_PAGE_BG }: RunPlace): IRunOptions {
  const authored = run.color && (explicit || !isDefaultColor(run.color)) ? run.color : undefined;
  // The colour is judged against the run's own shade if it has one, else against what is behind
  // the paragraph.
  const color =
    legibleTextColor(authored, run.shade ?? behind) ?? (explicit ? plainTextColor(behind) : undefined);
  const font = run.code ? CODE_FONT : run.font;
  // One letter from the Hebrew or Arabic blocks, or from their presentation forms, is enough to
  // turn the whole run.
  const isRtl = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/.test(run.text);
  return {
    ...(run.bold && { bold: true }),
    ...(run.italics && { italics: true }),
    ...(run.strike && { strike: true }),
    ...(run.superScript && { superScript: true }),
    ...(run.subScript && { subScript: true }),
    ...(run.sizeHalfPt && { size: run.sizeHalfPt }),
    ...(font && { font }),
    ...(color && { color }),
    ...((run.underline || run.link) && { underline: { type: UnderlineType.SINGLE } }),
    ...(run.shade && { shading: { type: ShadingType.CLEAR, color: 'auto', fill: run.shade } }),
    ...(isRtl && { rightToLeft: true }),
  };
}

/** Nothing for an address that leads nowhere from this document. */
function linkAround(
  link: string,
  { places }: RunPlace,
): ((children: ParagraphChild[]) => ParagraphChild) | undefined {
  if (isOutsideAddress(link) || isFileBeside(link))
    return (children) => new ExternalHyperlink({ link, children });
  // `#intro` is looked up as `intro`; with no such place the words stay without a link.
  const anchor = link.startsWith('#') ? places?.get(link.slice(1)) : undefined;
  return anchor ? (children) => new InternalHyperlink({ anchor, children }) : undefined;
}

function fieldOf(run: DocxRun, options: IRunOptions, { places }: RunPlace): ParagraphChild[] {
  const { underline: _, ...plain } = options;
  if (run.field === 'page') return [new TextRun({ ...plain, children: [PageNumber.CURRENT] })];
  if (run.field === 'pages') return [new TextRun({ ...plain, children: [PageNumber.TOTAL_PAGES] })];
  // An answer of a page can be anything.
  const [, caption = ''] = /^#(number_\d{1,6})$/.exec(run.link ?? '') ?? [];
  if (run.field === 'figure' || run.field === 'table')
    return captionNumber(run.field, run.text, caption, plain);
  if (run.field === 'number-of' && caption) return numberOfCaption(caption, run.text, plain);
  // Whatever field is left needs a known place: `page-of`, but also a `number-of` whose link isn't
  // a caption's. Without one, the run's own text is written.
  const place = places?.get(run.link?.slice(1) ?? '');
  if (place) return [new PageReference(place, { hyperlink: true })];
  return run.text ? [new TextRun({ ...plain, text: run.text })] : [];
}

function pictureOf(run: DocxRun, pictures: ReadonlyMap<string, Uint8Array>, place: RunPlace): ParagraphChild[] {
  const data = pictures.get(run.imageRef!);
  if (!data?.length) return [];
  const most = run.bleed && place.sheetWidth ? place.sheetWidth : (place.width ?? DOCX_CONTENT_WIDTH_PX);
  // Missing or tiny lengths count as 1, so that nothing is divided by zero and no side vanishes.
  const whole = (length: number | undefined) => Math.max(1, Math.round(length ?? 1));
  const [wide, high] = [whole(run.imageW), whole(run.imageH)];
  // A bleeding picture is scaled to the full width, up or down; others only shrink. 1200 by 900 in
  // a room of 600 by 300 takes the least of 1, 0.5 and 0.333 and becomes 400 by 300.
  const scale = run.bleed ? most / wide : Math.min(1, most / wide, (place.height ?? high) / high);
  const [width, height] = [whole(wide * scale), whole(high * scale)];
  const picture = new ImageRun({
    type: 'png',
    data,
    transformation: { width, height },
    ...(run.alt && { altText: { name: 'Picture', description: run.alt } }),
    ...(run.bleed && place.sheetWidth && { floating: ACROSS_THE_SHEET }),
    ...(run.float && { floating: besideWords(run.float) }),
  });
  const link = run.link && linkAround(run.link, place);
  return [link ? link([picture]) : picture];
}

function besideWords(side: 'left' | 'right'): IFloating {
  // Sixteen CSS pixels of 9525 EMU each. The gap goes to the side where the words are, and half of
  // it below.
  const room = 9525 * 16;
  return {
    horizontalPosition: {
      relative: HorizontalPositionRelativeFrom.COLUMN,
      align: HorizontalPositionAlign[side === 'left' ? 'LEFT' : 'RIGHT'],
    },
    verticalPosition: { relative: VerticalPositionRelativeFrom.PARAGRAPH, offset: 0 },
    wrap: { type: TextWrappingType.SQUARE, side: TextWrappingSide.BOTH_SIDES },
    margins: { top: 0, bottom: room / 2, left: side === 'left' ? 0 : room, right: side === 'left' ? room : 0 },
  };
}

/**
 * Such a picture takes no room in the text, so `belowCover` in paragraph-look.ts pushes the words
 * down with space after the paragraph.
 */
const ACROSS_THE_SHEET = {
  horizontalPosition: { relative: HorizontalPositionRelativeFrom.PAGE, offset: 0 },
  verticalPosition: { relative: VerticalPositionRelativeFrom.PAGE, offset: 0 },
  wrap: { type: TextWrappingType.NONE },
  behindDocument: true,
};
