/**
 * The card in which a link gets its address: typed or pasted, or chosen among the places of the document. It stands at
 * the words, which stay marked while the keyboard is in the card.
 */
import { searchedName } from '#shared/text/searched-name.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { seenFoot } from '../../core/tool-kit/seen-foot.ts';
import { makeDialogModal } from '../../core/tool-kit/tool-dialog.ts';
import { h, tkButton, tkIcon } from '../../core/tool-kit/tool-elements.ts';
import { tkCheck, tkInput } from '../../core/tool-kit/tool-fields.ts';
import { openToolPopover, type PopoverPlace } from '../../core/tool-kit/tool-popover.ts';
import { tr, uiDir } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import type { DocLinkPlace } from './link-places.ts';

export interface LinkChoice {
  href: string;
  newTab: boolean;
  /** What the link is called when it has no words yet. */
  name: string;
}

export interface LinkCard {
  /** What the link is or will be; a bare caret when there are no words yet. */
  words: Range;
  /** Of a link that is there already. */
  href: string | null;
  newTab: boolean;
  places: readonly DocLinkPlace[];
  /** Whether the address can be used. If not, the card stays open. */
  accepts(address: string): boolean;
  /** Null when nothing is to change. */
  onClose(outcome: LinkChoice | 'remove' | null): void;
}

/**
 * Returns at once; the answer comes through card.onClose. Every way out ends in the popover's
 * onClose, which hands over outcome. Only finish sets that, so Escape, a press outside and a
 * second card all count as no change.
 */
