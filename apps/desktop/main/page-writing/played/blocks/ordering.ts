// Pieces to be brought into their right order.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import type { OrderingSpec } from '../block-spec.ts';
import { assemble, button, playedFile, rid } from '../frame.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { burstMarkup, scoreChip } from './burst.ts';

export function ordering(spec: OrderingSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  // The place in this list is the solution: it becomes `data-i`, which a check compares with the
  // place where the piece stands.
  const items = spec.items.slice(0, COUNT.items[1]);
  // The numbers are elements of their own, each tied to its row, so they stay where they are while
  // the pieces move past them. The first item gets row 1, as grid rows count from 1.
  const numbers = items.map(
    (_, i) => `<span class="lxx-num" aria-hidden="true" style="grid-row:${i + 1}">${i + 1}</span>`,
  );
  // Written in the right order; the script mixes the pieces as soon as it runs.
  const pieces = items.map(
    (item, i) =>
      `<button type="button" class="lxx-pc" data-i="${i}"><span class="lxx-grip" aria-hidden="true"></span>` +
      `<span class="lxx-txt" data-item>${escapeHtml(item)}</span><span class="lxx-mark" aria-hidden="true"></span></button>`,
  );
  // Check isn't disabled at first, unlike in matching and sorting, because every piece already has
  // a place here.
  return assemble(spec, options, {
    hud: isYoung(spec) ? '' : scoreChip(R),
    field:
      `<div class="lxx-field"><div class="lxx-ord" role="group">${numbers.join('')}${pieces.join('')}</div>` +
      `${burstMarkup(R)}</div>`,
    bar: button(`${R}-reset`, 'shuffle', 'Shuffle') + button(`${R}-check`, 'check', 'Check', 'is-primary'),
    css: playedFile('blocks/burst.css') + playedFile('blocks/ordering.css'),
    js: playedFile('blocks/burst.js') + playedFile('blocks/ordering.js'),
  });
}
