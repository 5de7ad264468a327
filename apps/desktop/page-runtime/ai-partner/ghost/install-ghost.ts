/** Shows a suggestion at the caret, and lands it. */
import type { Autocomplete } from '../asking/state.ts';
import { SLIDE } from '../boxes/geometry.ts';
import { acceptAll, acceptSuggestionReplacing, placeElement } from './accept.ts';
import { redrawSoon, redrawTyped } from './draw.ts';
import { boxKeyHint, keyHint } from './key-hints.ts';
import { listenForKeys } from './keys.ts';
import { clearRoom, makeTextRoom } from './room.ts';
import { dismiss, hide, retext, show, typeThrough } from './show.ts';
import { slideRoom } from './slide-room.ts';

/**
 * Binds the ghost's functions to one partner and hangs them on `partner.ghost`, so that other code
 * can call them without passing the partner along. The key and press handlers set up next dismiss
 * through that same object. Scroll, animation and resize listeners then ask for a redraw while
 * `partner.state.ghost` is set.
 */
export function installGhost(partner: Autocomplete): void {
  partner.ghost = {
    show: (shown) => show(partner, shown),
    hide: () => hide(partner),
    retext: (text) => retext(partner, text),
    redraw: () => redrawSoon(partner),
    redrawTyped: () => redrawTyped(partner),
    typeThrough: (event) => typeThrough(partner, event),
    dismiss: (byEscape, how) => dismiss(partner, byEscape, how),
    acceptAll: () => acceptAll(partner),
    acceptSuggestionReplacing: (prepare) => acceptSuggestionReplacing(partner, prepare),
    placeElement: (el) => placeElement(partner, el),
    makeRoom(block, bottom, outside) {
      // Null is tested first, so clearing works the same for a block on a slide as for one in
      // running text.
      if (bottom === null) clearRoom();
      else if (block.closest(SLIDE)) slideRoom(block, bottom);
      else makeTextRoom(block, bottom, outside);
    },
    keyHint,
    boxKeyHint,
  };
  listenForKeys(partner);
  const follow = ({ target }: Event) => {
    // What is laid over the page scrolls with it, but not with a part of it.
    if (partner.state.ghost && target !== document) redrawSoon(partner);
  };
  // Scroll events of an inner element don't bubble: without `capture` the document would hear only
  // its own, which `follow` passes over.
  document.addEventListener('scroll', follow, { capture: true, passive: true });
  // A paper that is still coming in carries its lines along.
  for (const type of ['animationend', 'transitionend'])
    document.addEventListener(type, ({ target }) => {
      // With no ghost this asks `contains(null)`, which is false, so nothing is redrawn. The block
      // itself counts as contained, so its own animation is followed too.
      if ((target as Element).contains(partner.state.ghost?.block ?? null)) redrawSoon(partner);
    });
  addEventListener('resize', () => partner.state.ghost && redrawSoon(partner));
}