export function openLinkCard(card: LinkCard): void {
  // The earlier card has to go first: its onClose clears shown and the highlight, which both cards
  // share.
  shown?.close();
  defineToolCss('link-card', CSS_TEXT);
  let outcome: LinkChoice | 'remove' | null = null;
  const listening = new AbortController();
  const pop = openToolPopover({
    className: 'lxk-link-card',
    overlay: 'link-card',
    keepCaret: false,
    place: (el) => placeAt(el, card.words),
    closeOnEscape: true,
    onClose() {
      shown = null;
      listening.abort();
      CSS.highlights?.delete(HIGHLIGHT);
      // The keyboard goes back before the caller hears the outcome, because the caller then sets
      // the caret and may open the text again.
      giveFocusBack();
      card.onClose(outcome);
    },
  });
  // 'remove' passes unchecked, while an address has to be accepted first. After a refusal the card
  // stays open with the field marked invalid and its text selected, so that typing replaces it.
  const finish = (chosen: LinkChoice | 'remove') => {
    if (chosen !== 'remove' && !card.accepts(chosen.href)) {
      input.setAttribute('aria-invalid', 'true');
      input.select();
      return;
    }
    // Set before closing, since onClose reads it.
    outcome = chosen;
    pop.close();
  };

  // The place that the field stands for, or undefined while it holds a plain address. The field
  // shows the name of the place and not its href, so apply and the list go by this variable.
  let place = card.places.find(({ href }) => href === card.href);
  const { el: field, input } = tkInput({
    value: place?.name ?? card.href ?? '',
    placeholder: tr(card.places.length ? 'toolDialogs.link.addressOrPlace' : 'toolDialogs.link.address'),
    ariaLabel: tr('toolDialogs.link.address'),
    spellcheck: false,
    icon: { svg: CHAIN },
    onInput(typed) {
      input.removeAttribute('aria-invalid');
      // Typing the exact name of a place chooses it: ' Costs ' finds a place called 'Costs'. Of
      // two places with the same name the first one wins here; a press on a row takes precisely
      // that row.
      place = card.places.find(({ name }) => name === typed.trim());
      fillList();
    },
  });
  const list = h('div', 'lxk-link-places');
  list.setAttribute('role', 'group');
  list.setAttribute('aria-label', tr('toolDialogs.link.places'));
  const newTab = tkCheck({ label: tr('toolDialogs.link.newTab'), checked: card.newTab });
  const fillList = () => {
    // Once a place is chosen the wanted text is empty, which every name includes, so the list
    // offers the other places too and not just the chosen one.
    const wanted = place ? '' : searchedName(input.value);
    const fitting = card.places.filter(({ name }) => searchedName(name).includes(wanted)).slice(0, SHOWN);
    list.replaceChildren(...fitting.map((each) => placeRow(each, each === place, () => finish(at(each)))));
    list.hidden = !fitting.length;
    // A link to a place never opens a new tab, as at() shows, so the choice is not offered.
    newTab.el.hidden = place !== undefined;
    // The list has changed the height of the card, and a card above the words is placed by its
    // height.
    pop.place();
  };
  const apply = () => {
    const typed = input.value.trim();
    // A plain address serves as the name as well, which becomes the text of the link when there
    // are no words yet.
    finish(place ? at(place) : { href: typed, newTab: newTab.input.checked, name: typed });
  };
  const foot = h('div', 'lxk-link-foot');
  if (card.href !== null) {
    foot.append(
      tkButton({ kind: 'ghost', label: tr('toolDialogs.link.remove'), onClick: () => finish('remove') }),
    );
  }
  foot.append(tkButton({ kind: 'primary', label: tr('toolDialogs.link.apply'), onClick: apply }));
  pop.el.append(field, list, newTab.el, foot);
  pop.el.addEventListener('keydown', (event) => {
    // Enter on a button must still press that button, and Enter that ends a composition only
    // confirms the characters.
    if (event.key === 'Enter' && event.target === input && !event.isComposing) {
      event.preventDefault();
      apply();
    } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      // The rows are gathered anew for each key, because fillList replaces them as the person
      // types.
      stepThrough([input, ...list.querySelectorAll('button')], event);
    }
  });
  // Not when the window loses the keyboard: people leave it to copy an address.
  const byPress = (event: Event) => {
    if (!(event.target instanceof Node && pop.el.contains(event.target))) pop.close();
  };
  // Capturing on the window hears the press even if a handler in the page stops it. The signal
  // takes the listener away when the card closes.
  addEventListener('pointerdown', byPress, { capture: true, signal: listening.signal });

  // onClose calls this, so it has to be there before anything can close the card.
  const giveFocusBack = makeDialogModal(pop.el, pop.el, tr('toolDialogs.link.title'));
  shown = pop;
  markWords(card.words);
  // Comes after the parts were appended, because it also places the card by its size.
  fillList();
  input.focus({ preventScroll: true });
  input.select();
  // The chosen place may lie below the visible part of the list.
  list.querySelector('[aria-pressed="true"]')?.scrollIntoView({ block: 'nearest' });
}

/**
 * The most rows shown at once. Of 200 fitting places the first 60 appear, and further typing
 * brings up the rest.
 */
const SHOWN = 60;
const HIGHLIGHT = 'lx-link-words';

let shown: { close(): void } | null = null;

/** A place in the document opens where the person reads. */
function at({ href, name }: DocLinkPlace): LinkChoice {
  return { href, name, newTab: false };
}

function placeRow({ name, kind }: DocLinkPlace, isChosen: boolean, choose: () => void): HTMLButtonElement {
  const row = tkButton({
    size: 'sm',
    icon: { svg: kind === 'heading' ? HASH : RIBBON },
    pressed: isChosen,
    onClick: choose,
  });
  row.classList.add('lxk-link-place');
  const words = h('span', 'lxk-link-place-name', name);
  words.dir = 'auto';
  row.append(words);
  if (isChosen) row.append(tkIcon('check'));
  return row;
}

/**
 * Moves the keyboard one stop and halts at both ends: ArrowUp in the field asks for index -1 and
 * finds nothing. From a target that is no stop, such as the check box, ArrowDown would compute -1
 * + 1 and land in the field, hence the check for at < 0.
 */
