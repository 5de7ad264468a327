/** What on the page is there to be used (links, controls, anything clickable) and not only to be read. */
import { EDITING_CLASS } from '#shared/page/editor-marks.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { hasPageClickListener } from './page-listeners.ts';

export const INTERACTIVE_TAGS = new Set([
  'a',
  'button',
  'input',
  'select',
  'textarea',
  'option',
  'label',
  'summary',
]);

export const INTERACTIVE_ROLES = new Set([
  'button',
  'link',
  'checkbox',
  'radio',
  'switch',
  'slider',
  'spinbutton',
  'combobox',
  'listbox',
  'option',
  'textbox',
  'searchbox',
  'tab',
  'menuitem',
  'menuitemcheckbox',
  'menuitemradio',
  'treeitem',
]);

/** A picture at least so wide and high takes a click that a clickable wrapper around it would get. */
export const PICTURE_MIN_PX = 48;

/** A listener of the page on an element counts for what is pressed up to so many levels below. */
export const RUNTIME_LISTENER_MAX_ASCENT = 4;

/** With this class a page, or the runtime, says that an element is to be used. */
export const INTERACTIVE_CLASS = 'veskarune-interactive';

/** The interactive element at or above an element, or null. The runtime's own controls are none. */
export function findInteractiveElement(el: Element | null): Element | null {
  return el && !isOverlayElement(el) ? findInteractiveElementRaw(el) : null;
}

export function findInteractiveElementRaw(el: Element): Element | null {
  let level = 0;
  for (let at: Element | null = el; at && !isPageRoot(at); at = at.parentElement, level++) {
    if (isDisabledControl(at)) continue;
    if (
      isControl(at) ||
      hasClickHandler(at) ||
      isEditableByItself(at) ||
      at.classList.contains(INTERACTIVE_CLASS) ||
      (level <= RUNTIME_LISTENER_MAX_ASCENT && hasPageClickListener(at))
    ) {
      return at;
    }
  }
  return null;
}

/** Whether a picture inside a clickable wrapper is selected by a click, instead of the wrapper being used. */
export function pictureTakesClickFrom(el: Element, wrapper: Element): boolean {
  if (!(el instanceof HTMLImageElement) || el === wrapper) return false;
  if (wrapper.closest('a') || wrapper.matches('label, input, select, textarea, summary, option')) return false;
  const role = roleOf(wrapper);
  if (role && role !== 'button' && INTERACTIVE_ROLES.has(role)) return false;
  const { width, height } = el.getBoundingClientRect();
  return width >= PICTURE_MIN_PX && height >= PICTURE_MIN_PX;
}

/** Whether an element lies in something clickable, within its document object or tab. */
export function __lxInsideClickable(element: Element, maxDepth = 8): boolean {
  const edge = element.closest('[data-lx-object], [data-lx-doc-tab]');
  let depth = 0;
  for (let at: Element | null = element; at && !isPageRoot(at) && at !== edge && depth <= maxDepth; depth++) {
    if (
      at.matches('a, button, summary') ||
      at.localName.includes('-') ||
      INTERACTIVE_ROLES.has(roleOf(at)) ||
      hasClickHandler(at) ||
      hasPageClickListener(at) ||
      at.classList.contains(INTERACTIVE_CLASS) ||
      hasPointerCursor(at)
    ) {
      return true;
    }
    at = at.parentElement;
  }
  return false;
}

function isPageRoot(el: Element): boolean {
  return el === el.ownerDocument.body || el === el.ownerDocument.documentElement;
}

function roleOf(el: Element): string {
  return (el.getAttribute('role') ?? '').toLowerCase();
}

function isDisabledControl(el: Element): boolean {
  return (
    el.matches('button, input, select, textarea, option, fieldset') &&
    (el.hasAttribute('disabled') || (el as HTMLButtonElement).disabled === true)
  );
}

function isControl(el: Element): boolean {
  if (el.localName === 'label') return labelHasControl(el as HTMLLabelElement);
  return INTERACTIVE_TAGS.has(el.localName) || el.localName.includes('-') || INTERACTIVE_ROLES.has(roleOf(el));
}

function labelHasControl(label: HTMLLabelElement): boolean {
  if (label.querySelector('input, textarea, select, button')) return true;
  return label.htmlFor !== '' && label.ownerDocument.getElementById(label.htmlFor) !== null;
}

function hasClickHandler(el: Element): boolean {
  return el.hasAttribute('onclick') || typeof (el as HTMLElement).onclick === 'function';
}

function isEditableByItself(el: Element): boolean {
  const editable = el.getAttribute('contenteditable');
  return (editable === 'true' || editable === '') && !el.classList.contains(EDITING_CLASS);
}

function hasPointerCursor(el: Element): boolean {
  try {
    return getComputedStyle(el).cursor === 'pointer';
  } catch {
    return false;
  }
}
