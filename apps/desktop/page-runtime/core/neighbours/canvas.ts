/**
 * What the core asks of the layer that places objects: slides, drawings, grids. Until it fills this in, nothing on
 * the page is placed, and no page is a deck.
 */
import type { ZOrderState } from '#shared/frame/canvas-commands.ts';
import type { DeckMotionMark } from '#shared/frame/element-selection.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { EditorProfile, PageShell } from '#shared/page/format/visual-contracts.ts';

export interface LayoutContext {
  profile: EditorProfile;
  /** Holds the placed objects. */
  container: HTMLElement;
  /** The page declares its layout; otherwise the surroundings only look like it. */
  markered: boolean;
}

/** The text that takes a free caret. */
export type CaretContext = Omit<LayoutContext, 'markered'>;

/** The page as a deck or a tabbed document. */
export interface DeckShell {
  root: HTMLElement;
  profile: EditorProfile;
  shell: PageShell;
}

/** A running move of one box. */
export interface BoxDrag {
  /** Answers whether the box moved. */
  move(x: number, y: number, event: Event): boolean;
  readonly moved: boolean;
  commit(): void;
  cancel(): void;
}

/** Where a box stands when its rotation is taken off. */
export interface RotatedBox {
  deg: number;
  cx: number;
  cy: number;
  w: number;
  h: number;
  /** Where a point of the box is on the screen, told by its way from the middle along the box's own edges. */
  point(dx: number, dy: number): { x: number; y: number };
}

export interface MoveRoom {
  /** Not above 0. */
  left: number;
  top: number;
  /** Not below 0. */
  right: number;
  bottom: number;
}

export interface Canvas {
  contractProfileFor(el: Element): EditorProfile | null;
  /** The layout of the document around an element. */
  docContextFor(el: Element): LayoutContext | null;
  elementRootOf(el: Element, context: LayoutContext): HTMLElement | null;
  /** The element whose place a gesture on `el` changes. */
  coordinateOwnerFor(el: Element): HTMLElement | null;
  isCoordinateContainer(el: Element): boolean;
  /** The element that hover chrome frames: the candidate, or the box around it. */
  clampToCoordinateBox(target: Element, candidate: Element | null, x?: number, y?: number): Element | null;
  /** The one text block of a box that has exactly one. */
  boxTextHost(el: Element): HTMLElement | null;
  /** All text blocks with words of a placed box. */
  boxLines(el: Element): HTMLElement[];
  /** What is written in when somebody goes into the text at `el`: on a slide, all the lines of the box. */
  deckTextBodyFor(el: HTMLElement): HTMLElement;
  /** A length in the unit of the page around `el`. */
  sizeForContract(el: Element, length: string): string;
  /** Sizes of text are read and typed as if a slide had the same width at every zoom. */
  sizeOnSlide(el: Element, onScreen: string): string;
  sizeOnScreen(el: Element, onSlide: string): string;
  rotatedBoxGeometry(el: Element): RotatedBox;

  isObjectUsePress(target: Element): boolean;
  insideInteractiveElement(el: Element, context: LayoutContext): boolean;
  isInteractiveObject(el: Element): boolean;
  caretObjectClickTarget(el: Element): HTMLElement | null;
  caretObjectFor(el: Element): HTMLElement | null;
  isTextLeafBlock(el: Element): boolean;
  inElementPage(el: Element): boolean;

  /** The group whose members are picked one by one. */
  enteredGroup(): HTMLElement | null;
  /** A block is being moved to another place in the text. */
  flowDragRuns(): boolean;
  /** The drawing that is being edited. */
  drawCanvas(): HTMLElement | null;
  /** The page was replaced around an open drawing, or changed in it: it stays open. */
  keepDrawingOpen(): void;

  createBoxDrag(box: HTMLElement, x: number, y: number, options: { clamped: boolean }): BoxDrag | null;
  createFlowReorderDrag(box: HTMLElement, x: number, y: number): BoxDrag | null;
  isBlockLevelUnit(el: Element): boolean;
  /** Gives an element that was just inserted its place and size, where its page places objects. */
  applyInsertGeometry(el: HTMLElement): void;
  /** The slide that a paste would go to. */
  pasteTargetSlide(): Element | null;
  /** Puts copied boxes on the slide in hand. False when the page has none. */
  pasteOnSlide(markups: readonly string[]): boolean;

  isZOrderable(el: Element): boolean;
  zOrderState(el: Element): ZOrderState | undefined;
  /** Lets boxes that have just come onto a slide cover the others. */
  stackOnTop(added: readonly HTMLElement[]): void;
  canGroup(elements: Element[]): boolean;
  canUngroup(el: Element): boolean;

