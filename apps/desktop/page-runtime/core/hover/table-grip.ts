/**
 * The grip beside a table or an interactive object in a document. A click in such a thing belongs to its inside; the
 * grip takes hold of it whole.
 */
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';
import { placeTool, viewUiZoom } from '../input/view-zoom.ts';
import { playingObjectOf, playObjectOf } from '../locks/play-objects.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { chromeStyles, SELECTION_COLOR } from '../selection/chrome-look.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { __lxInDragMode } from './gesture-phase.ts';

export let __lxTableGripFor: Element | null = null;

/** Shows the grip for what the pointer is on, or hides it. It waits while the pointer is on its way to it. */
export function __lxSyncTableGrip(el: Element, x?: number, y?: number): void {
  if (__EDITOR_READONLY || __lxInDragMode() || multiSelectedElements.length) {
    __lxHideTableGrip();
    return;
  }
  if (x !== undefined && y !== undefined && __lxPointerNearTableGrip(x, y)) return;
  const object = interactiveObjectAt(el);
  const held = object ?? tableAt(el);
  const isInUse = held !== null && (held === selectedElement || (object !== null && isPlayed(object)));
  if (!held || isInUse || !__lxPlaceTableGrip(held)) {
    __lxHideTableGrip();
    return;
  }
  const grip = __lxEnsureTableGrip();
  const label = i18n(object ? 'elementGrip' : 'tableGrip');
  grip.title = label;
  grip.setAttribute('aria-label', label);
  grip.style.display = 'flex';
  if (held !== __lxTableGripFor) {
    __lxTableGripFor = held;
    __lxWatchTableGrip(held);
  }
}

export function __lxHideTableGrip(): void {
  if (__lxTableGrip) __lxTableGrip.style.display = 'none';
  __lxTableGripFor = null;
  __lxTableGripObs?.disconnect();
  __lxTableGripObs = null;
}

/** After a scroll or a change of size the grip stays beside its element, at most once per frame. */
export function __lxReanchorTableGrip(): void {
  if (!__lxTableGripFor || __lxTableGripFrame) return;
  __lxTableGripFrame = requestAnimationFrame(() => {
    __lxTableGripFrame = 0;
    const el = __lxTableGripFor;
    if (el && !(el.isConnected && __lxPlaceTableGrip(el))) __lxHideTableGrip();
  });
}

export function __lxEnsureTableGrip(): HTMLElement {
  if (__lxTableGrip && document.body.contains(__lxTableGrip)) return __lxTableGrip;
  chromeStyles();
  const grip = chromeElement('button', 'table-grip');
  grip.type = 'button';
  grip.innerHTML = GRIP_ICON;
  grip.style.cssText = GRIP_CSS;
  // Cancelled, a pointer's press would never become the mouse's.
  for (const type of ['pointerdown', 'pointerup']) {
    grip.addEventListener(type, (event) => event.stopPropagation(), true);
  }
  grip.addEventListener('mousedown', press, true);
  grip.addEventListener('mouseup', take, true);
  grip.addEventListener(
    'click',
    (event) => {
      take(event);
      __lxHideTableGrip();
    },
    true,
  );
  document.body.append(grip);
  __lxTableGrip = grip;
  return grip;
}

const SIZE = 20;
const GAP = 6;
/** So near to the grip, the pointer is on its way to it. */
const REACH = 12;

let __lxTableGrip: HTMLElement | null = null;
let __lxTableGripObs: ResizeObserver | null = null;
let __lxTableGripFrame = 0;

function interactiveObjectAt(el: Element): Element | null {
  const context = canvas.docContextFor(el);
  const root = context && canvas.elementRootOf(el, context);
  return root && context.container.contains(root) && canvas.isInteractiveObject(root) ? root : null;
}

function tableAt(el: Element): Element | null {
  const table = el.closest('table');
  return table && textEditing.caretContextFor(table)?.container.contains(table) ? table : null;
}

function isPlayed(object: Element): boolean {
  const stage = playObjectOf(object) ?? object.querySelector('[data-lx-stage]');
  return playingObjectOf(stage)?.contains(document.activeElement) === true;
}

/** Outside the element's upper left corner, as far as the page leaves room. False when it is out of view. */
function __lxPlaceTableGrip(el: Element): boolean {
  const box = el.getBoundingClientRect();
  if ((!box.width && !box.height) || box.bottom < 0 || box.top > innerHeight) return false;
  const grip = __lxEnsureTableGrip();
  const size = SIZE * viewUiZoom();
  placeTool(grip, Math.max(2, box.left - size - GAP), Math.max(2, Math.min(box.top, innerHeight - size - 2)));
  return true;
}

function __lxPointerNearTableGrip(x: number, y: number): boolean {
  if (!__lxTableGripFor || !__lxTableGrip || __lxTableGrip.style.display === 'none') return false;
  const { left, right, top, bottom } = __lxTableGrip.getBoundingClientRect();
  return x >= left - REACH && x <= right + REACH && y >= top - REACH && y <= bottom + REACH;
}

function __lxWatchTableGrip(el: Element): void {
  __lxTableGripObs?.disconnect();
  __lxTableGripObs = new ResizeObserver(__lxReanchorTableGrip);
  __lxTableGripObs.observe(el);
}

function take(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

function press(event: Event): void {
  take(event);
  const el = __lxTableGripFor;
  if (!el?.isConnected) return;
  textEditing.stopTextEditing();
  document.getSelection()?.removeAllRanges();
  // After the press listeners of the page and of the editor.
  setTimeout(() => {
    if (!el.isConnected) return;
    if (textEditing.editingElement()) textEditing.stopTextEditing();
    selectElementForEdit(el);
  });
}

const GRIP_CSS = [
  'all:initial',
  'position:fixed',
  'z-index:2147483644',
  'display:none',
  'box-sizing:border-box',
  `width:${SIZE}px`,
  `height:${SIZE}px`,
  'align-items:center',
  'justify-content:center',
  'padding:0',
  'border-radius:5px',
  'cursor:pointer',
  'border:1px solid rgba(15,118,110,0.35)',
  `color:${SELECTION_COLOR}`,
  'box-shadow:0 1px 3px rgba(15,23,42,0.18)',
  'transition:background 0.12s,border-color 0.12s',
].join(';');

const GRIP_ICON =
  '<svg width="11" height="11" viewBox="0 0 11 11" fill="currentColor" aria-hidden="true" style="pointer-events:none">' +
  [0, 6].flatMap((x) => [0, 6].map((y) => `<rect x="${x}" y="${y}" width="5" height="5" rx="1.2"/>`)).join('') +
  '</svg>';
