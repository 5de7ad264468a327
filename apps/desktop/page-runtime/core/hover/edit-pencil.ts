/**
 * The pill beside a control: a click on the control uses it, so this is the way to edit it. Everything else is picked
 * by a click and shows its outline alone.
 */
import { __EDITOR_MODE_DETECT__, waitsForTouchEditing } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { placeTool, viewUiZoom } from '../input/view-zoom.ts';
import { multiSelectedElements, multiSelectMarquee } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { __hideDiscoverHint } from '../teaching/discover-hint.ts';
import { h, tkButton, tkRoot } from '../tool-kit/tool-elements.ts';
import { defineToolCss } from '../tool-kit/tool-styles.ts';
import { __lxInDragMode } from './gesture-phase.ts';
import {
  __lxClearHoverOutline,
  __lxHoverOutlineFor,
  __lxShowHoverOutline,
  standsAside,
} from './hover-outline.ts';
import { __lxIsLeafInteractive, hoverTargetFor } from './hover-target.ts';

/** Least width and height of the pill, and its distance from the element. */
export const __LX_PENCIL_CLUSTER_W = 96;
export const __LX_PENCIL_SIZE = 28;
export const __LX_PENCIL_GAP = 6;

/** On the pill, whose label names what it edits. */
export const EDIT_LABEL_ATTR = 'data-veskarune-ai-edit-label';

export let __lxPencilFor: Element | null = null;

export function __lxShowPencilFor(el: Element): void {
  const box = el.getBoundingClientRect();
  if (isHandledElsewhere(el) || standsAside(el) || box.width < 8 || box.height < 8) {
    __lxHidePencil();
    return;
  }
  __lxCancelHoverSwitch();
  __hideDiscoverHint();
  __lxPencilFor = el;
  __lxShowHoverOutline(el);
  const pencil = __lxEnsurePencil();
  if (!__lxIsLeafInteractive(el)) {
    pencil.style.display = 'none';
    return;
  }
  labelPencil(pencil, el);
  placePencil(pencil, box);
}

export function __lxHidePencil(): void {
  if (__lxPencil) __lxPencil.style.display = 'none';
  __lxPencilFor = null;
  __lxCancelHoverSwitch();
  __lxClearHoverOutline();
}

/** True while the pill can be seen, so that the pointer may be on its way to it. */
export function pencilShows(): boolean {
  return __lxPencil?.isConnected === true && __lxPencil.style.display !== 'none';
}

/** Moves the hover chrome to another element once the pointer has stayed there for a moment. */
export function switchHoverSoon(to: () => void): void {
  __lxCancelHoverSwitch();
  hoverSwitch = window.setTimeout(to, HOVER_SWITCH_MS);
}

export function __lxCancelHoverSwitch(): void {
  clearTimeout(hoverSwitch);
}

/** What the pill says it edits. */
export function __lxEditLabelFor(el: Element): string {
  if (el.closest('a')) return i18n('editLink');
  if (el.matches('input:not([type="button"], [type="submit"], [type="reset"]), select, textarea'))
    return i18n('editField');
  if (el.matches('button, [role="button"], input')) return i18n('editButton');
  return i18n('aiEdit');
}

/** The last place of the pointer in the viewport; negative until there is one. */
export let __lxLastPX = -1;
export let __lxLastPY = -1;

export function notePointerPlace(x: number, y: number): void {
  __lxLastPX = x;
  __lxLastPY = y;
}

/**
 * Runs in the frame after the page has moved below the pointer: the chrome follows its element, or goes to what is there now. Text that is
 * edited as one block has the pointer to itself.
 */
export function __lxReanchorAfterScroll(): void {
  const typing = textEditing.editingElement();
  if (!__EDITOR_MODE_DETECT__ || waitsForTouchEditing()) return;
  if (typing && !textEditing.isCaretTextHost(typing)) {
    __lxHidePencil();
    return;
  }
  if ((!pencilShows() && !__lxHoverOutlineFor) || __lxLastPX < 0) return;
  const under = document.elementFromPoint(__lxLastPX, __lxLastPY);
  if (!under || isOverlayElement(under)) {
    if (__lxPencilFor?.isConnected) __lxShowPencilFor(__lxPencilFor);
    else if (__lxHoverOutlineFor?.isConnected) __lxShowHoverOutline(__lxHoverOutlineFor);
    return;
  }
  const el = hoverTargetFor(under, __lxLastPX, __lxLastPY);
  if (el && el === selectedElement) __lxHidePencil();
  else if (el) __lxShowPencilFor(el);
  else if (__lxPencilFor?.isConnected) __lxShowPencilFor(__lxPencilFor);
}

