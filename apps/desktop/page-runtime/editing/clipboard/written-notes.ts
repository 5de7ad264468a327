/**
 * Footnotes as other programs put them on the clipboard: a sign in the text leads to a note below it, and the note begins with one
 * that leads back. They become footnotes of the document, with their words on the way as `copied-notes` has them.
 */
import { FOOTNOTE_ATTR } from '#shared/documents/document-markup.ts';
import { BESIDE_TEXT, DOC_TAB } from '../session/text-hosts.ts';
import { newNoteKey, WORDS_ATTR } from './copied-notes.ts';
import { normalizePastedForDocument } from './document-paste.ts';
import { settleForeignMarkup, wrapLooseLines } from './foreign-markup.ts';
import { linesIn } from './pasted-blocks.ts';

/** Must run while the links still have their names. Elsewhere than in the text of a document, notes stay as they were written. */
export function readWrittenNotes(content: DocumentFragment, destination: Element): void {
  if (!destination.closest(DOC_TAB) || destination.closest(`${BESIDE_TEXT}, pre, code`)) return;
  const pairs = writtenPairs(content);
  const backs = pairs.map(({ back }) => back);
  for (const { sign, back } of pairs) {
    const note = noteAround(back, backs);
    if (!note || note.contains(sign) || note.querySelector(MORE_THAN_LINES)) continue;
    aloneIn(back).remove();
    const words = wordsOf(note, destination);
    takeOut(note);
    const mark = content.ownerDocument.createElement('sup');
    mark.setAttribute(FOOTNOTE_ATTR, newNoteKey());
    mark.setAttribute('contenteditable', 'false');
    mark.setAttribute(WORDS_ATTR, encodeURIComponent(words));
    aloneIn(sign).replaceWith(mark);
  }
}

/** A footnote holds lines of words alone. A note with anything else in it loses nothing where it stands. */
const MORE_THAN_LINES = 'pre, table, figure, img, math, li :is(ul, ol)';

interface WrittenPair {
  sign: Element;
  /** Where the note begins. */
  back: Element;
}

/** "[1]", "iv", "*": chapters that lead to their contents say more. */
const SIGN = /^[[(]?(?:\d{1,4}|[ivxlc]{1,7}|[*†‡§¶]{1,4})[\])]?$/i;

function writtenPairs(content: DocumentFragment): WrittenPair[] {
  const links = [...content.querySelectorAll<HTMLAnchorElement>('a[href^="#"]')].filter(({ textContent }) =>
    SIGN.test(textContent.trim()),
  );
  const named = new Map<string, HTMLAnchorElement>(
    links.flatMap((link) => [link.id, link.name].map((name) => [`#${name}`, link] as const)),
  );
  const goalOf = (link: Element) => named.get(link.getAttribute('href')!);
  return links.flatMap((sign) => {
    const back = goalOf(sign);
    const isNote = back && goalOf(back) === sign && links.indexOf(back) > links.indexOf(sign);
    return isNote ? [{ sign, back }] : [];
  });
}

/** All paragraphs of the note, where they stand in an element of their own. Null when something stands before the sign. */
function noteAround(back: Element, backs: readonly Element[]): Element | null {
  let note = back.closest('p, li, dd, div');
  if (!note?.textContent.trim().startsWith(back.textContent.trim())) return null;
  const holdsOther = (el: Element) => backs.some((other) => other !== back && el.contains(other));
  for (
    let around = note.parentElement;
    around?.firstElementChild === note && !holdsOther(around);
    around = around.parentElement
  )
    note = around;
  return note;
}

/** The raised element that holds nothing else. */
function aloneIn(link: Element): Element {
  const raised = link.closest('sup');
  return raised?.textContent.trim() === link.textContent.trim() ? raised : link;
}

/** A note is one paragraph; others begin lines in it. */
function wordsOf(note: Element, destination: Element): string {
  const words = note.ownerDocument.createDocumentFragment();
  words.append(...note.childNodes);
  settleForeignMarkup(words, new Map());
  normalizePastedForDocument(words, destination);
  wrapLooseLines(words);
  const lines = ([...words.children] as HTMLElement[]).flatMap(linesIn);
  return lines
    .map(({ innerHTML }) => innerHTML.trim())
    .filter(Boolean)
    .join('<br>');
}

/** With the line above the first one, and the list that held the last. */
function takeOut(note: Element): void {
  while (note.previousElementSibling?.matches('hr, br')) note.previousElementSibling.remove();
  const list = note.parentElement;
  note.remove();
  if (list?.childElementCount === 0 && !list.textContent.trim()) list.remove();
}
