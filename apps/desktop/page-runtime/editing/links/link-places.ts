/** The places inside a document that a link can lead to, and the way back into the text when a link is finished. */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { rangeFromTextOffsets, type TextOffsets } from '../../core/ai-edits/text-offsets.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { caretContextFor } from '../session/text-hosts.ts';

export interface DocLinkPlace {
  name: string;
  /** "#" and the id of what it leads to. */
  href: string;
  kind: 'heading' | 'bookmark';
}

/** In document order. */
export function docLinkPlaces(): DocLinkPlace[] {
  const places: DocLinkPlace[] = [];
  try {
    for (const el of document.querySelectorAll(GOALS)) {
      const id = el.id || getElementId(el);
      if (!id || el.closest(NO_GOALS)) continue;
      const kind = el.hasAttribute('data-lx-anchor') ? 'bookmark' : 'heading';
      const name = kind === 'bookmark' ? bookmarkName(el) : shortened(el.textContent, 60);
      if (name) places.push({ name, href: `#${id}`, kind });
    }
  } catch (error) {
    console.warn('[link] places unread', cut(error));
  }
  return places;
}

/**
 * Puts the caret behind a node, or the selection back to where it was in the fallback. Outside texts with a free caret
 * nothing happens.
 */
export function __returnCaretFromLinkDialog(
  node: Node | null,
  fallback: Element | null,
  offsets?: TextOffsets | null,
): void {
  try {
    const anchor = node?.isConnected ? (node instanceof Element ? node : node.parentElement) : fallback;
    if (!anchor?.isConnected || !caretContextFor(anchor)) return;
    const open = () => anchor.closest<HTMLElement>('[contenteditable="true"]');
    if (!open()) documents.armDocumentWritingSurface();
    const host = open();
    if (!host) return;
    writeAt(host);
    let range: Range | null = null;
    if (node?.isConnected) {
      range = document.createRange();
      range.setStartAfter(node);
      range.collapse(true);
    } else if (fallback?.isConnected && offsets) {
      range = rangeFromTextOffsets(fallback, offsets.start, offsets.end);
    }
    if (!range) return;
    getSelection()?.removeAllRanges();
    getSelection()?.addRange(range);
  } catch (error) {
    console.warn('[link-dialog] caret not returned', cut(error));
  }
}

const GOALS = '[data-lx-doc-tab] :is(h1, h2, h3, h4, h5, h6, a[data-lx-anchor])';
const NO_GOALS = `nav[data-lx-toc], [${OVERLAY_ATTR}], [data-lx-object]`;
const HOLDS_BOOKMARK = 'p, li, h1, h2, h3, h4, h5, h6, td, th, blockquote';

function bookmarkName(bookmark: Element): string {
  const label = bookmark.getAttribute('data-lx-anchor-label')?.trim();
  const around = bookmark.closest(HOLDS_BOOKMARK) ?? bookmark.parentElement;
  return label || shortened(around?.textContent ?? '', 48) || tr('toolDialogs.link.bookmark');
}

/** At most so many letters, an ellipsis included. */
function shortened(text: string, most: number): string {
  const words = oneLine(text);
  return words.length > most ? `${words.slice(0, most - 1)}…` : words;
}

function cut(error: unknown): string {
  return String((error as Error)?.message ?? error).slice(0, 120);
}
