// One person deletes a paragraph, or a whole slide, while another is writing in it. What was just written is left without
// a home: bare letters in the middle of the page. It gets back what it stood in, and nothing else of that comes back.
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { smallestEdit } from './smallest-edit.ts';

/** The splices that house such words of `now`, from its end to its start. `before` is the page before the deletion came. */
export function houseWords(before: string, now: string): TextSplice[] {
  const edit = smallestEdit(before, now);
  if (!edit?.insert.trim() || !edit.deleteCount) return [];
  // Both texts may begin or end alike in the middle of a tag.
  const index = isInTag(before, edit.index) ? before.lastIndexOf('<', edit.index) : edit.index;
  const end = edit.index + edit.deleteCount;
  const tail = isInTag(before, end) ? before.indexOf('>', end) + 1 - end : 0;
  const removed = before.slice(index, end + tail);
  const arrived = now.slice(index, edit.index + edit.insert.length + tail);
  // Other changes may have come with it: the words stand before the next element.
  const next = [...arrived.matchAll(/<[^<>]*>?/g)].find(([tag]) => !FORMATTING.test(tag));
  const insert = arrived.slice(0, next?.index);
  const tags = [...insert.matchAll(/<[^<>]*>/g)];
  const [words] = insert.match(/[^<>\s](?:[^<>]*[^<>\s])?(?=\s*(?:<|$))/) ?? [];
  if (/^[^<]*>/.test(insert)) return [];
  const withoutTags = tags
    .map((tag) => ({ index: index + tag.index, deleteCount: tag[0].length, insert: '' }))
    .reverse();
  if (!words) return openTags(insert).length > 0 ? withoutTags : [];
  const at = removed.lastIndexOf(words);
  // An element that only became another one still has its id.
  const around = (at < 0 ? [] : openTags(removed.slice(0, at)))
    .filter((tag) => !FORMATTING.test(tag))
    .map((tag) => tag.replace(ID_IN_TAG, (id) => (now.includes(id) ? '' : id)));
  if (!around.some((tag) => TEXT_BLOCK.test(tag)) || isInTextBlock(now, index)) return [];
  const ends = around.map((tag) => `</${/^<([^\s>]+)/.exec(tag)![1]}>`).reverse();
  const [from, to] = [insert.length - insert.trimStart().length, insert.trimEnd().length];
  return [
    { index: index + to, deleteCount: 0, insert: ends.join('') },
    ...withoutTags,
    { index: index + from, deleteCount: 0, insert: around.join('') },
  ];
}

/** A step from one text to the next, as a shared text tells it. */
export interface TextStep {
  retain?: number;
  insert?: unknown;
  delete?: number;
}

/**
 * Several changes may have come at once. Answers, for each that left words between two deletions, the text as it is `now`
 * but without this change.
 */
export function withoutDeletions(before: string, now: string, steps: readonly TextStep[]): string[] {
  const texts: string[] = [];
  let [was, is] = [0, 0];
  let change: { was: number; is: number; wasEnd: number; isEnd: number; leftWords: boolean } | null = null;
  const end = () => {
    if (change?.leftWords)
      texts.push(now.slice(0, change.is) + before.slice(change.was, change.wasEnd) + now.slice(change.isEnd));
    change = null;
  };
  for (const step of steps) {
    const kept = step.retain ?? 0;
    if (kept > 0) {
      const tags = now.slice(is, is + kept).match(/<[^<>]*>?|>/g) ?? [];
      if (!tags.every((tag) => FORMATTING.test(tag))) end();
    } else {
      const isDeletion = step.delete !== undefined;
      change ??= { was, is, wasEnd: was, isEnd: is, leftWords: false };
      if (isDeletion && now.slice(change.isEnd, is).trim()) change.leftWords = true;
    }
    was += kept + (step.delete ?? 0);
    is += kept + (typeof step.insert === 'string' ? step.insert.length : 0);
    if (change && !kept) [change.wasEnd, change.isEnd] = [was, is];
  }
  end();
  return texts.reverse();
}

const FORMATTING = /^<\/?(?:a|b|code|del|em|i|ins|mark|s|small|span|strong|sub|sup|u)[\s>]/i;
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