  isAbsolutelyPositioned(el: Element): boolean;
  readInlineTransform(el: Element): string;
  composeTranslate(transform: string, dx: number, dy: number): string;
  /** The picture that a box frames: both are one object. */
  pictureIn(box: Element): HTMLElement | null;
  /** Those of the elements that are moved together which don't follow the others by themselves, in the order in which they are moved. */
  movedAmong<T extends Element>(chosen: readonly T[]): T[];
  /** How far a placed box can move each way, in pixels of the screen; null for one that may go anywhere. */
  roomToMove(el: HTMLElement): MoveRoom | null;
  commitAbsoluteMove(el: HTMLElement, delta: { dx: number; dy: number }, startTransform: string): UndoEntry[];
  /** A press inside a multi-selection has ended; `moved` when it has moved the group. */
  endGroupPress(moved: boolean): void;
  renderGroupSnapGuides(x: number | null, y: number | null): void;
  clearSnapGuides(): void;
  /** Without an element, those of every slide. */
  clearEndHandles(el?: Element): void;

  /** The slide, or the box on a slide, that an element is. */
  deckMotionOf(el: Element): DeckMotionMark | undefined;
  resolveDeckShell(): DeckShell | null;
  refreshDeckShell(): void;
  /** Puts the slide or tab that holds the element on stage, and answers whether it wasn't there. */
  stagePartOf(el: Element): boolean;
  /** Without a shell the page is no longer shown slide by slide. */
  applyDeckPaging(shell: DeckShell | null): void;
  refreshPresentationInsertButton(): void;
  /** Completes half-marked slides below the root; answers what was added where. */
  repairSlideMarkers(root: Element): { el: Element; attribute: string }[];
}

export const canvas: Canvas = {
  contractProfileFor: () => null,
  docContextFor: () => null,
  elementRootOf: () => null,
  coordinateOwnerFor: () => null,
  isCoordinateContainer: () => false,
  clampToCoordinateBox: (_target, candidate) => candidate,
  boxTextHost: () => null,
  boxLines: () => [],
  deckTextBodyFor: (el) => el,
  sizeForContract: (_el, length) => length,
  sizeOnSlide: (_el, length) => length,
  sizeOnScreen: (_el, length) => length,
  rotatedBoxGeometry: uprightBox,
  isObjectUsePress: () => false,
  insideInteractiveElement: () => false,
  isInteractiveObject: () => false,
  caretObjectClickTarget: () => null,
  caretObjectFor: () => null,
  isTextLeafBlock: () => false,
  inElementPage: () => false,
  enteredGroup: () => null,
  flowDragRuns: () => false,
  drawCanvas: () => null,
  keepDrawingOpen: () => {},
  createBoxDrag: () => null,
  createFlowReorderDrag: () => null,
  isBlockLevelUnit: () => false,
  applyInsertGeometry: () => {},
  pasteTargetSlide: () => null,
  pasteOnSlide: () => false,
  isZOrderable: () => false,
  zOrderState: () => undefined,
  stackOnTop: () => {},
  canGroup: () => false,
  canUngroup: () => false,
  isAbsolutelyPositioned: (el) => getComputedStyle(el).position === 'absolute',
  readInlineTransform: (el) => (el as HTMLElement).style.transform,
  composeTranslate: (transform, dx, dy) => `translate(${dx}px, ${dy}px) ${transform}`.trim(),
  pictureIn: () => null,
  movedAmong: (chosen) => [...chosen],
  roomToMove: () => null,
  commitAbsoluteMove: () => [],
  endGroupPress: () => {},
  renderGroupSnapGuides: () => {},
  clearSnapGuides: () => {},
  clearEndHandles: () => {},
  deckMotionOf: () => undefined,
  resolveDeckShell: () => null,
  refreshDeckShell: () => {},
  stagePartOf: () => false,
  applyDeckPaging: () => {},
  refreshPresentationInsertButton: () => {},
  repairSlideMarkers: () => [],
};

export function provideCanvas(given: Partial<Canvas>): void {
  Object.assign(canvas, given);
}

function uprightBox(el: Element): RotatedBox {
  const box = el.getBoundingClientRect();
  const [cx, cy] = [box.left + box.width / 2, box.top + box.height / 2];
  const point = (dx: number, dy: number) => ({ x: cx + dx, y: cy + dy });
  return { deg: 0, cx, cy, w: box.width, h: box.height, point };
}
