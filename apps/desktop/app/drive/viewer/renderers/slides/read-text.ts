// The words of a box, with the look that each inherits: from its paragraph, its box, the layout, the master and the deck.
import { isFontOfSigns, withCommonSigns } from '#shared/documents/symbol-fonts.ts';
import type { BoxText, Paragraph, Sides, TextRun } from './deck.ts';
import {
  addressFrom,
  all,
  attribute,
  type DeckPart,
  type Found,
  figure,
  isOn,
  nearest,
  one,
  pixels,
  share,
} from './deck-parts.ts';
import { colourIn, type Theme, themeColour } from './read-paint.ts';

export interface TextContext {
  theme: Theme;
  /** The text bodies of the same placeholder in the layout and the master. */
  inherited: Found[];
  /** The master's and the deck's styles, by level. */
  styles: Found[];
  /** What the shape's or the table's style says. It has the say over `styles`. */
  colour?: string;
  isBold?: boolean;
  slideNumber: number;
  /** The part in which the text stands, for its links. */
  part?: DeckPart;
  /** Where its whole shape leads. */
  link?: string;
  /** What the shape keeps free at its sides, in pixels. */
  clear?: Sides;
}

const PIXELS_PER_POINT = 96 / 72;
/** What "single" is in most fonts. */
const SINGLE_LINE = 1.2;

export function readText(body: Found, context: TextContext): BoxText {
  const [top, right, bottom, left] = context.clear ?? [0, 0, 0, 0];
  const bodies = [body, ...context.inherited];
  const boxes = bodies.map((each) => one(each, 'bodyPr'));
  const lists = bodies.map((each) => one(each, 'lstStyle'));
  // The writing program notes by how much it shrank the words to fit them.
  const shrunk = one(boxes[0], 'normAutofit');
  const counts: number[] = [];
  return {
    paragraphs: all(body, 'p').map((paragraph) => readParagraph(paragraph, lists, shrunk, counts, context)),
    inset: [
      pixels(boxes, 'tIns', 45_720) + top,
      pixels(boxes, 'rIns', 91_440) + right,
      pixels(boxes, 'bIns', 45_720) + bottom,
      pixels(boxes, 'lIns', 91_440) + left,
    ],
    anchor: anchorOf(boxes),
    wraps: attribute(boxes, 'wrap') !== 'none',
    isVertical: (attribute(boxes, 'vert') ?? 'horz') !== 'horz',
  };
}

export function anchorOf(chain: Found[]): BoxText['anchor'] {
  const anchor = attribute(chain, 'anchor');
  return anchor === 'ctr' ? 'center' : anchor === 'b' ? 'end' : 'start';
}

const ALIGNS = new Map<string | undefined, Paragraph['align']>([
  ['ctr', 'center'],
  ['r', 'end'],
  ['just', 'justify'],
]);

/** `counts` holds how far the numbered list of each level has come. */
function readParagraph(
  paragraph: Element,
  lists: Found[],
  shrunk: Found,
  counts: number[],
  context: TextContext,
): Paragraph {
  const level = Math.min(8, Math.max(0, Math.floor(figure(one(paragraph, 'pPr'), 'lvl'))));
  const atLevel = (list: Found): Found => one(list, `lvl${level + 1}pPr`);
  const near = [one(paragraph, 'pPr'), ...lists.map(atLevel)];
  const far = context.styles.map(atLevel);
  const chain = [...near, ...far];
  const defaults = (looks: Found[]): Found[] => looks.map((look) => one(look, 'defRPr'));
  const runOf = (text: string, look: Found): TextRun =>
    readRun(text, [look, ...defaults(near)], defaults(far), share(shrunk, 'fontScale', 1), context);

  const runs = all(paragraph)
    .filter((piece) => ['r', 'fld', 'br'].includes(piece.localName))
    .map((piece) => runOf(wordsIn(piece, context), one(piece, 'rPr')));
  const hasWords = runs.some((run) => run.text.trim());
  if (runs.length === 0) runs.push(runOf('', one(paragraph, 'endParaRPr')));

  const space = (name: string): number => {
    const given = nearest(chain, `${name}/spcPts|spcPct`);
    return given?.localName === 'spcPts'
      ? points(given, 'val')
      : share(given, 'val') * runs[0]!.size * SINGLE_LINE;
  };
  const lines = nearest(chain, 'lnSpc/spcPts|spcPct');
  return {
    runs,
    level,
    align: ALIGNS.get(attribute(chain, 'algn')) ?? 'start',
    bullet: hasWords ? bulletOf(nearest(chain, 'buNone|buChar|buAutoNum|buBlip'), level, counts) : undefined,
    margin: pixels(chain, 'marL'),
    indent: pixels(chain, 'indent'),
    lineHeight:
      lines?.localName === 'spcPts'
        ? `${points(lines, 'val')}px`
        : (share(lines, 'val', 1) - share(shrunk, 'lnSpcReduction')) * SINGLE_LINE,
    before: space('spcBef'),
    after: space('spcAft'),
  };
}

