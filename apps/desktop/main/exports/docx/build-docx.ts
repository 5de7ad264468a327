// Hands a document to the package that writes Word files: its sections with their running heads, its styles, lists and
// typefaces, and at last its equations.
import {
  AlignmentType,
  Document,
  type FileChild,
  Footer,
  Header,
  ImageRun,
  type ISectionOptions,
  LineNumberRestartFormat,
  NumberFormat,
  Packer,
  PageOrientation,
  Paragraph,
  SectionType,
  TextRun,
} from 'docx';
import type { DocxBlock, DocxSection } from '#shared/exports/docx-model.ts';
import { roomOnSheet } from '#shared/exports/model/image-size.ts';
import type { EmbeddedFace } from '../fonts/select-faces.ts';
import { TOKEN_START } from '../math/math-tokens.ts';
import { type TextPlace, thinLine, type Writing, writeBlocks } from './blocks.ts';
import { runsOf } from './each-run.ts';
import { prepareMath, writeMath } from './formulas.ts';
import { DEFAULT_PAPER, DOCX_PAGE_BG, type DocxPaper, textWidthIn, twipsIn } from './measures.ts';
import { listsOf } from './numbering.ts';
import { placesOf } from './places.ts';
import { documentStyles, looksOf } from './styles.ts';

export interface BuildOptions {
  /** `name` is the family. */
  fonts: (Omit<EmbeddedFace, 'family'> & { name: string })[];
  title: string;
  lang: string;
  blocks: readonly DocxBlock[];
  /** The pictures by the references in their runs. */
  rasters: ReadonlyMap<string, Uint8Array>;
  /**
   * In inches: times 96 it gives CSS pixels.
   */
  paper?: DocxPaper;
  paperColor?: string;
  watermark?: string;
  /** Whether the foot of every page says `badgeText`. */
  badge: boolean;
  badgeText: string;
  /** The PNG picture of a code for the foot of every page. */
  qrImage?: Uint8Array;
}

/**
 * Formulas are taken out first and put back into the finished bytes at the end. Everything between
 * must use the `blocks` that prepareMath returns, not those in the options.
 */
export async function buildDocx(options: BuildOptions): Promise<Uint8Array> {
  const { title, lang, paperColor, paper = DEFAULT_PAPER } = options;
  const { blocks, maths } = prepareMath(options.blocks);
  // Without a paper colour the default only serves to compare tints and colours with; no
  // background is written into the file.
  const behind = paperColor ?? DOCX_PAGE_BG;
  const looks = looksOf(blocks, behind);
  const writing: Writing = {
    looks,
    lists: listsOf(),
    rasters: options.rasters,
    places: placesOf(blocks),
    sheetWidth: paper.width * 96,
    textHeight: roomOnSheet(paper).height,
    topMargin: twipsIn(paper.margin),
  };
  const place: TextPlace = {
    behind,
    width: twipsIn(textWidthIn(paper)),
    explicit: false,
    around: 'Normal',
  };
  // Has to come before the Document is made: writing the blocks uses the same `lists` object whose
  // definitions are read for the numbering afterwards.
  const sections = await sectionsOf(blocks, place, writing, options);
  // Only a document with one of these fields loads the part of the package that estimates page
  // numbers.
  const tellsPages = [...runsOf(blocks)].some(({ field }) => field === 'page-of' || field === 'pages');
  const document = new Document({
    title,
    creator: '',
    lastModifiedBy: '',
    sections,
    styles: documentStyles(looks, lang),
    numbering: { config: writing.lists.definitions() },
    fonts: fontEntries(options.fonts),
    ...(paperColor && { background: { color: paperColor } }),
    // Without them, the office program would ask whoever opens the file whether it may count its pages.
    ...(tellsPages && { pageNumbers: (await import('docx/layout')).estimatePageNumbersWith({ guess: true }) }),
  });
  return writeMath(new Uint8Array(await Packer.toBuffer(document)), maths);
}

interface Part extends DocxSection {
  blocks: DocxBlock[];
}

