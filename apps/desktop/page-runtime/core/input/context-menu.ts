/** A right click asks the shell for its menu, with everything that the menu must know about what was clicked. */
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, waitsForTouchEditing } from '../frame/frame-state.ts';
import { postToHost } from '../frame/host-link.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { hoverTargetFor } from '../hover/hover-target.ts';
import { playOwns } from '../locks/play-objects.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { aiPartner } from '../neighbours/ai-partner.ts';
import { canvas } from '../neighbours/canvas.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import {
  __sendMultiAIEditMenu,
  describeSelected,
  placeOfDocObject,
} from '../selection/selection-description.ts';

export function openContextMenu(event: MouseEvent): void {
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || waitsForTouchEditing()) return;
  if (isOverlayElement(event.target) || playOwns(event)) return;
  const { target, x, y } = (isByKey(event) ? placeOfKeys : placeOf)(event);
  if (!target) return;
  if (multiSelectedElements.some((el) => el.contains(target))) {
    event.preventDefault();
    __sendMultiAIEditMenu(new DOMRect(x, y, 0, 0));
    return;
  }
  const subject = subjectOf(target, x, y);
  if (!subject) return;
  event.preventDefault();
  const typing = textEditing.editingElement();
  if (!typing && subject !== selectedElement) selectElementForEdit(subject);
  postToHost('context-menu', aiEditContextFor(subject, target, x, y));
}

interface MenuPlace {
  target: Element | null;
  x: number;
  y: number;
}

/** Browsers tell of no button then, or of no pointer. */
function isByKey(event: MouseEvent): boolean {
  return event.button === -1 || (event.button !== 2 && !(event as PointerEvent).pointerType);
}

function placeOf({ target, clientX: x, clientY: y }: MouseEvent): MenuPlace {
  return { target: elementOf(target), x, y };
}

/** The menu key is pressed on a document as a whole, and means the caret, or whatever is selected. */
function placeOfKeys(event: MouseEvent): MenuPlace {
  const typing = textEditing.editingElement();
  const caret = getSelection()?.focusNode ?? null;
  const chosen = multiSelectedElements[0] ?? selectedElement;
  // A picture in the text may be selected while one writes there.
  const isObject = chosen && canvas.caretObjectFor(chosen) === chosen && !chosen.contains(caret);
  if (typing && !isObject)
    return { ...placeOf(event), ...(typing.contains(caret) && { target: elementOf(caret) }) };
  if (!chosen?.isConnected) return placeOf(event);
  const { left, top, width, height } = chosen.getBoundingClientRect();
  return { target: chosen, x: left + width / 2, y: top + height / 2 };
}

/** What the menu over one element is told. `target` is what was clicked inside it. */
export function aiEditContextFor(el: Element, target: Element, x: number, y: number): SingleContextMenu {
  const cell = sheets.gridCellOf(target);
  const object = target.closest('[data-lx-object]');
  const context: SingleContextMenu = {
    ...describeSelected(el),
    mouseX: Math.round(x),
    mouseY: Math.round(y),
    textContent: el.textContent.trim().slice(0, TEXT_MAX),
    pageTitle: document.title,
    groupable: false,
    ungroupable: canvas.canUngroup(el),
  };
  const docObject = object && placeOfDocObject(object);
  if (docObject) context.docObject = docObject;
  const tableCell = cell && sheets.cellMenuFor(cell);
  if (tableCell) context.tableCell = tableCell;
  const textMenu = textEditing.textMenuFor(target);
  if (textMenu) context.textMenu = textMenu;
  aiPartner.attachAiTextRange(context, el);
  if (context.aiTextRange) context.selectionUnit = 'range';
  return context;
}

const TEXT_MAX = 4000;
const TEXT_BLOCK = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, figcaption, pre, dt, dd';

/** In flowing text the menu is about the block that was clicked, elsewhere about what a click would select. */
function subjectOf(target: Element, x: number, y: number): Element | null {
  // Nothing else in a page may be selected while it is empty.
  const sheetCell = sheets.sheetEntryCell(target);
  if (sheetCell) return sheetCell;
  const context = textEditing.caretContextFor(target);
  if (context) {
    const object = canvas.caretObjectFor(target);
    if (object) return object;
    const block = target.closest(TEXT_BLOCK);
    return block && context.container.contains(block) && block !== context.container
      ? block
      : context.container;
  }
  if (selectedElement?.contains(target)) return selectedElement;
  return hoverTargetFor(target, x, y);
}
