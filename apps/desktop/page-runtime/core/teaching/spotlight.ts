/**
 * A callout that rings one block of the page and says in a card beside it how to edit. There is one at a time; it
 * follows its block while the page scrolls, goes to another one when that is out of sight (with its slide, say), and stays
 * until the person has read it or has done what it says.
 */
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { tellWhileOpen } from '../input/typing-signs.ts';
import { isolatedCss } from '../tool-kit/isolated-css.ts';
import { h, tkButton, tkIcon, tkRoot } from '../tool-kit/tool-elements.ts';
import { tkCss, toolSize } from '../tool-kit/tool-styles.ts';
import { placeCallout } from './callout-place.ts';
import { collectAvoid, type Hintable, pickSpotlightTarget } from './spotlight-target.ts';

export interface SpotlightOptions {
  /**
   * The ring and the card get this id too, with "-ring" and "-card" behind it.
   */
  id: string;
  /** The attribute that marks the runtime's own elements. */
  overlayAttr: string;
  body: string;
  /** The key of the body's text, or "custom". */
  bodyKey: string;
  glyph: 'pencil' | 'pointer';
  dismissLabel: string;
  isHintable: Hintable;
  /** Stands below the words. */
  picture?: HTMLElement | undefined;
  onDebug?(...words: unknown[]): void;
}

/** Answers false when the page has no block to ring. */
export function showSpotlight(doc: Document, options: SpotlightOptions): boolean {
  // The block is chosen before the callout that may be open is dismissed, so a request that finds
  // no block leaves that one standing.
  const first = pickSpotlightTarget(doc, options.isHintable);
  if (!first) {
    options.onDebug?.('no block to point at');
    return false;
  }
  // The old callout gives up its id at once, though it still fades, so the new one can carry the
  // same id.
  active?.dismiss();
  ensureStyle(doc, options.overlayAttr);

  const outer = h('div');
  outer.id = options.id;
  outer.setAttribute(options.overlayAttr, 'discover-spotlight');
  outer.className = 'lx-spotlight';
  const ring = h('div', 'lx-spotlight-ring');
  ring.id = `${options.id}-ring`;
  ring.setAttribute(options.overlayAttr, 'discover-spotlight');
  const card = cardOf(options);
  outer.append(ring, card);
  doc.body.append(outer);
  tellWhileOpen(outer);

  // One signal ends everything that follows the block: both listeners and, through its abort
  // event, the observer.
  const follow = new AbortController();
  let target = first;
  const place = () => {
    // A frame asked for by the observer can come after the dismissal, and must not move a card
    // that is leaving.
    if (follow.signal.aborted) return;
    // This is false for a block that is hidden or taken out of the page, but not for one merely
    // scrolled out of the window: the callout stays with that one.
    if (!target.checkVisibility()) {
      const next = pickSpotlightTarget(doc, options.isHintable);
      if (!next) return shown.dismiss();
      sizes.unobserve(target);
      sizes.observe(next);
      target = next;
    }
    placeParts(doc, target, ring, card);
  };
  // The observer also notices a block that disappears without any scrolling, since its size falls
  // to nothing. Placing waits for the next frame, so that layout is not changed while sizes are
  // being reported.
  const sizes = new ResizeObserver(() => requestAnimationFrame(place));
  follow.signal.addEventListener('abort', () => sizes.disconnect());
  // Scroll events of inner scrolling areas do not bubble, so they are caught on their way down.
  doc.addEventListener('scroll', place, { capture: true, passive: true, signal: follow.signal });
  doc.defaultView?.addEventListener('resize', place, { signal: follow.signal });

  const shown: Spotlight = {
    outer,
    // Can be called again without effect. It clears active only while that is still this callout,
    // so a late call does not forget a newer one.
    dismiss() {
      if (active === shown) active = null;
      if (follow.signal.aborted) return;
      follow.abort();
      outer.removeAttribute('id');
      // Starts the fade in RING_CSS, which lasts as long as LEAVES_MS. With reduced motion there
      // is no transition to wait for.
      outer.setAttribute('data-leaving', '');
      if (prefersReducedMotion()) outer.remove();
      else setTimeout(() => outer.remove(), LEAVES_MS);
    },
  };
  // Stands before the first place(), which may dismiss: set afterwards, active would keep a
  // callout that has already gone. place() also needs sizes and shown, so it cannot run before
  // both exist.
  active = shown;
  place();
  sizes.observe(target);
  return true;
}

