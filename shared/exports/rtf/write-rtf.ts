// A document in Rich Text Format, which nearly every word processor reads.
import { blankDocumentLang } from '../../page/format/blank-document.ts';
import { beginsRtl } from '../../text/begins-rtl.ts';
import {
  type DocBlock,
  type DocInline,
  type DocList,
  type DocModel,
  type DocModelPaper,
  type DocPicture,
  type FetchedPictures,
  listNumber,
  plainOf,
  USUAL_PAPER,
} from '../model/doc-model.ts';
import { CAPTION_LINE, imageSize, roomOnSheet, type Size, shownSize } from '../model/image-size.ts';
import { rtfText } from './rtf-text.ts';

/** By level, in half points. */
const HEAD_SIZE = [0, 40, 32, 28, 24, 22, 22];
/**
 * 11 points. Blocks that change the size return to this one at their end, because `\pard` resets
 * the paragraph but not its letters.
 */
const BODY_SIZE = 22;
/** Beside the words of a quote, of a list's rows at each depth, and in a cell; in twentieths of a point. */
const QUOTE_INDENT = 480;
/**
 * A quarter of an inch; a list at depth 1 is therefore indented by 720.
 */
const LIST_STEP = 360;
/**
 * Goes into each row as its gap, and twice into the room that a picture has in a cell.
 */
const CELL_PADDING = 100;

/**
 * Writes the body first and the head around it afterwards, since the list tables in the head come
 * from the lists met in the body. The inner functions share `lists`, `start` and the measures of
 * the paper.
 */