function wordsIn(piece: Element, { slideNumber }: TextContext): string {
  if (piece.localName === 'br') return '\n';
  return attribute(piece, 'type') === 'slidenum' ? String(slideNumber) : (one(piece, 't')?.textContent ?? '');
}

function readRun(text: string, near: Found[], far: Found[], scale: number, context: TextContext): TextRun {
  const { theme } = context;
  const chain = [...near, ...far];
  const colourOf = (looks: Found[]): string | undefined => colourIn(nearest(looks, 'solidFill'), theme);
  const isLink = Boolean(one(near[0], 'hlinkClick'));
  const baseline = figure(chain, 'baseline');
  const font = fontOf(attribute(nearest(chain, 'latin'), 'typeface'), theme);
  const isOfSigns = isFontOfSigns(font ?? '');
  const fontOfSigns = attribute(nearest(chain, 'sym'), 'typeface') ?? '';
  return {
    text: isOfSigns
      ? withCommonSigns(text, font!)
      : text.replace(/[\uf020-\uf0ff]+/g, (own) => withCommonSigns(own, fontOfSigns)),
    size: points(chain, 'sz', 1800) * scale,
    color:
      (isLink ? themeColour('hlink', theme) : undefined) ??
      colourOf(near) ??
      context.colour ??
      colourOf(far) ??
      themeColour('tx1', theme) ??
      'black',
    font: isOfSigns ? undefined : font,
    isBold: attribute(near, 'b') ? isOn(near, 'b') : (context.isBold ?? isOn(far, 'b')),
    isItalic: isOn(chain, 'i'),
    isUnderlined: isLink || (attribute(chain, 'u') ?? 'none') !== 'none',
    link: addressFrom(context.part, near[0]) ?? context.link,
    isStruck: (attribute(chain, 'strike') ?? 'noStrike') !== 'noStrike',
    isCapitals: attribute(chain, 'cap') === 'all',
    shift: baseline === 0 ? undefined : baseline > 0 ? 'super' : 'sub',
  };
}

/** "+mj-lt" is the theme's font for headings, "+mn-lt" that for all else. */
function fontOf(typeface = '+mn', { elements }: Theme): string | undefined {
  if (!typeface.startsWith('+')) return typeface || undefined;
  const role = typeface.startsWith('+mj') ? 'majorFont' : 'minorFont';
  return attribute(one(elements, `fontScheme/${role}/latin`), 'typeface') || undefined;
}

function bulletOf(bullet: Found, level: number, counts: number[]): string | undefined {
  const isNumbered = bullet?.localName === 'buAutoNum';
  const count = isNumbered ? (counts[level] ?? figure(bullet, 'startAt', 1) - 1) + 1 : undefined;
  counts.length = level;
  if (count !== undefined) {
    counts[level] = count;
    return numbered(count, attribute(bullet, 'type') ?? '');
  }
  if (!bullet || bullet.localName === 'buNone') return undefined;
  // A letter, or a sign for private use, is a picture only in a font that this computer may not have.
  const sign = attribute(bullet, 'char') ?? '';
  return /^[^\p{L}\p{Co}§¨]$/u.test(sign) ? sign : '•';
}

/** `form` is a word such as "arabicPeriod" or "alphaLcParenR". */
function numbered(count: number, form: string): string {
  const letter = String.fromCharCode((form.includes('Uc') ? 65 : 97) + ((count - 1) % 26));
  const sign = form.startsWith('alpha') ? letter : String(count);
  if (form.endsWith('ParenBoth')) return `(${sign})`;
  return sign + (form.endsWith('ParenR') ? ')' : '.');
}

/** Sizes of type are in hundredths of a point. */
function points(from: Found | Found[], name: string, otherwise = 0): number {
  return (figure(from, name, otherwise) / 100) * PIXELS_PER_POINT;
}