/** Tells the person who did what the card says that this was it. */
export function confirmSpotlight(text: string, holdMs = 2000): void {
  // The callout is remembered here, because another may have taken its place when the timers run
  // out. By default the text changes after 160 ms and the callout is dismissed 2000 ms later, if
  // it is still the active one.
  const shown = active;
  const words = shown?.outer.querySelector<HTMLElement>('[data-spotlight-key]');
  if (!shown || !words) return;
  words.style.opacity = '0';
  setTimeout(() => {
    words.textContent = text;
    words.dataset.spotlightKey = 'confirm';
    words.style.opacity = '1';
    setTimeout(() => {
      if (active === shown) shown.dismiss();
    }, holdMs);
  }, TEXT_FADES_MS);
}

export function spotlightShows(): boolean {
  // Turns false as soon as a dismissal begins, while the element may still be fading.
  return active !== null;
}

interface Spotlight {
  outer: HTMLElement;
  dismiss(): void;
}

/**
 * Keep in step with the 0.18s of the leaving transition in RING_CSS; if shorter, it cuts the fade
 * off.
 */
const LEAVES_MS = 180;
/**
 * Keep in step with the 0.16s opacity transition of the words in CARD_CSS, so that the text is
 * exchanged while it cannot be seen.
 */
const TEXT_FADES_MS = 160;
const RING_DISTANCE = 6;

let active: Spotlight | null = null;

function cardOf({
  id,
  overlayAttr,
  body,
  bodyKey,
  glyph,
  dismissLabel,
  picture,
}: SpotlightOptions): HTMLElement {
  const card = tkRoot('lxk-spotlight', 'discover-spotlight');
  card.id = `${id}-card`;
  card.setAttribute(overlayAttr, 'discover-spotlight');
  // A polite live region, so a screen reader can read out the text that confirmSpotlight puts in.
  card.setAttribute('role', 'status');
  const icon = h('span', 'lxk-spotlight-icon');
  icon.append(tkIcon(glyph, 18));
  const words = h('span', 'lxk-spotlight-words', body);
  // confirmSpotlight finds the words by this attribute.
  words.dataset.spotlightKey = bodyKey;
  // The card is built before the object that can dismiss it, so the button looks that up when
  // pressed.
  const dismiss = tkButton({ label: dismissLabel, size: 'sm', onClick: () => active?.dismiss() });
  card.append(icon, words, dismiss, h('span', 'lxk-spotlight-tip'));
  if (picture) card.append(picture);
  return card;
}

/**
 * Both parts have a fixed position, so the block's place in the window serves as it is. A block at
 * left 100, top 200, 300 wide and 40 high gets a ring at 94 and 194, 312 wide and 52 high.
 */
function placeParts(doc: Document, target: Element, ring: HTMLElement, card: HTMLElement): void {
  const box = target.getBoundingClientRect();
  ring.style.left = `${box.left - RING_DISTANCE}px`;
  ring.style.top = `${box.top - RING_DISTANCE}px`;
  ring.style.width = `${box.width + 2 * RING_DISTANCE}px`;
  ring.style.height = `${box.height + 2 * RING_DISTANCE}px`;
  const viewport = { width: doc.documentElement.clientWidth, height: doc.documentElement.clientHeight };
  const size = toolSize(card);
  // The distance counts from the block, not from its ring: 12 + 6 = 18.
  const place = placeCallout(box, size, collectAvoid(doc, target), viewport, 12 + RING_DISTANCE);
  card.dataset.side = place.side;
  // The tip's place is a share of the card's width: with pointerX 75 on a card 300 wide it is
  // 0.25, and the style takes off 6px to centre the 12px tip there. A width of 0 is divided as 1.
  tkCss(card, {
    left: `${Math.round(place.left)}px`,
    top: `${Math.round(place.top)}px`,
    '--tip': place.pointerX / (size.width || 1),
  });
}

