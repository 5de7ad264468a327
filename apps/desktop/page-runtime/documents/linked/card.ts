/**
 * The small card at a linked value: collapsed it is a face beside the chip, expanded it offers the value's places and
 * unlinking. Closing, it shrinks into the chip that it belongs to.
 */

import { chipsOf } from '#shared/documents/dom/chips.ts';
import { placeAround } from '#shared/documents/dom/place-around.ts';
import { LINKED_LABEL_ATTR, LINKED_VALUE_ATTR } from '#shared/documents/linked/markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { onEscape } from '../../core/input/on-escape.ts';
import { viewUiZoom } from '../../core/input/view-zoom.ts';
import { h, tkIcon, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import type { ToolIcon } from '../../core/tool-kit/tool-icons.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { wordsOf } from './chip-words.ts';
import { LINKED_ICON } from './link-offer.ts';
import { glow } from './look.ts';

export interface CardActions {
  unlinkAll(id: string): void;
  reveal(chip: HTMLElement): void;
  /** The card of this value has gone. */
  closed(id: string): void;
}

export interface LinkedCard {
  /** The value whose card is open. */
  cardId(): string | null;
  openCard(chip: HTMLElement): void;
  /** Without `into` it goes at once. */
  close(into?: boolean): void;
}

export function linkedCard(actions: CardActions): LinkedCard {
  let card: { id: string; close(into: boolean): void } | null = null;

  function openCard(chip: HTMLElement): void {
    const id = chip.getAttribute(LINKED_VALUE_ATTR);
    const chips = id ? chipsOf(document, id) : [];
    if (!id || !chips.length || card?.id === id) return;
    card?.close(false);
    const opened = buildCard(chip, chips, {
      ...actions,
      closed() {
        if (card === opened) card = null;
        actions.closed(id);
      },
    });
    card = opened;
  }

  return { cardId: () => card?.id ?? null, openCard, close: (into = true) => card?.close(into) };
}

/** Pixels between the top of the chip and that of a card above it, and from a card to the edges of the window. */
const ABOVE = 34;
const BELOW = 6;
const EDGE = 6;
const RIGHT_EDGE = 8;
const FACE_WIDTH = 44;
const COLLAPSES_AFTER_MS = 500;

function buildCard(chip: HTMLElement, chips: readonly HTMLElement[], actions: CardActions) {
  defineToolCss('linked-card', CSS_TEXT);
  const id = chip.getAttribute(LINKED_VALUE_ATTR)!;
  const label = chip.getAttribute(LINKED_LABEL_ATTR)?.trim();
  const isRtl = getComputedStyle(chip).direction === 'rtl';
  const listening = new AbortController();
  const { signal } = listening;
  let collapsing: ReturnType<typeof setTimeout> | undefined;
  let isOpen = false;
  let restingLeft = 0;

  const root = tkRoot('lxk-lb', 'linked-card');
  root.setAttribute('role', 'group');
  root.setAttribute('aria-label', label || tr('toolDialogs.linked.card'));
  root.dataset.testid = 'linked-card';
  const face = h('button', 'lxk-lb-face');
  face.type = 'button';
  face.setAttribute('aria-expanded', 'false');
  face.setAttribute('aria-label', tr('toolDialogs.linked.card'));
  face.append(tkIcon(LINKED_ICON, 14), h('span', '', String(chips.length)));
  const places = button(PLACES_ICON, tr('toolDialogs.linked.places', { n: chips.length }), openList);
  places.dataset.testid = 'linked-card-places';
  places.setAttribute('aria-expanded', 'false');
  const unlinks = button(UNLINK_ICON, tr('toolDialogs.linked.unlink'), () => {
    close(false);
    actions.unlinkAll(id);
  });
  unlinks.dataset.testid = 'linked-card-unlink';
  const inner = h('div', 'lxk-lb-in');
  inner.append(places, unlinks);
  const row = h('div', 'lxk-lb-row');
  row.append(face, inner);
  root.append(row);

  function place2(): void {
    if (!chip.isConnected) {
      close(false);
      return;
    }
    const box = chip.getClientRects()[0] ?? chip.getBoundingClientRect();
    const isUp = box.top - ABOVE >= EDGE;
    root.toggleAttribute('data-up', isUp);
    const width = root.isConnected ? face.offsetWidth * viewUiZoom() : FACE_WIDTH;
    restingLeft = Math.max(EDGE, isRtl ? box.right + 2 - width : box.left - 2);
    tkCss(root, {
      top: `${Math.round(isUp ? box.top - ABOVE : box.bottom + BELOW)}px`,
      '--lxk-origin': `${isRtl ? 'calc(100% - 12px)' : '12px'} ${isUp ? '100%' : '0%'}`,
    });
    if (!isOpen) tkCss(root, { left: `${Math.round(restingLeft)}px` });
  }

  function setOpen(open: boolean): void {
    clearTimeout(collapsing);
    if (open === isOpen) return;
    isOpen = open;
    face.setAttribute('aria-expanded', String(open));
    let left = restingLeft;
    if (open) {
      const collapsed = face.offsetWidth * viewUiZoom();
      const full = collapsed + inner.scrollWidth * viewUiZoom();
      if (isRtl) left = Math.max(EDGE, restingLeft + collapsed - full);
      else if (restingLeft + full > innerWidth - RIGHT_EDGE)
        left = Math.max(EDGE, innerWidth - RIGHT_EDGE - full);
    } else closeList();
    tkCss(root, { left: `${Math.round(left)}px` });
    root.toggleAttribute('data-open', open);
  }

  function openList(): void {
    if (root.querySelector('.lxk-lb-list')) {
      closeList();
      return;
    }
    const list = h('ul', 'lxk-lb-list');
    list.setAttribute('role', 'menu');
    if (label) list.setAttribute('aria-label', label);
    for (const [index, each] of chipsOf(document, id).entries()) {
      const { before, after } = placeAround(each);
      const words = h('span', 'lxk-lb-words');
      words.append(before, h('b', '', oneLine(wordsOf(each))), after);
      const goes = h('button', 'lxk-lb-place');
      goes.type = 'button';
      goes.setAttribute('role', 'menuitem');
      goes.dataset.testid = 'linked-card-place';
      goes.append(h('span', 'lxk-lb-dot'), words);
      goes.addEventListener('click', (event) => {
        event.stopPropagation();
        close(false);
        actions.reveal(each);
      });
      const entry = h('li');
      entry.setAttribute('role', 'none');
      entry.toggleAttribute('data-here', each === chip);
      entry.style.setProperty('--i', String(index));
      entry.append(goes);
      list.append(entry);
    }
    root.append(list);
    places.setAttribute('aria-expanded', 'true');
  }

  function closeList(): void {
    root.querySelector('.lxk-lb-list')?.remove();
    places.setAttribute('aria-expanded', 'false');
  }

  function close(into: boolean): void {
    if (signal.aborted) return;
    clearTimeout(collapsing);
    listening.abort();
    actions.closed(id);
    root.setAttribute(OVERLAY_ATTR, 'tool-leaving');
    root.setAttribute('aria-hidden', 'true');
    root.setAttribute('inert', '');
    if (!into || prefersReducedMotion() || !chip.isConnected) {
      root.remove();
      return;
    }
    const isUp = root.hasAttribute('data-up');
    const own = root.getBoundingClientRect();
    const target = chip.getClientRects()[0] ?? chip.getBoundingClientRect();
    const zoom = viewUiZoom() || 1;
    const toChip = (at: number, to: number) => `${Math.round((to - at) / zoom)}px`;
    tkCss(root, {
      '--lxk-origin': `50% ${isUp ? '100%' : '0%'}`,
      '--lxk-lb-tx': toChip(own.left + own.width / 2, target.left + target.width / 2),
      '--lxk-lb-ty': toChip(isUp ? own.bottom : own.top, target.top + target.height / 2),
    });
    root.setAttribute('data-into', '');
    setTimeout(() => glow(chip), 190);
    setTimeout(() => root.remove(), 320);
  }

  // The caret stays in the chip while the card is used.
  root.addEventListener('mousedown', (event) => event.preventDefault());
  root.addEventListener('pointerenter', () => setOpen(true));
  root.addEventListener('pointerleave', () => {
    clearTimeout(collapsing);
    if (!root.querySelector('.lxk-lb-list')) collapsing = setTimeout(() => setOpen(false), COLLAPSES_AFTER_MS);
  });
  root.addEventListener('focusin', () => setOpen(true));
  face.addEventListener('click', (event) => {
    event.stopPropagation();
    setOpen(true);
  });
  const outside = (event: Event) => {
    if (!(event.target instanceof Node && root.contains(event.target))) close(true);
  };
  addEventListener('pointerdown', outside, { capture: true, signal });
  onEscape(signal, () => close(true));
  addEventListener('blur', (event) => event.target === window && close(true), { signal });
  addEventListener('scroll', place2, { capture: true, passive: true, signal });
  addEventListener('resize', place2, { signal });

  place2();
  document.body.append(root);
  place2();
  return { id, close };
}

const PLACES_ICON: ToolIcon = { svg: '<path d="M8 6h12M8 12h12M8 18h12M4 6h.01M4 12h.01M4 18h.01"/>' };
const UNLINK_ICON: ToolIcon = {
  svg: '<path d="M13.5 7.5L15 6a4.2 4.2 0 0 1 6 6l-2.5 2.5M10.5 16.5L9 18a4.2 4.2 0 0 1-6-6l2.5-2.5M4 4l16 16"/>',
};

function button(icon: ToolIcon, text: string, run: () => void): HTMLButtonElement {
  const el = h('button', 'lxk-lb-b');
  el.type = 'button';
  el.append(tkIcon(icon, 14, 2), h('span', '', text));
  el.addEventListener('click', (event) => {
    event.stopPropagation();
    run();
  });
  return el;
}

const CSS_TEXT = `
.lxk-lb {
  position: fixed;
  z-index: 2147483000;
  display: flex;
  flex-direction: column;
  width: max-content;
  max-width: min(360px, calc(100vw / var(--lx-ui-zoom, 1) - 12px));
  border: 1px solid var(--ds-line);
  border-radius: 14px;
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  transform-origin: var(--lxk-origin);
  animation: lxk-lb-in 180ms var(--ds-ease);
  transition: left var(--ds-calm) var(--ds-ease);
  user-select: none;
  -webkit-user-select: none;
}
.lxk-lb-row { display: flex; align-items: center; height: 26px; }
.lxk-lb-face {
  display: inline-flex;
  align-items: center;
  gap: 4px;
  height: 26px;
  padding: 0 10px;
  border: 0;
  border-radius: 13px;
  background: transparent;
  color: var(--ds-accent);
  font-size: 13px;
  font-weight: 600;
  cursor: pointer;
}
.lxk-lb-in { display: flex; width: 0; overflow: hidden; transition: width var(--ds-calm) var(--ds-ease); }
.lxk-lb[data-open] .lxk-lb-in { width: auto; }
.lxk-lb-b {
  display: inline-flex;
  flex: none;
  align-items: center;
  gap: 6px;
  height: 26px;
  padding: 0 10px;
  border: 0;
  border-radius: 13px;
  background: transparent;
  font-size: 13px;
  white-space: nowrap;
  cursor: pointer;
}
.lxk-lb-b:hover, .lxk-lb-b[aria-expanded="true"], .lxk-lb-place:hover { background: var(--ds-hover); }
.lxk-lb-b:active, .lxk-lb-place:active { background: var(--ds-pressed); }
.lxk-lb-list {
  width: 340px;
  max-width: 100%;
  max-height: 260px;
  margin: 0;
  padding: 4px;
  overflow: auto;
  border-top: 1px solid var(--ds-line);
  list-style: none;
}
.lxk-lb-place {
  display: flex;
  align-items: baseline;
  gap: 8px;
  width: 100%;
  padding: 6px 8px;
  border: 0;
  border-radius: var(--ds-radius-s);
  background: transparent;
  color: var(--ds-ink-2);
  font-size: 13px;
  line-height: 18px;
  text-align: inherit;
  cursor: pointer;
  animation: lxk-lb-in 160ms var(--ds-ease) calc(var(--i) * 18ms) backwards;
}
.lxk-lb-words { min-width: 0; overflow-wrap: anywhere; }
.lxk-lb-words b { color: var(--ds-ink); font-weight: 600; }
.lxk-lb-dot { flex: none; width: 6px; height: 6px; border-radius: 50%; background: var(--ds-line-strong); }
.lxk-lb li[data-here] .lxk-lb-dot { background: var(--ds-accent); }
.lxk-lb[data-into] {
  opacity: 0;
  transform: translate(var(--lxk-lb-tx), var(--lxk-lb-ty)) scale(0.1);
  transition: transform 300ms var(--ds-ease), opacity 300ms ease-in;
}
@keyframes lxk-lb-in { from { opacity: 0; transform: translateY(3px) scale(0.96); } }
`;
