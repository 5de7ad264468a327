/**
 * Whoever rewrites the choices of a quiz has to know which of them is the right one: a tick stands behind it, for those who may write
 * here. Behind words of their own element, it takes no room.
 */
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

const RIGHT = 'input[data-correct]';

export function showRightChoices(): void {
  if (!document.querySelector(RIGHT)) return;
  const label = `:root:not([data-lx-readonly]) form label:has(> ${RIGHT})`;
  chromeStyle(
    'lx-right-choice',
    'right-choice',
    `:is(${label} > span:last-of-type, ${label}:not(:has(> span)))::after {
  content: "✓"; margin-inline-start: 0.5em; font-weight: 700; pointer-events: none;
}
${label} > span::after { position: absolute; }`,
  );
}
