// Cuts a document into the pieces that are translated: its text blocks, each with the markup inside, and the titles of its
// tabs.

import { DOC_ATTR, TOC_ATTR } from '#shared/documents/document-markup.ts';
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import type { TranslationSegment } from '#shared/service/doc-tools.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { inBatches } from '../in-batches.ts';

export const TAB_TITLE_ATTR = 'data-lx-doc-tab-title';

export interface SegmentedDocument {
  segments: TranslationSegment[];
  blocks: Map<string, Element>;
  tabTitles: Map<string, Element>;
}

const LEAF_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, figcaption, caption, dt, dd, summary';
/** A block that holds one of these is not translated itself, but the blocks in it. */
const BLOCKISH = `${LEAF_BLOCKS}, ul, ol, dl, table, pre, div, section, article, figure, details, nav, hr`;
/** Around the words that a block has before the blocks inside it, as a list row has before the list below it. */
export const OWN_WORDS = 'lx-own-words';
/** What is no language, what somebody has signed, and what the program writes itself. */
const SKIP = [
  'pre, code, script, style, svg, math, [data-lx-equation], [translate="no"]',
  `[${SIGNATURE_ATTR}], [${TOC_ATTR}], [data-lx-bibliography]`,
].join(', ');

export function translationSegments(doc: Document): SegmentedDocument {
  const found: SegmentedDocument = { segments: [], blocks: new Map(), tabTitles: new Map() };
  const scope = doc.querySelector(`[${DOC_ATTR}]`) ?? doc.body;
  if (!scope) return found;
  for (const block of scope.querySelectorAll(LEAF_BLOCKS)) wrapOwnWords(block);
  for (const block of scope.querySelectorAll(`${LEAF_BLOCKS}, ${OWN_WORDS}`)) {
    if (block.closest(SKIP) || block.querySelector(BLOCKISH) || !block.textContent?.trim()) continue;
    const key = `b${found.blocks.size}`;
    found.blocks.set(key, block);
    found.segments.push({ key, html: block.innerHTML.trim() });
  }
  for (const tab of scope.querySelectorAll(`[${TAB_TITLE_ATTR}]`)) {
    const title = tab.getAttribute(TAB_TITLE_ATTR)!.trim();
    if (!title) continue;
    const key = `t${found.tabTitles.size}`;
    found.tabTitles.set(key, tab);
    found.segments.push({ key, html: escapeHtml(title) });
  }
  return found;
}

export function batchSegments(
  segments: readonly TranslationSegment[],
  maxChars = 7000,
  maxCount = 60,
): TranslationSegment[][] {
  return inBatches(segments, ({ html }) => html.length, maxChars, maxCount);
}

function wrapOwnWords(block: Element): void {
  const inner = block.querySelector(BLOCKISH);
  if (!inner || block.closest(SKIP)) return;
  const nodes = [...block.childNodes];
  const own = nodes.slice(
    0,
    nodes.findIndex((node) => node.contains(inner)),
  );
  if (!own.some((node) => node.textContent?.trim())) return;
  const words = block.ownerDocument.createElement(OWN_WORDS);
  block.prepend(words);
  words.append(...own);
}
