// What stands around every game: counters beside its title, and the card at its end.
import { button } from '../frame.ts';
import { HEART, icon, STAR } from '../icons.ts';

/** Young children play without points, streaks and lives. */
export function gameHud(R: string, total: number, hasLives: boolean, young: boolean): string {
  // Streak and score come or go together: `showCounts` looks only for the streak before it writes
  // into the score.
  const points =
    `<span class="lxx-chip lxx-streak" id="${R}-streak" aria-hidden="true">×0</span>` +
    `<span class="lxx-chip is-accent lxx-score" id="${R}-score">${STAR}<b>0</b></span>`;
  // Three hearts match the 3 lives that `startGame` deals out. `game.js` takes the presence of
  // this chip as the sign that lives count, so young children can't lose any.
  const lives = `<span class="lxx-chip lxx-lives" id="${R}-lives" role="img" aria-label="Lives">${HEART.repeat(3)}</span>`;
  return (
    (young ? '' : points) +
    `<span class="lxx-chip" id="${R}-prog">0 / ${total}</span>` +
    (hasLives && !young ? lives : '') +
    `<button type="button" class="lxx-btn lxx-mute" id="${R}-mute" aria-pressed="false" aria-label="Sound" title="Sound">` +
    `${icon('sound', 'lxx-icon lxx-on')}${icon('mute', 'lxx-icon lxx-off')}</button>`
  );
}

/**
 * Lies hidden until `finish` fills in its zeros and its list. `startGame` finds the button by the
 * ending `-again` of its id.
 */
export function endCard(R: string): string {
  return (
    `<div class="lxx-end" id="${R}-end" hidden><div class="lxx-endcard" role="group" aria-labelledby="${R}-endscore">` +
    `<div class="lxx-stars">${STAR.repeat(3)}</div>` +
    `<div class="lxx-endsums"><span class="lxx-endlost">${HEART}<span>0</span></span>` +
    `<span class="lxx-endscore" id="${R}-endscore">${STAR}<b>0</b></span></div>` +
    `<ul class="lxx-misses" hidden></ul>${button(`${R}-again`, 'replay', 'Play again', 'is-primary')}</div></div>`
  );
}
