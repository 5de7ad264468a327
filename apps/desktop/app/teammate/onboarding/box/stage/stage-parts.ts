// What the stage is given: the screen's elements, what it may ask the screen, and how richly it may draw.
import type { BoxCard } from '../deck.ts';
import type { Spring } from '../motion/spring.ts';
import type { Rect } from './geometry.ts';

/** "low" draws the front cards only, "flat" a list in place of the box. */
export type BoxTier = 'full' | 'low' | 'flat';

/** "land" while a result shows. */
export type BoxScene = 'closed' | 'opening' | 'read' | 'land';

export interface StageElements {
  root: HTMLElement;
  head: HTMLElement;
  /** The box and its deck. */
  world: HTMLElement;
  /** The list of the flat tier. */
  flat: HTMLElement;
  hero: HTMLElement;
  heroFace: HTMLElement;
  heroBg: HTMLElement;
  heroInfo: HTMLElement;
  heroShadow: HTMLElement;
  /** The result's picture. */
  media: HTMLElement;
  /** The line that closes a result. */
  after: HTMLElement;
}

export interface StageOptions {
  /** Where the closed box stands; in the middle without it. */
  lid?: Rect | null;
  tier: BoxTier;
  /** Nothing moves: everything is at its end at once. */
  reduced?: boolean;
  /** Nothing bounces. */
  strict?: boolean;
  /** Cards are drawn whole, also where others hide them. */
  noClip?: boolean;
  phone?: boolean;
  rtl?: boolean;
  words: {
    privateName: string;
    privateLine: string;
    tab(card: BoxCard): string | null;
  };
  /** The address of a card's picture; null while there is none. */
  thumb(id: string): string | null | Promise<string | null>;
  /** The box is open: one can type. */
  onRead?(): void;
  onPick(id: string): void;
  /** The device can't keep up. */
  onLow(): void;
  haptic(ms: number): void;
}

export interface CardView {
  c: BoxCard;
  el: HTMLElement;
  face: HTMLElement;
  foldEl: HTMLElement;
  nameEl: HTMLElement;
  lineEl: HTMLElement;
  /** The place of its picture; a private card has none. */
  th: HTMLElement | null;
  tab: HTMLElement | null;
  /** Its place, counted from the front. */
  i: number;
  /** Its place along the floor. */
  y: Spring;
  /** How high it still is over its place, and its speed. */
  drop: number;
  vz: number;
  /** How far it is drawn out of the deck. */
  lift: Spring;
  /** 0 while it stands, 1 once it has sunk. */
  out: Spring;
  in: boolean;
  /** Understood. */
  u: boolean;
  dying: boolean;
  thumbAsked: boolean;
  thumbMiss: number;
  /** What was drawn last. */
  last: string;
  lastOp: string;
  lastClip: string;
}

export function element(className: string, ...children: Element[]): HTMLElement {
  const made = document.createElement('div');
  made.className = className;
  made.append(...children);
  return made;
}
