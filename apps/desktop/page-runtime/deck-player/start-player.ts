/**
 * The script that a deck loads to be presented. In the editor the deck stays as it is, and only plays a slide when it is
 * asked to; while a picture of the page is taken, nothing happens at all.
 */
import { playDeck } from './deck-player.ts';
import { previewSlide } from './editor-preview.ts';
import { hearShell } from './shell-line.ts';
import { playerFor } from './slide-motion.ts';

/** What other scripts of the page reach the motion of its slides by. */
export interface PageMotion {
  playerFor: typeof playerFor;
  previewSlide: typeof previewSlide;
}

const query = new URLSearchParams(location.search);
if (query.get('capture') !== '1') {
  (window as { LXPMotion?: PageMotion }).LXPMotion = { playerFor, previewSlide };
  if (query.get('mode') === 'edit') document.documentElement.setAttribute('data-lxp-motion-ready', '1');
  else if (document.readyState === 'loading')
    document.addEventListener('DOMContentLoaded', start, { once: true });
  else start();
}

function start(): void {
  const player = playDeck(document, Number(query.get('slide')) - 1);
  if (player) hearShell(player);
}
