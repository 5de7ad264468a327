// A page as a presentation reads it: where it can be cut into slides, and the texts, lists and equations that are lifted
// out of its picture so that they can be edited. Lengths are CSS pixels from the top left of the whole page.

export interface Composition {
  title: string;
  lang: string;
  docWidth: number;
  docHeight: number;
  /** How much of the page lies below that, because it would make too many slides. */
  beyond: number;
  /** A deck's slides, in order. Empty when the page is no deck. */
  deckBands: Band[];
  /** Where else the page may be cut. */
  breaks: CutCandidate[];
  items: LiftedItem[];
  linkedPictures?: LinkedPicture[];
  describedPictures?: DescribedPicture[];
}

/** A picture that leads to an address outside of the file. */
export interface LinkedPicture {
  link: string;
  box: PageBox;
}

/** What somebody has written about a picture, for those who can't see it. */
export interface DescribedPicture {
  says: string;
  box: PageBox;
}

/** A strip of the page that becomes a slide. */
export interface Band {
  top: number;
  height: number;
}

export interface CutCandidate {
  y: number;
  afterHeading: boolean;
  betweenSections: boolean;
  /** Of the block below the cut. */
  nextTag: string;
  /** Below the page's top level. */
  depth?: number;
}

export interface PageBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A deck's slides; one within another belongs to it. */
export const SLIDE_SELECTOR = '[data-lumivex-slide]:not([data-lumivex-slide] *)';

/** How much further each level of a list's points stands in where the list itself is flat, in their own size of type. */
export const LEVEL_EM = 1.5;

/** The attribute that names a lifted element in the page; its value is the item's `id`. */
export const LIFTED_ATTR = 'data-lx-tx';

export type LiftedItem = LiftedText | LiftedEquation;

interface Lifted {
  id: string;
  /** Its place before any turning. A text's lines fill its height, and break in its width as they do on the page. */
  box: PageBox;
  /** In degrees, clockwise around the box's middle. */
  rotation?: number;
  /** What was painted over it has a higher one. */
  layer: number;
}

export interface LiftedText extends Lifted {
  kind: 'text';
  /** A list has one for each of its items. */
  paragraphs: LiftedParagraph[];
  /** How many lines it takes on the page. One line never wraps in the file. */
  lines: number;
  /** Its level, when it is a heading. */
  heading?: number;
}

export interface LiftedParagraph {
  runs: LiftedRun[];
  align?: 'left' | 'center' | 'right' | 'justify';
  rightToLeft?: boolean;
  /** Painted, from one baseline to the next. */
  lineHeight?: number;
  /** Painted, above this paragraph. */
  spaceBefore?: number;
  /** Painted, from the box's leading edge to the words. A bullet stands before them, also outside the box. */
  indent?: number;
  /** Painted, how much further in the first line begins; below 0 when it begins before the others. */
  firstLine?: number;
  bullet?: Bullet;
}

export interface Bullet {
  ordered: boolean;
  level: number;
  number?: number;
  /** As styles name it: "disc", "lower-alpha", or a text in quotes. */
  style: string;
  color?: string;
}

export interface LiftedRun {
  /** Exactly "\n" is a line break. */
  text: string;
  /** The painted size. */
  size: number;
  fontStack: string;
  /** Six hexadecimal digits. */
  color?: string;
  /** 0 to 1, below 1 only. */
  opacity?: number;
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  strike?: boolean;
  /** Its size is that of the words around it. */
  raised?: 'super' | 'sub';
  /** Painted, between letters. */
  spacing?: number;
  link?: string;
  /** An equation within the line; `text` is how it reads. */
  math?: { mathml: string; tex?: string };
}

export interface LiftedEquation extends Lifted {
  kind: 'equation';
  mathml: string;
  tex?: string;
  display?: true;
  size: number;
  color?: string;
}

/** What moves on a deck's slides, read from the laid-out page. */
export interface DeckMotion {
  slides: MovingSlide[];
  /** The key of the box that a lifted text lies in, by the text's `id`. */
  txToBox: Record<string, number>;
}

export interface MovingSlide {
  top: number;
  transition: string | null;
  boxes: MovingBox[];
}

export interface MovingBox extends PageBox {
  /** Counted over the whole deck. The page has it in `data-lx-mx`. */
  k: number;
  anim: string;
}
