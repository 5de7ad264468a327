// How a frame describes what is selected in it: one element, several, or what a context menu was asked for.
import type { AiTextRange } from './ai-edit.ts';
import type { ZOrderState } from './canvas-commands.ts';

/** A box in pixels of the frame's viewport. */
export interface FrameRect {
  x: number;
  y: number;
  width: number;
  height: number;
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** The markup of a described element is cut to this many characters. */
export const DESCRIBED_HTML_MAX = 10_240;

export interface DocObjectPlace {
  selector: string;
  /** How text flows around the object. */
  flow: string;
  inColumns: boolean;
}

export interface ElementSelectionDTO {
  tagName: string;
  cssSelector: string;
  boundingRect: FrameRect;
  isStatic: boolean;
  attributes: Record<string, string>;
  outerHTML: string;
  veskaruneId: string | null;
  computedStyles?: Record<string, string>;
  nearestStaticAncestor?: string | null;
  zOrderable?: boolean;
  /** Present when the element can be moved in front of or behind its siblings. */
  zOrder?: ZOrderState;
  ungroupable?: boolean;
  /** The document object that the element is, or sits on, outside the object's own content. */
  docObject?: DocObjectPlace;
  /** The document object whose content holds the element. */
  docInElement?: { selector: string; kind: string };
  docAlign?: unknown;
  deckMotion?: DeckMotionMark;
  play?: PlayDescription;
}

export type DeckMotionMark = { boxId: string; animated: boolean } | { slide: true };

/** What the shell is told about a selected game, simulation or interactive block. */
export interface PlayDescription {
  selector: string;
  /** True while the person edits the object's inside instead of playing. */
  editing: boolean;
}

/** What several elements have in common, for the format bar. */
export interface CommonFormatting {
  /** Computed styles in camel case; null where the elements differ. */
  values: Record<string, string | null>;
  /** The styles in which they differ. */
  mixed: string[];
  /** The tag that all have, or null. */
  tagName: string | null;
  /** "ul" or "ol" when all are rows of such lists, "" when none is in a list, null when they differ. */
  listTag: string | null;
}

/** Asked for over several elements. */
export interface MultiContextMenu {
  multi: true;
  count: number;
  groupable: boolean;
  elements: ElementSelectionDTO[];
  pageTitle: string;
  mouseX: number;
  mouseY: number;
  unionBoundingRect?: { left: number; top: number; width: number; height: number };
}

/** Asked for over one element or a part of its text. */
export interface SingleContextMenu extends ElementSelectionDTO {
  multi?: false;
  mouseX: number;
  mouseY: number;
  textContent: string;
  pageTitle: string;
  groupable?: boolean;
  /** "range" when the menu is about selected words, not the whole element. */
  selectionUnit?: string;
  tableCell?: TableCellMenu;
  textMenu?: { groups: string[] };
  aiTextRange?: AiTextRange;
  /** Those in which words are selected, when there are several: a request is about them. */
  selectedElements?: ElementSelectionDTO[];
  selectedText?: string;
  textRect?: FrameRect;
}

export interface TableCellMenu {
  cellSelector: string;
  spanRows: number;
  spanCols: number;
  isMerged?: boolean;
  gridFilterOnThisCol?: string[];
  gridColumnChoices?: unknown;
  /** By choice, the text that the cells show for it, where it is another one. */
  gridColumnTexts?: Record<string, string>;
  /** What the selected cells hold, as text for the clipboard. */
  gridText?: string;
}

export type ContextMenuContext = MultiContextMenu | SingleContextMenu;
