/**
 * Boxes of a slide are cut, copied and pasted by the usual keys, from one slide or deck to another. Words and pictures that are
 * pasted on a slide, and not into a text, get a box of their own.
 */
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { isForTool } from '../../core/input/clipboard-target.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { cutMultiElements, keepCopies } from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { provideCanvas } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { PLACEHOLDER_TEXT_ATTR } from '../../core/operations/fit-wrappers.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { OWN_COPY_TYPE } from '../../editing/clipboard/document-copy.ts';
import { normalizePastedForDocument } from '../../editing/clipboard/document-paste.ts';
import { offerPastesTo, pastedFiles, pastedWords } from '../../editing/clipboard/paste-handler.ts';
import { fetchPastedPictures, storePicture } from '../../editing/clipboard/pasted-pictures.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { pasteSlidesBehind } from '../deck-operations.ts';
import { beginInTime, canvasBoxPlacement } from '../inserting/canvas-placement.ts';
import { insertingAt } from '../inserting/insert-spaces.ts';
import { defaultMediaRect } from '../inserting/media-rectangle.ts';
import { pastedBody } from '../pasted-slides.ts';
import { pasteOnDeckSlide, pasteTargetSlide } from './slide-paste.ts';

export function installBoxClipboard(): void {
  document.addEventListener('copy', (event) => void takeBoxes(event));
  document.addEventListener('cut', (event) => {
    if (blockedByReadOnly()) return;
    const boxes = takeBoxes(event);
    if (!boxes.length) return;
    setMultiSelectedElements(boxes);
    cutMultiElements('Cut');
  });
  provideCanvas({ pasteTargetSlide, pasteOnSlide: pasteOnDeckSlide });
  offerPastesTo('slide', (event, host) => {
    const slide = host ? null : pasteTargetSlide();
    if (!slide) return false;
    const files = pastedFiles(event.clipboardData!);
    if (files.length) {
      event.preventDefault();
      if (!blockedByReadOnly()) void putPictures(files, slide);
      return true;
    }
    const html = event.clipboardData!.getData('text/html');
    if (pasteSlidesBehind(slide, html)) {
      event.preventDefault();
      return true;
    }
    const boxes = boxesIn(html);
    if (!boxes.length) boxes.push(...boxOfWords(event, slide));
    const pictures = boxes.length ? [] : [...pastedBody(html).querySelectorAll<HTMLImageElement>('img[src]')];
    if (!boxes.length && !pictures.length) return false;
    event.preventDefault();
    if (blockedByReadOnly()) return true;
    if (boxes.length) pasteOnDeckSlide(boxes);
    else void putCopied(pictures, slide);
    return true;
  });
}

async function putPictures(files: readonly File[], slide: HTMLElement): Promise<void> {
  const id = getOrAssignElementId(slide);
  for (const file of files) {
    const stored = await storePicture(file);
    if (stored) await putPicture(stored, slide, id);
  }
}

/** Pictures that were copied from another page show at once, and get a file of their own beside this one. */
async function putCopied(pictures: readonly HTMLImageElement[], slide: HTMLElement): Promise<void> {
  const id = getOrAssignElementId(slide);
  for (const picture of pictures) {
    const src = picture.getAttribute('src')!;
    await putPicture({ src, alt: picture.alt }, slide, id);
  }
  await fetchPastedPictures(pictures);
}

/** As from the menu. By then another slide may be shown, and an undo may have drawn the one that is meant anew. */
async function putPicture(picture: { src: string; alt: string }, meant: HTMLElement, id: string) {
  const slide = meant.isConnected ? meant : (liveElementsByIds([id])[0] as HTMLElement | undefined);
  if (!slide) return;
  const value = JSON.stringify(picture);
  // Meanwhile the page may have been scrolled or made larger.
  const place = { el: slide, around: slide.getBoundingClientRect(), isLate: true };
  const rect = await defaultMediaRect(slide, 'insertImage', value);
  insertingAt(rect, () => applyToolbarAction({ command: 'insertImage', value }), place);
}

/** As high as its words. A table has the width of the slide's title. */
function boxOfWords({ clipboardData }: ClipboardEvent, slide: Element): string[] {
  const content = pastedWords(clipboardData!);
  if (!content) return [];
  const box = document.createElement('div');
  box.setAttribute('data-lumivex-box', '');
  box.setAttribute('style', canvasBoxPlacement(slide, 'text').replace(/height:[^;]+;/, ''));
  if (content.querySelector('table')) {
    writeStyle(box, 'left', '6%');
    writeStyle(box, 'width', '88%');
  }
  // For as long as it is measured, it is no change of the page.
  box.setAttribute(OVERLAY_ATTR, 'measured');
  slide.append(box);
  if (!clipboardData!.types.includes(OWN_COPY_TYPE)) normalizePastedForDocument(content, box);
  box.append(content);
  beginInTime(box, slide);
  box.remove();
  box.removeAttribute(OVERLAY_ATTR);
  return [box.outerHTML];
}

const BOX = '[data-lumivex-slide] > [data-lumivex-box]';

/** Answers the boxes that are on the clipboard now. */
function takeBoxes(event: ClipboardEvent): Element[] {
  const target = elementOf(event.target);
  const isForText = textEditing.editingElement() || !getSelection()!.isCollapsed;
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || isForText || isForTool(event)) return [];
  if (target?.closest('input, textarea, select')) return [];
  const selected = multiSelectedElements.length
    ? multiSelectedElements
    : selectedElement
      ? [selectedElement]
      : [];
  const boxes = selected.filter((el) => el.isConnected && el.matches(BOX));
  if (!boxes.length || boxes.length < selected.length) return [];
  event.clipboardData!.setData('text/html', keepCopies(boxes));
  event.clipboardData!.setData('text/plain', boxes.flatMap(linesOf).join('\n'));
  event.preventDefault();
  return boxes;
}

/** Without the prompts of what was never written. */
function linesOf(box: Element): string[] {
  if (box.querySelector(`[${PLACEHOLDER_TEXT_ATTR}]`)) return [];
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