function stepThrough(stops: readonly HTMLElement[], event: KeyboardEvent): void {
  const at = stops.indexOf(event.target as HTMLElement);
  const next = stops[at + (event.key === 'ArrowDown' ? 1 : -1)];
  if (at < 0 || !next) return;
  event.preventDefault();
  next.focus();
}

/** The page's own selection is gone while somebody types in the card. */
function markWords(words: Range): void {
  // Without support for highlights the card works all the same, just without the mark.
  if (!CSS.highlights || words.collapsed) return;
  chromeStyle(
    'lx-link-words-css',
    'link-words-css',
    `::highlight(${HIGHLIGHT}) { background-color: color-mix(in srgb, Highlight 40%, transparent); }`,
  );
  CSS.highlights.set(HIGHLIGHT, new Highlight(words.cloneRange()));
}

/** Below the words, above them when there is no room, and always inside the frame. */
function placeAt(el: HTMLElement, words: Range): PopoverPlace {
  const around =
    words.startContainer instanceof Element ? words.startContainer : words.startContainer.parentElement;
  // A bare caret may have no rectangle, as in an empty paragraph; then the element around it gives
  // the position.
  const box = words.getClientRects()[0] ?? around?.getBoundingClientRect() ?? new DOMRect();
  // Words over several lines align the card with their first rectangle but put it below their
  // last.
  const last = [...words.getClientRects()].at(-1) ?? box;
  const { width, height } = toolSize(el);
  const start = uiDir() === 'rtl' ? box.right - width : box.left;
  // In a frame 1000 wide, a card of 340 that would start at 800 moves to 1000 - 340 - 8 = 652. In
  // a frame too narrow for it, the outer Math.max keeps its left edge in view.
  const left = Math.max(EDGE, Math.min(start, innerWidth - width - EDGE));
  const below = last.bottom + GAP;
  const foot = seenFoot() - EDGE;
  const fitsBelow = below + height <= foot;
  // With words from 500 to 520, a height of 200 and foot at 700, the card would reach 526 + 200 =
  // 726, so it goes above, to 500 - 6 - 200 = 294.
  const top = fitsBelow ? below : box.top - GAP - height;
  // The origin is counted from the card's own edge: words at 800 and a card moved to 652 give
  // 148px, so it still points at the words.
  return {
    left,
    top: Math.max(EDGE, Math.min(top, foot - height)),
    origin: `${Math.round(box.left - left)}px ${fitsBelow ? '0%' : '100%'}`,
  };
}

const EDGE = 8;
const GAP = 6;

const CHAIN =
  '<path d="M10 14a4 4 0 0 0 5.7 0l3-3a4 4 0 0 0-5.7-5.7l-1 1M14 10a4 4 0 0 0-5.7 0l-3 3a4 4 0 0 0 5.7 5.7l1-1"/>';
const HASH = '<path d="M6 5v14M18 5v14M6 12h12"/>';
const RIBBON = '<path d="M7 4h10v16l-5-4-5 4z"/>';

const CSS_TEXT = `
.lxk-link-card { width: 340px; max-width: calc(100vw / var(--lx-ui-zoom, 1) - 16px); padding: 12px; outline: none; }
.lxk-link-places { display: block; max-height: 180px; margin-top: 8px; overflow: auto; overscroll-behavior: contain; }
.lxk-btn.lxk-link-place { display: flex; width: 100%; justify-content: flex-start; font-weight: 400; text-align: inherit; }
.lxk-btn.lxk-link-place[aria-pressed="true"] { background: var(--ds-chosen); }
.lxk-link-place > .lxk-ico { color: var(--ds-ink-3); }
.lxk-link-place-name { display: block; flex: 1; min-width: 0; overflow: hidden; text-align: -webkit-match-parent; text-overflow: ellipsis; line-height: 18px; }
.lxk-link-card > .lxk-check { margin-top: 4px; }
.lxk-link-foot { display: flex; gap: 8px; margin-top: 8px; }
.lxk-link-foot > .lxk-primary { margin-inline-start: auto; }
`;
