/**
 * Shows in the page what a proposal is about: the words that it quotes are lit, on the slide or tab that holds them.
 * Nothing of it is part of the page.
 */

import { firstWhere } from '#shared/values/first-where.ts';
import { containersOf, ON_STAGE_ATTR, resolveDeckShell } from '../canvas/deck-shell.ts';
import { onHostMessage } from '../core/frame/host-link.ts';
import { prefersReducedMotion } from '../core/frame/reduced-motion.ts';
import { __asInternal, chromeStyle, elementOf, isOverlayElement } from '../core/frame/runtime-chrome.ts';
import { documents } from '../core/neighbours/documents.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';
import { deselectElement } from '../core/selection/element-selection.ts';
import { selectedElement } from '../core/selection/selected-element.ts';
import { showTab } from './tab-operations.ts';

/** The text of a page in one piece, and the text nodes that it consists of. */
export interface FlatText {
  text: string;
  nodes: Text[];
  /** Where each node begins in the text. */
  starts: number[];
}

export function installIntelSpots(): void {
  onHostMessage('page-intel:spots', ({ quotes: sent, light }) => {
    try {
      const quotes = (Array.isArray(sent) ? sent : [])
        .filter((quote) => typeof quote === 'string')
        .slice(0, MOST_QUOTES);
      const isStaged = quotes.length > 0 && stageIntelSpot(quotes);
      if (light === false) return;
      const show = () => showIntelSpots(document, quotes, scrollToCentre);
      if (isStaged) requestAnimationFrame(show);
      else show();
    } catch (error) {
      console.warn('[page-intel-spots] failed', String(error).slice(0, 120));
    }
  });
}

/** Lights the quotes in the place of what was lit, and scrolls to the first if it is out of sight. Answers how many. */
export function showIntelSpots(
  doc: Document,
  quotes: readonly string[],
  scroll: (el: Element) => void,
): number {
  if (!CSS.highlights) return 0;
  chromeStyle('lx-page-intel-spots', 'page-intel-spots', LOOK, doc);
  const ranges = spotRanges(doc, quotes);
  const [first] = ranges;
  if (!first) {
    CSS.highlights.delete(HIGHLIGHT);
    return 0;
  }
  CSS.highlights.set(HIGHLIGHT, new Highlight(...ranges));
  const { top, bottom } = first.getBoundingClientRect();
  const parent = elementOf(first.startContainer);
  if (parent && (top < 0 || bottom > innerHeight - FOOT_PX)) scroll(parent);
  return ranges.length;
}

/** The first place of each quote. White space may differ, letters may not. */
export function spotRanges(doc: Document, quotes: readonly string[]): Range[] {
  const flat = flatten(doc);
  return quotes.flatMap((quote) => {
    const words = quote.trim().split(/\s+/).filter(Boolean);
    if (!words.length) return [];
    const found = new RegExp(words.map((word) => word.replace(SYNTAX, '\\$&')).join('\\s+')).exec(flat.text);
    if (!found) return [];
    const [start, end] = [placeIn(flat, found.index), placeIn(flat, found.index + found[0].length - 1)];
    if (!start || !end) return [];
    const range = doc.createRange();
    range.setStart(start.node, start.offset);
    range.setEnd(end.node, end.offset + 1);
    return [range];
  });
}

export function flatten(doc: Document): FlatText {
  const flat: FlatText = { text: '', nodes: [], starts: [] };
  const pieces: string[] = [];
  let length = 0;
  const walker = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) => {
    if (node instanceof Text) return NodeFilter.FILTER_ACCEPT;
    const isText = !NOT_TEXT.has(node.nodeName) && !isOverlayElement(node);
    return isText ? NodeFilter.FILTER_SKIP : NodeFilter.FILTER_REJECT;
  });
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    flat.nodes.push(node);
    flat.starts.push(length);
    pieces.push(node.data);
    length += node.length;
  }
  flat.text = pieces.join('');
  return flat;
}

/** Brings the slide or tab with the first quote on stage. Answers whether another one was there. */
export function stageIntelSpot(quotes: readonly string[]): boolean {
  const shell = resolveDeckShell();
  const [first] = spotRanges(document, quotes);
  if (shell?.shell.paging !== 'stage' || !first) return false;
  const containers = containersOf(shell);
  const holder = containers.find((container) => container.contains(first.startContainer));
  if (!holder || holder.hasAttribute(ON_STAGE_ATTR)) return false;
  const staged = containers.find((container) => container.hasAttribute(ON_STAGE_ATTR));
  if (selectedElement && staged?.contains(selectedElement)) deselectElement();
  showTab(holder);
  if (document.hasFocus()) {
    documents.armDocumentWritingSurface();
    textEditing.ensureDocumentCaret();
  }
  return true;
}

const HIGHLIGHT = 'lx-page-intel';
const MOST_QUOTES = 4;
/** At the foot of the window the shell's own things may lie over the page. */
const FOOT_PX = 96;
const NOT_TEXT = new Set(['SCRIPT', 'STYLE', 'NOSCRIPT', 'TEMPLATE']);
const SYNTAX = /[.*+?^${}()|[\]\\/]/g;

const LOOK = `
::highlight(${HIGHLIGHT}) {
  background-color: rgba(245, 158, 11, .22);
  text-decoration: underline 2px #d97706;
  text-underline-offset: 3px;
}`;

function placeIn({ nodes, starts }: FlatText, at: number): { node: Text; offset: number } | null {
  const last = firstWhere(starts, (start) => start > at) - 1;
  const node = nodes[last];
  return node ? { node, offset: at - starts[last]! } : null;
}

function scrollToCentre(el: Element): void {
  const behavior = prefersReducedMotion() ? 'auto' : 'smooth';
  __asInternal(() => el.scrollIntoView({ block: 'center', behavior }));
}
