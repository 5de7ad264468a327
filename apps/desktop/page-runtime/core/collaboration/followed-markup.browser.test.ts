/*
 * Edits a section at random and compares the list that `followedPieces` keeps up to date with a
 * full reading by `innerPieces`. Each seed gets a new section, which makes the following start
 * afresh.
 */
import { expect, test } from 'vitest';
import { LAYOUT_NOTES, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { RandomEdits } from '../history/test-edits.ts';
import { innerPieces } from '../operations/inner-markup.ts';
import { followedPieces } from './followed-markup.ts';

/** The seed of a failure, put here alone, plays that run again. */
const SEEDS = Array.from({ length: 60 }, (_, i) => i + 1);

test('what is followed is what stands there', () => {
  for (const seed of SEEDS) {
    const random = new RandomEdits(seed);
    const el = document.createElement('section');
    document.body.replaceChildren(el);
    const line = () => {
      const p = document.createElement('p');
      p.append(`line ${random.below(1000)}`);
      return p;
    };
    for (let i = 0; i < 12; i++) el.append(line(), '\n');
    // Starts the observer before the first edit; otherwise the first comparison would only test a
    // full reading.
    followedPieces(el);
    // The children are listed anew for each pick, since the edit before may have changed them.
    const pick = () => random.pick([...el.childNodes]);
    const pickElement = () => random.pick([...el.children]);
    const changes = [
      () => pick().before(line()),
      () => pick().after('and', line()),
      () => pick().remove(),
      () => pick().replaceWith(line(), pick()),
      () => pick().before(pick()),
      () => el.append(pick()),
      () => el.prepend(line()),
      () => pick().firstChild?.replaceWith(`other ${random.below(1000)}`),
      () => pickElement()?.setAttribute(random.pick(['class', ...Object.values(LAYOUT_NOTES)]), 'some'),
      // What the runtime draws comes, changes, goes, and can become a part of the page.
      () => pick().before(Object.assign(line(), { className: 'drawn' })),
      () => pickElement()?.toggleAttribute(OVERLAY_ATTR),
    ];
    // Nothing is awaited in here, so the observer's callback can't run between steps and the
    // records are fetched by `followedPieces` itself.
    for (let step = 0; step < 20; step++) {
      // Small batches can be spliced, while more than twelve child list records make it go through
      // the whole list.
      const several = 1 + random.below(random.pick([2, 4, 20]));
      for (let i = 0; i < several; i++) if (el.firstChild) random.pick(changes)();
      expect(followedPieces(el), `seed ${seed}, step ${step}`).toEqual(innerPieces(el));
    }
  }
});
