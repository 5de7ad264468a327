/*
 * Runs the crumbs of the preview bar and the two slide-number conversions over tables, with crumbs
 * and decks written as short strings.
 */
import { expect, test } from 'vitest';
import { editorSlideNumber, presentedSlideNumber } from './presented-slide.ts';
import { previewCrumbs } from './preview-crumbs.tsx';

test.each([
  ['ws/index.html', 'Home', 'Acme', 'Acme(top) / Home'],
  ['ws/index.html', 'Acme', 'Acme', 'Acme'],
  ['ws/Plan/INDEX.HTM', 'Plan', 'Acme', 'Acme(top) / Plan(ws/Plan)'],
  ['ws/big-clients/Plan/index.html', 'Plan', 'Acme', 'Big clients(ws/big-clients) / Plan(ws/big-clients/Plan)'],
  ['ws/Notes/a.html', 'A', 'Acme', 'Notes(ws/Notes) / A'],
  ['ws/a.html', 'A', ' ', 'A'],
  ['', 'A', 'Acme', 'Acme(top) / A'],
])('%s, called %s, in "%s"', (path, label, workspace, shown) => {
  // An undefined folder leaves the bare label, while null prints as "top", so the two can't be
  // confused.
  const crumbs = previewCrumbs(path, label, workspace).map(({ label, folder }) =>
    folder === undefined ? label : `${label}(${folder ?? 'top'})`,
  );
  expect(crumbs.join(' / ')).toBe(shown);
});

/** One letter for each slide: "s" is shown, "h" is hidden. */
function deck(slides: string): string {
  // The quoted ">" must not end the tag early, or the attributes after it would be missed.
  return [...slides]
    .map(
      (slide) => `<section title="a > b" data-lumivex-slide${slide === 'h' ? ' data-lx-skip' : ''}></section>`,
    )
    .join('');
}

// The way back needn't reach the start: in "shs", hidden slide 2 presents as 2, which is the
// editor's 3.
test.each([
  ['shs', 1, 1, 1],
  ['shs', 2, 2, 3],
  ['shs', 3, 2, 3],
  ['shh', 3, 1, 1],
  ['hh', 2, 1, 1],
  ['shs', 9, 2, 3],
  ['ss', 9, 9, 9],
])('%s: slide %i is presented as %i, from which one comes back to %i', (slides, editor, presented, back) => {
  expect(presentedSlideNumber(deck(slides), editor)).toBe(presented);
  expect(editorSlideNumber(deck(slides), presented)).toBe(back);
});
