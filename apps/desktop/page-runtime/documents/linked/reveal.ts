/** Brings a linked value or a translation pair into view and lights it. */

import { DOC_TAB_ATTR, ON_STAGE_ATTR } from '#shared/documents/document-markup.ts';
import { chipsOf } from '#shared/documents/dom/chips.ts';
import { LINKED_VALUE_ATTR, PAIR_ATTR } from '#shared/documents/linked/markup.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { showTab } from '../tab-operations.ts';
import type { LinkedValuesHost } from './host.ts';
import { glow, type LinkedLook } from './look.ts';

export interface WhatToReveal {
  /** A value, and which of its places. */
  id?: string;
  index: number;
  pairId?: string;
}

export interface Revealing {
  host: LinkedValuesHost;
  look: LinkedLook;
  /** The value whose card is open. */
  cardId(): string | null;
}

/** A place past the last one is the last. Answers whether there was one. */
export function reveal({ id, index, pairId }: WhatToReveal, revealing: Revealing): boolean {
  const chips = id === undefined ? [] : chipsOf(document, id);
  const pair = pairId === undefined ? null : document.querySelector(`[${PAIR_ATTR}="${CSS.escape(pairId)}"]`);
  const el = chips[Math.min(Math.max(0, index), chips.length - 1)] ?? pair;
  if (el) revealEl(el, revealing);
  return el !== null && el !== undefined;
}

/** Answers after how many milliseconds the element is in view. */
export function revealEl(el: Element, { host, look, cardId }: Revealing): number {
  const isStill = prefersReducedMotion();
  const tab = el.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
  const isElsewhere = tab !== null && document.querySelector(`[${ON_STAGE_ATTR}]`) !== null;
  if (isElsewhere && !tab.hasAttribute(ON_STAGE_ATTR)) showTab(tab);
  host.scrollIntoView(el, { block: 'center', inline: 'nearest', behavior: isStill ? 'auto' : 'smooth' });
  const wait = isStill ? 0 : 420;
  setTimeout(() => glow(el), wait);
  const id = el.getAttribute(LINKED_VALUE_ATTR);
  if (id && !look.isOn() && !look.peeksAt(id)) {
    look.peek(id);
    setTimeout(() => {
      if (cardId() !== id) look.endPeek(id);
    }, wait + 1600);
  }
  return wait;
}
