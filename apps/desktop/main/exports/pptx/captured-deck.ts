// What the capture of a page hands to the writer of presentations. Pictures are PNG, or JPEG where that is much smaller.
import type {
  Band,
  LiftedItem,
  LinkedPicture,
  MovingSlide,
  PageBox,
} from '#shared/exports/deck/composition.ts';
import type { EdgeColours } from './png-alpha.ts';

export interface CapturedDeck {
  title: string;
  lang: string;
  /** The page's own width, of which each band takes all. */
  width: number;
  bands: CapturedBand[];
}

/** One slide. Boxes are CSS pixels of the page; the band's top is where the slide begins. */
export interface CapturedBand extends Band {
  /** The band without its lifted texts and moving boxes; null where nothing of it can be seen. */
  picture: Uint8Array | null;
  items: LiftedItem[];
  /**
   * Boxes with a picture of their own, in document order; their texts are the items that `txToBox` names. One that stands
   * still is here when it covers one that moves.
   */
  boxes: CapturedBox[];
  motion: MovingSlide | null;
  /** The key of the box that an item belongs to, by the item's `id`. */
  txToBox: Record<string, number>;
  linkedPictures?: LinkedPicture[];
  /** What its picture says to those who can't see it. */
  description?: string;
  /** The slide's name in an outline. */
  name?: string;
  /** The colours around a band that doesn't fill its slide. */
  ground?: EdgeColours;
}

export interface CapturedBox {
  k: number;
  anim: string;
  /** What its picture covers. */
  box: PageBox;
  picture: Uint8Array | null;
  description?: string;
  /** Counted as the items' own: pictures and texts of a slide lie over each other in this order. */
  layer: number;
}
