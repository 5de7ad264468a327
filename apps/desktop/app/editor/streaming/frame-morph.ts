// Changes a live document into the next version of the page that is being written, without loading it again: what is
// already there stays the same elements, and only what differs is touched.
import { Idiomorph } from 'idiomorph';
import { flyHash } from '#shared/text/content-hash.ts';

/** With a base address, the page's relative addresses are read in the page's own folder. */
export function parseStreamFrame(text: string | null | undefined, baseHref?: string | null): Document {
  const html = text ?? '';
  const parsed = new DOMParser().parseFromString(html, 'text/html');
  if (/<html[\s/>]/i.test(html)) declaresRoot.add(parsed);
  if (baseHref) {
    let base = parsed.head.querySelector('base');
    if (!base) {
      base = parsed.createElement('base');
      parsed.head.prepend(base);
    }
    base.setAttribute('href', baseHref);
  }
  return parsed;
}

/** Documents whose text has a root element of its own. The parser makes one for every text. */
const declaresRoot = new WeakSet<Document>();

/** A text without a root of its own says nothing about the root's attributes. */
export function syncHtmlAttributes(live: Document, parsed: Document): void {
  if (!declaresRoot.has(parsed)) return;
  const [root, wanted] = [live.documentElement, parsed.documentElement];
  for (const { name, value } of [...wanted.attributes]) {
    if (root.getAttribute(name) !== value) root.setAttribute(name, value);
  }
  for (const { name } of [...root.attributes]) if (!wanted.hasAttribute(name)) root.removeAttribute(name);
}

/** Answers the elements that were added to the body. */
export function morphStreamFrame(live: Document, parsed: Document): Element[] {
  syncHtmlAttributes(live, parsed);
  mergeHead(live.head, parsed.head);
  if (!live.body || !parsed.body) return [];
  const added: Element[] = [];
  Idiomorph.morph(live.body, parsed.body, {
    morphStyle: 'outerHTML',
    restoreFocus: false,
    callbacks: {
      // Most of a growing page is as it was: the browser tells so much faster than the morph.
      beforeNodeMorphed: (shown, next) => !shown.isEqualNode(next),
      afterNodeAdded: (node) => {
        if (node.nodeType === Node.ELEMENT_NODE) added.push(node as Element);
      },
    },
  });
  return added;
}

/**
 * Adds what the new head brings and removes nothing, so that no style is missing for a moment when a page is started
 * over. Styles that were still being written grow in place.
 */
export function mergeHead(live: HTMLHeadElement | null, wanted: HTMLHeadElement | null): void {
  if (!live || !wanted) return;
  const present = new Set([...live.children].map((el) => el.outerHTML));
  const unfinished = unfinishedStyles(live, wanted);
  for (const el of wanted.children) {
    if (present.has(el.outerHTML) || el.matches('script, meta[http-equiv]')) continue;
    const twin = liveTwin(live, el, unfinished);
    if (!twin) {
      const added = live.ownerDocument.importNode(el, true);
      if (el.localName === 'base') live.prepend(added);
      else live.append(added);
    } else if (el.localName === 'base') {
      twin.setAttribute('href', el.getAttribute('href') ?? '');
    } else {
      twin.textContent = el.textContent;
    }
  }
}

function liveTwin(live: HTMLHeadElement, el: Element, unfinished: HTMLStyleElement[]): Element | undefined {
  if (el.localName === 'base' || el.localName === 'title') return live.querySelector(el.localName) ?? undefined;
  if (el.localName !== 'style') return undefined;
  const text = el.textContent.trimEnd();
  return unfinished.findLast((style) => text.startsWith(style.textContent.trimEnd()));
}

/** Those that the new head doesn't hold as they are. */
function unfinishedStyles(live: HTMLHeadElement, wanted: HTMLHeadElement): HTMLStyleElement[] {
  const finished = new Set([...wanted.querySelectorAll('style')].map((style) => style.outerHTML));
  return [...live.querySelectorAll('style')].filter((style) => !finished.has(style.outerHTML));
}

const KEYED_BLOCKS = 'body > *, main > *, section, article, figure, table, [data-lumivex-slide]';
const KEY_PREFIX = 'lx-kept-';

/**
 * Gives the blocks whose content is among the hashes an id made of that content, by which the morph finds them again
 * wherever they have moved. Answers how many there are.
 */
export function keyUnchangedBlocks(doc: Document, hashes: ReadonlySet<string>): number {
  const counts = new Map<string, number>();
  let keyed = 0;
  for (const block of doc.querySelectorAll(KEYED_BLOCKS)) {
    if (block.id) continue;
    const hash = flyHash(block.outerHTML);
    if (!hashes.has(hash)) continue;
    const count = (counts.get(hash) ?? 0) + 1;
    counts.set(hash, count);
    block.id = `${KEY_PREFIX}${hash}-${count}`;
    keyed++;
  }
  return keyed;
}

/** Keys the blocks that both documents hold, and no others: one without its twin could not be changed in place. */
export function keySharedBlocks(live: Document, parsed: Document): void {
  forgetKeys(live);
  const shown = blockHashes(live);
  keyUnchangedBlocks(live, blockHashes(parsed));
  keyUnchangedBlocks(parsed, shown);
  for (const block of keyedBlocks(live)) if (!parsed.getElementById(block.id)) block.removeAttribute('id');
}

/** For a version that only goes on where the last one ended: its blocks are found by their places. */
export function forgetKeys(live: Document): void {
  for (const block of keyedBlocks(live)) block.removeAttribute('id');
}

function keyedBlocks(doc: Document): NodeListOf<Element> {
  return doc.querySelectorAll(`[id^="${KEY_PREFIX}"]`);
}

function blockHashes(doc: Document): Set<string> {
  const blocks = [...doc.querySelectorAll(KEYED_BLOCKS)].filter((block) => !block.id);
  return new Set(blocks.map((block) => flyHash(block.outerHTML)));
}
