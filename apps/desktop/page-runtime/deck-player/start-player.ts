/**
 * The script that a deck loads to be presented. In the editor, and while a picture of the page is taken, the deck stays
 * as it is.
 */
import { playDeck } from './deck-player.ts';
import { hearShell } from './shell-line.ts';

const query = new URLSearchParams(location.search);
if (query.get('mode') !== 'edit' && query.get('capture') !== '1') {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', start, { once: true });
  else start();
}

function start(): void {
  const player = playDeck(document, Number(query.get('slide')) - 1);
  if (player) hearShell(player);
}
