/**
 * Games, simulations and interactive blocks live in the page (`data-lx-stage`). While such an object plays, presses,
 * clicks and keys that are meant for it are its own; it can be picked up like any object, and one at a time can be
 * opened so that its inside is edited.
 */
import type { PlayDescription } from '#shared/frame/element-selection.ts';
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';

/** On the object whose inside is being edited. */
export const PLAY_EDIT_ATTR = 'data-lxp-play-edit';
/** On an object that can take the focus only because the runtime made it so. */
export const FOCUS_MARK = 'data-lxp-play-focus';

/** The play object that an element is or lies in. */
export function playObjectOf(el: Element | null): HTMLElement | null {
  return el?.closest<HTMLElement>('[data-lx-stage]') ?? null;
}

/** The same, unless it is being edited instead of played. */
export function playingObjectOf(el: Element | null): HTMLElement | null {
  const object = playObjectOf(el);
  return object && object !== editedObject ? object : null;
}

/** True when the event belongs to a playing object: every listener of the runtime leaves it alone then. */
export function playOwns(event: Event): boolean {
  const el = elementOf(event.composedPath()[0] ?? event.target);
  if (!__EDITOR_MODE_DETECT__ || !el || isOverlayElement(el)) return false;
  const object = playingObjectOf(el);
  if (event instanceof KeyboardEvent) return object !== null && takesKey(event, el);
  if (object) return true;
  return (
    ENDS_A_PRESS.has(event.type) &&
    playPress !== null &&
    performance.now() - playPress.at < PRESS_REMEMBERED_MS &&
    el.contains(playPress.root)
  );
}

/** `gone` is called once when the object has been on screen and leaves it. */
export function enterPlayEdit(object: HTMLElement, gone?: () => void): boolean {
  if (playObjectOf(object) !== object) return false;
  if (editedObject !== object) leavePlayEdit();
  editedObject = object;
  object.setAttribute(PLAY_EDIT_ATTR, '');
  if (gone && typeof IntersectionObserver === 'function') watchLeaving(object, gone);
  return true;
}

/** Answers the object that was being edited. */
export function leavePlayEdit(): HTMLElement | null {
  const object = editedObject;
  sight?.disconnect();
  sight = null;
  editedObject = null;
  object?.removeAttribute(PLAY_EDIT_ATTR);
  return object;
}

export function playEditObject(): HTMLElement | null {
  return editedObject;
}

/** Makes an object focusable for as long as the focus stays in it. A control inside it takes the focus by itself. */
export function focusForPlay(root: HTMLElement, target: Element): void {
  const control = target.closest(FOCUSABLE);
  if ((control && root.contains(control)) || root.hasAttribute('tabindex')) return;
  root.setAttribute('tabindex', '-1');
  root.setAttribute(FOCUS_MARK, '');
  const left = (event: FocusEvent) => {
    if (event.relatedTarget instanceof Node && root.contains(event.relatedTarget)) return;
    root.removeEventListener('focusout', left);
    if (!root.hasAttribute(FOCUS_MARK)) return;
    root.removeAttribute('tabindex');
    root.removeAttribute(FOCUS_MARK);
  };
  root.addEventListener('focusout', left);
}

/** What the shell is told about the object that an element is, or holds as its stage. */
export function describePlay(el: Element): PlayDescription | undefined {
  const object = playObjectOf(el) ?? el.querySelector<HTMLElement>(':scope > [data-lx-stage]');
  return object ? { selector: buildCssSelector(object), editing: object === editedObject } : undefined;
}

/** Keeps the press whose click belongs to a playing object too. */
export function keepPlayPress(press: PlayPress | null): void {
  playPress = press;
}

interface PlayPress {
  root: HTMLElement;
  pointerId: number;
  at: number;
}

const ENDS_A_PRESS = new Set(['click', 'dblclick', 'auxclick']);
const PRESS_REMEMBERED_MS = 30_000;

const TEXT_FIELD = 'input, textarea, select, [contenteditable="true"]';
const FOCUSABLE =
  'input, select, textarea, button, a[href], [tabindex]:not([data-lxp-play-focus]), [contenteditable="true"]';

let playPress: PlayPress | null = null;
let editedObject: HTMLElement | null = null;
let sight: IntersectionObserver | null = null;

/** Shortcuts, Escape and the keys that delete an object stay with the editor, unless the person is in a field. */
function takesKey(event: KeyboardEvent, el: Element): boolean {
  if (event.key === 'Escape') return false;
  if (el.closest(TEXT_FIELD)) return true;
  return !event.metaKey && !event.ctrlKey && event.key !== 'Delete' && event.key !== 'Backspace';
}

function watchLeaving(object: HTMLElement, gone: () => void): void {
  let seen = false;
  sight?.disconnect();
  sight = new IntersectionObserver((reports) => {
    const visible = reports.at(-1)!.isIntersecting;
    if (visible) seen = true;
    else if (seen && editedObject === object) gone();
  });
  sight.observe(object);
}
