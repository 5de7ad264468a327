// A PPTX file as it is drawn: slides of boxes, with everything that they inherit worked out. Lengths are pixels at
// scale 1, colours and fills are written as CSS writes them.

export interface Deck {
  /** 0 in a file that names no size. */
  width: number;
  height: number;
  slides: DeckSlide[];
}

/** From a picture's reference to its address. */
export type DeckMedia = ReadonlyMap<string, string>;

export interface DeckSlide {
  /** From 1. */
  n: number;
  background: { color?: string; media?: string };
  /** The lowest first. */
  boxes: SlideBox[];
  notes: string;
  /** Its author passes it over when presenting. */
  isHidden?: boolean;
}

export type SlideBox = ShapeBox | PictureBox | TableBox | ObjectBox;

export interface BoxPlace {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Degrees, clockwise. */
  rotation: number;
  flipH: boolean;
  flipV: boolean;
}

interface Box {
  /** Null when neither the slide nor its layout says where the box stands. */
  place: BoxPlace | null;
}

export interface ShapeBox extends Box {
  kind: 'shape';
  isTitle: boolean;
  /** The file's own name for its form, such as "ellipse"; a form drawn by hand has none. */
  form?: string;
  /** An SVG path in the box's own pixels. */
  outline: string;
  fill?: string;
  line?: ShapeLine;
  text?: BoxText;
}

export interface ShapeLine {
  color: string;
  width: number;
  isDashed: boolean;
  hasStartArrow: boolean;
  hasEndArrow: boolean;
}

export interface PictureBox extends Box {
  kind: 'picture';
  media: string;
  /** An address outside of the file. */
  link?: string;
  description: string;
  outline: string;
  /** It stands for a film or a sound. */
  isPlayed?: boolean;
  /** What is cut off at the top, right, bottom and left, as fractions of the picture. */
  crop: Sides;
}

export interface TableBox extends Box {
  kind: 'table';
  columns: number[];
  rows: { height: number; cells: TableCell[] }[];
}

export interface TableCell {
  text: BoxText;
  fill?: string;
  columnSpan: number;
  rowSpan: number;
}

/** What stands on the slide and can't be drawn here. */
export interface ObjectBox extends Box {
  kind: 'object';
  what: 'chart' | 'other';
}

export type Sides = [top: number, right: number, bottom: number, left: number];

export interface BoxText {
  paragraphs: Paragraph[];
  inset: Sides;
  anchor: 'start' | 'center' | 'end';
  wraps: boolean;
  isVertical: boolean;
}

export interface Paragraph {
  /** Never empty: a paragraph without words has one run that gives it its height. */
  runs: TextRun[];
  /** From 0. */
  level: number;
  align: 'start' | 'center' | 'end' | 'justify';
  bullet?: string;
  margin: number;
  /** Of the first line; a bullet hangs in a negative one. */
  indent: number;
  lineHeight: number | `${number}px`;
  before: number;
  after: number;
}

export interface TextRun {
  text: string;
  size: number;
  color: string;
  font?: string;
  isBold: boolean;
  isItalic: boolean;
  isUnderlined: boolean;
  isStruck: boolean;
  isCapitals: boolean;
  /** An address outside of the file. */
  link?: string;
  shift?: 'super' | 'sub';
}

export function wordsOf({ runs }: Paragraph): string {
  return runs.map((run) => run.text).join('');
}

export function linesOf({ paragraphs }: BoxText): string {
  return paragraphs.map(wordsOf).join('\n').trim();
}
