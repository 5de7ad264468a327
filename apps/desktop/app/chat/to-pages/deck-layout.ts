// A PPTX file as plain boxes in a space of a chosen width: where each stands and what it says. What a page can't show as such a
// box, such as a chart or a line, is left out, and the deck says so.
import { hexOf, readHex, type Triple } from '#shared/page/hex-colour.ts';
import type { PackageParts } from '../../drive/viewer/renderers/office/unpack.ts';
import {
  type BoxPlace,
  type BoxText,
  type DeckSlide,
  linesOf,
  type Paragraph,
  type ShapeBox,
  type Sides,
  type SlideBox,
  type TableBox,
  type TextRun,
} from '../../drive/viewer/renderers/slides/deck.ts';
import { share } from '../../drive/viewer/renderers/slides/deck-parts.ts';
import { readDeck } from '../../drive/viewer/renderers/slides/read-deck.ts';

export interface DeckLayout {
  width: number;
  height: number;
  slides: LayoutSlide[];
  /** Something that can be seen in the file isn't among the boxes. */
  leavesOut: boolean;
}

export interface LayoutSlide {
  /** A colour as "#" and six digits, and the path of a picture in the package. */
  background: { color?: string; media?: string };
  /** The lowest first. */
  boxes: LayoutBox[];
  notes: string;
  isHidden?: boolean;
}

interface Placed {
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees, clockwise. */
  turn?: number;
}

export type LayoutBox = Placed &
  (
    | { kind: 'picture'; media?: string; crop?: Sides; mirrored?: 'across' | 'down' | 'both'; link?: string }
    | { kind: 'table'; rows: LayoutCell[][]; sizePx?: number }
    | DrawnLayoutBox
    | TextLayoutBox
  );

/** A form that no block has, such as a star. */
export interface DrawnLayoutBox {
  kind: 'drawing';
  /** An SVG path in a space of this size. */
  outline: string;
  size: [width: number, height: number];
  fill: string;
  rim?: { color: string; px: number };
  mirrored?: 'across' | 'down' | 'both';
}

export interface LayoutCell {
  text: string;
  /** How many columns and rows it stands in. */
  across: number;
  down: number;
}

export interface TextLayoutBox {
  kind: 'text';
  paras: LayoutParagraph[];
  anchor: 'top' | 'middle' | 'bottom';
  insets?: { t: number; r: number; b: number; l: number };
  fill?: string;
  radius?: 'ellipse' | 'round';
  rim?: { color: string; px: number };
}

export interface LayoutParagraph {
  runs: LayoutRun[];
  bullet: boolean;
  /** Of a numbered paragraph, as the file counts it. */
  number?: number;
  align: string;
  lineSpacing?: string;
  /** From 0. */
  level: number;
}

export type LayoutRun = { br: true } | LayoutText;

export interface LayoutText {
  br?: undefined;
  text: string;
  sizePx: number;
  bold: boolean;
  italic: boolean;
  color?: string;
  font?: string;
  underlined: boolean;
  struck: boolean;
  link?: string;
  shift?: 'super' | 'sub';
}

const USUAL = { width: 1280, height: 720 };

/** Fails with `Unshowable`, as the deck's reader does. */
export async function parseDeck(parts: PackageParts, width: number): Promise<DeckLayout> {
  const deck = await readDeck(parts, undefined, adjustColor);
  const own = deck.width > 0 && deck.height > 0 ? deck : USUAL;
  const scale = width / own.width;
  return {
    width,
    height: own.height * scale,
    slides: deck.slides.map((slide) => slideOf(slide, own, scale)),
    leavesOut: deck.slides.some(({ boxes }) => boxes.some(isLeftOut)),
  };
}

/** `color` as "#" and six digits, made lighter or darker; whatever else changes it is passed over. */
export function adjustColor(color: string, modifiers: readonly Element[]): string {
  if (!plain(color)) return color;
  const [hue, saturation, first] = hslOf(readHex(color).colour);
  let lightness = first;
  for (const modifier of modifiers) {
    const value = share(modifier, 'val');
    if (modifier.localName === 'lumMod' || modifier.localName === 'shade') lightness *= value;
    else if (modifier.localName === 'lumOff') lightness += value;
    else if (modifier.localName === 'tint') lightness += (1 - lightness) * (1 - value);
  }
  return hexOf(rgbOf(hue, saturation, Math.min(1, Math.max(0, lightness))));
}

