/** Places in a document that have a name, and fields that tell where something is or which number it has. */

import {
  BOOKMARK_ATTR,
  BOOKMARK_LABEL_ATTR,
  CAPTION_ATTR,
  FIELD_ATTR,
  FIELD_REF_ATTR,
} from '#shared/documents/document-markup.ts';
import type { ReferenceChoice } from '#shared/documents/tool-commands.ts';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { TEXT_BLOCK } from '../../core/history/history-caret.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { caretBehind, changeAtCaret, insertInLine, putInLine } from '../writing/at-caret.ts';
import { idOf } from './contents.ts';
import { fillNumberOfFields, fillPageOfFields } from './fields.ts';

/** Names the selected words, or the place of the caret. */
export function insertBookmark(label: string): void {
  const name = oneLine(label);
  if (!name) return;
  changeAtCaret('Bookmark', (range) => {
    const bookmark = document.createElement('a');
    bookmark.setAttribute(BOOKMARK_ATTR, '');
    bookmark.setAttribute(BOOKMARK_LABEL_ATTR, name);
    bookmark.id = getOrAssignElementId(bookmark);
    const isInOneText = range.startContainer === range.endContainer && range.startContainer instanceof Text;
    if (isInOneText && !range.collapsed) range.surroundContents(bookmark);
    else {
      range.collapse(true);
      range.insertNode(bookmark);
    }
    caretBehind(bookmark);
  });
}

/** The target is named by its `id` or its element id. */
export function insertReference({ kind, id }: ReferenceChoice): void {
  const target = document.getElementById(id) ?? elementsHolding(document, id)[0];
  if (!target || (kind !== 'number-of' && kind !== 'page-of')) return;
  const field = document.createElement('span');
  field.setAttribute(FIELD_ATTR, kind);
  field.setAttribute(FIELD_REF_ATTR, idOf(target as HTMLElement));
  field.setAttribute('contenteditable', 'false');
  if (kind === 'page-of') {
    insertInLine(field, 'Reference');
    fillPageOfFields();
    return;
  }
  changeAtCaret('Reference', (range) => {
    range.collapse(false);
    putInLine(range, field);
    const word = captionWord(target);
    if (!wordsBefore(field).toLowerCase().endsWith(word.toLowerCase())) field.before(`${word} `);
    caretBehind(field);
    aiPartner.leaveInline(field);
  });
  fillNumberOfFields();
}

/** What its caption calls it, in the language of the text: "Figure". The stylesheet of documents knows it. */
function captionWord(target: Element): string {
  const caption = target.closest(CAPTION) ?? target.querySelector(CAPTION);
  const isTable = caption?.getAttribute(CAPTION_ATTR) === 'table';
  const said = getComputedStyle(caption ?? target).getPropertyValue(
    isTable ? '--lx-word-table' : '--lx-word-figure',
  );
  return said.replaceAll(/^\s*["']|["']\s*$/g, '') || (isTable ? 'Table' : 'Figure');
}

const CAPTION = `[${CAPTION_ATTR}]`;

function wordsBefore(el: Element): string {
  const line = document.createRange();
  line.setStart(el.closest(TEXT_BLOCK) ?? el.parentElement!, 0);
  line.setEndBefore(el);
  return line.toString().trimEnd();
}