function ensureStyle(doc: Document, overlayAttr: string): void {
  if (doc.getElementById('lx-spotlight-css')) return;
  const style = doc.createElement('style');
  style.id = 'lx-spotlight-css';
  style.setAttribute(overlayAttr, 'discover-style');
  // Only the card is a tool, so only its rules are isolated; the ring's would match nothing if
  // they were. The card borrows the lx-spot-in keyframes from RING_CSS, so the two belong
  // together.
  style.textContent = RING_CSS + isolatedCss(CARD_CSS);
  (doc.head ?? doc.documentElement).append(style);
}

const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)';

/**
 * The ring lets presses through to the block it surrounds, and lies one layer below the card. Its
 * line is a shadow, which adds nothing to the size that placeParts sets.
 */
const RING_CSS = `
.lx-spotlight { all: initial; pointer-events: none; }
.lx-spotlight-ring {
  all: initial;
  position: fixed;
  z-index: 2147483646;
  box-sizing: border-box;
  border-radius: 10px;
  box-shadow: 0 0 0 2px #0d9488, 0 0 0 4px rgba(255,255,255,0.8);
  pointer-events: none;
  animation: lx-spot-in 0.24s ${EASE}, lx-spot-halo 1.4s ease-out 0.24s;
}
.lx-spotlight[data-leaving] > * { opacity: 0 !important; scale: 0.98; transition: opacity 0.18s ease-in, scale 0.18s ease-in !important; }
@keyframes lx-spot-in { from { opacity: 0; scale: 0.96; } }
@keyframes lx-spot-halo {
  from { outline: 4px solid rgba(13,148,136,0.45); outline-offset: 2px; }
  to { outline: 14px solid rgba(13,148,136,0); outline-offset: 2px; }
}
@media (prefers-reduced-motion: reduce) {
  .lx-spotlight-ring { animation: none; }
  .lx-spotlight[data-leaving] > * { transition: none !important; }
}
`;

const CARD_CSS = `
.lxk-spotlight {
  position: fixed;
  top: 0;
  left: 0;
  z-index: 2147483647;
  display: grid;
  grid-template-columns: auto 1fr auto;
  align-items: center;
  gap: 12px;
  width: max-content;
  max-width: min(400px, calc(100vw / var(--lx-ui-zoom, 1) - 16px));
  padding: 12px;
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: 0 0 0 1px var(--ds-line), var(--ds-shadow-3);
  pointer-events: auto;
  animation: lx-spot-in 0.24s ${EASE} 0.06s backwards;
}
.lxk-spotlight-icon {
  display: grid;
  place-items: center;
  width: 32px;
  height: 32px;
  border-radius: 50%;
  background: var(--ds-accent-soft);
  color: var(--ds-accent-strong);
}
.lxk-spotlight-words { display: block; min-width: 0; text-wrap: pretty; transition: opacity 0.16s; }
.lxk-spotlight .lxk-btn { color: var(--ds-accent); font-weight: 600; }
.lxk-spotlight > .lxk-im-picture { grid-column: 1 / -1; }
.lxk-spotlight-tip {
  position: absolute;
  top: -5px;
  left: calc(var(--tip, 0.5) * 100% - 6px);
  width: 12px;
  height: 12px;
  border-top-left-radius: 3px;
  background: var(--ds-raised);
  box-shadow: -1px -1px 0 var(--ds-line);
  transform: rotate(45deg);
}
.lxk-spotlight[data-side="above"] > .lxk-spotlight-tip { top: auto; bottom: -5px; transform: rotate(225deg); }
`;