/** The first colour of a fill: that of a gradient's first stop. */
function plain(fill: string | undefined): string | undefined {
  return /#[\da-f]{6}\b/i.exec(fill ?? '')?.[0].toLowerCase();
}

/** A line between two places has no inside in which words or a colour could stand. */
function isLeftOut(box: SlideBox): boolean {
  if (box.kind !== 'shape') return box.kind === 'object' || (box.kind === 'picture' && box.isPlayed === true);
  return Boolean(box.line) && !isFramed(box) && !plain(box.fill) && !(box.text && linesOf(box.text));
}

function isFramed({ form = '' }: ShapeBox): boolean {
  return /^(?:rect|ellipse|flowChart(?:Connector|Process))$|^round/.test(form);
}

function slideOf(slide: DeckSlide, own: typeof USUAL, scale: number): LayoutSlide {
  const { color, media } = slide.background;
  return {
    background: { color: plain(color), media },
    boxes: slide.boxes.flatMap((box) => boxOf(box, own, scale) ?? []),
    notes: slide.notes,
    isHidden: slide.isHidden,
  };
}

function boxOf(box: SlideBox, own: typeof USUAL, scale: number): LayoutBox | null {
  const place = unwrapped(box, own) ?? box.place ?? usualPlace(box, own);
  const { x, y, w, h } = { x: place.x, y: place.y, w: place.width, h: place.height };
  const turn = box.place?.rotation || undefined;
  const placed = { x: x * scale, y: y * scale, w: w * scale, h: h * scale, turn };
  if (box.kind === 'picture') {
    const crop = box.crop.some((side) => side > 0) ? box.crop : undefined;
    return {
      kind: 'picture',
      ...placed,
      media: box.media || undefined,
      crop,
      mirrored: mirroredIn(box.place),
      link: box.link,
    };
  }
  if (box.kind === 'table')
    return {
      kind: 'table',
      ...placed,
      sizePx: usualSize(box) * scale || undefined,
      rows: box.rows.map(({ cells }) =>
        cells.map(({ text, columnSpan, rowSpan }) => ({
          text: plainWords(text),
          across: columnSpan,
          down: rowSpan,
        })),
      ),
    };
  return box.kind === 'shape' ? { ...placed, ...(drawingOf(box) ?? textBoxOf(box, scale)) } : null;
}

/** Null for what a block can show, and for all that holds words. */
function drawingOf(box: ShapeBox): DrawnLayoutBox | null {
  const { place, outline, line, text } = box;
  const fill = plain(box.fill);
  const isBlock = isFramed(box) || /RoundRect$/.test(box.form ?? '') || RECTANGLE.test(outline);
  if (!fill || !place?.width || !place.height || isBlock || (text && linesOf(text))) return null;
  const color = plain(line?.color);
  return {
    kind: 'drawing',
    outline,
    size: [place.width, place.height],
    fill,
    rim: color ? { color, px: line!.width } : undefined,
    mirrored: mirroredIn(place),
  };
}

const RECTANGLE = /^M0,0H[\d.]+V[\d.]+H0Z$/;

/** That of most letters; 0 for a table without any. */
function usualSize({ rows }: TableBox): number {
  const letters = new Map<number, number>();
  const runs = rows
    .flatMap(({ cells }) => cells)
    .flatMap(({ text }) => text.paragraphs)
    .flatMap((paragraph) => paragraph.runs);
  for (const { size, text } of runs) if (text) letters.set(size, (letters.get(size) ?? 0) + text.length);
  return [...letters].toSorted(([, a], [, b]) => b - a)[0]?.[0] ?? 0;
}

/** Raised and lowered figures become signs of their own: "m²" is another thing than "m2". */
function plainWords({ paragraphs }: BoxText): string {
  const words = paragraphs.map(({ runs }) =>
    runs
      .map(({ text, shift }) =>
        shift ? text.replace(/\d/g, (figure) => (shift === 'super' ? RAISED : LOWERED)[Number(figure)]!) : text,
      )
      .join(''),
  );
  return words.join('\n').trim();
}

const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹';
const LOWERED = '₀₁₂₃₄₅₆₇₈₉';

