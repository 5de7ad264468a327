/**
 * Captions that count themselves. A picture gets a figure around it, a table its own caption, so that the two stay
 * together wherever they go. The stylesheet of documents writes the numbers.
 *
 *   <figure><img …><figcaption data-lx-caption="figure">The old harbour</figcaption></figure>
 *   <table><caption><figcaption data-lx-caption="table">Prices</figcaption></caption>…</table>
 */
import { CAPTION_ATTR } from '#shared/documents/document-markup.ts';
import { wholePicture } from '../../canvas/dragging/flow-drag.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { lineBehind } from '../../editing/caret/landing-caret.ts';
import { caretInTab } from '../../editing/session/document-places.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { changeAtCaret } from '../writing/at-caret.ts';
import { fillNumberOfFields } from './fields.ts';

/** Gives the selected picture, figure or table a caption, and puts the caret into it. One that is there is only entered. */
export function insertCaption(): void {
  const object = captionedObject();
  if (!object?.closest(DOC_TAB)) {
    showToast(tr('toolDialogs.caption.none'));
    return;
  }
  changeAtCaret('Caption', () => {
    const caption = object.querySelector(CAPTION) ?? addCaption(object);
    getSelection()?.selectAllChildren(caption);
    if (caption.textContent) getSelection()?.collapseToEnd();
  });
  fillNumberOfFields();
}

/** Enter in a caption goes on below what it belongs to. Answers whether the caret was in one. */
export function leaveCaption(event: KeyboardEvent): boolean {
  if (event.key !== 'Enter' || event.shiftKey || event.ctrlKey || event.metaKey || event.altKey) return false;
  const selection = getSelection();
  const caption = elementOf(selection?.anchorNode)?.closest('figcaption, caption');
  const object = caption?.closest('figure, table');
  if (!selection?.isCollapsed || !object) return false;
  return changeAtCaret('Line', () => {
    selection.collapse(lineBehind(object), 0);
  });
}

const CAPTION = `figcaption[${CAPTION_ATTR}]`;
const PICTURE = 'img, picture, svg, video, canvas, iframe';

/** What is selected, as an element or as a letter, or what the caret stands in. */
function captionedObject(): HTMLElement | null {
  const range = caretInTab();
  const chosen = selectedElement?.isConnected
    ? selectedElement
    : (range?.startContainer.childNodes[range.startOffset] ?? null);
  const picture = chosen instanceof Element ? (chosen.closest(PICTURE) ?? chosen.querySelector(PICTURE)) : null;
  const place = elementOf(chosen) ?? elementOf(range?.startContainer);
  const object = picture?.closest('figure') ?? picture ?? place?.closest('figure, table');
  return (object as HTMLElement | null | undefined) ?? null;
}

function addCaption(object: HTMLElement): Element {
  const caption = document.createElement('figcaption');
  const isTable = object.localName === 'table';
  caption.setAttribute(CAPTION_ATTR, isTable ? 'table' : 'figure');
  caption.append(document.createElement('br'));
  if (isTable) {
    const holder = (object as HTMLTableElement).createCaption();
    if (holder.textContent?.trim()) caption.replaceChildren(...holder.childNodes);
    holder.replaceChildren(caption);
  } else if (object.localName === 'figure') object.append(caption);
  else figureAround(wholePicture(object)).append(caption);
  return caption;
}

/** A figure can't stand in a line: it takes the place of a paragraph that holds nothing else, or follows it. */
function figureAround(picture: HTMLElement): HTMLElement {
  const figure = document.createElement('figure');
  const line = picture.closest('p, h1, h2, h3, h4, h5, h6, li, blockquote, td, th');
  if (!line) picture.replaceWith(figure);
  else if (
    !line.textContent?.trim() &&
    [...line.querySelectorAll(PICTURE)].every((other) => picture.contains(other))
  ) {
    if (line.matches('li, td, th, blockquote')) line.replaceChildren(figure);
    else line.replaceWith(figure);
  } else if (line.matches('li, td, th, blockquote')) line.append(figure);
  else line.after(figure);
  figure.append(picture);
  return figure;
}
