/** Makes a real shape of the one that is suggested, with an arrow to it. */
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { acceptNext } from '../lines/next-shape.ts';
import { drawArmEditChrome } from './edit-chrome.ts';
import { drawing } from './open-drawing.ts';
import { belowFrame, drawPick } from './picking.ts';
import { drawChanged } from './reporting.ts';
import { dropSuggestion } from './suggestions.ts';

/** Answers whether a shape was made. */
export function drawTakeSuggest(): boolean {
  // Read before `dropSuggestion`, which sets `drawing.suggestion` to null.
  const { canvas, suggestion } = drawing;
  dropSuggestion();
  // The shape that the suggestion follows may have been removed in the meantime, and then there is
  // nothing to draw an arrow from.
  if (!canvas || !suggestion?.for.isConnected) return false;
  const made = acceptNext(
    canvas,
    suggestion.for,
    suggestion.at,
    suggestion.s,
    getOrAssignElementId,
    belowFrame(),
  );
  if (!made) return false;
  const { shape, connector } = made;
  for (const el of [shape, connector]) {
    getOrAssignElementId(el);
    assignIdsToDescendants(el);
  }
  if (!prefersReducedMotion()) {
    // Begins at the opacity of the pale shape, 0.4, so the suggestion seems to become solid where
    // it stood.
    const from = { opacity: 0.4, transform: 'scale(.97)' };
    shape.animate([from, { opacity: 1, transform: 'none' }], {
      duration: 220,
      easing: 'cubic-bezier(.22,1,.36,1)',
    });
  }
  drawArmEditChrome(canvas);
  drawPick(shape);
  // Reported last, when the ids are given and the new shape is picked.
  drawChanged();
  return true;
}
