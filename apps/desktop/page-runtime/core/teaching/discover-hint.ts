/**
 * A small button at the editable element under the pointer, for those who don't know yet that anything can be edited.
 * On a screen that has both mouse and touch, a tap brings it out too. The hover outline takes its place.
 */
import { frameLog } from '../frame/frame-log.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, __IS_TOUCH } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { hideDuringDrags } from '../hover/gesture-phase.ts';
import { pageElementAt } from '../hover/hover-target.ts';
import { __lxInnermostEditable } from '../hover/text-block.ts';
import { findInteractiveElement } from '../hygiene/interactive-elements.ts';
import { playOwns } from '../locks/play-objects.ts';
import { canvas } from '../neighbours/canvas.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { isolatedCss } from '../tool-kit/isolated-css.ts';
import { tkIcon, tkRoot } from '../tool-kit/tool-elements.ts';
import { tkCss, toolSize } from '../tool-kit/tool-styles.ts';

export function initDiscoverability(): void {
  if (!__EDITOR_MODE_DETECT__ || installed) return;
  installed = true;
  hideDuringDrags(__hideDiscoverHint);
  document.addEventListener('pointerover', notePointer, { capture: true, passive: true });
  document.addEventListener('pointerout', noteLeaving, { capture: true, passive: true });
  document.addEventListener('pointermove', noteMove, { capture: true, passive: true });
  document.addEventListener('touchstart', __maybeRevealDiscoverOnTap, { capture: true, passive: true });
  document.addEventListener('scroll', __hideDiscoverHint, { capture: true, passive: true });
  document.addEventListener(
    'mousedown',
    (event) => {
      if (performance.now() - revealedAt < TAP_HOLDS_MS) return;
      if (!hint?.contains(event.target as Node)) __hideDiscoverHint();
    },
    true,
  );
}

/** Whether the hint and the spotlight may point at an element. */
export function __discoverIsHintable(el: Element | null): boolean {
  if (!el || isOverlayElement(el)) return false;
  const { width, height } = el.getBoundingClientRect();
  if (width < 12 || height < 8 || canvas.isCoordinateContainer(el)) return false;
  const box = canvas.coordinateOwnerFor(el);
  if (box) return box === el;
  if (el.localName === 'img' || findInteractiveElement(el) === el) return true;
  if (el.matches(':is(button, input, select, textarea, fieldset):disabled')) return true;
  return /\S/.test(el.textContent) && __lxInnermostEditable(el) === el;
}

/** Called with every touch that begins. */
export function __maybeRevealDiscoverOnTap(event: TouchEvent): void {
  if (__IS_TOUCH || !__EDITOR_MODE_DETECT__ || event.touches.length !== 1 || textEditing.editingElement())
    return;
  try {
    const { clientX, clientY } = event.touches[0]!;
    const el = hintableAround(pageElementAt(clientX, clientY));
    if (!el) return;
    __hideDiscoverHint();
    revealedAt = performance.now();
    show(el);
  } catch (error) {
    frameLog.debug('[discover] tap reveal failed', String(error).slice(0, 80));
  }
}

/** Takes the hint away, once the person has found out. */
export function __hideDiscoverHint(): void {
  clearTimeout(hiding);
  clearTimeout(showing);
  hiding = 0;
  hint?.remove();
  hint = null;
  hinted = null;
}

const TAP_HOLDS_MS = 600;
/** Whoever only passes over the page is not told anything. */
const SHOWS_AFTER_MS = 400;
const HIDES_AFTER_MS = 200;

let installed = false;
let hint: HTMLElement | null = null;
let hinted: Element | null = null;
let hiding = 0;
let showing = 0;
let revealedAt = Number.NEGATIVE_INFINITY;
/** When a page changes, browsers tell of what has come under the place where the pointer was last seen. It may be gone. */
let hasMoved = false;

function notePointer(event: PointerEvent): void {
  if (__IS_TOUCH) return;
  if (__EDITOR_READONLY || textEditing.editingElement() || canvas.drawCanvas() || playOwns(event)) {
    __hideDiscoverHint();
    return;
  }
  const target = elementOf(event.target);
  if (isOverlayElement(target)) {
    stay();
    return;
  }
  // The cells of a sheet take what is typed anyhow, and the hint would lie over the figures above.
  const el = target && sheets.sheetEntryCell(target) ? null : hintableAround(target);
  if (!el) {
    hideSoon();
    return;
  }
  stay();
  if (el === hinted) return;
  __hideDiscoverHint();
  hinted = el;
  hasMoved = false;
  showing = window.setTimeout(() => {
    if (el.isConnected && hasMoved) show(el);
    else hinted = null;
  }, SHOWS_AFTER_MS);
}

function noteLeaving(event: PointerEvent): void {
  if (!__IS_TOUCH && !event.relatedTarget) hideSoon();
}

function noteMove(): void {
  hasMoved = true;
}

function hideSoon(): void {
  if (hinted && !hiding) hiding = window.setTimeout(__hideDiscoverHint, HIDES_AFTER_MS);
}

function stay(): void {
  clearTimeout(hiding);
  hiding = 0;
}

function hintableAround(el: Element | null): Element | null {
  for (let at = el; at && at !== document.body; at = at.parentElement) if (__discoverIsHintable(at)) return at;
  return null;
}

function show(el: Element): void {
  chromeStyle('lx-discover-css', 'discover-style', isolatedCss(CSS_TEXT));
  const button = tkRoot('lxk-discover', 'discover-hint', 'button');
  button.type = 'button';
  button.id = 'lx-discover-hint';
  button.append(tkIcon('pencil', 14), i18n('discover.hint'));
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', () => {
    __hideDiscoverHint();
    if (el.isConnected) selectElementForEdit(el);
  });
  document.body.append(button);
  const box = el.getBoundingClientRect();
  const { width, height } = toolSize(button);
  const above = box.top - height - 6;
  tkCss(button, {
    left: `${Math.round(Math.max(6, Math.min(box.left, innerWidth - width - 6)))}px`,
    top: `${Math.round(above >= 6 ? above : Math.min(box.bottom + 6, innerHeight - height - 6))}px`,
  });
  hint = button;
  hinted = el;
}

const CSS_TEXT = `
.lxk-discover {
  position: fixed;
  top: 0;
  left: 0;
  z-index: 2147482901;
  display: inline-flex;
  align-items: center;
  gap: 6px;
  height: 28px;
  padding: 0 10px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius-s);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  font-size: 13px;
  font-weight: 500;
  white-space: nowrap;
  cursor: pointer;
  animation: lxk-discover-in 0.14s cubic-bezier(0.22, 1, 0.36, 1);
}
.lxk-discover > .lxk-ico { color: var(--ds-accent); }
@keyframes lxk-discover-in { from { opacity: 0; transform: translateY(4px); } }
`;