function mirroredIn(place: BoxPlace | null): 'across' | 'down' | 'both' | undefined {
  if (place?.flipH) return place.flipV ? 'both' : 'across';
  return place?.flipV ? 'down' : undefined;
}

/** Words that stay on one line may need more room here than in their own font: they get what is free beside them. */
function unwrapped(
  box: SlideBox,
  { width }: typeof USUAL,
): Pick<BoxPlace, 'x' | 'y' | 'width' | 'height'> | null {
  if (box.kind !== 'shape' || !box.place || !box.text || box.text.wraps || box.fill) return null;
  const { x, y, height } = box.place;
  const free = { left: Math.max(0, x), right: Math.max(0, width - x - box.place.width) };
  const align = box.text.paragraphs[0]?.align;
  const both = Math.min(free.left, free.right);
  const [left, right] = align === 'center' ? [both, both] : align === 'end' ? [free.left, 0] : [0, free.right];
  return { x: x - left, y, width: box.place.width + left + right, height };
}

/** Words without a place are still to be read. */
function usualPlace(
  box: SlideBox,
  { width, height }: typeof USUAL,
): Pick<BoxPlace, 'x' | 'y' | 'width' | 'height'> {
  const isTitle = box.kind === 'shape' && box.isTitle;
  const [top, high] = isTitle ? [0.08, 0.16] : [0.3, 0.6];
  return { x: width * 0.06, y: height * top, width: width * 0.88, height: height * high };
}

function textBoxOf(box: ShapeBox, scale: number): TextLayoutBox {
  const { text, fill, form = '', line } = box;
  const color = isFramed(box) ? plain(line?.color) : undefined;
  const [t, r, b, l] = text?.inset.map((side) => side * scale) ?? [];
  return {
    kind: 'text',
    paras: text?.paragraphs.map((paragraph) => paragraphOf(paragraph, scale)) ?? [],
    anchor: ({ start: 'top', center: 'middle', end: 'bottom' } as const)[text?.anchor ?? 'start'],
    ...(text && { insets: { t: t!, r: r!, b: b!, l: l! } }),
    fill: plain(fill),
    radius: /^(?:ellipse|flowChartConnector)$/.test(form)
      ? 'ellipse'
      : /^round|RoundRect$/.test(form)
        ? 'round'
        : undefined,
    rim: color ? { color, px: line!.width * scale } : undefined,
  };
}

function paragraphOf(paragraph: Paragraph, scale: number): LayoutParagraph {
  const { runs, bullet, align, lineHeight, level } = paragraph;
  const size = runs[0]?.size || 1;
  const lines = typeof lineHeight === 'number' ? lineHeight : Number.parseFloat(lineHeight) / size;
  return {
    // One without words holds a run that only gives it its height.
    runs: runs.filter(({ text }) => text).map((run) => (run.text === '\n' ? { br: true } : textOf(run, scale))),
    bullet: bullet !== undefined,
    number: Number(/^\(?(\d+)[.)]?$/.exec(bullet ?? '')?.[1]) || undefined,
    align,
    lineSpacing: String(Number(lines.toFixed(3))),
    level,
  };
}

function textOf(run: TextRun, scale: number): LayoutText {
  const { text, size, color, font, shift } = run;
  return {
    text: run.isCapitals ? text.toLocaleUpperCase() : text,
    sizePx: size * scale,
    bold: run.isBold,
    italic: run.isItalic,
    color: plain(color),
    font,
    underlined: run.isUnderlined,
    struck: run.isStruck,
    link: run.link,
    shift,
  };
}

function hslOf([r, g, b]: Triple): Triple {
  const [most, least] = [Math.max(r, g, b), Math.min(r, g, b)];
  const [lightness, span] = [(most + least) / 2, most - least];
  if (span === 0) return [0, 0, lightness];
  const sixth = most === r ? (g - b) / span : most === g ? (b - r) / span + 2 : (r - g) / span + 4;
  return [(sixth + 6) % 6, span / (1 - Math.abs(2 * lightness - 1)), lightness];
}

function rgbOf(sixth: number, saturation: number, lightness: number): Triple {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const part = (from: number) => {
    const at = (from + sixth * 2) % 12;
    return lightness - reach * Math.max(-1, Math.min(at - 3, 9 - at, 1));
  };
  return [part(0), part(8), part(4)];
}
