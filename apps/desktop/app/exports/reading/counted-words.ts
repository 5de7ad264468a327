// The words that stylesheets write into a document: the names and numbers of its captions, notes and equations. Its
// contents become a list.
import { captionWords } from '#shared/documents/caption-words.ts';
import {
  CAPTION_ATTR,
  DOC_TAB_ATTR,
  FIELD_ATTR,
  FIELD_REF_ATTR,
  FOOTNOTE_ATTR,
  FOOTNOTE_NOTE_ATTR,
  FOOTNOTES_ATTR,
  TOC_ATTR,
  TOC_LEVEL_ATTR,
} from '#shared/documents/document-markup.ts';

/** On an equation that counts, once `writeCountedWords` has run: its number. */
export const EQUATION_NUMBER_ATTR = 'data-lx-equation-number';

/**
 * Equations are counted through the whole document, captions and notes afresh in each tab. It may
 * run just once on a document, as a second run would put another name before each figure and table
 * caption.
 */
export function writeCountedWords(doc: Document): void {
  let equations = 0;
  // An equation with its own tag gets an empty number and doesn't move the count: of three where
  // the second is tagged, the attributes become "1", "" and "2".
  for (const el of doc.querySelectorAll(`[${EQUATION_NUMBER_ATTR}]`)) {
    // One with a tag of its own says that in its formula.
    el.setAttribute(EQUATION_NUMBER_ATTR, el.querySelector('.tml-tag') ? '' : String(++equations));
  }
  const tabs = doc.querySelectorAll(`[${DOC_TAB_ATTR}]`);
  // A document without tabs is treated as one tab, its body.
  for (const tab of tabs.length ? tabs : [doc.body]) {
    nameCaptions(tab);
    numberNotes(tab);
    for (const nav of tab.querySelectorAll(`nav[${TOC_ATTR}]`)) nav.replaceWith(contentsList(nav));
  }
}

function nameCaptions(tab: Element): void {
  const [figure, table] = captionWords(languageOf(tab));
  const numbers = new Map<Element, number>();
  for (const [kind, word] of Object.entries({ figure, table })) {
    for (const [at, caption] of tab.querySelectorAll(`figcaption[${CAPTION_ATTR}="${kind}"]`).entries()) {
      numbers.set(caption, at + 1);
      const name = tab.ownerDocument.createElement('strong');
      name.textContent = `${word} ${at + 1}.`;
      caption.prepend(name, ' ');
    }
  }
  // Targets are looked up in the whole document, but the map holds the captions of this tab alone,
  // so a reference into another tab keeps the text it has. The captions must all be numbered
  // first, as a reference may stand before its caption.
  for (const field of tab.querySelectorAll(`[${FIELD_ATTR}="number-of"][${FIELD_REF_ATTR}]`)) {
    const target = tab.ownerDocument.getElementById(field.getAttribute(FIELD_REF_ATTR)!);
    const caption = target?.matches(CAPTION) ? target : target?.querySelector(CAPTION);
    const number = caption && numbers.get(caption);
    if (number) field.textContent = String(number);
  }
}

const CAPTION = `figcaption[${CAPTION_ATTR}]`;

function languageOf(tab: Element): string {
  return tab.closest('[lang]:not([lang=""])')?.getAttribute('lang') ?? '';
}

/** The notes stand in the order of their marks, behind a line. */
function numberNotes(tab: Element): void {
  // A mark with text of its own keeps it and still takes up a place: an empty mark, "*" and
  // another empty mark become 1, * and 3.
  for (const [at, mark] of tab.querySelectorAll(`[${FOOTNOTE_ATTR}]`).entries()) {
    if (!mark.textContent?.trim()) mark.textContent = String(at + 1);
  }
  for (const region of tab.querySelectorAll(`[${FOOTNOTES_ATTR}]`)) {
    const list = tab.ownerDocument.createElement('ol');
    // Notes leave the region as they are moved, so the text found in it afterwards is what belongs
    // to no note.
    for (const note of region.querySelectorAll(`[${FOOTNOTE_NOTE_ATTR}]`)) {
      const row = list.appendChild(tab.ownerDocument.createElement('li'));
      row.append(...note.childNodes);
      note.remove();
    }
    if (list.children.length) region.before(tab.ownerDocument.createElement('hr'), list);
    if (!region.textContent?.trim()) region.remove();
  }
}

/** Without the pages, which are other ones in another program. */
function contentsList(nav: Element): Element {
  const doc = nav.ownerDocument;
  const root = doc.createElement('ul');
  // The lists that can still take an entry, outermost first; level 0 means that the root has had
  // none yet. With levels 2, 3, 1, the 2 sets the level of the root, the 3 opens a list in the
  // last item, and the 1 closes that list and lowers the root to 1.
  const open = [{ level: 0, list: root }];
  for (const entry of nav.querySelectorAll('a[href]')) {
    for (const page of entry.querySelectorAll(`[${FIELD_ATTR}]`)) page.remove();
    const level = Number(entry.getAttribute(TOC_LEVEL_ATTR)) || 1;
    while (open.length > 1 && open.at(-1)!.level > level) open.pop();
    const above = open.at(-1)!;
    if (above.level && above.level < level) {
      const list = doc.createElement('ul');
      above.list.lastElementChild!.append(list);
      open.push({ level, list });
    } else above.level = level;
    open.at(-1)!.list.appendChild(doc.createElement('li')).textContent = entry.textContent;
  }
  return root;
}
