// Cards with a term in front and its meaning on the back.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import type { Card, FlashcardsSpec } from '../block-spec.ts';
import { assemble, button, playedFile, rid } from '../frame.ts';
import { icon } from '../icons.ts';
import { COUNT } from '../limits.ts';

/**
 * Builds the cards as a stack with the first one showing. The ids made from `R` and the
 * `data-card` attributes are what the script finds its buttons and cards by.
 */
export function flashcards(spec: FlashcardsSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  // Cut to the upper limit before anything is built, so that the number in the chip agrees with
  // the cards in the deck.
  const cards = spec.cards.slice(0, COUNT.cards[1]);
  return assemble(spec, options, {
    hud: `<span class="lxx-chip" id="${R}-count">1 / ${cards.length}</span>`,
    field:
      `<div class="lxx-field lxx-fc"><div class="lxx-deck">${cards.map(cardMarkup).join('')}</div>` +
      '<div class="lxx-progress" aria-hidden="true"><span></span></div></div>',
    bar:
      button(`${R}-prev`, 'prev', 'Previous card', 'is-sign') +
      button(`${R}-flip`, 'flip', 'Turn card', 'is-primary') +
      button(`${R}-next`, 'next', 'Next card', 'is-sign') +
      button(`${R}-shuffle`, 'shuffle', 'Shuffle', 'is-sign'),
    css: playedFile('blocks/flashcards.css'),
    js: playedFile('blocks/flashcards.js'),
  });
}

/**
 * The first card (`i` is 0) gets 'is-on' and tabindex 0, the others -1, so Tab stops at one card
 * only. That is the state which `show(0)` in the script sets as well.
 */
function cardMarkup({ front, back }: Card, i: number): string {
  return (
    `<div class="lxx-card${i ? '' : ' is-on'}" data-card role="button" tabindex="${i ? -1 : 0}" aria-pressed="false">` +
    `<div class="lxx-face lxx-front"><div class="lxx-term" data-front>${escapeHtml(front)}</div>${icon('flip', 'lxx-turn')}</div>` +
    `<div class="lxx-face lxx-back" aria-hidden="true"><div class="lxx-mean" data-back>${escapeHtml(back)}</div></div></div>`
  );
}
