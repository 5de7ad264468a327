/**
 * Others have joined the paragraph in which the person wrote to the one before it, or have split it. The words stand in
 * another paragraph now, and undo has to look for them there.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import type {
  ElementDeleteEntry,
  ElementInsertEntry,
  TextEditEntry,
  UndoEntry,
} from '#shared/page/edit-operation.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { idOfMarkup } from '../../collaboration/blocks.ts';
import { remoteGeneration } from '../../collaboration/report-stamp.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { opOuterHTML } from '../../operations/outer-markup.ts';

/** Learns from how a newer version of the page has changed what was shown. */
export function noteMovedBlocks(changes: readonly MutationRecord[]): void {
  for (const { addedNodes, removedNodes, previousSibling } of changes) {
    const before = previousSibling && elementBefore(previousSibling);
    let previous = before && elementIdOf(before);
    for (const node of addedNodes) {
      const id = node instanceof Element && elementIdOf(node);
      if (!id) continue;
      arrived.set(id, remoteGeneration());
      if (joined.has(id)) partedAgain.add(id);
      if (previous && (node as Element).matches(PARAGRAPH))
        cameBehind.set(id, { previous, text: node.textContent! });
      previous = id;
    }
    for (const node of removedNodes) {
      const id = node instanceof Element && elementIdOf(node);
      // Of a sorted sheet thousands of rows have only gone elsewhere.
      if (!id || !before || node.isConnected || liveElementsByIds([id]).length) continue;
      // A line above that has said the same all along has taken nothing in.
      if (!holdsWordsOf(before, node) || !hasChanged(before, changes)) {
        joined.delete(id);
        continue;
      }
      joined.set(id, before);
      partedAgain.delete(id);
    }
  }
}

/** Whether others have brought that element since the page was at this version. */
export function hasArrivedSince(id: string, generation: number): boolean {
  return (arrived.get(id) ?? 0) > generation;
}

/** Whether others have parted it from that one, which read like this: it came right behind it, mostly with the same words. */
export function wasPartedFrom(id: string, previous: string, html: string): boolean {
  const part = cameBehind.get(id);
  if (part?.previous !== previous) return false;
  const known = new Set(wordsIn(textOf(html)));
  const words = wordsIn(part.text);
  return words.filter((word) => known.has(word)).length * 2 > words.length;
}

/** The element that holds the words of a gone one; null when they are gone, too. */
export function joinedInto(id: string): Element | null {
  let el = joined.get(id);
  for (const seen = new Set<Element>(); el && !el.isConnected && !seen.has(el); ) {
    seen.add(el);
    const next = elementIdOf(el);
    el = next ? (liveElementsByIds([next])[0] ?? joined.get(next)) : undefined;
  }
  return el?.isConnected ? el : null;
}

/**
 * The paragraph at whose end the words were left that stand in `written` and not in `wanted`: others had joined this one
 * to it, and since then it has been parted from it again behind those words.
 */
export function leftBefore(
  el: Element,
  written: Element,
  wanted: Element,
): { el: Element; words: string } | null {
  const id = elementIdOf(el);
  const before = id ? joinedInto(id) : null;
  const edit = before && computeMinimalEdit(written.innerHTML, wanted.innerHTML);
  if (!edit?.deleteCount || edit.insert || before === el) return null;
  const words = written.innerHTML.slice(edit.index, edit.index + edit.deleteCount);
  const isCertain = /[^\s<>]{2}/.test(words.replaceAll('&nbsp;', ' ')) && !/[<>]/.test(words);
  return isCertain && before!.innerHTML.endsWith(words) && !el.innerHTML.includes(words)
    ? { el: before!, words }
    : null;
}

/** The paragraphs behind this one to which words have gone that stand in `written` and not in `wanted`. */
export function splitFrom(el: Element, written: Element, wanted: Element): Element[] {
  const [text, without] = [written.textContent, wanted.textContent];
  const edit = computeMinimalEdit(text, without);
  if (!edit?.deleteCount) return [];
  const end = edit.index + edit.deleteCount;
  // Any of the words may begin a paragraph now; what follows them there must be the same, too.
  const starts = [...text.slice(edit.index, end).matchAll(/\S+/g)].map(({ index }) => edit.index + index);
  const beginnings = starts.map((start) => {
    const most = wordsIn(text.slice(start, end)).length + 1;
    return wordsIn(text.slice(start)).slice(0, most).join(' ');
  });
  const [withTwoBefore] = text.slice(0, end).match(/\S+\s+\S+\s*\S*$/) ?? [];
  const [first, last] = [text.slice(0, edit.index).search(/\S*$/), end + text.slice(end).search(/\s|$/)];
  const touched = wordsIn(text.slice(first, last)).join(' ');
  // What reads like them further down are words of others, as long as they stand where they were written.
  const own = wordsIn(text.slice(edit.index, end)).join(' ');
  if ([touched, own].some((words) => standsWholeIn(el.textContent, text, words))) return [];
  const found: Element[] = [];
  for (let at = behind(el); at && arrived.has(elementIdOf(at) ?? ''); at = behind(at)) {
    const now = `${wordsIn(at.textContent).join(' ')} `;
    const isBegun = beginnings.some((words) => now.startsWith(`${words} `));
    const isWhole = touched.length > 2 && ` ${now}`.includes(` ${touched} `);
    if (isBegun || isWhole || (withTwoBefore && now.includes(wordsIn(withTwoBefore).join(' ')))) found.push(at);
  }
  return found;
}

/** A script of the page may have put something around each paragraph. */
function behind(el: Element): Element | null {
  return el.nextElementSibling ?? el.parentElement?.nextElementSibling ?? null;
}

