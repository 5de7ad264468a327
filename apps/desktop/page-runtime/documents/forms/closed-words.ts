/**
 * A quiz or a form that has just been made stands in the text as one thing: a press takes it whole. Two presses on its words
 * open it, and from then on it is written in like the text around it.
 */

import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onGlyphsInside } from '../../core/hover/words-at-point.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { armDocumentWritingSurface } from '../writing-surface.ts';

export function openPressedWords(event: MouseEvent): void {
  const { clientX: x, clientY: y } = event;
  const form = elementOf(event.target)?.closest('form');
  const object = form?.closest<HTMLElement>('[data-lx-object][contenteditable="false"]');
  const tab = object?.closest<HTMLElement>(DOC_TAB);
  if (!__EDITOR_MODE_DETECT__ || !tab || isOverlayElement(form) || playOwns(event)) return;
  if (elementOf(event.target)!.closest('button, input, select, textarea') || !onGlyphsInside(form!, x, y))
    return;
  if (blockedByReadOnly()) return;
  const word = wordAt(x, y);
  object!.removeAttribute('contenteditable');
  sendContentChanged(buildCssSelector(object!), { machine: true, elements: [object!] });
  deselectElement();
  armDocumentWritingSurface();
  writeAt(tab, word);
}

/** The word at a point, as two presses select it. */
function wordAt(x: number, y: number): Range | null {
  const place = document.caretPositionFromPoint(x, y);
  if (!(place?.offsetNode instanceof Text)) return null;
  const { offsetNode: text, offset } = place;
  const range = document.createRange();
  range.setStart(text, offset - /[\p{L}\p{M}\p{N}]*$/u.exec(text.data.slice(0, offset))![0].length);
  range.setEnd(text, offset + /^[\p{L}\p{M}\p{N}]*/u.exec(text.data.slice(offset))![0].length);
  return range;
}
