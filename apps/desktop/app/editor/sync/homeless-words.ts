// One person deletes a paragraph, or a whole slide, while another is writing in it. What was just written is left without
// a home: bare letters in the middle of the page. It gets back what it stood in, and nothing else of that comes back.
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { smallestEdit } from './smallest-edit.ts';

/** The splices that house such words of `now`, from its end to its start. `before` is the page before the deletion came. */
export function houseWords(before: string, now: string): TextSplice[] {
  const edit = smallestEdit(before, now);
  if (!edit?.insert.trim() || /[<>]/.test(edit.insert)) return [];
  const { index, deleteCount, insert } = edit;
  // Both texts may begin or end alike in the middle of a tag.
  const start = isInTag(before, index) ? before.lastIndexOf('<', index) : index;
  const removed = before.slice(start, before.indexOf('>', index + deleteCount - 1) + 1);
  const words = insert.trim();
  const at = removed.lastIndexOf(words);
  const around = at < 0 ? [] : openTags(removed.slice(0, at));
  if (!around.some((tag) => TEXT_BLOCK.test(tag)) || isInTextBlock(now, index)) return [];
  const from = index + insert.indexOf(words);
  const ends = around.map((tag) => `</${/^<([^\s>]+)/.exec(tag)![1]}>`).reverse();
  return [
    { index: from + words.length, deleteCount: 0, insert: ends.join('') },
    { index: from, deleteCount: 0, insert: around.join('') },
  ];
}

const TEXT_BLOCK = /^<(?:p|h[1-6]|li|td|th|blockquote|pre|figcaption)[\s>]/i;

/** The tags of the elements that are not closed again. */
function openTags(markup: string): string[] {
  const open: string[] = [];
  for (const [tag, slash, name] of markup.matchAll(/<(\/?)([a-z][^\s/>]*)[^>]*>/gi)) {
    if (slash) open.pop();
    else if (!VOID_ELEMENTS.has(name!.toLowerCase())) open.push(tag);
  }
  return open;
}

function isInTextBlock(text: string, at: number): boolean {
  const last = [...text.slice(Math.max(0, at - REACH), at).matchAll(ANY_TEXT_BLOCK)].at(-1);
  return last !== undefined && !last[0].startsWith('</');
}

const ANY_TEXT_BLOCK = /<\/?(?:p|h[1-6]|li|td|th|blockquote|pre|figcaption)(?=[\s>])/gi;
const REACH = 20_000;
