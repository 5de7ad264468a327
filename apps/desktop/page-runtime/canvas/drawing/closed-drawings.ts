/** Drawings and interactive objects in a text are taken whole: nobody types in them by accident. */
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { onElementsAdded, whenParsed } from '../../core/hygiene/page-watch.ts';
import { closeToTyping } from '../../core/operations/taken-attributes.ts';
import { isInteractiveObject } from '../layout/document-objects.ts';

/** Closes those that the page has and those that come later, with an undo, from a colleague, or newly inserted. */
export function armDrawingsOnLoad(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  // Shapes stand at places of their drawing also where the page doesn't say so. What it does say holds.
  chromeStyle('lx-closed-drawings', 'draw-style', `:where(${DRAWING}) { position: relative }`);
  whenParsed(() => closeIn(document.body));
  onElementsAdded(closeIn);
}

const DRAWING = '[data-lx-draw]';
const OBJECTS = '[data-lx-doc-tab] [data-lx-object], [data-lx-doc-tab] > [class*="lx-el-"]';

function closeIn(root: Element): void {
  for (const drawing of matching(root, DRAWING)) closeToTyping(drawing);
  for (const object of matching(root, OBJECTS)) if (isInteractiveObject(object)) closeToTyping(object);
}

function matching(root: Element, selector: string): Element[] {
  const inside = [...root.querySelectorAll(selector)];
  return root.matches(selector) ? [root, ...inside] : inside;
}
