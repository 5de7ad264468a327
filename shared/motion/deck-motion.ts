// What the frame of a deck tells about the motion of the slide on stage, and what it can be asked to change about it.
import type { MotionSound } from './effects.ts';
import type { MotionStep } from './steps.ts';
import type { MotionTransition } from './transitions.ts';

export type BoxKind = 'text' | 'shape' | 'line' | 'chart' | 'picture' | 'box';

export interface MotionItem {
  /** The id of the box, a colon, and the index of the step within the box. */
  id: string;
  elementId: string;
  stepIndex: number;
  /** The beginning of what the box says; may be empty. */
  label: string;
  kind: BoxKind;
  effect: string;
  start: MotionStep['start'];
  /** In milliseconds. */
  duration: number;
  byParagraph: boolean;
  sound: MotionSound | null;
  /** How many paragraphs the box has. */
  paragraphs: number;
}

export interface SelectedBox {
  elementId: string;
  label: string;
  kind: BoxKind;
  /** It has steps already. */
  animated: boolean;
}

export interface DeckMotionState {
  /** The page has slides. */
  present: boolean;
  slideIndex: number;
  slideId: string;
  slideCount: number;
  /** Of all slides, in their order. */
  slideIds: string[];
  /** The page can play its motion while it is edited. */
  playable: boolean;
  transition: MotionTransition | null;
  /** Another slide comes in another way. */
  othersDiffer: boolean;
  /** In the order in which they play. */
  items: MotionItem[];
  selected: SelectedBox[];
}

/** `justAdded` is the id of an item that the last command made. */
export type DeckMotionReport = DeckMotionState & { justAdded: string | null };

export type DeckMotionCommand =
  | { op: 'watch'; on: boolean }
  | { op: 'add'; elementIds: string[]; effect: string }
  | { op: 'set'; id: string; patch: Partial<Omit<MotionStep, 'order'>> }
  | { op: 'remove'; id: string }
  /** The item stands at the index afterwards. */
  | { op: 'move'; id: string; index: number }
  | { op: 'transition'; value: MotionTransition | null; all?: boolean }
  /** Into that slide; without an id, into the one on stage. */
  | { op: 'notes'; text: string; slideId?: string }
  /** Outlines the box of an item; without an id, none. */
  | { op: 'hover'; id?: string }
  | { op: 'play' };
