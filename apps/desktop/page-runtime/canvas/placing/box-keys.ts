/**
 * Keys for selected boxes: the arrows move them by a pixel, with Shift by ten; Ctrl or Cmd with "]" and "[" brings them
 * forward and sends them back, with Shift all the way; with G they become a group, with Shift and G they stop being one.
 */

import { CANVAS_COMMANDS, type ZOrderMove } from '#shared/frame/canvas-commands.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { endNudge, nudgeGroup } from '../../core/multi-selection/group-drag.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { updateOverlayPosition } from '../../core/selection/selection-chrome.ts';
import { isBoxKeyEcho, noteBoxKey } from '../../editing/toolbar/box-key-echo.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { restackSelected } from '../arranging/arrange-commands.ts';
import { groupPlacing, moveMember } from '../arranging/group-members.ts';
import { canGroup, canUngroup } from '../arranging/groups.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import { recordGesture, refusesGesture } from './gesture-step.ts';
import { commitAbsoluteMove, readInlineTransform } from './move.ts';

interface KeyOrigin {
  /** The shell had the keyboard and passed the key on. */
  viaHost?: boolean;
}

export function installBoxKeys(): void {
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('keyup', ({ key }) => key in ARROWS && endNudge(), true);
}

/** Moves one box. Answers whether it has moved. */
export function nudgeSelectedBox(
  dx: number,
  dy: number,
  el: Element | null = selectedElement,
  { viaHost = false }: KeyOrigin = {},
): boolean {
  if (viaHost && isBoxKeyEcho()) return false;
  if (!(el instanceof HTMLElement) || textEditing.editingElement()) return false;
  if (!takesKey(el, 'arrow-nudge') || refusesGesture(el)) return false;
  const group = groupPlacing(el);
  const hasMoved = group
    ? moveMember(el, group, { dx, dy })
    : recordGesture(commitAbsoluteMove(el, { dx, dy }, readInlineTransform(el)), 'nudge-absolute', [el]);
  if (!hasMoved) return false;
  updateOverlayPosition();
  if (!viaHost) noteBoxKey();
  return true;
}

/** Restacks what is selected. Answers whether the key was for that, also when nothing could go further. */
export function zOrderSelectedBox(move: ZOrderMove, { viaHost = false }: KeyOrigin = {}): boolean {
  if ((viaHost && isBoxKeyEcho()) || textEditing.editingElement()) return false;
  if (!selection().some((el) => takesKey(el, 'z-order')) || !restackSelected(move)) return false;
  if (!viaHost) noteBoxKey();
  return true;
}

const STEP_PX = 1;
const FAR_STEP_PX = 10;

const ARROWS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

function onKey(event: KeyboardEvent): void {
  if (!__EDITOR_MODE_DETECT__ || !selection().length || event.isComposing || isForSomethingElse(event)) return;
  if (!(event.ctrlKey || event.metaKey ? commandKey(event) : arrowKey(event))) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** At the edge of the slide the key still belongs to the box: the page must not scroll, nor a slide turn. */
function arrowKey({ key, shiftKey, altKey }: KeyboardEvent): boolean {
  const way = ARROWS[key];
  if (!way || altKey || !selection().every((el) => takesKey(el, 'arrow-nudge'))) return false;
  const [dx, dy] = way.map((step) => step * (shiftKey ? FAR_STEP_PX : STEP_PX)) as [number, number];
  if (multiSelectedElements.length) nudgeGroup(dx, dy);
  else nudgeSelectedBox(dx, dy);
  return true;
}

function commandKey(event: KeyboardEvent): boolean {
  const { key, shiftKey } = event;
  if (/^[\]}]$/.test(key)) return zOrderSelectedBox(shiftKey ? 'front' : 'forward');
  if (/^[[{]$/.test(key)) return zOrderSelectedBox(shiftKey ? 'back' : 'backward');
  if (commandLetter(event) !== 'g' || event.altKey) return false;
  if (!(shiftKey ? selection().some(canUngroup) : canGroup(selection()))) return false;
  applyToolbarAction({ command: shiftKey ? CANVAS_COMMANDS.ungroupElement : CANVAS_COMMANDS.groupElements });
  noteBoxKey();
  return true;
}

function selection(): readonly Element[] {
  return multiSelectedElements.length ? multiSelectedElements : selectedElement ? [selectedElement] : [];
}

function takesKey(el: Element, control: 'arrow-nudge' | 'z-order'): boolean {
  return contractProfileFor(el)?.controls.includes(control) === true;
}

/** Somebody writes, plays, or uses a field or a tool. An open drawing has keys of its own. */
function isForSomethingElse(event: KeyboardEvent): boolean {
  const target = elementOf(event.target);
  return (
    textEditing.editingElement() !== null ||
    canvas.drawCanvas() !== null ||
    isOverlayElement(target) ||
    target?.closest('input, textarea, select, [contenteditable="true"]') != null ||
    playOwns(event)
  );
}
