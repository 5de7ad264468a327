// Follows a small change of the page's text in the copy without reading the whole page again: a collaborator's keystroke
// costs the paragraph that it was typed in. The proof is the text itself, which the copy must write afterwards.

import { becomeLike } from '#shared/page/dom/become-like.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR, UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { authoredBodySignature } from './authored-signature.ts';
import { holdersOf, soleHolder } from './id-index.ts';
import type { SourceDocument } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { pageText } from './write-page.ts';

/**
 * Makes the copy, which writes `shown`, write `next`. "untouched": this is no visible change of a few blocks.
 * "spoiled": the copy was changed and says something else; it must be read anew.
 */
export function patchFromText(
  copy: SourceDocument,
  shown: string,
  next: string,
): 'patched' | 'untouched' | 'spoiled' {
  const { doc } = copy;
  const blocks = changedBlocks(shown, next);
  if (!blocks || /contenteditable(?!="false")|<table\b/i.test(blocks.after)) return 'untouched';
  const [was, will] = [parsed(doc, blocks.before), parsed(doc, blocks.after)];
  const [first, last] = [was.firstElementChild, was.lastElementChild].map(
    (el) => el && soleHolder(doc, elementIdOf(el) ?? ''),
  );
  const ids = [...will.querySelectorAll('*')]
    .filter((el) => !UNIDENTIFIED_ELEMENTS.has(el.localName))
    .map(elementIdOf);
  // What has no id gets one only when the page is read.
  if (!first || first.parentNode !== last?.parentNode || !ids.every(Boolean)) return 'untouched';
  if (authoredBodySignature(was) === authoredBodySignature(will)) return 'untouched';

  beforeChange(doc);
  if (first === last && will.childNodes.length === 1 && will.firstElementChild) {
    becomeLike(first, will.firstElementChild);
  } else {
    while (first !== last && first.nextSibling && first.nextSibling !== last) first.nextSibling.remove();
    if (first !== last) last.remove();
    first.replaceWith(...will.childNodes);
  }
  const areIdsApart = ids.every((id) => holdersOf(doc, id!).length === 1);
  return areIdsApart && pageText(copy) === next ? 'patched' : 'spoiled';
}

const BLOCK_START = new RegExp(`<(?:p|h[1-6]|li)\\s[^<>]*${ELEMENT_ID_ATTR}=`, 'g');
const BLOCK_END = /<\/(?:p|h[1-6]|li)>/g;
/** How far from the change its blocks may begin and end, and how long it may be. */
const REACH = 20_000;

/** The markup of the paragraphs, headings or list rows in which the two texts differ. */
function changedBlocks(shown: string, next: string): { before: string; after: string } | null {
  const edit = computeMinimalEdit(shown, next);
  if (!edit || edit.deleteCount + edit.insert.length > REACH) return null;
  const from = Math.max(0, edit.index - REACH);
  const editEnd = edit.index + edit.deleteCount;
  const near = shown.slice(from, editEnd + REACH);
  const start = [...near.matchAll(BLOCK_START)].findLast(({ index }) => from + index <= edit.index)?.index;
  const endOf = (tag: RegExpExecArray) => from + tag.index + tag[0].length;
  const end = [...near.matchAll(BLOCK_END)].map(endOf).find((at) => at >= editEnd && at > from + (start ?? 0));
  if (start === undefined || end === undefined) return null;
  return {
    before: shown.slice(from + start, end),
    after: next.slice(from + start, end + next.length - shown.length),
  };
}

function parsed(doc: Document, html: string): Element {
  const holder = doc.createElement('div');
  holder.innerHTML = html;
  return holder;
}