/** Whether the text holds these words as often as it did when it was written. */
function standsWholeIn(now: string, written: string, words: string): boolean {
  const [there, was] = [now, written].map(
    (text) => ` ${wordsIn(text).join(' ')} `.split(` ${words} `).length - 1,
  ) as [number, number];
  return words !== '' && was > 0 && there >= was;
}

/** The paragraph that the person has joined to another by this operation. */
export function joinedBy(join: UndoEntry, operations: readonly UndoEntry[]): ElementDeleteEntry | null {
  if (join.type !== 'textEdit') return null;
  const { previousOuterHTML, newOuterHTML } = join;
  const deletions = operations.filter((operation) => operation.type === 'elementDelete');
  return (
    deletions.find(({ deletedOuterHTML }) => holdsMore(newOuterHTML, previousOuterHTML, deletedOuterHTML)) ??
    null
  );
}

/**
 * Others had joined that paragraph to another one before they heard that the person deletes it: its words are there, or in what has been
 * parted from that since. Some may have been changed.
 */
export function standsInAnother({ deletedOuterHTML }: ElementDeleteEntry): boolean {
  const id = idOfMarkup(deletedOuterHTML);
  const into = id && !partedAgain.has(id) ? joinedInto(id) : null;
  const words = into ? wordsIn(textOf(deletedOuterHTML)) : [];
  const there = into ? plain(textFrom(into)) : '';
  return words.length > 0 && words.filter((word) => there.includes(plain(word))).length * 2 > words.length;
}

/** Others have moved the words of that paragraph on since, or deleted them: it would bring them back a second time. */
export function isMovedOn(
  { elementId }: UndoEntry & { elementId?: string },
  paragraph: ElementDeleteEntry,
): boolean {
  const now = elementId ? (liveElementsByIds([elementId])[0] ?? joinedInto(elementId)) : null;
  const words = new Set(wordsIn(textOf(paragraph.deletedOuterHTML)));
  const still = [...words].filter((word) => now?.textContent.includes(word));
  return still.length < words.size / 2;
}

/**
 * The words of a paragraph that was deleted in the same step as others were changed, and that stand in those now: others have
 * gone on in what the two were joined to, so that the words couldn't be taken out there again.
 */
export function wordsLeftIn(paragraph: ElementDeleteEntry, operations: readonly UndoEntry[]): Set<string> {
  const words = wordsIn(textOf(paragraph.deletedOuterHTML)).filter((word) => word.length > 2);
  const left = new Set<string>();
  const seen = new Set<string>();
  for (const operation of operations) {
    if (operation.type !== 'textEdit' || !operation.elementId || seen.has(operation.elementId)) continue;
    seen.add(operation.elementId);
    const el = liveElementsByIds([operation.elementId])[0] ?? joinedInto(operation.elementId);
    const before = textOf(operation.previousOuterHTML);
    const now = el ? textFrom(el) : '';
    for (const word of words) if (now.includes(word) && !before.includes(word)) left.add(word);
  }
  return left;
}

/** The two paragraphs that the person has made of one. */
export interface Halves {
  operations: readonly [TextEditEntry, ElementInsertEntry];
  first: Element;
  second: Element;
}

/** Null unless others have written in the second half since. */
export function halvesOf(insertion: UndoEntry, operations: readonly UndoEntry[]): Halves | null {
  if (insertion.type !== 'elementInsert') return null;
  const id = idOfMarkup(insertion.insertedOuterHTML);
  const second = id ? liveElementsByIds([id])[0] : undefined;
  const split = operations
    .filter((operation) => operation.type === 'textEdit')
    .find(({ previousOuterHTML, newOuterHTML }) =>
      holdsMore(previousOuterHTML, newOuterHTML, insertion.insertedOuterHTML),
    );
  const first = split?.elementId ? liveElementsByIds([split.elementId])[0] : undefined;
  const isSame = second && stripTransientEditorChrome(opOuterHTML(second)) === insertion.insertedOuterHTML;
  return split && first && second && !isSame ? { operations: [split, insertion], first, second } : null;
}

/** Elements that are gone, by their ids, and the one that each was joined to. */
const joined = new Map<string, Element>();

/** Those of them that have come back since. */
const partedAgain = new Set<string>();

/** The version with which an element came that had not been there, by the element's id. */
const arrived = new Map<string, number>();

/** Such paragraphs by their ids: behind which one they came, and what they said then. */
const cameBehind = new Map<string, { previous: string; text: string }>();
const PARAGRAPH = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre';

function elementBefore(node: Node): Element | null {
  return node instanceof Element ? node : (node as CharacterData).previousElementSibling;
}

function hasChanged(el: Element, changes: readonly MutationRecord[]): boolean {
  return changes.some(({ target, addedNodes }) => el.contains(target) || [...addedNodes].includes(el));
}

function holdsWordsOf(el: Element, gone: Element): boolean {
  const words = plain(gone.textContent);
  return words !== '' && plain(el.textContent).includes(words);
}

/** What an element says, and those behind it that others have brought. */
export function textFrom(el: Element, isTheirs = (id: string) => arrived.has(id)): string {
  let text = el.textContent;
  for (let at = el.nextElementSibling; at && isTheirs(elementIdOf(at) ?? ''); at = at.nextElementSibling)
    text += ` ${at.textContent}`;
  return text;
}

function wordsIn(text: string): string[] {
  return text.match(/[^\s\u200b]+/g) ?? [];
}

function plain(text: string): string {
  return text.replace(/[\s\u200b]+/g, '');
}

/** Whether the words of the third stand in the first, and not in the second. */
function holdsMore(html: string, less: string, part: string): boolean {
  const words = plain(textOf(part));
  return words !== '' && plain(textOf(html)).includes(words) && !plain(textOf(less)).includes(words);
}

function textOf(html: string): string {
  return oneElement(document, html)?.textContent ?? '';
}
