// One change that a person made to a page. The frame posts it, the shell applies it to its copy of the page, and the
// frame's undo history keeps a fuller form of it.
//
// A posted operation names its element by id alone. For a delete, an insert and a reorder that is the id of the
// parent whose children change.
import type { DocDesign } from '../frame/content-report.ts';
import type { HueRotation } from './hue-rotation.ts';

/** What every operation carries. The id is absent when an older, selector-based edit found no element. */
interface Operation {
  elementId?: string;
  /** Milliseconds since 1970, taken when the operation was made. */
  timestamp: number;
  /** Whatever has become of what only a script has drawn, nobody has written in it. */
  sparesDrawn?: true;
}

/** An operation that says what stands on the live page now. */
interface MarkupOperation extends Operation {
  /** What stood there before, on a page whose scripts draw: only the difference is the person's. */
  shownBefore?: string;
}

/** The element's markup after typing. */
export interface TextEditOp extends MarkupOperation {
  type: 'textEdit';
  newOuterHTML: string;
}

/** The element's markup after any other change of the whole element. */
export interface ElementReplaceOp extends MarkupOperation {
  type: 'elementReplace';
  newOuterHTML: string;
}

/** What stands inside the element after formatting. */
export interface FormatChangeOp extends MarkupOperation {
  type: 'formatChange';
  newInnerHTML: string;
}

/**
 * What stands inside the parent after its children moved. On a page whose scripts draw, an element that only tells where others stand may
 * be an empty one with its id.
 */
export interface ElementReorderOp extends MarkupOperation {
  type: 'elementReorder';
  newInnerHTML: string;
}

/**
 * An inline style: a camel-case property (`zIndex`) or a custom one (`--cell`). The empty text takes it away.
 */
export interface StyleChangeOp extends Operation {
  type: 'styleChange';
  property: string;
  newValue: string;
}

/** An attribute; null takes it away. */
export interface AttributeChangeOp extends Operation {
  type: 'attributeChange';
  attribute: string;
  newValue: string | null;
}

export interface ElementDeleteOp extends Operation {
  type: 'elementDelete';
  /** Where the child stood among the parent's authored children. */
  childIndex: number;
  deletedOuterHTML: string;
}

export interface ElementInsertOp extends Operation {
  type: 'elementInsert';
  /** Where the child stands among the parent's authored children. */
  childIndex: number;
  insertedOuterHTML: string;
}

/** Plain text in place of everything inside the element. The shell takes it; the frame never makes it. */
export interface SetTextOp extends Operation {
  type: 'setText';
  newText: string;
}

/** Changed cells of one sheet table, which is also the operation's element. */
export interface SheetCellsOp extends Operation {
  type: 'sheetCells';
  elementId: string;
  tableId: string;
  cells: SheetCellChange[];
  /** There only when the table's own attributes changed. */
  tableAttrs?: TableAttributeChange[];
  /** There only when a long table has other rows at its end. */
  tail?: TableTail;
  /** There only when a long table has become wider or narrower, and then nothing else is. */
  width?: TableWidth;
}

/** The last `gone` rows, from the row `from` on, have become those of `html`. */
export interface TableTail {
  from: number;
  gone: number;
  html: string;
}

/** As many empty cells have come at the end of each row; below 0, as many have gone. */
export interface TableWidth {
  come: number;
  /** How many cells the table had before. */
  cells: number;
  /** The same for the elements that hold the widths of its columns. */
  cols?: number;
}

export interface SheetCellChange {
  /** Row in the table's rows and cell in that row, both from 0. */
  r: number;
  c: number;
  /** The id of its row, if it has one: others may have sorted the table meanwhile. */
  rowId?: string;
  /** How many cells that row had, where these have no ids: others may have put in a column meanwhile. */
  inRow?: number;
  /** The markup of exactly one `td` or `th`. */
  html: string;
}

export interface TableAttributeChange {
  name: string;
  /** Null takes the attribute away. */
  value: string | null;
}

/** An operation as the frame posts it. */
export type EditOp =
  | TextEditOp
  | ElementReplaceOp
  | FormatChangeOp
  | ElementReorderOp
  | StyleChangeOp
  | AttributeChangeOp
  | ElementDeleteOp
  | ElementInsertOp
  | SetTextOp
  | SheetCellsOp;

export type EditOpType = EditOp['type'];