const HOVER_SWITCH_MS = 140;

let __lxPencil: HTMLElement | null = null;
let hoverSwitch = 0;

function isHandledElsewhere(el: Element): boolean {
  const drawing = canvas.drawCanvas();
  const inDrawing = drawing !== null && (drawing.closest('figure') ?? drawing).contains(el);
  return inDrawing || __lxInDragMode() || multiSelectMarquee !== null || multiSelectedElements.length > 0;
}

function __lxEnsurePencil(): HTMLElement {
  if (__lxPencil && document.body.contains(__lxPencil)) return __lxPencil;
  defineToolCss('edit-pencil', CSS_TEXT);
  __lxPencil = tkRoot('lxk-pencil', 'ai-edit-icon');
  __lxPencil.style.display = 'none';
  const edit = tkButton({ size: 'sm', icon: 'pencil' });
  const noun = h('span');
  noun.setAttribute('data-lx-edit-noun', '');
  noun.setAttribute(EDIT_LABEL_ATTR, '');
  edit.append(noun);
  const use = h('span', 'lxk-pencil-use');
  use.setAttribute('data-lx-use-hint', '');
  const useLabel = h('span');
  useLabel.setAttribute('data-lx-use-label', '');
  use.append(useLabel);
  __lxPencil.append(edit, use);
  __lxPencil.addEventListener('pointerdown', takePress, true);
  __lxPencil.addEventListener('mousedown', takePress, true);
  __lxPencil.addEventListener(
    'click',
    (event) => {
      takePress(event);
      const el = __lxPencilFor;
      __lxHidePencil();
      if (el?.isConnected) selectElementForEdit(el);
    },
    true,
  );
  document.body.append(__lxPencil);
  return __lxPencil;
}

function takePress(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

function labelPencil(pencil: HTMLElement, el: Element): void {
  try {
    pencil.querySelector('[data-lx-use-label]')!.textContent = i18n('usePill');
    pencil.querySelector('[data-lx-edit-noun]')!.textContent = __lxEditLabelFor(el);
  } catch {
    // The page has taken the pill apart; it is made anew with the next page.
  }
}

/** Above the element, else below it, and never nearer to the viewport's edge than 6 px. */
function placePencil(pencil: HTMLElement, box: DOMRect): void {
  const root = document.documentElement;
  const vw = innerWidth || root.clientWidth || box.right;
  const vh = innerHeight || root.clientHeight || box.bottom;
  pencil.style.display = 'flex';
  const drawnBy = viewUiZoom();
  const width = Math.max(__LX_PENCIL_CLUSTER_W * drawnBy, Math.ceil(pencil.getBoundingClientRect().width));
  const size = __LX_PENCIL_SIZE * drawnBy;
  const gap = __LX_PENCIL_GAP * drawnBy;
  const above = box.top - size - gap;
  const below = Math.min(box.bottom + gap, vh - size - 6);
  const left = Math.max(6, Math.min(box.left, vw - width - 6));
  placeTool(pencil, left, Math.max(6, above >= 6 ? above : below));
}

const CSS_TEXT = `
.lxk-pencil {
  position: fixed;
  z-index: 2147482901;
  align-items: center;
  height: 28px;
  padding: 1px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius-s);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  font-size: 13px;
  white-space: nowrap;
}
.lxk-pencil > .lxk-btn { gap: 6px; min-height: 24px; padding: 0 8px; border-radius: 4px; }
.lxk-pencil > .lxk-btn > .lxk-ico { color: var(--ds-accent); }
.lxk-pencil-use { padding: 0 8px 0 6px; color: var(--ds-ink-3); line-height: 1.2; }
`;
