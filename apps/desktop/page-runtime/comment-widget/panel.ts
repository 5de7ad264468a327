/** All threads, at the side of the page: on a wide one each beside what it is about, else as a list, which on a small screen rises from below. */
import { NARROW_DRAWING_CSS } from '#shared/draw/narrow-drawing-css.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import { chromeStyle } from '../core/frame/runtime-chrome.ts';
import { h, tkButton, tkRoot } from '../core/tool-kit/tool-elements.ts';
import { tr, uiDir } from '../core/tool-kit/tool-strings.ts';
import { type CardsBeside, standBeside, WIDE } from './cards-beside.ts';
import {
  createThreadCard,
  isWrittenIn,
  keepChildren,
  type ThreadCard,
  type ThreadCardOptions,
} from './thread-card.ts';
import { anchorsOf, type CommentThread, inPageOrder } from './threads.ts';

export interface CommentPanel {
  readonly isOpen: boolean;
  setOpen(open: boolean): void;
  /** Brings a thread into view and opens it for an answer. */
  activate(id: string): void;
  /** Tab leads from there to the answer, Escape back to the text. */
  takeKeyboard(): void;
}

export interface CommentPanelOptions extends ThreadCardOptions {
  placeOf(elementId: string): number;
  onClose(): void;
  /** The keyboard leaves the panel, which stays open. */
  onLeave(from: Element): void;
}

/** On the root element while the panel is open: the side where it stands. */
export const PANEL_ATTR = 'data-lxp-comment-panel';
/** How much of that side it takes. */
export const PANEL_ROOM = 344;

/** From where to where something can stand in the frame without lying on the panel. On a small screen that rises from below. */
export function sidesBesidePanel(): [first: number, last: number] {
  const panel = innerWidth > 720 ? document.documentElement.getAttribute(PANEL_ATTR) : null;
  return [8 + (panel === 'left' ? PANEL_ROOM : 0), innerWidth - 8 - (panel === 'right' ? PANEL_ROOM : 0)];
}

