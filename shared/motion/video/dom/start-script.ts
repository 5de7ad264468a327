// The script of a film's hidden pages. It runs before the page's own, so that their time can be held.
import type { VideoRoutines } from '../page-routines.ts';
import { VIDEO_GLOBAL } from '../page-routines.ts';
import { type Director, installDirector } from './director.ts';
import { encode, endEncoding, openEncoder } from './encoder.ts';
import {
  drawExplainer,
  explainerSound,
  mixExplainer,
  nextExplainerFrame,
  openExplainer,
} from './explainer-film.ts';
import { filmedDeck, slidePlayer } from './filmed-deck.ts';
import { readInventoryInPage } from './inventory.ts';
import { wrapClock } from './page-clock.ts';
import { revealInPage, settleInPage } from './settle.ts';

/**
 * Wrapped while this script loads: a page script that runs later finds the replaced timers,
 * whereas one that had kept the native functions would escape the hold.
 */
const clock = wrapClock();
let director: Director | null = null;

const routines: VideoRoutines = {
  readInventoryInPage,
  settleInPage,
  revealInPage,
  installDirectorInPage(viewport) {
    // Held first, so that the director begins at a time that already stands.
    clock.hold();
    director = installDirector(viewport, clock.now);
    Object.assign(window, { __lxv: director });
  },
  // There is no director before installDirectorInPage has run; until then this throws, as do
  // `caption` and `advance`.
  direct: (command) => director!.run(command),
  caption: (text) => director!.caption(text),
  finishSlide() {
    const now = filmedDeck()?.slides.find((slide) => slide.hasAttribute('data-lxp-now'));
    if (now) slidePlayer(now)?.finishAll();
  },
  async advance(ms) {
    // What has just been told to move begins now.
    director!.seek();
    // For 100 ms the clock makes three steps of a thirtieth of a second, and `seek` follows the
    // page's timers and animation frames in each.
    await clock.advance(ms, () => director!.seek());
    return director!.busy();
  },
  openExplainer,
  drawExplainer,
  nextExplainerFrame,
  mixExplainer,
  explainerSound,
  openEncoder,
  encode,
  endEncoding,
};

Object.assign(window, { [VIDEO_GLOBAL]: routines });
