/**
 * Counts what the author wrote in a tab. Each block is counted once and again only when it has changed, so a long document
 * can be counted while somebody types.
 */

import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_MODE_ATTR,
  FLOWS_ATTR,
  PAGE_FILL_ATTR,
  PAGE_GAP_ATTR,
} from '#shared/documents/document-markup.ts';
import type { TextCount, WordCountReport } from '#shared/documents/tool-commands.ts';
import { countText, NOTHING_COUNTED } from '#shared/documents/word-count.ts';
import { OVERLAY_ATTR, STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { releaseDetachedCopy } from '../../core/frame/runtime-chrome.ts';
import { caretInTab, currentTab } from '../../editing/session/document-places.ts';
import { docTypingPrefsNow } from '../../editing/session/typing-preferences.ts';

export interface AuthoredText {
  text: string;
  paragraphs: number;
}

/** Nothing for a missing tab. */
export function docAuthoredText(tab: Element | null): AuthoredText | undefined {
  if (!tab) return undefined;
  try {
    // Works on a copy, since the steps below take elements out and put spaces in.
    const copy = tab.cloneNode(true) as Element;
    releaseDetachedCopy(copy);
    for (const el of copy.querySelectorAll(NOT_WRITTEN)) el.remove();
    // querySelectorAll finds descendants only, so the copy is added by hand: countBlock may pass a
    // single paragraph. The filter drops it again when it is a whole tab.
    const holders = [copy, ...copy.querySelectorAll(PARAGRAPHS)].filter((el) => el.matches(PARAGRAPHS));
    const paragraphs = holders.filter((el) => el.textContent?.trim()).length;
    // Without these spaces the last word of one paragraph, cell or line would run into the first
    // of the next, and two words would count as one.
    for (const el of copy.querySelectorAll(ENDS_WORD)) el.after(' ');
    return { text: oneLine(copy.textContent ?? ''), paragraphs };
  } catch {
    return undefined;
  }
}

/** For the tab that is written in, else the one on stage. */
export function docWordCount(): WordCountReport {
  const tab = currentTab();
  const isPaged = tab?.closest('[data-lx-doc]')?.getAttribute(DOC_MODE_ATTR) === 'paged';
  // One gap parts two pages, so the number is gaps + 1. It is null without a tab, outside paged
  // mode and for a tab that flows.
  const pages =
    tab && isPaged && !tab.hasAttribute(FLOWS_ATTR)
      ? tab.querySelectorAll(`[${PAGE_GAP_ATTR}]`).length + 1
      : null;
  const chosen = caretInTab();
  const selection =
    chosen && !chosen.collapsed && tab?.contains(chosen.startContainer) ? countChosen(chosen) : null;
  return { ...countTab(tab), pages, selection };
}

/** Sends a count soon, while the person wants to see it as they write. */
export function scheduleLiveWordCount(): void {
  // A waiting timer is not started anew, so steady typing gets a count about every 400 ms instead
  // of waiting for a pause.
  if (liveWordCountTimer || !docShellOn || !docTypingPrefsNow().liveWordCount) return;
  liveWordCountTimer = setTimeout(() => {
    // Cleared before counting, so that a count that fails doesn't block later ones.
    liveWordCountTimer = undefined;
    try {
      // Asked again, because the wish may have been switched off while the timer ran.
      if (docTypingPrefsNow().liveWordCount) postToHost('doc:ui', { live: docWordCount() });
    } catch {
      // The next letter asks again.
    }
  }, LIVE_MS);
}

const LIVE_MS = 400;
const NOT_WRITTEN = `${STRIPPED_ON_SAVE}, [${PAGE_GAP_ATTR}], [${PAGE_FILL_ATTR}], [${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`;
const PARAGRAPHS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre';
const ENDS_WORD = `${PARAGRAPHS}, div, td, th, section, article, figcaption, br`;

let liveWordCountTimer: ReturnType<typeof setTimeout> | undefined;

interface Counted {
  /** The block's text and how many elements are in it, as they were counted. */
  text: string | null;
  /**
   * Finds changes that leave the text the same: "on", a line break and "e" read "one" just as the
   * plain word does, but hold one element more and make two words.
   */
  size: number;
  count: TextCount;
}

/**
 * Outlives a change of tab: on the way back every block is marked as changed, yet those that are
 * the same get their count from here. Weak keys let removed blocks go.
 */
const counted = new WeakMap<Element, Counted>();

/** The tab that was counted last, with what its blocks add to the sum. Those that have changed since are counted again. */
interface FollowedTab {
  tab: Element;
  observer: MutationObserver;
  changed: Set<Element>;
  /**
   * What each block has added to the sum, kept so that exactly this can be taken off again.
   */
  counts: Map<Element, TextCount>;
  sum: TextCount;
  /** A space is counted between two of these. */
  blocksWithWords: number;
}

let followed: FollowedTab | null = null;

function countTab(tab: Element | null): TextCount {
  if (!tab) return NOTHING_COUNTED;
  if (followed?.tab !== tab) followed = follow(tab);
  const { observer, changed, counts } = followed;
  // An observer hears of changes only after the running code has finished. Fetching the waiting
  // records makes a count right that is asked for straight after a change.
  noteChanged(observer.takeRecords());
  for (const block of changed) {
    // The old share comes off before the new one is added. A block not counted before has no
    // share, and addToSum skips it.
    addToSum(followed, counts.get(block), -1);
    counts.delete(block);
    // Blocks that were removed, or are now marked as not written, just lose their share.
    if (block.parentElement !== tab || block.matches(NOT_WRITTEN)) continue;
    const count = countBlock(block);
    counts.set(block, count);
    addToSum(followed, count, 1);
  }
  changed.clear();
  const { sum, blocksWithWords } = followed;
  // Blocks are counted apart, so the spaces between them are missing from the sum. "one", "two"
  // and a table with "a b" give 3 + 3 + 3 characters, and 2 spaces make 11.
  return { ...sum, characters: sum.characters + Math.max(0, blocksWithWords - 1) };
}

function follow(tab: Element): FollowedTab {
  followed?.observer.disconnect();
  const observer = new MutationObserver((records) => {
    noteChanged(records);
    scheduleLiveWordCount();
  });
  // The attributes are watched because they can turn a block into something not written, or back,
  // without touching its text.
  observer.observe(tab, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: [OVERLAY_ATTR, DOC_HEADER_ATTR, DOC_FOOTER_ATTR],
  });
  // All blocks start as changed, so the first count covers the whole tab and later ones just what
  // the observer reports.
  return {
    tab,
    observer,
    changed: new Set(tab.children),
    counts: new Map(),
    sum: NOTHING_COUNTED,
    blocksWithWords: 0,
  };
}

