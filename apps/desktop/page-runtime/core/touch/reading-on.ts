/**
 * On a phone or in a small window, what the shell floats over the page lies on a third of its words. It hears when somebody reads on or
 * writes, so that it can step aside, and when they go back a little or leave the writing, and may want it again.
 */
import { __EDITOR_MODE_DETECT__, __IS_TOUCH } from '../frame/frame-state.ts';
import { postToHost } from '../frame/host-link.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';

/** Less is a finger that rests, or a page that makes room for something. */
const TURNS_AFTER_PX = 24;

let small: MediaQueryList | undefined;

export function installReadingOn(): void {
  small = matchMedia('(max-width: 767px), (max-height: 500px)');
  document.addEventListener('scroll', followScroll, { capture: true, passive: true });
  document.addEventListener('input', followWriting, true);
  document.addEventListener('pointermove', followMouse, { capture: true, passive: true });
  document.addEventListener('focusout', () => {
    clearTimeout(leaving);
    leaving = setTimeout(() => !isInText(document.activeElement) && tell(false), LEFT_AFTER_MS);
  });
}

/** By then, the caret has come to the next cell, or back from a tool. */
const LEFT_AFTER_MS = 300;
let leaving: ReturnType<typeof setTimeout> | undefined;

let readsOn = false;
let scrolled: Element | null = null;
/** The furthest that they came since they last turned round. */
let furthest = 0;

function followScroll({ target }: Event): void {
  if (!isCovered()) return;
  const page = target === document ? document.scrollingElement : elementOf(target);
  if (!page || isOverlayElement(page)) return;
  const { scrollTop: at } = page;
  if (page !== scrolled) {
    // A page that is opened where somebody left off jumps there by itself.
    scrolled = page;
    furthest = at;
  }
  const isFurther = readsOn ? at > furthest : at < furthest;
  if (isFurther) furthest = at;
  else if (Math.abs(at - furthest) >= TURNS_AFTER_PX) tell(!readsOn, at);
}

/** Whoever takes the mouse again may want a button. Browsers tell of a mouse that rests, too, when the page moves below it. */
function followMouse({ pointerType, movementX, movementY }: PointerEvent): void {
  if (readsOn && pointerType === 'mouse' && (movementX || movementY)) tell(false);
}

function isCovered(): boolean {
  return __IS_TOUCH || small?.matches === true;
}

function isInText(el: Element | null): boolean {
  return el instanceof HTMLElement && (el.isContentEditable || el.matches('input, textarea'));
}

/** A page that fits has room for all of it below the words. */
function followWriting(): void {
  // To ask how far the page reaches has all of it laid out.
  if (readsOn || !isCovered()) return;
  const page = document.scrollingElement;
  if (page && page.scrollHeight - page.clientHeight >= TURNS_AFTER_PX) tell(true, page.scrollTop);
}

function tell(isOn: boolean, at = furthest): void {
  if (!__EDITOR_MODE_DETECT__ || isOn === readsOn) return;
  readsOn = isOn;
  furthest = at;
  postToHost('page:reads-on', isOn);
}
