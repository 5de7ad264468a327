/** What several selected elements have in common, which the format bar shows for all of them. */
import type { CommonFormatting } from '#shared/frame/element-selection.ts';
import { postToHost } from '../frame/host-link.ts';
import { extractKeyStyles } from '../identity/key-styles.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { multiSelectedElements } from './selected-elements.ts';

/** The styles that are compared, in the order in which differences are told. */
export const MULTI_FORMAT_KEYS = [
  'color',
  'fontFamily',
  'fontSize',
  'fontWeight',
  'fontStyle',
  'textDecorationLine',
  'textAlign',
  'lineHeight',
  'backgroundColor',
  'borderColor',
  'borderWidth',
  'borderRadius',
  'opacity',
] as const;

/** What was chosen for all words of an element stands on one within it. */
const OF_WORDS: ReadonlySet<string> = new Set(MULTI_FORMAT_KEYS.slice(0, 7));

export function computeCommonFormatting(els: readonly Element[]): CommonFormatting {
  const there = els.filter((el) => el?.isConnected);
  const common: CommonFormatting = { values: {}, mixed: [], tagName: null, listTag: null };
  if (!there.length) return common;
  const looks = new Map(there.map((el) => [el, lookOf(el)]));
  for (const key of MULTI_FORMAT_KEYS) {
    const property = key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    const value = shared(there, (el) =>
      OF_WORDS.has(key) ? (looks.get(el)![key] ?? '') : styleOf(resolveCropStyleTarget(el), property),
    );
    common.values[key] = value;
    if (value === null) common.mixed.push(key);
  }
  common.tagName = shared(there, (el) => el.localName);
  common.listTag = shared(there, listTagOf);
  return common;
}

/** Tells the shell about the elements that are selected now. */
export function reportCommonFormatting(): void {
  postToHost('elements-formatting', computeCommonFormatting(multiSelectedElements));
}

/** The kind of list whose row an element is or lies in, or the empty text. */
export function listTagOf(el: Element): string {
  const row = textEditing.nearestListBlock(el)?.closest('li');
  const list = row?.parentElement?.localName;
  return list === 'ul' || list === 'ol' ? list : '';
}

/** A cropped picture has its frame and corners from the box that crops it. */
export function resolveCropStyleTarget(el: Element): Element {
  const box = el.localName === 'img' ? el.parentElement : null;
  return box?.hasAttribute('data-lx-crop') ? box : el;
}

/** What all elements answer, or null as soon as one answers differently. */
function shared(els: readonly Element[], ask: (el: Element) => string): string | null {
  const first = ask(els[0]!);
  return els.every((el) => ask(el) === first) ? first : null;
}

function lookOf(el: Element): Record<string, string> {
  try {
    return extractKeyStyles(el);
  } catch {
    return {};
  }
}

function styleOf(el: Element, property: string): string {
  try {
    return getComputedStyle(el).getPropertyValue(property).trim();
  } catch {
    return '';
  }
}
