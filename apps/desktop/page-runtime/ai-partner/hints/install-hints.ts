/** What stands beside the ghost: the hint of an empty line, the ask box, the working mark, the offer to pause. */
import type { Autocomplete } from '../asking/state.ts';
import { isAskBoxOpen } from './ask-box.ts';
import {
  declineWait,
  deferWait,
  emptyLineAtCaret,
  isWaitShown,
  openAskHere,
  removeWait,
  rewait,
  syncWait,
} from './empty-line.ts';
import { offerOff, removeOffOffer, setOff } from './off-offer.ts';
import { removeWorking, showWorking } from './working-mark.ts';

export function installHints(partner: Autocomplete): void {
  // Those that work for a partner are bound to this one here; the rest are passed on as they are,
  // since they take no partner.
  partner.hints = {
    syncWait: () => syncWait(partner),
    rewait: () => rewait(partner),
    removeWait,
    declineWait: () => declineWait(partner),
    deferWait: () => deferWait(partner),
    openAskHere: () => openAskHere(partner),
    isAskBoxOpen,
    isWaitShown,
    emptyLineAtCaret: () => emptyLineAtCaret(partner),
    showWorking,
    removeWorking,
    offerOff: (anchor) => offerOff(partner, anchor),
    removeOffOffer,
    setOff: () => setOff(partner),
  };
  addEventListener('blur', ({ target }) => target === window && removeWait());
  // Goes through the delay, and syncWait() then checks that the document really has the focus.
  addEventListener('focus', ({ target }) => target === window && deferWait(partner));
  // Resizing fires many events; rewait() turns them into one redraw per frame, and does nothing if
  // no hint is shown.
  addEventListener('resize', () => rewait(partner));
}
