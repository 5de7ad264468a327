// The drawings on played blocks. They take the colour of the text around them.

const LINES = {
  flip: '<path d="M4 12a8 8 0 0 1 13.7-5.6L20 8.6"/><path d="M20 4v4.6h-4.6"/><path d="M20 12a8 8 0 0 1-13.7 5.6L4 15.4"/><path d="M4 20v-4.6h4.6"/>',
  prev: '<path d="m14.5 5.5-6.5 6.5 6.5 6.5"/>',
  next: '<path d="m9.5 5.5 6.5 6.5-6.5 6.5"/>',
  shuffle:
    '<path d="M3.5 7h3.2c1.3 0 2.5.7 3.2 1.7l4.2 6.6c.7 1 1.9 1.7 3.2 1.7h3.2"/><path d="M3.5 17h3.2c1.3 0 2.5-.7 3.2-1.7M14.1 8.7c.7-1 1.9-1.7 3.2-1.7h3.2"/><path d="m18 4.5 2.5 2.5L18 9.5M18 14.5l2.5 2.5-2.5 2.5"/>',
  replay: '<path d="M4.5 12a7.5 7.5 0 1 0 2.4-5.5L4.5 8.7"/><path d="M4.5 4.2v4.5H9"/>',
  check: '<path d="m5 12.5 4.7 4.7L19.5 7"/>',
  sound:
    '<path d="M4 9.5v5h3.3l4.7 3.9V5.6L7.3 9.5z"/><path d="M15.5 9.2a4 4 0 0 1 0 5.6M18.2 6.5a7.8 7.8 0 0 1 0 11"/>',
  mute: '<path d="M4 9.5v5h3.3l4.7 3.9V5.6L7.3 9.5z"/><path d="m16 9.7 4.6 4.6M20.6 9.7 16 14.3"/>',
} as const;
/**
 * Taken from the keys of LINES, so a drawing added there can be asked for at once, and a name
 * without a drawing fails the type check.
 */
export type IconName = keyof typeof LINES;

/**
 * A className given here replaces 'lxx-icon' and is not added to it: icon('check', 'big') has the
 * class big alone. Name both when the rules of lxx-icon should still apply.
 */
export function icon(name: IconName, className = 'lxx-icon'): string {
  // New drawings must fit a box of 24 by 24 and work as lines: with fill set to none, even a
  // closed path such as the loudspeaker stays an outline. The svg is aria-hidden, so a button that
  // shows nothing else needs a name of its own.
  return `<svg class="${className}" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true" focusable="false">${LINES[name]}</svg>`;
}

/**
 * Unlike the icons, this has no fill or stroke of its own and doesn't take the text's colour by
 * itself. The style rules for lxx-star have to colour it; without any, SVG fills it black.
 */
export const STAR =
  '<svg class="lxx-star" viewBox="0 0 24 24" aria-hidden="true" focusable="false"><path d="M10.9 3.4a1.2 1.2 0 0 1 2.2 0l2 4.3 4.7.6a1.2 1.2 0 0 1 .7 2.1l-3.5 3.2.9 4.7a1.2 1.2 0 0 1-1.8 1.3L12 17.3l-4.1 2.3a1.2 1.2 0 0 1-1.8-1.3l.9-4.7-3.5-3.2a1.2 1.2 0 0 1 .7-2.1l4.7-.6z"/></svg>';

/**
 * Filled by style rules as the star is, and drawn in the same box of 24, so one size suits both.
 */
export const HEART =
  '<svg class="lxx-heart" viewBox="0 0 24 24" aria-hidden="true" focusable="false"><path d="M12 20.3 4.3 12.7a5 5 0 0 1 7.1-7.1l.6.7.6-.7a5 5 0 0 1 7.1 7.1z"/></svg>';

/** The small figure that plays along with young children. */
export const BUDDY = `<div class="lxx-buddy" aria-hidden="true"><svg viewBox="0 0 96 96" focusable="false"><ellipse class="lxx-bshade" cx="48" cy="90" rx="24" ry="4"/><g class="lxx-bbody"><path class="lxx-barm" d="M20 58c-7-1-11-6-11-12"/><path class="lxx-barm is-right" d="M76 58c7-1 11-6 11-12"/><path class="lxx-bstalk" d="M48 22c0-6 2-9 6-12"/><circle class="lxx-bbob" cx="55" cy="9" r="5"/><path class="lxx-bskin" d="M48 20c20 0 31 14 31 35 0 20-11 31-31 31S17 75 17 55c0-21 11-35 31-35z"/><path class="lxx-bbelly" d="M48 56c12 0 18 7 18 15 0 9-7 12-18 12s-18-3-18-12c0-8 6-15 18-15z"/><g class="lxx-beyes"><ellipse cx="37" cy="45" rx="5" ry="6.5"/><ellipse cx="59" cy="45" rx="5" ry="6.5"/><circle class="lxx-bglint" cx="39" cy="42.5" r="1.8"/><circle class="lxx-bglint" cx="61" cy="42.5" r="1.8"/></g><circle class="lxx-bcheek" cx="28" cy="55" r="4.5"/><circle class="lxx-bcheek" cx="68" cy="55" r="4.5"/><path class="lxx-bmouth" d="M40 55c3 6 13 6 16 0z"/></g></svg></div>`;
