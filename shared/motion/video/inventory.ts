// What is read of a film's sources, and the scenes that it could have.
import type { MotionSound } from '../effects.ts';
import type { SceneVisual, VideoSourceRef } from './storyboard.ts';

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A source with its content: a page's text, or an address under which a picture loads. */
export type VideoSource = { ref: VideoSourceRef } & ({ html: string } | { imageUrl: string });

export type InventoryKind =
  | 'heading'
  | 'list-item'
  | 'image'
  | 'figure'
  | 'chart'
  | 'table'
  | 'caption'
  | 'quote'
  | 'equation'
  | 'paragraph';

export interface InventoryItem {
  id: string;
  kind: InventoryKind;
  /** Rows of a table are joined by " ; ", their cells by " | ". */
  text: string;
  /** Of a heading; 2 when absent. */
  level?: number;
  numbers?: number[];
  /** Never narrated. */
  private?: boolean;
  /** In pixels of the page. */
  rect: Rect;
}

export interface InventoryBox {
  id: string;
  text: string;
  items: InventoryItem[];
  /** As fractions of the slide. */
  rect: Rect;
  animated: boolean;
}

/** What plays at one click, or by itself. */
export interface PlayedClick {
  /** Until everything stands still again. */
  ms: number;
  sounds: { id: MotionSound; atMs: number }[];
}

export interface InventorySlide {
  /** Its number in the deck. */
  index: number;
  title: string;
  boxes: InventoryBox[];
  /** The author's own clicks: the boxes that each one moves. */
  groups: string[][];
  skipped: boolean;
  notes: string;
  transition?: string;
  /** How the author has it play; `clicks` are as many as the groups. */
  plays?: { transition: PlayedClick | null; byItself: PlayedClick | null; clicks: PlayedClick[] };
}

export interface SourceInventory {
  source: VideoSourceRef;
  title: string;
  lang: string;
  width: number;
  height: number;
  /** Of the source's text. */
  digest: string;
  slides?: InventorySlide[];
  items?: InventoryItem[];
  image?: { id: string; width: number; height: number };
}

/** A scene that a film could have. */
export interface SceneUnit {
  sourceId: string;
  order: number;
  visual: SceneVisual;
  text: string;
  narration: string;
  title: string;
  /** The ids of what it shows. */
  evidence: string[];
  motion: 'authored' | 'suggested' | 'none';
  kind: 'slide' | 'image' | 'section';
}

export interface OmittedAnchor {
  sourceId: string;
  anchorId: string;
  reason: 'skipped-slide';
  detail: string;
}
