/** Lays the cards over their placeholders, and holds room for them in the page. */
import { PENDING_ID_ATTR } from '#shared/page/making/pending-block.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { tkScroll } from '../../core/tool-kit/tool-elements.ts';
import { tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';

/** What of the window is kept free above and below a card that is shown. */
const TOP_BAND = 72;
const BOTTOM_BAND = 120;

/**
 * Goes through all cards, measures and places each, and gathers the rules for the room they need,
 * which are written once at the end.
 */
export function layCards(cards: Iterable<[id: string, block: HTMLElement, card: HTMLElement]>): void {
  const rules: string[] = [];
  for (const [id, block, card] of cards) {
    const box = block.getBoundingClientRect();
    const isShown = box.width > 0 || box.height > 0;
    card.hidden = !isShown;
    if (!isShown) continue;
    const slide = block.closest('[data-lumivex-slide]');
    const isBox = block.matches('[data-lumivex-box]') || block.parentElement?.matches('[data-lumivex-box]');
    // The width has to be set before the card is measured, because its text wraps by it. Only a
    // card over a box on a slide takes the height of its block.
    tkCss(card, { width: `${box.width}px`, height: slide && isBox ? `${box.height}px` : '' });
    const { height } = toolSize(card);
    let top = box.top;
    if (slide) {
      const stage = slide.getBoundingClientRect();
      // Keeps the card on the slide: with a stage from 100 to 700 and a height of 200, a top of
      // 600 becomes 500. If it is taller than the stage, the stage's top wins.
      top = Math.max(stage.top, Math.min(top, stage.bottom - Math.max(height, box.height)));
    } else {
      rules.push(
        `[${PENDING_ID_ATTR}="${CSS.escape(id)}"]{height:${Math.ceil(height)}px!important;min-height:0!important}`,
      );
    }
    tkCss(card, { left: `${box.left + scrollX}px`, top: `${top + scrollY}px` });
  }
  const css = rules.join('\n');
  if (!room && !css) return;
  room ??= chromeElement('style', 'pending-room');
  if (!room.isConnected) document.head.append(room);
  if (room.textContent !== css) room.textContent = css;
}

/** Scrolls until the placeholder can be seen, and no further. */
export function revealBlock(block: HTMLElement): void {
  // In a window 800 high, a block from 700 to 800 scrolls by 120, to end at 680. One from 100 to
  // 1000 scrolls by 28 only, so that its top stops at the upper band.
  const { top, bottom } = block.getBoundingClientRect();
  const below = bottom - (innerHeight - BOTTOM_BAND);
  const by = top < TOP_BAND ? top - TOP_BAND : Math.min(Math.max(0, below), top - TOP_BAND);
  if (!by) return;
  tkScroll(() => scrollBy({ top: by, behavior: prefersReducedMotion() ? 'auto' : 'smooth' }));
}

let room: HTMLStyleElement | null = null;
