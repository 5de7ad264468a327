// Quick questions under a night sky: each with its answer among wrong ones.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import { assemble, playedFile, rid } from '../frame.ts';
import type { QuickfireSpec, Round } from '../game-spec.ts';
import { COUNT } from '../limits.ts';
import { isYoung } from '../themes.ts';
import { endCard, gameHud } from './game.ts';

/**
 * One cut list feeds both the count in the HUD and the markup of the field, so the two agree: of
 * 12 rounds, COUNT.rounds[1] keeps the first 10.
 */
export function quickfire(spec: QuickfireSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  const rounds = spec.rounds.slice(0, COUNT.rounds[1]);
  return assemble(spec, options, {
    hud: gameHud(R, rounds.length, true, isYoung(spec)),
    field:
      '<div class="lxx-field"><div class="lxx-sky"><span class="lxx-moon" aria-hidden="true"></span>' +
      `<span class="lxx-hill" aria-hidden="true"></span>${rounds.map((round, i) => roundMarkup(round, i, R)).join('')}</div>` +
      `${endCard(R)}</div>`,
    css: playedFile('games/game.css') + playedFile('games/quickfire.css'),
    js: playedFile('games/game.js') + playedFile('games/quickfire.js'),
  });
}

/**
 * The right answer goes first and its wrong ones follow, so `at` is 0 for it alone and only that
 * orb gets data-right. For '2' with '3' and '4' the orbs are keyed 1, 2 and 3, and the first is
 * right.
 */
function roundMarkup({ prompt, answer, wrong }: Round, i: number, R: string): string {
  const options = [answer, ...wrong.slice(0, COUNT.wrong[1])].map(
    (text, at) =>
      `<button type="button" class="lxx-orb"${at ? '' : ' data-right'}><span class="lxx-key" aria-hidden="true">${at + 1}</span>` +
      `<span class="lxx-txt" data-opt>${escapeHtml(text)}</span><span class="lxx-mark" aria-hidden="true"></span></button>`,
  );
  // Only round 0 starts with is-on. The id and aria-labelledby must stay the same text, as the
  // group of answers gets its name from the prompt.
  return (
    `<div class="lxx-round${i ? '' : ' is-on'}" data-round><div class="lxx-prompt" id="${R}-q${i}" data-prompt>${escapeHtml(prompt)}</div>` +
    `<div class="lxx-opts" role="group" aria-labelledby="${R}-q${i}">${options.join('')}</div></div>`
  );
}
