// A memory game: two cards that belong together are found among cards that lie face down.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import { assemble, playedFile, rid } from '../frame.ts';
import type { PairsSpec } from '../game-spec.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { endCard, gameHud } from './game.ts';

export function pairsGame(spec: PairsSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  const pairs = spec.pairs.slice(0, COUNT.gamePairs[1]);
  const count = 2 * pairs.length;
  const columns = pairsCols(count);
  const narrow = Math.min(columns, count <= 8 ? 4 : 3);
  const cards = pairs.map(({ a, b }, k) => card(a, k, 'a') + card(b, k, 'b'));
  return assemble(spec, options, {
    hud: gameHud(R, pairs.length, false, isYoung(spec)),
    field:
      `<div class="lxx-field"><div class="lxx-mg" style="--cols:${columns};--cols-s:${narrow}">${cards.join('')}</div>` +
      `${endCard(R)}</div>`,
    css: playedFile('games/game.css') + playedFile('games/pairs.css'),
    js: playedFile('games/game.js') + playedFile('games/pairs.js'),
  });
}

/** Columns for so many cards: few holes in the last row, and cards wide enough for words. */
export function pairsCols(cards: number): number {
  if (cards <= 6) return 3;
  return cards === 10 || cards === 14 ? 5 : 4;
}

function card(text: string, k: number, side: 'a' | 'b'): string {
  return (
    `<div class="lxx-mc" data-k="${k}" data-side="${side}" role="button" tabindex="0" aria-pressed="false">` +
    `<span class="lxx-cover" aria-hidden="true"></span><span class="lxx-mface" data-${side}>${escapeHtml(text)}</span>` +
    '<span class="lxx-mark" aria-hidden="true"></span></div>'
  );
}