export function docToRtf(
  { title, lang, chapters, paper = USUAL_PAPER }: DocModel,
  pictures: FetchedPictures,
): Uint8Array {
  // In inches, while `sheet` is in pixels.
  const textWidth = paper.width - 2 * paper.margin;
  const sheet = roomOnSheet(paper);
  const isRightToLeft = blankDocumentLang(lang).dir === 'rtl';
  const start = isRightToLeft ? FROM_THE_RIGHT : '\\pard';
  // Filled by `list` in the order in which lists begin; a list's place here, counted from 1, is
  // its number in the file.
  const lists: DocList[] = [];

  function runs(inlines: readonly DocInline[], room = sheet): string {
    return inlines
      .map((run) => {
        if ('br' in run) return '\\line ';
        if ('img' in run) return picture(run.img, room);
        if ('math' in run) return rtfText(run.math.linear || run.math.tex);
        // The braces end the marks with the run. The space after the last control word belongs to
        // that word; without marks it would show as text, so it is left out.
        const marks = MARKS.filter(([mark]) => run[mark]).map(([, word]) => word);
        const text = `{${marks.join('')}${marks.length ? ' ' : ''}${rtfText(run.text)}}`;
        if (!run.href) return text;
        // A quote would end the quoted address in the field, so `?a="b"` becomes `?a=%22b%22`.
        const address = rtfText(run.href.replaceAll('"', '%22'));
        return `{\\field{\\*\\fldinst{HYPERLINK "${address}"}}{\\fldrslt{\\ul\\cf2 ${text}}}}`;
      })
      .join('');
  }

  // Gives an empty string for a picture that wasn't fetched, is neither PNG nor JPEG, or has no
  // readable size; callers then go on without it.
  function picture(shown: DocPicture, room: Size): string {
    const found = pictures.get(shown.src);
    // The first byte decides, not the type that came with the picture: 137 begins a PNG, 255 a
    // JPEG.
    const kind = found && (found.bytes[0] === 137 ? 'pngblip' : found.bytes[0] === 255 ? 'jpegblip' : null);
    const own = found && imageSize(found.bytes);
    if (!found || !kind || !own) return '';
    const { width, height } = shownSize(shown, found.bytes, room);
    const described = shown.alt && `{\\*\\picprop{\\sp{\\sn wzDescription}{\\sv ${rtfText(shown.alt)}}}}`;
    // `\picw` and `\pich` are the picture's own pixels, the goals its size on paper at 15 twips a
    // pixel: 60 pixels become 900.
    return `{\\pict${described}\\${kind}\\picw${own.width}\\pich${own.height}\\picwgoal${Math.round(width * 15)}\\pichgoal${Math.round(height * 15)} ${found.bytes.toHex()}}`;
  }

  /** `words` tell from which side the paragraph is read. */
  function paragraph(format: string, content: string, words: readonly DocInline[] = []): string {
    return `${begun(`${format} ${content}\\par`, words)}\n`;
  }

  /** A line that is read from the right in a document that isn't leaves the next ones as they are. */
  function begun(line: string, words: readonly DocInline[], isInTurned = false): string {
    // In a document read from the right `start` already turns each line, and `forArabic` runs over
    // the whole body at the end. Doing either here as well would double it.
    const isTurned = !isRightToLeft && (isInTurned || beginsRtl(plainOf(words)));
    return isTurned ? `{${FROM_THE_RIGHT}${forArabic(line)}}` : start + line;
  }

  function list(one: DocList, depth: number): string {
    const { ordered, check, start: from, format: numbers, items } = one;
    // `push` returns the new length, so the first list is 1, as `listTables` counts. Checklists
    // stay out of the tables, because their boxes are written as plain text.
    const number = check ? 0 : lists.push(one);
    const room = narrower(sheet, LIST_STEP * (depth + 1));
    return items
      .map(({ inlines, checked, children }, at) => {
        // A list that starts at 2 in lower-case letters begins with `b.`.
        const mark = rtfText(
          check ? (checked ? '☑' : '☐') : ordered ? `${listNumber(from + at, numbers)}.` : '•',
        );
        // Programs that know lists write the mark themselves.
        const label = check ? `${mark}\\tab ` : `{\\listtext ${mark}\\tab}`;
        // The first line hangs back by 360, so the mark stands left of the words. A nested list is
        // registered as one of its own, hence `\ilvl0` at each depth; just the indent grows.
        const format = `${check ? '' : `\\ls${number}\\ilvl0`}\\fi-360\\li${LIST_STEP * (depth + 1)}\\sa60`;
        return (
          paragraph(format, label + runs(inlines, room), inlines) +
          children.map((child) => list(child, depth + 1)).join('')
        );
      })
      .join('');
  }

  function table({ rows, rtl }: Extract<DocBlock, { kind: 'table' }>): string {
    // The longest row sets the number of columns; the 0 keeps a table without rows from giving
    // minus infinity.
    const width = Math.max(0, ...rows.map(({ cells }) => cells.length));
    const edges = Array.from({ length: width }, (_, at) => {
      const sides = ['t', 'l', 'b', 'r'].map((side) => `\\clbrdr${side}\\brdrs\\brdrw5\\brdrcf5`).join('');
      // A cell is given by its right edge, measured from the start of the row: four columns on 6.5
      // inches end at 2340, 4680, 7020 and 9360.
      return `${sides}\\cellx${Math.round((textWidth * 1440 * (at + 1)) / width)}`;
    });
    const room = narrower(
      { width: sheet.width / width, height: sheet.height - CAPTION_LINE },
      2 * CELL_PADDING,
    );
    const written = rows.map(({ header, cells }) => {
      const content = edges.map((_, at) => {
        // A short row is filled up with empty cells, so that it has as many `\cell` as `\cellx`.
        const cell = cells[at] ?? [];
        // `\b0` is needed in plain rows, because bold from a header row would otherwise run on.
        return begun(`\\intbl\\sb40\\sa40${header ? '\\b' : '\\b0'} ${runs(cell, room)}\\cell`, cell, rtl);
      });
      return `\\trowd${isRightToLeft || rtl ? '\\rtlrow' : ''}\\trgaph${CELL_PADDING}${header ? '\\trhdr' : ''}${edges.join('')}\n${content.join('\n')}\\row\n`;
    });
    // The paragraph after the table leaves it and ends the bold of a last header row. It also
    // keeps two tables in a row apart.
    return written.length ? `${written.join('')}${start}\\b0\\par\n` : '';
  }

  function block(one: DocBlock): string {
    switch (one.kind) {
      case 'heading': {
        // A title has 26 points and no outline level, so it isn't counted among the headings;
        // level 2 gets 16 points and `\outlinelevel1`.
        const size = one.title ? 52 : HEAD_SIZE[one.level];
        const outline = one.title ? '' : `\\s${one.level}\\outlinelevel${one.level - 1}`;
        return paragraph(
          `\\keepn${outline}\\sb280\\sa120\\b\\fs${size}`,
          `${runs(one.inlines)}\\b0\\fs${BODY_SIZE}`,
          one.inlines,
        );
      }
      case 'para': {
        // A subtitle's look wins over an alignment. Either follows `start`, so `\ql` overrides the
        // `\qr` of a document read from the right.
        const look = one.subtitle ? '\\cf3\\fs28' : (ALIGNMENTS[one.align ?? ''] ?? '');
        const words = runs(one.inlines) + (one.subtitle ? `\\cf0\\fs${BODY_SIZE}` : '');
        return paragraph(`${look}\\sa160`, words, one.inlines);
      }
      case 'quote': {
        const words = runs(one.inlines, narrower(sheet, 2 * QUOTE_INDENT));
        return paragraph(`\\li${QUOTE_INDENT}\\ri${QUOTE_INDENT}\\sa160\\i`, `${words}\\i0`, one.inlines);
      }
      case 'code':
        return paragraph('\\sa160\\cbpat4\\f1\\fs19', `${rtfText(one.text)}\\f0\\fs${BODY_SIZE}`);
      case 'rule':
        return paragraph('\\brdrb\\brdrs\\brdrw5\\sa200', '');
      case 'page':
        return PAGE_END;
      case 'math':
        return paragraph('\\qc\\sa160', rtfText(one.math.linear || one.math.tex));
      case 'picture': {
        const drawn = picture(one.picture, sheet);
        const caption = one.caption.length
          ? paragraph('\\qc\\sa200\\cf3\\fs19', `${runs(one.caption)}\\cf0\\fs${BODY_SIZE}`, one.caption)
          : '';
        // The caption stays even when the picture can't be drawn.
        return (drawn && paragraph('\\qc\\sa100', drawn)) + caption;
      }
      case 'list':
        return list(one, 0);
      case 'table':
        return table(one);
    }
  }

  // Joining puts a page end between chapters but none before the first. This has to run before
  // `listTables(lists)` below.
  const body = chapters.map(({ blocks }) => blocks.map(block).join('')).join(PAGE_END);
  const rtf =
    '{\\rtf1\\ansi\\ansicpg1252\\deff0\\uc1{\\fonttbl{\\f0\\fswiss Inter{\\*\\falt Arial};}{\\f1\\fmodern Courier New;}}' +
    '{\\colortbl;\\red0\\green0\\blue0;\\red26\\green115\\blue232;\\red95\\green99\\blue104;\\red245\\green245\\blue245;\\red189\\green193\\blue198;}' +
    `{\\stylesheet{\\s0 Normal;}${HEADING_STYLES}}${listTables(lists)}` +
    `{\\info{\\title ${rtfText(title)}}}${sheetOf(paper)}\\fs${BODY_SIZE}\n${isRightToLeft ? forArabic(body) : body}}`;
  // The text passes through `rtfText`, which leaves ASCII, so one letter becomes one byte here.
  return new TextEncoder().encode(rtf);
}

