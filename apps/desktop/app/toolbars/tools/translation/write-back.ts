// Writes translated pieces into the blocks that they were cut from. An AI translates words: links, styles and everything else
// that a block's markup says are its own, and come from nowhere else.

import { DOC_ATTR } from '#shared/documents/document-markup.ts';
import { PENDING } from '#shared/documents/dom/held-text.ts';
import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { blankDocumentLang } from '#shared/page/format/blank-document.ts';
import type { TranslationSegment } from '#shared/service/doc-tools.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { OWN_WORDS, type SegmentedDocument, TAB_TITLE_ATTR } from './segments.ts';

export interface WriteBackCounts {
  /** Blocks that kept their markup. */
  formatted: number;
  /** Blocks that are plain text now. */
  plain: number;
  untouched: number;
}

export function applyTranslations(
  doc: Document,
  { blocks, tabTitles }: Pick<SegmentedDocument, 'blocks' | 'tabTitles'>,
  translated: readonly TranslationSegment[],
  to: string,
): WriteBackCounts {
  const byKey = new Map(translated.map(({ key, html }) => [key, html]));
  const counts: WriteBackCounts = { formatted: 0, plain: 0, untouched: 0 };
  const title = oneLine(doc.title);
  const named = title && [...blocks.values()].find((block) => folded(block) === title);
  for (const [key, block] of blocks) {
    const html = byKey.get(key);
    counts[html?.trim() ? writeBlock(block, html) : 'untouched']++;
    if (html?.trim()) forgetLanguage(block);
  }
  if (named) doc.title = folded(named);
  for (const words of doc.querySelectorAll(OWN_WORDS)) words.replaceWith(...words.childNodes);
  for (const [key, tab] of tabTitles) {
    const holder = doc.createElement('div');
    // biome-ignore lint/plugin: a copy of the page, in which nothing runs.
    holder.innerHTML = byKey.get(key) ?? '';
    const title = folded(holder).slice(0, LONGEST_TAB_TITLE);
    if (title) tab.setAttribute(TAB_TITLE_ATTR, title);
  }
  const { dir } = blankDocumentLang(to);
  for (const root of [doc.querySelector(`[${DOC_ATTR}]`), doc.documentElement]) {
    root?.setAttribute('lang', to);
    if (dir) root?.setAttribute('dir', dir);
    else root?.removeAttribute('dir');
  }
  return counts;
}

/**
 * Its words are in the document's language now: they begin where that begins, and are no translation of a text beside them, which would
 * be written over with each change.
 */
function forgetLanguage(block: Element): void {
  for (let at: Element | null = block; at && !at.hasAttribute(DOC_ATTR); at = at.parentElement)
    for (const name of ['lang', 'dir', PAIR_ATTR, PAIR_LANGUAGE_ATTR]) at.removeAttribute(name);
}

const LONGEST_TAB_TITLE = 120;
const UNWANTED = 'script, style, iframe, object, embed, link, meta';
/** What stays as it is inside a translated block: formulas, code, notes, chips and fields. */
const KEPT = 'code, math, svg, [data-lx-equation], [contenteditable="false"], [translate="no"]';
const MEDIA = 'img, picture, video, audio';

function writeBlock(block: Element, html: string): 'formatted' | 'plain' {
  const doc = block.ownerDocument;
  const probe = doc.createElement(block.localName === 'li' ? 'ul' : 'div');
  const holder = doc.createElement(block.localName);
  probe.append(holder);
  // biome-ignore lint/plugin: as above.
  holder.innerHTML = html;
  for (const unwanted of holder.querySelectorAll(UNWANTED)) unwanted.remove();
  if (sameSkeleton(block, holder)) {
    copyAttributes(block, holder);
    block.replaceChildren(...holder.childNodes);
    return 'formatted';
  }
  // What is no text would be lost with the markup.
  const kept = [...block.querySelectorAll(`${KEPT}, ${MEDIA}`)].filter(
    (el) => !el.parentElement?.closest(`${KEPT}, picture`),
  );
  // Without its mark, a word that is only suggested would run together with the old one.
  for (const el of holder.querySelectorAll(block.querySelector(PENDING) ? `${KEPT}, ins` : KEPT)) el.remove();
  for (const end of holder.querySelectorAll('br')) end.replaceWith(' ');
  block.replaceChildren(folded(holder), ...kept);
  return 'plain';
}

/** The same elements, one inside the other as they were. */
function sameSkeleton(block: Element, holder: Element): boolean {
  const [ours, theirs] = [[...block.children], [...holder.children]];
  return ours.length === theirs.length && ours.every((child, i) => isLike(child, theirs[i]!));
}

function isLike(ours: Element, theirs: Element): boolean {
  return ours.localName === theirs.localName && (ours.matches(KEPT) || sameSkeleton(ours, theirs));
}

/**
 * Gives every translated element the attributes of its original and no others. Words change their order in another language,
 * so an element whose attributes came back unchanged is that one; the rest are taken in order.
 */
function copyAttributes(block: Element, holder: Element): void {
  const ours = [...block.children];
  const takeFor = (theirs: Element, isIt: (child: Element) => boolean) => {
    const at = ours.findIndex((child) => isLike(child, theirs) && isIt(child));
    return at < 0 ? null : ours.splice(at, 1)[0]!;
  };
  const theirs = [...holder.children];
  const same = theirs.map((el) => takeFor(el, (child) => attributesOf(child) === attributesOf(el)));
  theirs.forEach((el, i) => {
    const original = same[i] ?? takeFor(el, () => true)!;
    if (original.matches(KEPT)) {
      el.replaceWith(original.cloneNode(true));
      return;
    }
    for (const { name } of [...el.attributes]) el.removeAttribute(name);
    for (const attribute of original.attributes) el.setAttributeNode(attribute.cloneNode() as Attr);
    copyAttributes(original, el);
  });
}

function attributesOf(el: Element): string {
  return [...el.attributes]
    .map(({ name, value }) => `${name}=${value}`)
    .sort()
    .join('\n');
}

function folded(el: Element): string {
  return oneLine(el.textContent ?? '');
}
