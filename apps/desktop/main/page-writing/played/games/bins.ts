// Things come along on a belt, each to be sent to the bin that it belongs to.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import { assemble, playedFile, rid } from '../frame.ts';
import type { BinsSpec } from '../game-spec.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { endCard, gameHud } from './game.ts';

/**
 * Builds the game's markup from the spec: the things on the belt, one button for each bin, and the
 * card for the end. All of it stands in the page from the start, and the joined scripts set it
 * going.
 */
export function binsGame(spec: BinsSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  // Cut before the things are collected, so a bin beyond the limit takes its things with it and
  // the counter's total stays right.
  const bins = spec.bins.slice(0, COUNT.bins[1]);
  // `data-in` is the place of the thing's bin in the cut list, the same number as that button's
  // `data-bin`: everything from the second bin carries 1, while its key shows 2.
  const items = bins.flatMap((bin, at) =>
    bin.items
      .slice(0, COUNT.binItems[1])
      .map((item) => `<div class="lxx-item" data-in="${at}" data-item>${escapeHtml(item)}</div>`),
  );
  const buttons = bins.map(
    ({ name }, at) =>
      `<button type="button" class="lxx-bin" data-bin="${at}"><span class="lxx-key" aria-hidden="true">${at + 1}</span>` +
      `<span class="lxx-binname" data-name>${escapeHtml(name)}</span><span class="lxx-bincount" aria-hidden="true">0</span></button>`,
  );
  const fuse = isYoung(spec) ? '' : '<div class="lxx-fuse" aria-hidden="true"><span></span></div>';
  return assemble(spec, options, {
    hud: gameHud(R, items.length, false, isYoung(spec)),
    field:
      '<div class="lxx-field"><div class="lxx-bg"><div class="lxx-belt"><span class="lxx-rollers" aria-hidden="true"></span>' +
      `<span class="lxx-left" aria-hidden="true"></span><div class="lxx-queue" aria-live="polite">${items.join('')}</div>${fuse}</div>` +
      `<div class="lxx-bins" style="--n:${bins.length}">${buttons.join('')}</div></div>${endCard(R)}</div>`,
    css: playedFile('games/game.css') + playedFile('games/bins.css'),
    js: playedFile('games/game.js') + playedFile('games/bins.js'),
  });
}
