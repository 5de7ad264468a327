/**
 * The commands of the shell's bars for things that are placed on a slide, in a drawing or on a page, with the values that
 * they take.
 */
export const CANVAS_COMMANDS = {
  insertTextBox: 'insertTextBox',
  /** The shape's id. */
  insertShape: 'insertShape',
  /** A kind of line: "arrow", "line", "elbow" or "curve". */
  insertLine: 'insertLine',
  insertDrawing: 'insertDrawing',
  insertMotionVideo: 'insertMotionVideo',
  /** An empty deck, as a block of the page. */
  insertPresentation: 'insertPresentation',
  /** `ZOrderMove` */
  zOrder: 'zOrder',
  /** `AlignMode` */
  alignObjects: 'alignObjects',
  /** `ObjectAxis` */
  distributeObjects: 'distributeObjects',
  /** `ObjectAxis` */
  flipObject: 'flipObject',
  /** `ConnectorStyle`, as JSON text. */
  styleConnector: 'styleConnector',
  groupElements: 'groupElements',
  ungroupElement: 'ungroupElement',
} as const;

export type ZOrderMove = 'front' | 'back' | 'forward' | 'backward';
export type AlignMode = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom';
/** Horizontal or vertical. */
export type ObjectAxis = 'h' | 'v';

/** Where an object stands among the things that it can cover, counted from 0. */
export interface ZOrderState {
  index: number;
  count: number;
}

/** What a line's look is changed to; what is left out stays. */
export interface ConnectorStyle {
  kind?: string;
  colour?: string;
  weight?: number;
  dash?: string;
  startCap?: string;
  endCap?: string;
}