/** A section that nothing stands in gives what it says to the next. */
function partsOf(blocks: readonly DocxBlock[]): Part[] {
  // Blocks before the first section mark need a place, so an unnamed section is there from the
  // start.
  const parts: Part[] = [{ kind: 'section', blocks: [] }];
  // For the order text, mark A, mark B, text there are two parts: A opens the second, and as
  // nothing stands in it yet, B is laid over it. What B doesn't name stays as A had it, and a new
  // page asked for by either holds.
  for (const block of blocks) {
    const last = parts.at(-1)!;
    if (block.kind !== 'section') last.blocks.push(block);
    else if (last.blocks.length) parts.push({ ...block, blocks: [] });
    else Object.assign(last, { ...block, newPage: last.newPage || block.newPage });
  }
  // A mark at the very end opens nothing and is left out. A document without any blocks still
  // keeps its one part.
  return parts.length > 1 && !parts.at(-1)!.blocks.length ? parts.slice(0, -1) : parts;
}

async function sectionsOf(
  blocks: readonly DocxBlock[],
  place: TextPlace,
  writing: Writing,
  options: BuildOptions,
): Promise<ISectionOptions[]> {
  const { paper = DEFAULT_PAPER, qrImage } = options;
  // Gives a function rather than a watermark, so that every header gets an object of its own.
  const watermark = options.watermark ? await watermarkOf(options.watermark) : undefined;
  const margin = twipsIn(paper.margin);
  // In twentieths of a point, so 1440 is an inch. The code takes 0.7 inch, which is 1008, and
  // starts 240 above the edge: 1248 in all, which fits.
  const bottom = qrImage ? Math.max(margin, 1440) : margin;
  const isWide = paper.width > paper.height;
  // Sorted because the package wants the upright size together with an orientation: a sheet 11
  // wide and 8.5 high is given as 8.5 by 11, LANDSCAPE.
  const [short, long] = [paper.width, paper.height].map(twipsIn).sort((a, b) => a - b);
  // Lives outside the loop on purpose: a section without heads of its own keeps the number format
  // of the one before. The parts must therefore be gone through in order.
  let format: string | undefined;

  return partsOf(blocks).map((part, at) => {
    const { heads, columns, pageNumbers, lineNumbers } = part;
    if (heads) format = pageNumbers?.format;
    // Tables and boxes are measured against one column. A text width of 9360 with two columns and
    // a gap of 720 leaves 4320 for each.
    const width = columns ? (place.width - columns.gap * (columns.count - 1)) / columns.count : place.width;
    const head = { ...place, around: 'Header' as const };
    // A picture that bleeds may reach under the running head, so the header's paragraphs then get
    // the paper's colour behind them. The footer doesn't.
    const hasCover = part.blocks.some(
      (block) => block.kind === 'paragraph' && block.runs.some(({ bleed }) => bleed),
    );
    const top = hasCover ? { ...head, ownPaper: place.behind } : head;
    // A function, since the default and the first page each need their own Header.
    const header = () =>
      new Header({
        children: orEmpty([
          ...(watermark ? [new Paragraph({ children: [watermark()] })] : []),
          ...writeBlocks(heads?.header ?? [], top, writing),
        ]),
      });
    const footer = (own: readonly DocxBlock[]) =>
      new Footer({ children: orEmpty([...writeBlocks(own, head, writing), ...footOf(options)]) });
    // Only the section's own footer words are missing on its first page; header, watermark, badge
    // and code are there all the same.
    const isBare = heads?.footerFromSecondPage;
    // What a section doesn't say itself, it has from the one before.
    const saysHeads = at === 0 || heads !== undefined;
    // The first section writes headers and footers even when it has no heads, or the watermark,
    // the badge and the code would have nowhere to start from. Later sections without heads
    // inherit them.
    return {
      children: orEmpty<FileChild>([
        ...writeBlocks(part.blocks, { ...place, width }, writing),
        ...(endsInFormula(part.blocks) ? [thinLine()] : []),
      ]),
      ...(saysHeads && {
        headers: { default: header(), ...(isBare && { first: header() }) },
        footers: { default: footer(heads?.footer ?? []), ...(isBare && { first: footer([]) }) },
      }),
      properties: {
        type: at === 0 || part.newPage ? SectionType.NEXT_PAGE : SectionType.CONTINUOUS,
        ...(isBare && { titlePage: true }),
        ...(lineNumbers && {
          lineNumbers: {
            countBy: 1,
            restart: LineNumberRestartFormat[lineNumbers === 'page' ? 'NEW_PAGE' : 'CONTINUOUS'],
          },
        }),
        ...(columns && {
          column: {
            count: columns.count,
            space: columns.gap,
            separate: columns.rule ?? false,
            equalWidth: true,
          },
        }),
        page: {
          size: {
            // The package turns the paper itself.
            width: short!,
            height: long!,
            orientation: isWide ? PageOrientation.LANDSCAPE : PageOrientation.PORTRAIT,
          },
          margin: {
            top: margin,
            left: margin,
            right: margin,
            bottom,
            gutter: 0,
            header: Math.round(margin * 0.45),
            footer: qrImage ? 240 : Math.round(margin * 0.45),
          },
          pageNumbers: {
            ...(pageNumbers?.restart && { start: 1 }),
            ...(PAGE_FORMATS[format ?? ''] && { formatType: PAGE_FORMATS[format ?? '']! }),
          },
        },
      },
    };
  });
}

