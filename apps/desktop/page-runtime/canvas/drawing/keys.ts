/** The keys in an open drawing: for the label that is written in, else for what is picked. */
import { commandLetter } from '#shared/frame/command-letter.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isConnector } from '../lines/connector-box.ts';
import { followShapes } from '../lines/following.ts';
import { labelOf, placeBox, writtenPlace } from '../lines/shape-boxes.ts';
import { writeIn } from './drawing-mode.ts';
import { drawing, focusedLabel, isInDrawing, labelAround } from './open-drawing.ts';
import { drawPaintFrame } from './picking.ts';
import { takeKeyboard } from './pointer.ts';
import { drawChanged, drawChangedSoon, flushLabel, takeDrawStep } from './reporting.ts';
import { closeDrawPanel } from './strip-panels.ts';
import { dropSuggestion } from './suggestions.ts';
import { drawTakeSuggest } from './take-suggestion.ts';
import { deletePicked } from './tools.ts';

/**
 * The order of the checks decides who gets a key: an open panel has Escape first, undo and redo
 * work even inside a label, and a label being written keeps Tab and Escape from the suggestion.
 */
export function onDrawKeyDown(event: KeyboardEvent): void {
  const { canvas, strip, picked, suggestion } = drawing;
  if (RELOADING_KEYS.has(event.key)) flushLabel();
  if (!canvas || event.isComposing || !isForDrawing(event.target)) return;
  if (event.key === 'Escape' && strip && closeDrawPanel(strip)) {
    take(event);
    return;
  }
  const step = stepOf(event);
  if (step) {
    take(event);
    takeDrawStep(step);
    return;
  }
  if (focusedLabel()) {
    keyInLabel(event);
    return;
  }
  if (suggestion && ((event.key === 'Tab' && !event.shiftKey) || event.key === 'Escape')) {
    take(event);
    if (event.key === 'Tab') drawTakeSuggest();
    else dropSuggestion();
    return;
  }
  // Shortcuts with a modifier are left to others; Shift stays allowed for capitals and the longer
  // arrow steps.
  if (!picked || event.ctrlKey || event.metaKey || event.altKey) return;
  if (event.key === 'Backspace' || event.key === 'Delete') {
    take(event);
    deletePicked();
    return;
  }
  // Printable keys have a name of one character, unlike "Enter" or "Home". The event isn't taken,
  // so the browser writes the letter where the caret has just been put.
  if (event.key.length === 1) {
    // The letter itself is the browser's to write.
    const label = labelOf(picked);
    if (label) writeIn(label);
    return;
  }
  const direction = ARROWS[event.key];
  if (!direction) return;
  take(event);
  // A line has no box to move; its arrow keys are swallowed without effect.
  const place = isConnector(picked) ? null : writtenPlace(picked);
  if (!place) return;
  // In percent of the canvas: a shape at 10 goes to 11, or to 15 with Shift.
  const by = event.shiftKey ? 5 : 1;
  placeBox(picked, { ...place, left: place.left + direction[0] * by, top: place.top + direction[1] * by });
  // The lines follow and the frame is repainted from the new place before the change is reported.
  followShapes(canvas, [picked]);
  drawPaintFrame();
  drawChanged();
}

/** What is written in a label is the drawing's: the page's own typing doesn't hear of it. Labels hold plain words. */
export function onLabelInput(event: Event): void {
  if (!labelAround(event.target)) return;
  event.stopImmediatePropagation();
  // Only `input` means that the text has changed; `beforeinput` still comes ahead of it.
  if (event.type === 'input') drawChangedSoon();
  if (!(event instanceof InputEvent) || event.type !== 'beforeinput') return;
  const { inputType } = event;
  if (inputType === 'historyUndo' || inputType === 'historyRedo') {
    event.preventDefault();
    takeDrawStep(inputType === 'historyUndo' ? 'undo' : 'redo');
  } else if (inputType === 'insertParagraph') {
    // A line break keeps the words in the one label element, where a paragraph would split them
    // into blocks.
    event.preventDefault();
    document.execCommand('insertLineBreak');
  } else if (inputType.startsWith('format')) event.preventDefault();
}

export function onLabelPaste(event: ClipboardEvent): void {
  if (!labelAround(event.target)) return;
  event.stopImmediatePropagation();
  // Other clipboard events keep what the browser does with them and are only hidden from later
  // listeners.
  if (event.type !== 'paste') return;
  event.preventDefault();
  const words = event.clipboardData?.getData('text/plain').trim();
  if (words) document.execCommand('insertText', false, words);
}

/** A page that loads anew right after them forgets what the shell doesn't know. */
const RELOADING_KEYS: ReadonlySet<string> = new Set(['Control', 'Meta', 'F5']);

/**
 * Steps in percent; `y` grows downwards.
 */
const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Nobody writes in the text around the drawing or in a dialog. */
function isForDrawing(target: EventTarget | null): boolean {
  if (isInDrawing(target) || drawing.strip?.contains(target as Node)) return true;
  return !isOverlayElement(target) && !(target instanceof HTMLElement && target.isContentEditable);
}

/**
 * Ctrl or Cmd with Z undoes, with Shift added it redoes; Y redoes with Ctrl alone. Alt rules all
 * of them out, which also spares AltGr where it arrives as Ctrl with Alt.
 */
function stepOf(event: KeyboardEvent): 'undo' | 'redo' | null {
  if (event.altKey || !(event.ctrlKey || event.metaKey)) return null;
  const key = commandLetter(event);
  if (key === 'z') return event.shiftKey ? 'redo' : 'undo';
  return key === 'y' && !event.shiftKey && !event.metaKey ? 'redo' : null;
}

/**
 * The default isn't prevented, so the browser goes on writing while later listeners hear nothing.
 */
function keyInLabel(event: KeyboardEvent): void {
  event.stopImmediatePropagation();
  if (event.key === 'Escape') takeKeyboard();
}

function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