function noteChanged(records: readonly MutationRecord[]): void {
  if (!followed) return;
  const { tab, changed } = followed;
  for (const { target, addedNodes, removedNodes } of records) {
    if (target === tab) {
      // A moved block is among both the removed and the added nodes. The set holds it once, so it
      // is counted once.
      for (const node of [...addedNodes, ...removedNodes]) if (node instanceof Element) changed.add(node);
      continue;
    }
    // Climbs from the changed node to the block directly under the tab. For a node that has left
    // the tab it ends at null, and the removal itself has a record of its own.
    let block: Node | null = target;
    while (block && block.parentNode !== tab) block = block.parentNode;
    if (block instanceof Element) changed.add(block);
  }
}

function addToSum(to: FollowedTab, count: TextCount | undefined, times: 1 | -1): void {
  if (!count) return;
  const { words, characters, charactersNoSpaces, paragraphs } = to.sum;
  // Builds a new object, because sum starts as the shared NOTHING_COUNTED, which must not be
  // altered.
  to.sum = {
    words: words + times * count.words,
    characters: characters + times * count.characters,
    charactersNoSpaces: charactersNoSpaces + times * count.charactersNoSpaces,
    paragraphs: paragraphs + times * count.paragraphs,
  };
  // Empty blocks are left out, so they bring no space between blocks into the count.
  if (count.characters) to.blocksWithWords += times;
}

function countBlock(block: Element): TextCount {
  const text = block.textContent;
  const size = block.childElementCount && block.getElementsByTagName('*').length;
  const known = counted.get(block);
  if (known && known.text === text && known.size === size) return known.count;
  // Inline markup such as bold doesn't part words, so textContent will do. Copying is kept for
  // blocks with breaks, cells, nested paragraphs or parts that aren't written.
  const isPlain = !size || !block.querySelector(`${NOT_WRITTEN}, ${ENDS_WORD}`);
  const authored = isPlain ? plainText(block) : docAuthoredText(block);
  const count = countText(authored?.text ?? '', authored?.paragraphs);
  counted.set(block, { text, size, count });
  return count;
}

/** A block that holds nothing but words needs no copy. */
function plainText(block: Element): AuthoredText {
  const text = block.textContent ?? '';
  return { text, paragraphs: block.matches(PARAGRAPHS) && text.trim() ? 1 : 0 };
}

function countChosen(range: Range): TextCount {
  const holder = document.createElement('div');
  releaseDetachedCopy(holder);
  holder.append(range.cloneContents());
  const authored = docAuthoredText(holder);
  // A selection within one paragraph brings no paragraph element along, so 0 is raised to 1.
  return countText(authored?.text ?? '', authored?.paragraphs || 1);
}