/** The end of a section is written into its last paragraph, and some programs lose one without letters. */
function endsInFormula(blocks: readonly DocxBlock[]): boolean {
  // Only a paragraph with a single run counts. The token still stands in the text here, as the
  // formulas are put back after packing. A thin empty paragraph is then added to carry the
  // section's end.
  const last = blocks.at(-1);
  return last?.kind === 'paragraph' && last.runs.length === 1 && last.runs[0]!.text.startsWith(TOKEN_START);
}

/**
 * Any other format, or none, sets no format type, and the numbers stay as the office program
 * writes them by itself.
 */
const PAGE_FORMATS: Readonly<Record<string, (typeof NumberFormat)[keyof typeof NumberFormat]>> = {
  roman: NumberFormat.LOWER_ROMAN,
  alpha: NumberFormat.LOWER_LETTER,
};

/**
 * 0.7 inch at 96 pixels each is 67.2, rounded to 67.
 */
const QR_PX = Math.round(0.7 * 96);

/**
 * Stands below a section's own footer words, with the code above the badge. The text size counts
 * half points, so 16 is 8 points.
 */
function footOf({ badge, badgeText, qrImage }: BuildOptions): Paragraph[] {
  const code =
    qrImage && new ImageRun({ type: 'png', data: qrImage, transformation: { width: QR_PX, height: QR_PX } });
  return [
    ...(code ? [new Paragraph({ alignment: AlignmentType.RIGHT, children: [code] })] : []),
    ...(badge
      ? [
          new Paragraph({
            alignment: AlignmentType.CENTER,
            children: [new TextRun({ text: badgeText, size: 16, color: '66716C' })],
          }),
        ]
      : []),
  ];
}

/**
 * A header, footer or section without any paragraph wouldn't be valid, so an empty one fills in.
 * It is kept out of the line count, or it would get a number of its own.
 */
function orEmpty<Child>(children: Child[]): (Child | Paragraph)[] {
  return children.length ? children : [new Paragraph({ suppressLineNumbers: true })];
}

/**
 * Loaded only when a watermark is asked for.
 */
async function watermarkOf(text: string) {
  const { TextWatermark } = await import('docx/watermarks');
  return () => new TextWatermark({ text });
}

/**
 * Joins the single faces into one entry for each family, with up to four cuts.
 */
function fontEntries(faces: BuildOptions['fonts']) {
  const families = Map.groupBy(faces, ({ name }) => name);
  return [...families].flatMap(([name, own]) => {
    const face = (bold: boolean, italic: boolean) => {
      // Undefined when the family has no such cut; the entry then leaves that field out.
      const found = own.find((one) => one.bold === bold && one.italic === italic);
      return found && Buffer.from(found.data);
    };
    // The upright regular cut is what an entry rests on. A family that only comes in bold, say, is
    // not embedded at all.
    const data = face(false, false);
    if (!data) return [];
    const [bold, italic, boldItalic] = [face(true, false), face(false, true), face(true, true)];
    return { name, data, ...(bold && { bold }), ...(italic && { italic }), ...(boldItalic && { boldItalic }) };
  });
}
