/**
 * Counts what the author wrote in a tab. Each block is counted once and again only when it has changed, so a long document
 * can be counted while somebody types.
 */
import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_MODE_ATTR,
  PAGE_FILL_ATTR,
  PAGE_GAP_ATTR,
} from '#shared/documents/document-markup.ts';
import type { TextCount, WordCountReport } from '#shared/documents/tool-commands.ts';
import { addCounts, countText, NOTHING_COUNTED } from '#shared/documents/word-count.ts';
import { STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';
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
    const copy = tab.cloneNode(true) as Element;
    releaseDetachedCopy(copy);
    for (const el of copy.querySelectorAll(NOT_WRITTEN)) el.remove();
    const holders = [copy, ...copy.querySelectorAll(PARAGRAPHS)].filter((el) => el.matches(PARAGRAPHS));
    const paragraphs = holders.filter((el) => el.textContent?.trim()).length;
    for (const el of copy.querySelectorAll(ENDS_WORD)) el.after(' ');
    return { text: (copy.textContent ?? '').replace(/\s+/g, ' ').trim(), paragraphs };
  } catch {
    return undefined;
  }
}

/** For the tab that is written in, else the one on stage. */
export function docWordCount(): WordCountReport {
  const tab = currentTab();
  const isPaged = tab?.closest('[data-lx-doc]')?.getAttribute(DOC_MODE_ATTR) === 'paged';
  const pages = tab && isPaged ? tab.querySelectorAll(`[${PAGE_GAP_ATTR}]`).length + 1 : null;
  const chosen = caretInTab();
  const selection =
    chosen && !chosen.collapsed && tab?.contains(chosen.startContainer) ? countChosen(chosen) : null;
  return { ...countTab(tab), pages, selection };
}

/** Sends a count soon, while the person wants to see it as they write. */
export function scheduleLiveWordCount(): void {
  if (liveWordCountTimer || !docShellOn || !docTypingPrefsNow().liveWordCount) return;
  liveWordCountTimer = setTimeout(() => {
    liveWordCountTimer = undefined;
    try {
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
  size: number;
  count: TextCount;
}

const counted = new WeakMap<Element, Counted>();

function countTab(tab: Element | null): TextCount {
  let sum: TextCount = NOTHING_COUNTED;
  for (const block of tab?.children ?? [])
    if (!block.matches(NOT_WRITTEN)) sum = addCounts(sum, countBlock(block));
  return sum;
}

function countBlock(block: Element): TextCount {
  const text = block.textContent;
  const size = block.childElementCount && block.getElementsByTagName('*').length;
  const known = counted.get(block);
  if (known && known.text === text && known.size === size) return known.count;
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
  return countText(authored?.text ?? '', authored?.paragraphs || 1);
}
