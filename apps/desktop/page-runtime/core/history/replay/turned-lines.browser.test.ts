/*
 * Turns two paragraphs into a list by hand, records that as one composite step, and lets a
 * colleague's content arrive before the undo and again before the redo. The whole markup of the
 * section is compared each time, so words and element ids must both come through the change of
 * tags.
 */
import { beforeAll, expect, test } from 'vitest';
import { rangeAtTextOffset, textOffsetAt } from '../../../editing/session/text-offsets.ts';
import { applyNewContent } from '../../collaboration/new-content.ts';
import { replaceHost } from '../../frame/host-link.ts';
import { buildElementDeleteOp } from '../../identity/element-operations.ts';
import { elementInsertOp, pushComposite } from '../../operations/record-edit.ts';
import { provideToHistory } from '../layers.ts';
import { watchRemovals } from '../removed-place.ts';
import { performRedo, performUndo } from '../undo-history.ts';

beforeAll(() => {
  provideToHistory({ rangeAtTextOffset, textOffsetAt });
  replaceHost(() => {});
  watchRemovals();
});

const id = (name: string) => `data-lumivex-ele-id="${name}"`;
const page = (inside: string) => `<section ${id('tab')}><p ${id('above')}>Above</p>${inside}</section>`;
const lines = (one: string, two: string) => `<p ${id('one')}>${one}</p><p ${id('two')}>${two}</p>`;
const list = (one: string, two: string) =>
  `<ul ${id('list')}><li ${id('one')}>${one}</li><li ${id('two')}>${two}</li></ul>`;
let seq = 0;
const colleagueLeaves = (inside: string) =>
  applyNewContent(`<!doctype html><body>${page(inside)}</body>`, { seq: ++seq });

// The bold word has its own id and is a `b` on both sides. `carryWords` must pass over it as part
// of its line, or it would count as an element that has only moved, and end the attempt.
test.each(['Cats sleep', `Cats <b ${id('bold')}>sleep</b>`])(
  'a list goes back to paragraphs, and on to a list, with what a colleague has written in it: %s',
  (cats) => {
    document.body.innerHTML = page(lines('Zebras walk', cats));
    const tab = document.querySelector('section')!;
    // Each operation is built while its line is still on the page. `one` has gone by the time
    // `two` has its turn, so both stand at index 1, behind `above`.
    const deletions = ['one', 'two'].map((name) => {
      const line = document.querySelector(`[${id(name)}]`)!;
      const deletion = buildElementDeleteOp(line)!;
      line.remove();
      return deletion;
    });
    tab.insertAdjacentHTML('beforeend', list('Zebras walk', cats));
    // Deletions first, then the insertion: `turnLines` takes only steps in which the two kinds
    // don't alternate.
    pushComposite([...deletions, elementInsertOp(tab, 1, list('Zebras walk', cats))]);

    colleagueLeaves(list('fo Zebras walk', cats));
    performUndo();
    expect(document.querySelector('section')!.outerHTML).toBe(page(lines('fo Zebras walk', cats)));

    colleagueLeaves(lines('fo Zebras walk', `${cats} long`));
    performRedo();
    expect(document.querySelector('section')!.outerHTML).toBe(page(list('fo Zebras walk', `${cats} long`)));
  },
);
