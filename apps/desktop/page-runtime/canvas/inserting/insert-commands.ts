/** The commands that put something new into the page which is placed, drawn or shown slide by slide. */
import { CONN_KINDS } from '#shared/draw/connector.ts';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { insertBelow } from '../../documents/writing/at-caret.ts';
import { recordInsertedElement } from '../../editing/caret/inserted-blocks.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { openTextAt } from '../../editing/session/word-press.ts';
import { insertBlock } from '../../editing/tables/page-block.ts';
import type { ToolbarCommand, ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { slideTextSize } from '../deck/slide-units.ts';
import { resolveDeckShell } from '../deck-shell.ts';
import { enterDrawEdit } from '../drawing/drawing-mode.ts';
import { drawing } from '../drawing/open-drawing.ts';
import { patchOf, styleSelectedConnector } from '../lines/restyle.ts';
import { canvasBoxPlacement } from './canvas-placement.ts';
import { canvasInsertTarget } from './insert-spaces.ts';
import { drawNewLine, drawNewShape } from './into-drawing.ts';
import { armLineTool, lineInMiddle } from './line-tool.ts';
import { buildDeck, buildDrawing, buildShapeBox } from './new-objects.ts';

/**
 * A text box, a shape and a line are offered to an open drawing first, then to the slide or
 * canvas, and go into the text only when neither takes them.
 */
export const INSERT_COMMANDS: ToolbarCommands = {
  [CANVAS_COMMANDS.insertTextBox]: inserting(insertTextBox),
  [CANVAS_COMMANDS.insertShape]: inserting(insertShape),
  [CANVAS_COMMANDS.insertLine]: inserting(insertLine),
  [CANVAS_COMMANDS.insertDrawing]: inserting(insertDrawing),
  [CANVAS_COMMANDS.insertPresentation]: inserting(insertPresentation),
  [CANVAS_COMMANDS.styleConnector]: ({ value = '' }) => styleSelectedConnector(patchOf(value)),
};

function inserting(insert: (action: ToolbarAction) => void): ToolbarCommand {
  return (action) => {
    if (!blockedByReadOnly()) insert(action);
  };
}

/**
 * The empty line holds a br, without which the paragraph would have no height to put the caret in.
 * The caret goes in last, because writeIn measures the line where it stands in the page.
 */
function insertTextBox({ command }: ToolbarAction): void {
  if (drawNewShape('rectangle', true)) return;
  const box = document.createElement('div');
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  box.append(line);
  const isPlaced = putOnCanvas(box, 'text');
  if (!isPlaced) {
    box.setAttribute('style', FRAMED);
    putInText(box, command);
  }
  writeIn(box, line);
}

/**
 * A name that buildShapeBox doesn't know gives null, and nothing is inserted. The slide is looked
 * up before the box is built, since the size of its text comes from there.
 */
function insertShape({ command, value = '' }: ToolbarAction): void {
  if (drawNewShape(value)) return;
  const slide = canvasInsertTarget()?.closest<HTMLElement>('[data-lumivex-slide]');
  const box = buildShapeBox(value, slide ? slideTextSize(slide) : undefined);
  if (!box || putOnCanvas(box, 'shape')) return;
  box.setAttribute('style', 'position:relative;width:240px;max-width:100%;height:140px;margin:1em 0');
  putInText(box, command);
}

/** In a text a line stands in a drawing of its own. */
function insertLine({ command, value }: ToolbarAction): void {
  const kind = CONN_KINDS.find((name) => name === value) ?? 'arrow';
  if (drawNewLine(kind)) return;
  const canvas = canvasInsertTarget();
  if (canvas) {
    // Nothing is put on the canvas here; the line tool only gets the canvas and the kind.
    stopTextEditing();
    armLineTool(canvas, kind);
    return;
  }
  const figure = buildDrawing('height:180px');
  putInText(figure, command, () => lineInMiddle(figure.firstElementChild as HTMLElement, kind));
}

/** It opens at once: an empty one has nothing to show. */
function insertDrawing({ command }: ToolbarAction): void {
  const onCanvas = buildDrawing('height:100%');
  const isPlaced = putOnCanvas(onCanvas, 'shape');
  // The figure for a canvas fills the height of its box. In a text there is no such box, so that
  // figure is dropped and another is built without the full height.
  const figure = isPlaced ? onCanvas : buildDrawing();
  if (!isPlaced) putInText(figure, command);
  enterDrawEdit(figure.firstElementChild as HTMLElement);
  // A step that it is only a part of is kept once all of that is done.
  queueMicrotask(() => {
    // The newest step is read after the running code has ended; with an empty history it is null.
    drawing.madeBy = undoManager.undoStack.at(-1) ?? null;
  });
}

/** A deck is not put into a deck. */
function insertPresentation({ command }: ToolbarAction): void {
  if (resolveDeckShell()?.shell.unit === 'slide') return;
  const deck = buildDeck();
  putInText(deck, command);
  writeIn(deck, deck.querySelector('h2')!);
}

const FRAMED = 'border:1px solid rgba(128,128,128,.45);border-radius:4px;padding:12px 16px;margin:1em 0';

/** Puts the caret into a line of a new box. */
function writeIn(box: HTMLElement, line: HTMLElement): void {
  // Inside a text that is being edited the caret only moves. Otherwise the text is opened by a
  // point in the middle of the line, so the box must be in the page by now.
  if (editingElement?.contains(line)) {
    getSelection()?.collapse(line, 0);
    return;
  }
  const { left, top, width, height } = line.getBoundingClientRect();
  openTextAt(box, left + width / 2, top + height / 2);
}

/** On the slide that the person is at. Answers whether there is one. */
function putOnCanvas(el: HTMLElement, kind: 'text' | 'shape'): boolean {
  const canvas = canvasInsertTarget();
  if (!canvas) return false;
  stopTextEditing();
  canvas.append(el);
  // The box is appended before its place is worked out, and so counts itself: the first one on an
  // empty slide gets a step of 1 * 4 and begins at 34%, not at 30%. The whole style attribute is
  // replaced.
  el.setAttribute('style', canvasBoxPlacement(canvas, kind));
  recordInsertedElement(el);
  selectElementForEdit(el);
  return true;
}

/** Behind the block that the person is at. */
function putInText(el: HTMLElement, command: string, placed: () => void = () => {}): void {
  // With the document shell on and its tab in the page, insertBelow does the whole job; elsewhere
  // the new block is also selected.
  if (docShellOn && document.querySelector(DOC_TAB)) {
    insertBelow(el, command, placed);
    return;
  }
  insertBlock(el, command, placed);
  selectElementForEdit(el);
}
