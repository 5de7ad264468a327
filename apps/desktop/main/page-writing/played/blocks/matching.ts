// Two columns whose pieces belong together, to be joined by wires.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import type { MatchingSpec } from '../block-spec.ts';
import { assemble, button, playedFile, rid } from '../frame.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { burstMarkup, scoreChip } from './burst.ts';

export function matching(spec: MatchingSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  // Cut once, before both columns and the count are made, so that they agree on the number of
  // pairs.
  const pairs = spec.pairs.slice(0, COUNT.pairs[1]);
  // `side[0]` gives 'l' or 'r', the values by which the script finds its two columns. Pieces are
  // written here in the order of the pairs, and the script mixes the right side when it starts.
  const column = (side: 'left' | 'right') =>
    `<div class="lxx-col" data-side="${side[0]}">${pairs.map((pair, k) => piece(pair[side], k, side)).join('')}</div>`;
  return assemble(spec, options, {
    hud: `<span class="lxx-chip" id="${R}-prog">0 / ${pairs.length}</span>${isYoung(spec) ? '' : scoreChip(R)}`,
    field:
      '<div class="lxx-field lxx-mt"><svg class="lxx-wires" aria-hidden="true" focusable="false"></svg>' +
      `${column('left')}${column('right')}${burstMarkup(R)}</div>`,
    bar:
      button(`${R}-reset`, 'replay', 'Start over') +
      button(`${R}-check`, 'check', 'Check', 'is-primary', ' disabled'),
    css: playedFile('blocks/burst.css') + playedFile('blocks/matching.css'),
    js: playedFile('blocks/burst.js') + playedFile('blocks/matching.js'),
  });
}

/**
 * Both pieces of a pair carry the same `k`, which is all that a check compares. The texts play no
 * part in it, so two pairs may have the same word on one side.
 */
function piece(text: string, k: number, side: 'left' | 'right'): string {
  return (
    `<button type="button" class="lxx-pc" data-k="${k}"><span class="lxx-txt" data-${side}>${escapeHtml(text)}</span>` +
    '<span class="lxx-port" aria-hidden="true"></span><span class="lxx-mark" aria-hidden="true"></span></button>'
  );
}