/**
 * The fields that each kind posts beside type, element and time. Whatever else an undo entry holds stays in the
 * frame. Sheet cells are posted by the sheet itself, whole.
 */
export const WIRE_FIELDS = {
  textEdit: ['newOuterHTML'],
  elementReplace: ['newOuterHTML'],
  formatChange: ['newInnerHTML'],
  elementReorder: ['newInnerHTML'],
  styleChange: ['property', 'newValue'],
  attributeChange: ['attribute', 'newValue'],
  elementDelete: ['childIndex', 'deletedOuterHTML'],
  elementInsert: ['childIndex', 'insertedOuterHTML'],
  setText: ['newText'],
} as const satisfies Record<Exclude<EditOpType, 'sheetCells'>, readonly string[]>;

/** Child indexes from the document root, with the runtime's own elements left out. */
export type DomPath = readonly number[];

interface Place {
  domPath: DomPath;
  cssSelector: string;
}

interface ParentPlace {
  parentDomPath: DomPath;
  parentCssSelector: string;
}

export type TextEditEntry = TextEditOp & Place & { previousOuterHTML: string };
export type ElementReplaceEntry = ElementReplaceOp & Place & { previousOuterHTML: string; label?: string };
export type FormatChangeEntry = FormatChangeOp & Place & { previousInnerHTML: string; label?: string };
export type ElementReorderEntry = ElementReorderOp & Place & { previousInnerHTML: string };
export type StyleChangeEntry = StyleChangeOp & Place & { previousValue: string };
export type AttributeChangeEntry = AttributeChangeOp & Place & { previousValue: string | null };
export type ElementDeleteEntry = ElementDeleteOp & ParentPlace;
export type ElementInsertEntry = ElementInsertOp & ParentPlace;

/** Sheet cells with what stood there before. */
export interface SheetCellsEntry {
  type: 'sheetCells';
  elementId: string;
  timestamp: number;
  tableId: string;
  cells: { r: number; c: number; rowId?: string; before: string; after: string }[];
  tableAttrs?: { name: string; before: string | null; after: string | null }[];
  /** The rows that a long table has grown by. What is typed in them is among the cells, too. */
  grown?: { from: number; html: string };
  /** By how many columns it has grown, and by how many elements that hold their widths. Such an entry has no cells. */
  widened?: { come: number; cols: number };
  label?: string;
}

/** Several changes that are undone and redone as one step. */
export interface CompositeEntry {
  type: 'composite';
  timestamp: number;
  label?: string;
  operations: UndoEntry[];
}

/** One AI edit: the whole page before and after it, or one element's markup. */
export interface AiEditEntry {
  type: 'aiEdit';
  timestamp: number;
  sessionId: string;
  label?: string;
  fullSnapshotBefore?: string;
  fullSnapshotAfter?: string;
  elementId?: string;
  previousOuterHTML?: string;
  newOuterHTML?: string;
}

/** A change of a slide's motion. */
export interface MotionStudioEntry {
  type: 'motionStudio';
  timestamp: number;
  label: string;
  forward: unknown[];
  inverse: unknown[];
}

/** A deck's theme, turned by `rot`; `places` are the values that changed. */
export interface DeckRecolourEntry {
  type: 'deckRecolour';
  timestamp: number;
  label: 'Theme';
  rot: HueRotation;
  journalId: string;
  places: unknown[];
}

/** A document put on another design, or took its own off. `look` is the plain look that it had without one. */
export interface DocDesignEntry {
  type: 'docDesign';
  timestamp: number;
  before: DocDesign | null;
  after: DocDesign | null;
  look: string | null;
}

/** The whole page got another design, or Vyr changed it in its file. The shell keeps what it was before and after that, and puts it back. */
export interface PageDesignEntry {
  type: 'pageDesign';
  timestamp: number;
  stepId: string;
  isByVyr?: boolean;
}

/** One step of the frame's undo history. */
export type UndoEntry = (
  | TextEditEntry
  | ElementReplaceEntry
  | FormatChangeEntry
  | ElementReorderEntry
  | StyleChangeEntry
  | AttributeChangeEntry
  | ElementDeleteEntry
  | ElementInsertEntry
  | SheetCellsEntry
  | CompositeEntry
  | AiEditEntry
  | MotionStudioEntry
  | DeckRecolourEntry
  | DocDesignEntry
  | PageDesignEntry
) & {
  /** How many collaborators' pages the frame had taken in when the entry was recorded. */
  __rg?: number;
};
