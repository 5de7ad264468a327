/** What is copied from a document goes to the clipboard as its author wrote it, without marks of the editor. */
import { nameMediaWholly } from '#shared/page/dom/travelling-media.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { cleanEditorChromeFrom } from '../../core/operations/clean-markup.ts';
import { unwrapFindMarks } from '../review/find-marks.ts';
import { BESIDE_TEXT } from '../session/text-hosts.ts';
import { isBareCopy } from '../session/typed-ids.ts';
import { takeNotesAlong } from './copied-notes.ts';
import { noteCopied } from './cut-lines.ts';
import { isLedTo } from './document-paste.ts';
import { areWholeLines, endsWithinLine, linesAbove, wholeLine, wordsAboveRows } from './whole-lines.ts';

/** Says that the markup beside it comes from a page of ours, whose styles are all chosen, and whether it ends a line, or within one. */
export const OWN_COPY_TYPE = 'application/x-lumivex-page';
export const ENDS_LINE = 'lines';
export const ENDS_WITHIN_LINE = 'part';

/** Answers whether the copy was written here. */
export function writeDocClipboard(event: ClipboardEvent, host: Element): boolean {
  if (event.defaultPrevented || !event.clipboardData || !writeSelection(event.clipboardData, host))
    return false;
  event.preventDefault();
  return true;
}

/** The same for words that are dragged. */
export function writeSelection(data: DataTransfer, host: Element): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return false;
  const range = selection.getRangeAt(0);
  if (!host.contains(range.commonAncestorContainer)) return false;
  const lines = linesAbove(range);
  const html = cleanSelectionHtml(lines ?? range);
  if (!html) return false;
  noteCopied(html, host);
  data.setData('text/html', html);
  data.setData('text/plain', selection.toString());
  const isWhole = lines !== null || areWholeLines(range);
  data.setData(OWN_COPY_TYPE, isWhole ? ENDS_LINE : endsWithinLine(range) ? ENDS_WITHIN_LINE : '1');
  return true;
}

/** The selected content within the marks that apply to it; null when nothing is selected. */
export function cleanSelectionHtml(range: Range): string | null {
  if (range.collapsed) return null;
  let content: DocumentFragment | Element = range.cloneContents();
  for (
    let at = elementOf(range.commonAncestorContainer);
    at && GOES_ALONG.has(at.localName);
    at = at.parentElement
  ) {
    const mark = at.cloneNode(false) as Element;
    mark.append(content);
    content = mark;
  }
  const line = wholeLine(range);
  const id = line && getElementId(line);
  if (id) {
    const words = document.createElement('span');
    words.setAttribute(ELEMENT_ID_ATTR, id);
    const all = document.createDocumentFragment();
    all.append(content);
    words.append(...wordsAboveRows(all));
    // Words that had come here from other lines are this one's by now.
    for (const span of words.querySelectorAll('span'))
      if (isBareCopy(span) && !isLedTo(span)) span.replaceWith(...span.childNodes);
    all.prepend(words);
    content = all;
  }
  const holder = document.createElement('template').content.ownerDocument.createElement('div');
  holder.append(content);
  for (const chrome of holder.querySelectorAll(`[${OVERLAY_ATTR}]`)) chrome.remove();
  unwrapFindMarks(holder);
  // Whoever chooses all doesn't mean the headers; notes go with their marks.
  const margins = [...holder.children].filter((el) => el.matches(BESIDE_TEXT));
  if (margins.length < holder.childElementCount) for (const margin of margins) margin.remove();
  for (const el of holder.querySelectorAll('*')) cleanEditorChromeFrom(el);
  nameMediaWholly(holder, location.href);
  takeNotesAlong(holder);
  return holder.innerHTML || null;
}

/** Marks of a line, and what rows and cells are nothing without. */
const GOES_ALONG = new Set(
  (
    'a abbr b cite code del dfn em font i ins kbd mark q s samp small span strike strong sub sup u ' +
    'ul ol table thead tbody tfoot tr'
  ).split(' '),
);
