/** Boxes of a slide are cut, copied and pasted by the usual keys, from one slide or deck to another. */
import { oneLine } from '#shared/text/one-line.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { type CopyBuffers, deleteMultiElements } from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { provideCanvas } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { offerPastesTo } from '../../editing/clipboard/paste-handler.ts';
import { pastedBody } from '../pasted-slides.ts';
import { pasteOnDeckSlide, pasteTargetSlide } from './slide-paste.ts';

export function installBoxClipboard(): void {
  document.addEventListener('copy', (event) => void takeBoxes(event));
  document.addEventListener('cut', (event) => {
    if (blockedByReadOnly()) return;
    const boxes = takeBoxes(event);
    if (!boxes.length) return;
    setMultiSelectedElements(boxes);
    deleteMultiElements('Cut');
  });
  provideCanvas({ pasteTargetSlide, pasteOnSlide: pasteOnDeckSlide });
  offerPastesTo('slide', (event, host) => {
    const boxes = host ? [] : boxesIn(event.clipboardData!.getData('text/html'));
    if (!boxes.length) return false;
    event.preventDefault();
    if (!blockedByReadOnly()) pasteOnDeckSlide(boxes);
    return true;
  });
}

const BOX = '[data-lumivex-slide] > [data-lumivex-box]';

/** Answers the boxes that are on the clipboard now. */
function takeBoxes(event: ClipboardEvent): Element[] {
  const target = elementOf(event.target);
  const isForText = textEditing.editingElement() || !getSelection()!.isCollapsed;
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || isForText || isOverlayElement(target)) return [];
  if (target?.closest('input, textarea, select')) return [];
  const selected = multiSelectedElements.length
    ? multiSelectedElements
    : selectedElement
      ? [selectedElement]
      : [];
  const boxes = selected.filter((el) => el.isConnected && el.matches(BOX));
  if (!boxes.length || boxes.length < selected.length) return [];
  const copies = boxes.map((el) => stripTransientEditorChrome(opOuterHTML(el)));
  const buffers = window as CopyBuffers;
  delete buffers.__veskaruneCopiedElement;
  buffers.__veskaruneCopiedElementsList = copies;
  event.clipboardData!.setData('text/html', copies.join('\n'));
  event.clipboardData!.setData('text/plain', boxes.flatMap(linesOf).join('\n'));
  event.preventDefault();
  return boxes;
}

function linesOf(box: Element): string[] {
  const blocks = [...box.querySelectorAll('h1, h2, h3, h4, p, li, td, th')].filter(
    (el) => !el.querySelector('p'),
  );
  return (blocks.length ? blocks : [box]).map((el) => oneLine(el.textContent)).filter(Boolean);
}

/** The outer boxes of copied markup. A whole slide is none. */
function boxesIn(html: string): string[] {
  if (!html.includes('data-lumivex-box')) return [];
  return [...pastedBody(html).children]
    .filter((el) => el.matches('[data-lumivex-box]'))
    .map((el) => el.outerHTML);
}
