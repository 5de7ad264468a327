/**
 * The blocks of a suggestion stand as far from each other as they will in the page. How far that is, is measured with an
 * element of their kind, which stands behind the caret's block for no longer than it takes to ask.
 */
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { typing } from '../../editing/session/live-typing.ts';
import type { AutocompleteState } from '../asking/state.ts';
import { tagOf } from '../placing/line-nodes.ts';
import { matchPrevious } from '../placing/match-previous.ts';
import { firstAuthored, lookRoot, pixels } from './look.ts';

export const PENDING_MARGIN_PX = 16;

/** In pixels of the layout. */
export interface Landing {
  mt: number;
  mb: number;
  /** Of a list: from the block's edge to the text of an item, the height of an item, and what is between two. */
  indent?: number;
  itemLine?: number;
  itemGap?: number;
  /** How words in it look; not there where nothing was measured. */
  font?: string;
}

/** What is known of the block that a suggestion stands behind. */
export interface BlockPlace {
  block: HTMLElement;
  rect: DOMRect;
  rtl: boolean;
  /** Pixels of the window for each pixel of the layout. */
  scale: number;
}

/**
 * Sets the margins, indents and line heights. The margin above the first line and the one below the last are answered, for
 * they depend on what stands there.
 */
export function spaceAsBlocks(
  state: AutocompleteState,
  place: BlockPlace,
  elements: readonly HTMLElement[],
  lines: readonly SuggestionLine[],
): { first: number; last: number } {
  const space = { first: 0, last: 0 };
  let previous: string | null = null;
  for (const [at, line] of lines.entries()) {
    const el = elements[at];
    if (!el) continue;
    el.style.marginBottom = '0';
    if (line.sub) {
      el.style.marginTop = '0';
      continue;
    }
    const tag = landingTag(line, place.block);
    const landing = landFor(state, place, tag);
    const isItem = line.kind === 'ul' || line.kind === 'ol';
    if (isItem) {
      el.style.paddingInlineStart = `${landing.indent ?? 0}px`;
      if (landing.itemLine) el.style.lineHeight = `${landing.itemLine}px`;
    }
    if (isItem && previous === tag) {
      el.style.marginTop = `${landing.itemGap ?? 0}px`;
      continue;
    }
    if (previous === null) space.first = landing.mt;
    else el.style.marginTop = `${Math.max(space.last, landing.mt)}px`;
    space.last = landing.mb;
    previous = tag;
  }
  return space;
}

/** Behind a list item, items go on in its list. */
export function landingTag(line: SuggestionLine, block: Element): string {
  if (line.kind === 'special') return 'PENDING';
  if (line.kind === 'ul' || line.kind === 'ol')
    return block.localName === 'li' ? 'LI' : line.kind.toUpperCase();
  if (line.kind === 'table') return 'TABLE';
  return line.kind === 'math' ? 'DIV' : tagOf(line).toUpperCase();
}

/** `landingOf`, asked once for a tag while the suggestion stands at the same block. */
export function landFor(state: AutocompleteState, place: BlockPlace, tag: string): Landing {
  if (landCache.block !== place.block) landCache = { block: place.block, tags: new Map() };
  let landing = landCache.tags.get(tag);
  if (!landing) {
    landing = landingOf(state, place, tag);
    landCache.tags.set(tag, landing);
  }
  return landing;
}

export function forgetLandings(): void {
  landCache = { block: null, tags: new Map() };
}

export function landingOf(state: AutocompleteState, place: BlockPlace, tag: string): Landing {
  const { block, rect, rtl, scale } = place;
  if (tag === 'PENDING') return { mt: PENDING_MARGIN_PX, mb: PENDING_MARGIN_PX };
  if (/^H[1-6]$/.test(tag)) {
    const heading = firstAuthored(lookRoot(block), tag.toLowerCase());
    return heading ? marginsOf(heading) : { mt: 0, mb: 0 };
  }
  // Nothing can stand beside a cell, and what holds a whole page has no neighbours that tell anything.
  if (!block.parentElement || block.matches('td, th, [data-lx-doc-tab]')) return { mt: 0, mb: 0 };

  const probe = chromeElement(tag.toLowerCase() as 'p', 'ac-probe');
  const item = tag === 'UL' || tag === 'OL' ? document.createElement('li') : null;
  (item ?? probe).textContent = 'x';
  const second = item?.cloneNode(true) as HTMLElement | undefined;
  if (item) probe.append(item, second!);
  const wasApplying = state.applying;
  state.applying = true;
  let landing: Landing = { mt: 0, mb: 0 };
  const measure = () => {
    try {
      block.after(probe);
      matchPrevious(probe);
      if (item) matchPrevious(item);
      landing = { ...marginsOf(probe), font: fontOf(item ?? probe) };
      if (tag === 'LI') landing.itemGap = Math.max(landing.mt, landing.mb);
      if (!item) return;
      matchPrevious(second!);
      const at = item.getBoundingClientRect();
      const style = getComputedStyle(item);
      const indent = rtl
        ? (rect.right - at.right) / scale + pixels(style.paddingRight)
        : (at.left - rect.left) / scale + pixels(style.paddingLeft);
      landing.indent = Math.max(0, indent);
      landing.itemLine = at.height / scale;
      landing.itemGap = (second!.getBoundingClientRect().top - at.bottom) / scale;
    } catch (error) {
      frameLog.debug('[doc-ac] landing: not measured', tag, String(error).slice(0, 80));
    } finally {
      probe.remove();
    }
  };
  try {
    if (typing) typing.draw(measure);
    else measure();
  } finally {
    state.applying = wasApplying;
  }
  return landing;
}

export function fontOf(el: Element): string {
  const style = getComputedStyle(el);
  return FONT.map((name) => `${name}: ${style.getPropertyValue(name)};`).join(' ');
}

const FONT = [
  'font-family',
  'font-size',
  'font-weight',
  'font-style',
  'line-height',
  'letter-spacing',
  'word-spacing',
  'text-transform',
];

let landCache: { block: Element | null; tags: Map<string, Landing> } = { block: null, tags: new Map() };

function marginsOf(el: Element): Landing {
  const { marginTop, marginBottom } = getComputedStyle(el);
  return { mt: pixels(marginTop), mb: pixels(marginBottom) };
}
