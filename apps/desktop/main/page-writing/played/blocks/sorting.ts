// Things to be put into the groups that they belong to.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import type { SortingSpec } from '../block-spec.ts';
import { assemble, button, playedFile, rid } from '../frame.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { burstMarkup, scoreChip } from './burst.ts';

export function sorting(spec: SortingSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  // Both limits are applied before anything is built: to the number of groups, and to the things
  // in each. The chips, the groups and the count all come from this result.
  const groups = spec.groups
    .slice(0, COUNT.groups[1])
    .map(({ name, items }) => ({ name, items: items.slice(0, COUNT.groupItems[1]) }));
  // All things go into one flat list, each with the number of its group. Groups of two and one
  // thing give 0, 0, 1 and the count '0 / 3'.
  const chips = groups.flatMap(({ items }, g) =>
    items.map(
      (item) =>
        `<button type="button" class="lxx-pc" data-g="${g}"><span class="lxx-txt" data-item>${escapeHtml(item)}</span>` +
        '<span class="lxx-mark" aria-hidden="true"></span></button>',
    ),
  );
  // `data-bin` is compared with the `data-g` of a thing, so both must be numbered from the same
  // list. The head's id also names the zone below it for screen readers.
  const bins = groups.map(
    ({ name }, g) =>
      `<div class="lxx-bin" data-bin="${g}"><button type="button" class="lxx-binhead" id="${R}-b${g}">` +
      `<span class="lxx-binname" data-group>${escapeHtml(name)}</span>` +
      '<span class="lxx-bincount" aria-hidden="true">0</span></button>' +
      `<div class="lxx-binzone" role="group" aria-labelledby="${R}-b${g}"></div></div>`,
  );
  // The things are written group by group into the tray, which would give the answer away; the
  // script mixes them when it starts. Check stays disabled until all have been placed.
  return assemble(spec, options, {
    hud: `<span class="lxx-chip" id="${R}-prog">0 / ${chips.length}</span>${isYoung(spec) ? '' : scoreChip(R)}`,
    field:
      `<div class="lxx-field lxx-st"><div class="lxx-tray" role="group">${chips.join('')}</div>` +
      `<div class="lxx-bins" style="--n:${groups.length}">${bins.join('')}</div>${burstMarkup(R)}</div>`,
    bar:
      button(`${R}-reset`, 'replay', 'Start over') +
      button(`${R}-check`, 'check', 'Check', 'is-primary', ' disabled'),
    css: playedFile('blocks/burst.css') + playedFile('blocks/sorting.css'),
    js: playedFile('blocks/burst.js') + playedFile('blocks/sorting.js'),
  });
}