function sheetOf({ width, height, margin }: DocModelPaper): string {
  const twips = (inches: number) => Math.round(inches * 1440);
  const margins = ['l', 'r', 't', 'b'].map((side) => `\\marg${side}${twips(margin)}`);
  return `\\paperw${twips(width)}\\paperh${twips(height)}${width > height ? '\\landscape' : ''}${margins.join('')}`;
}

const FROM_THE_RIGHT = '\\pard\\rtlpar\\qr';

/**
 * Takes the indent in twips and the size in pixels: a quote's two sides of 480 cost 64 pixels. The
 * height stays.
 */
function narrower({ width, height }: Size, indent: number): Size {
  return { width: width - indent / 15, height };
}

/** Arabic and Hebrew letters have their size and weight from words of their own. */
function forArabic(body: string): string {
  // `\b` becomes `\ltrch\b\rtlch\ab`. The part before it demands an even number of backslashes, so
  // an escaped one in the text isn't taken for a command; the part after it keeps `\brdrb` from
  // matching as `\b`.
  return body.replace(/(?<=(?<!\\)(?:\\\\)*)\\(b0?|i0?|fs\d+)(?![a-z\d])/g, '\\ltrch$&\\rtlch\\a$1');
}

/**
 * The numbers by which `\levelnfc` names a way of counting; 23, used for lists without order, is a
 * bullet.
 */
const NUMBERS = { decimal: 0, 'upper-roman': 1, 'lower-roman': 2, 'upper-alpha': 3, 'lower-alpha': 4 };

/**
 * `\pard` drops the format of the paragraph before, so the break doesn't take on its indent or
 * border.
 */
const PAGE_END = '\\pard\\page\n';

/**
 * Index 0 is skipped, since levels count from 1: level 1 is style `\s1` with outline level 0,
 * which `block` refers to.
 */
const HEADING_STYLES = HEAD_SIZE.slice(1)
  .map((size, at) => `{\\s${at + 1}\\sbasedon0\\snext0\\outlinelevel${at}\\b\\fs${size} heading ${at + 1};}`)
  .join('');

/** Each list counts by itself, from its own start. */
function listTables(lists: readonly DocList[]): string {
  if (!lists.length) return '';
  const tables = lists.map(({ ordered, start, format }, at) => {
    // The text of a level begins with its length: `\'02` announces two characters, the place of
    // the number (`\'00`) and the full stop. `\levelnumbers` says that the number is the first of
    // them.
    const mark = ordered
      ? `\\levelnfc${NUMBERS[format ?? 'decimal']}\\levelfollow0\\levelstartat${start}{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}`
      : `\\levelnfc23\\levelfollow0\\levelstartat1{\\leveltext\\'01${rtfText('•')};}{\\levelnumbers;}`;
    return `{\\list\\listtemplateid${at + 1}\\listsimple1{\\listlevel${mark}}\\listid${at + 1}}`;
  });
  // Paragraphs name an override with `\ls`, not the list itself. Giving list, override and `\ls`
  // the same number keeps the three in step.
  const overrides = lists.map((_, at) => `{\\listoverride\\listid${at + 1}\\listoverridecount0\\ls${at + 1}}`);
  return `{\\*\\listtable${tables.join('')}}{\\*\\listoverridetable${overrides.join('')}}`;
}

const ALIGNMENTS: Record<string, string> = { left: '\\ql', center: '\\qc', right: '\\qr', justify: '\\qj' };

/**
 * The order is that in which `runs` writes the words, each effective until the run's closing
 * brace.
 */
const MARKS = [
  ['b', '\\b'],
  ['i', '\\i'],
  ['u', '\\ul'],
  ['s', '\\strike'],
  ['sup', '\\super'],
  ['sub', '\\sub'],
  ['code', '\\f1'],
] as const;
