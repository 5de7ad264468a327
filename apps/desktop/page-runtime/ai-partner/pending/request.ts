/** What the shell is told when an element is to be made: what for, and what stands around its place. */

import type { ElementSurface } from '#shared/page/making/element-job.ts';
import type { ElementKindId } from '#shared/page/making/element-kinds.ts';
import {
  PENDING_ATTR,
  PENDING_DATASET_ATTR,
  PENDING_ID_ATTR,
  PENDING_SOURCE_ATTR,
  type PendingRequest,
} from '#shared/page/making/pending-block.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { describedAs } from './placeholder.ts';

/**
 * The first two count characters, the third counts class names.
 */
const BEFORE = 1500;
const AFTER = 600;
const CLASSES = 12;

/**
 * The block has to stand in the page already, as its siblings, parent and box are read at this
 * moment. The texts before it come nearest first, so they are turned into reading order and cut at
 * the front; those after it are cut at the end. Either way the words nearest to the block stay.
 */
export function pendingRequest(block: HTMLElement, surface: ElementSurface): PendingRequest {
  const before = textsFrom(block, 'previousElementSibling', BEFORE);
  const after = textsFrom(block, 'nextElementSibling', AFTER);
  const { width, height } = block.getBoundingClientRect();
  const dataset = block.getAttribute(PENDING_DATASET_ATTR);
  const source = block.getAttribute(PENDING_SOURCE_ATTR);
  return {
    pendingId: block.getAttribute(PENDING_ID_ATTR)!,
    kind: block.getAttribute(PENDING_ATTR) as ElementKindId,
    description: describedAs(block),
    ...(dataset ? { dataset } : {}),
    ...(source ? { source } : {}),
    surface,
    context: {
      before: before.texts.reverse().join('\n').slice(-BEFORE),
      after: after.texts.join('\n').slice(0, AFTER),
      heading: before.heading || headingAbove(block),
      title: document.title || readableText(document.querySelector('h1')),
      lang: document.documentElement.lang,
      classes: classesAround(block),
      pageHasBoot: [...document.scripts].some(({ text }) => /LXReactiveRuntime\s*\.\s*boot\s*\(/.test(text)),
    },
    geometry: { w: Math.round(width), h: Math.round(height) },
  };
}

/** The words that somebody can read there. */
export function readableText(node: Node | null): string {
  if (!node) return '';
  const walker = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  const texts: string[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode;
    if (text.parentElement?.closest('script, style, template, noscript') || isOverlayElement(text)) continue;
    texts.push(text.nodeValue!);
  }
  return oneLine(texts.join(' '));
}

function textsFrom(block: Element, way: 'previousElementSibling' | 'nextElementSibling', enough: number) {
  const texts: string[] = [];
  let heading = '';
  let gathered = 0;
  // The sum is checked before a text is added, so the last one may go beyond it: 1400 gathered and
  // 400 more make 1800, which the caller cuts.
  for (let at = block[way]; at && gathered < enough; at = at[way]) {
    if (isOverlayElement(at) || at.hasAttribute(PENDING_ATTR)) continue;
    const text = readableText(at);
    if (!text) continue;
    // Walking away from the block, the first heading met is the nearest. Only siblings that are
    // headings themselves count, not those inside a sibling.
    if (!heading && /^H[1-6]$/.test(at.tagName)) heading = text;
    texts.push(text);
    gathered += text.length;
  }
  return { texts, heading };
}

function headingAbove(block: Element): string {
  // The bit is set when the block comes after the heading. The list is in document order, so the
  // last one with readable words is the nearest above.
  const above = [...document.querySelectorAll('h1, h2, h3, h4')].filter(
    (heading) =>
      !isOverlayElement(heading) && heading.compareDocumentPosition(block) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  return above.map(readableText).findLast(Boolean) ?? '';
}

function classesAround(block: Element): string[] {
  const around = [block.previousElementSibling, block.nextElementSibling, block.parentElement];
  const names = around.flatMap((el) => (el && !isOverlayElement(el) ? [...el.classList] : []));
  // Doubles and the editor's own names go before the cut, so they take none of the twelve places:
  // `editing-x` is dropped, `lead` stays.
  return [...new Set(names)].filter((name) => !/^(?:editing|lx-editor|lxk)/.test(name)).slice(0, CLASSES);
}
