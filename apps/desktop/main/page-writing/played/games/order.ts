// A path of numbered places, and a hand of cards that belong on it in their order.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import { assemble, playedFile, rid } from '../frame.ts';
import type { OrderSpec } from '../game-spec.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { endCard, gameHud } from './game.ts';

/**
 * Writes the places and the cards in the right order, both from the same cut list; `layOut` in
 * `order.js` mixes the hand when the game starts, so the markup itself holds the solution.
 */
export function orderGame(spec: OrderSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  const items = spec.items.slice(0, COUNT.order[1]);
  // `data-slot` and the card's `data-i` count from 0 and are equal where they belong together. The
  // number shown is one higher: slot 2 reads 3.
  const slots = items.map(
    (_, i) =>
      `<div class="lxx-slot" data-slot="${i}" role="listitem"><span class="lxx-snum" aria-hidden="true">${i + 1}</span></div>`,
  );
  const cards = items.map(
    (item, i) =>
      `<button type="button" class="lxx-pc" data-i="${i}"><span class="lxx-txt" data-item>${escapeHtml(item)}</span>` +
      '<span class="lxx-mark" aria-hidden="true"></span></button>',
  );
  // Lives are asked for here, yet `gameHud` still leaves them out for young children.
  return assemble(spec, options, {
    hud: gameHud(R, items.length, true, isYoung(spec)),
    field:
      '<div class="lxx-field"><div class="lxx-og"><div class="lxx-path" role="list">' +
      `<span class="lxx-pathfill" aria-hidden="true"></span>${slots.join('')}</div>` +
      `<div class="lxx-hand" role="group">${cards.join('')}</div></div>${endCard(R)}</div>`,
    css: playedFile('games/game.css') + playedFile('games/order.css'),
    js: playedFile('games/game.js') + playedFile('games/order.js'),
  });
}