export function createCommentPanel(options: CommentPanelOptions): CommentPanel {
  const { store, placeOf, onClose, onLeave } = options;
  const host = tkRoot('lxk-cm-host', 'comment-panel');
  host.id = 'veskarune-comments-host';
  const panel = h('section', 'lxk-cm-panel');
  panel.setAttribute('aria-label', tr('comments.title'));
  const title = h('div', 'lxk-cm-title', tr('comments.title'));
  // A page has looks of its own for its headings and paragraphs: the widget uses neither.
  title.role = 'heading';
  title.ariaLevel = '2';
  const count = h('span', 'lxk-cm-count');
  title.append(count);
  const filter = tkButton({ kind: 'ghost', size: 'sm', onClick: () => setShowing(!showsResolved) });
  const close = tkButton({
    kind: 'icon',
    size: 'sm',
    icon: 'close',
    ariaLabel: tr('comments.close'),
    title: tr('comments.close'),
    onClick: onClose,
  });
  const head = h('header', 'lxk-cm-head');
  head.append(title, filter, close);
  const list = h('div', 'lxk-cm-list');
  const off = h('div', 'lxk-cm-off', tr('comments.off'));
  off.hidden = true;
  panel.append(head, off, list);
  host.append(panel);
  host.hidden = true;
  document.body.append(host);

  let hasKeyboard = false;
  host.addEventListener('focusin', () => {
    hasKeyboard = true;
  });
  host.addEventListener('focusout', ({ relatedTarget }) => {
    // A button that goes, or has just been used, leaves the keyboard to nobody.
    if (relatedTarget && !host.contains(relatedTarget as Node)) hasKeyboard = false;
  });
  host.addEventListener('keydown', (event) => {
    if (keyOf(event) !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    hasKeyboard = false;
    onLeave(host);
  });

  const cards = new Map<string, ThreadCard>();
  let active: string | null = null;
  let showsResolved = false;
  let beside: CardsBeside | null = null;
  const placeOfCard = (el: Element): number => {
    const thread = store.threads.find(({ id }) => cards.get(id)?.el === el);
    return thread && !thread.isDetached
      ? Math.min(...anchorsOf(thread).map(placeOf))
      : Number.POSITIVE_INFINITY;
  };

  function setShowing(resolved: boolean): void {
    showsResolved = resolved;
    paint();
  }

  function cardFor(thread: CommentThread): HTMLElement {
    let card = cards.get(thread.id);
    if (card) card.update(thread);
    else {
      card = createThreadCard(thread, { ...options, onPick: pick, onResize: () => beside?.settle() });
      cards.set(thread.id, card);
    }
    card.setActive(thread.id === active);
    return card.el;
  }

  function pick(thread: CommentThread): void {
    setActive(thread.id);
    options.onPick(thread);
  }

  function setActive(id: string): void {
    active = id;
    for (const [own, card] of cards) card.setActive(own === id);
    beside?.settle();
  }

  function paint(): void {
    if (host.hidden) return;
    const { threads, state } = store;
    const open = threads.filter((thread) => !thread.resolved);
    count.textContent = open.length ? String(open.length) : '';
    filter.hidden = open.length === threads.length;
    filter.textContent = tr(showsResolved ? 'comments.hideResolved' : 'comments.showResolved');
    const isShown = ({ id, resolved }: CommentThread) =>
      showsResolved || !resolved || isWrittenIn(cards.get(id));
    const shown = inPageOrder(threads.filter(isShown), placeOf);
    keepChildren(list, shown.length ? shown.map(cardFor) : [emptyList()]);
    off.hidden = !store.isClosed || !shown.length;
    list.toggleAttribute('aria-busy', state === 'loading');
    beside?.settle();
    if (hasKeyboard && document.hasFocus() && document.activeElement === document.body) takeKeyboard();
  }

  function takeKeyboard(): void {
    const first = list.querySelector<HTMLElement>('[data-active] .lxk-cm-about, .lxk-cm-about') ?? close;
    first.focus();
  }

  function emptyList(): HTMLElement {
    if (store.state === 'loading') return h('div', 'lxk-cm-loading');
    const empty = h('div', 'lxk-cm-empty');
    if (store.state === 'failed') {
      const retry = tkButton({ size: 'sm', label: tr('comments.retry'), onClick: () => void store.refresh() });
      empty.append(h('div', 'lxk-cm-empty-title', tr('comments.failed')), retry);
      return empty;
    }
    if (store.isClosed) {
      empty.append(h('div', '', tr('comments.off')));
      return empty;
    }
    const words = store.threads.length ? 'comments.allResolved' : 'comments.empty';
    empty.append(h('div', 'lxk-cm-empty-title', tr(words)), h('div', '', tr('comments.emptyHint')));
    return empty;
  }

  store.subscribe(paint);
  return {
    get isOpen() {
      return !host.hidden;
    },
    setOpen(open) {
      // It is said again whenever others comment. A long page would be laid out anew each time.
      if (open === !host.hidden) return;
      // The last one in the page stands above the marks of a selection.
      if (open) document.body.append(host);
      host.hidden = !open;
      makeRoom(open);
      beside?.end();
      beside = open ? standBeside(list, placeOfCard) : null;
      paint();
    },
    activate(id) {
      if (store.threads.find((thread) => thread.id === id)?.resolved && !showsResolved) setShowing(true);
      setActive(id);
      cards.get(id)?.el.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    },
    takeKeyboard,
  };
}

/** A wide page moves aside, so that the panel covers none of it; a text that runs on also where there is less room. */
function makeRoom(open: boolean): void {
  const root = document.documentElement;
  if (open) root.setAttribute(PANEL_ATTR, uiDir() === 'rtl' ? 'left' : 'right');
  else root.removeAttribute(PANEL_ATTR);
  const aside = (page: string, more = '') =>
    ['left', 'right']
      .map((side) => {
        const room = `padding-${side}: ${PANEL_ROOM}px !important; scroll-padding-${side}: ${PANEL_ROOM}px;`;
        return `:root[${PANEL_ATTR}="${side}"]${page} { ${room} ${more} }`;
      })
      .join(' ');
  const flowing = '[data-lx-doc]:not([data-lx-doc-mode="paged"])';
  // Paper keeps its width: it can be scrolled out from under the panel, and the line that is written comes out by itself.
  const paper = '[data-lx-doc-mode="paged"]';
  chromeStyle(
    'lx-comment-panel-room',
    'comment-panel-room',
    `@media ${WIDE} { ${aside('')} }
    @media (min-width: 721px) {
      ${aside(`:has(${paper})`, 'box-sizing: border-box; min-width: max-content !important;')}
    }
    @media (min-width: 721px) and (max-width: 999px) {
      ${aside(`:has(${flowing})`)}
      :root[${PANEL_ATTR}] ${flowing} { --lx-page-margin: 28px !important; padding-inline: 12px !important }
    }
    /* Lines are shorter beside the panel, and the shapes of a document's drawings as much smaller. */
    :root[${PANEL_ATTR}] { ${NARROW_DRAWING_CSS} }`,
  );
  dispatchEvent(new Event('resize'));
}
