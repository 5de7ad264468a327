/** A double click opens the text under it for typing, and losing the keyboard closes it again. */
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { __lxInnermostEditable } from '../../core/hover/text-block.ts';
import { findInteractiveElement } from '../../core/hygiene/interactive-elements.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { placeCaretAtClick } from '../caret/insert-caret-place.ts';
import { editingElement } from './editing-state.ts';
import {
  ensureTextHost,
  isBlank,
  isCaretTextHost,
  placeCaretInEmptyHost,
  textHostAtPoint,
  textHostNear,
} from './text-hosts.ts';
import { startTextEditing, stopTextEditing } from './text-session.ts';
import { untilUsed } from './until-used.ts';

export function installWordPress(): void {
  document.addEventListener('dblclick', onDoubleClick);
  document.addEventListener('blur', onFocusLeaving, true);
}

/** Opens a picture for cropping; answers false for one that can't be cropped. */
export type PictureOpener = (picture: HTMLImageElement) => boolean;

export function openPicturesWith(open: PictureOpener): void {
  openPicture = open;
}

/** Opens the text of a placed box, or of a cell, with the caret at a point; an empty box gets a line to write in. */
export function openTextAt(box: HTMLElement, x: number, y: number): boolean {
  if (box.matches('td, th')) return openWithCaretAt(box, x, y);
  const host = textHostAtPoint(x, y, box) ?? textHostNear(box, y) ?? ensureTextHost(box);
  return host !== null && openWithCaretAt(host, x, y);
}

let openPicture: PictureOpener = () => false;
const LINES = 'h1, h2, h3, h4, h5, h6, p, li, blockquote, figcaption, span, th, td';

function onDoubleClick(event: MouseEvent): void {
  const target = elementOf(event.target);
  if (!__EDITOR_MODE_DETECT__ || !target || playOwns(event) || isOverlayElement(target)) return;
  if (target.closest('[data-veskarune-embed], [data-veskarune-audio]')) return;
  if (target instanceof HTMLImageElement && openPicture(target)) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  const control = findInteractiveElement(target);
  if (control) {
    if (!control.matches(USED_ONLY) && !isBlank(control) && !editingElement?.contains(target)) {
      const text = closestEditable(target);
      openWords(text && control.contains(text) ? text : (control as HTMLElement));
    }
    return;
  }

  const box = canvas.coordinateOwnerFor(target);
  if (box && canvas.contractProfileFor(box)?.selectionUnit === 'element') {
    const line = target.closest<HTMLElement>(LINES);
    const host = line && line !== box && box.contains(line) ? line : ensureTextHost(box);
    if (!host) return;
    event.preventDefault();
    event.stopPropagation();
    if (!editingElement?.contains(host)) openWithCaretAt(host, event.clientX, event.clientY);
    return;
  }
  const text = closestEditable(target);
  if (!text || canvas.coordinateOwnerFor(text) === text || editingElement?.contains(target)) return;
  event.stopPropagation();
  openWords(text);
}

/** Of everything clickable, what has no words to write, or opens by its own way. */
const USED_ONLY = 'a, input, select, textarea, option, canvas, [contenteditable]';

function openWords(text: HTMLElement): void {
  startTextEditing(text);
  selectWordSoon(text);
}

/** A third press selects more than the word. */
function selectWordSoon(text: HTMLElement): void {
  const waiting = untilUsed();
  setTimeout(() => {
    const hasGoneOn = waiting.signal.aborted || editingElement !== text;
    waiting.abort();
    if (hasGoneOn) return;
    const selection = getSelection();
    selection?.collapseToStart();
    selection?.modify('move', 'forward', 'character');
    selection?.modify('move', 'backward', 'word');
    selection?.modify('extend', 'forward', 'word');
  });
}

/** Words in bold are edited as part of their paragraph. */
function closestEditable(target: Element): HTMLElement | null {
  const text = __lxInnermostEditable(target, { spans: false });
  return (text ?? (target.localName === 'span' ? target : null)) as HTMLElement | null;
}

function openWithCaretAt(host: HTMLElement, x: number, y: number): boolean {
  const body = canvas.deckTextBodyFor(host);
  startTextEditing(body);
  if (editingElement !== body) return false;
  if (isBlank(host)) placeCaretInEmptyHost(host);
  else placeCaretAtClick({ clientX: x, clientY: y }, body);
  return true;
}

/** A document stays open while the keyboard is in the shell: its menus act on the selection. */
function onFocusLeaving(event: FocusEvent): void {
  const editing = editingElement;
  const from = event.target;
  if (!editing || !(from instanceof Element)) return;
  const to = event.relatedTarget instanceof Element ? event.relatedTarget : null;
  if (from !== editing || (to && editing.contains(to))) return;
  if (!isCaretTextHost(editing)) {
    stopTextEditing();
    return;
  }
  // Whether the shell has the keyboard now shows only once this event is over.
  setTimeout(() => {
    if (editingElement === editing && document.hasFocus() && !editing.contains(document.activeElement)) {
      stopTextEditing();
    }
  });
}
