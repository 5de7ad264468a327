/** Lets a person try a feature in the page that is open: the caret goes to the end of a text that fits, ready to write. */

import { __EDITOR_READONLY, deckShellOn, docShellOn } from '../frame/frame-state.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { writeAt } from '../input/write-at.ts';
import { aiPartner } from '../neighbours/ai-partner.ts';
import { textEditing } from '../neighbours/text-editing.ts';

export type Surface = 'doc' | 'deck' | 'page';

export interface IntroTarget {
  /** The element that is edited. */
  host: HTMLElement;
  /** The block whose end takes the caret. */
  block: HTMLElement;
}

export function introTarget(doc: Document, surface: Surface): IntroTarget | null {
  if (surface === 'doc') {
    const tab = shown(doc, '[data-lx-doc-tab]')[0];
    const block = tab && (proseIn(tab, 'p')[0] ?? proseIn(tab, 'li')[0]);
    return tab && block ? { host: tab, block } : null;
  }
  if (surface === 'deck') {
    const slide = doc.querySelector('[data-lxp-on-stage]') ?? shown(doc, '[data-lumivex-slide]')[0];
    const longest = slide && proseIn(slide, 'p, li').reduce<HTMLElement | null>(longer, null);
    return longest ? { host: longest, block: longest } : null;
  }
  const paragraphs = proseIn(doc.body, 'p').filter(
    (p) => !p.closest('[data-lx-doc], [data-lumivex-presentation]'),
  );
  const height = doc.defaultView?.innerHeight || 800;
  const inView = paragraphs.find((p) => {
    const { top, bottom } = p.getBoundingClientRect();
    return top >= 0 && bottom <= height;
  });
  const block = inView ?? paragraphs[0];
  return block ? { host: block, block } : null;
}

/** Puts the caret behind the block's last visible character. Answers where; null for a block without any. */
export function caretAtEnd(doc: Document, block: Element): { node: Text; offset: number } | null {
  const texts = doc.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  let last: { node: Text; offset: number } | null = null;
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const offset = node.data.replace(TRAILING_GAPS, '').length;
    if (offset) last = { node, offset };
  }
  if (last) doc.getSelection()?.collapse(last.node, last.offset);
  return last;
}

export function installIntroTry(): void {
  onHostMessage('intro:try', ({ feature }) => {
    if (__EDITOR_READONLY) return;
    const target = introTarget(document, docShellOn ? 'doc' : deckShellOn ? 'deck' : 'page');
    if (target) {
      if (textEditing.editingElement() !== target.host) textEditing.startTextEditing(target.host);
      writeAt(target.host);
      caretAtEnd(document, target.block);
      target.block.scrollIntoView({ block: 'nearest' });
    } else {
      textEditing.ensureDocumentCaret();
    }
    // Suggestions come by themselves to whoever writes.
    if (feature !== 'suggest') aiPartner.openInsertMenu(feature === 'responses' ? 'quiz' : undefined);
  });
}

const TRAILING_GAPS = /[\s\u200B]+$/;
const NOT_PROSE =
  'nav, header, footer, aside, table, figure, form, button, a, [data-lx-object], [data-lx-stage], [contenteditable="false"]';

/** The blocks of running text in an element that can be seen. */
function proseIn(root: Element, selector: string): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(selector)].filter((el) => {
    const apart = el.closest(NOT_PROSE);
    const isProse = !apart || apart.contains(root);
    return isProse && !isOverlayElement(el) && /\S/.test(el.textContent ?? '') && el.checkVisibility();
  });
}

function shown(doc: Document, selector: string): HTMLElement[] {
  return [...doc.querySelectorAll<HTMLElement>(selector)].filter((el) => el.checkVisibility());
}

function longer(longest: HTMLElement | null, el: HTMLElement): HTMLElement {
  const length = (at: HTMLElement) => (at.textContent ?? '').trim().length;
  return longest && length(longest) >= length(el) ? longest : el;
}
