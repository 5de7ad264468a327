/*
 * Undoes insertions and format changes in a real page after the markup has changed by itself, as
 * when a picture is stored or an equation drawn. Each test records a step, notes an applied
 * document, puts other markup in place of the page's and then undoes. What the step put in has to
 * go in its changed form too, while what a colleague wrote has to stay.
 */
import { expect, test } from 'vitest';
import { noteDocumentApplied } from '../../collaboration/report-stamp.ts';
import { pushElementInsert, pushFormatChange } from '../../operations/record-edit.ts';
import { undoManager } from '../undo-history.ts';

const id = (name: string) => `data-lumivex-ele-id="${name}"`;
const equation = (shown: string) =>
  `<p ${id('e')}>Area <span data-lx-equation="inline" contenteditable="false" data-lx-tex="x^2" ${id('f')}>${shown}</span></p>`;
/**
 * The height is also written as text, so a drawing left behind would show up in textContent.
 */
const chart = (kind: string, height: number) =>
  `<figure ${kind} ${id('e')}><div><svg><rect y="${height}"></rect><text>${height}</text></svg></div><figcaption ${id('f')}>Sales</figcaption></figure>`;

// Each case gives the markup as it was put in and as it stands at the undo. With another id, a
// picture can still be matched by its markup without the id.
test.each([
  ['a picture that lies beside the page', `<img src="a" ${id('e')}>`, `<img src="media/a" ${id('e')}>`],
  ['a picture with another id', `<img src="a" ${id('e')}>`, `<img src="a" ${id('f')}>`],
  [
    'a film',
    `<video ${id('e')}><source src="a" ${id('f')}></video>`,
    `<video ${id('e')} poster="b"><source src="media/a" ${id('f')}></video>`,
  ],
  ['an equation', equation('x^2'), equation('<math><msup><mi>x</mi><mn>2</mn></msup></math>')],
  ['a chart of a table', chart('data-lx-viz="bar"', 3), chart('data-lx-viz="bar"', 8)],
  ['a chart of a sheet', chart('data-lx-sheet-chart=""', 3), chart('data-lx-sheet-chart=""', 8)],
])('%s goes when it is taken back, though it has changed by itself since', (_, before, now) => {
  const theirs = `<p ${id('t')}>theirs</p>`;
  const slide = (inner: string) => `<section ${id('s')}><h2 ${id('h')}>Title</h2>${inner}</section>`;
  for (const others of ['', theirs])
    for (const isSlide of [true, false]) {
      // Either the step brings in the whole slide, and the title goes with it, or it adds to a
      // slide that was there, and the title stays.
      const old = isSlide ? '' : slide('');
      document.body.innerHTML = `<main ${id('m')}>${old}</main>`;
      const main = document.querySelector('main')!;
      main.innerHTML = slide(before);
      if (isSlide) pushElementInsert(main, 0, slide(before));
      else pushFormatChange(main, old);
      noteDocumentApplied(1, null);
      main.innerHTML = slide(now + others);
      expect(undoManager.undo()).toBe(true);
      expect(main.textContent).toBe(`${isSlide ? '' : 'Title'}${others && 'theirs'}`);
      expect(main.querySelector('img, video, figure, span')).toBeNull();
    }
});

// The ids are the same as before. Only data-lx-tex, now "y", tells that this is another formula;
// replace changes just the first "x^2", which is that attribute.
test('another formula that a colleague has written stays', () => {
  const theirs = equation('<math><mi>y</mi></math>').replace('x^2', 'y');
  document.body.innerHTML = `<main ${id('m')}>${equation('x^2')}</main>`;
  const main = document.querySelector('main')!;
  pushElementInsert(main, 0, equation('x^2'));
  noteDocumentApplied(1, null);
  main.innerHTML = theirs;
  undoManager.undo();
  expect(main.textContent).toContain('y');
});

// Both pictures have the same markup but for their ids. Matched by markup alone, "first" would
// pass for the deleted "second" and go in its place.
test('a picture stays when its duplicate, which a colleague has deleted, is taken back', () => {
  const slide = (...names: string[]) =>
    `<section ${id('s')}><h2 ${id('h')}>Title</h2>${names.map((name) => `<img src="a" ${id(name)}>`).join('')}</section>`;
  document.body.innerHTML = `<main ${id('m')}>${slide('first', 'second')}</main>`;
  const main = document.querySelector('main')!;
  pushFormatChange(main, slide('first'));
  noteDocumentApplied(1, null);
  main.innerHTML = slide('first');
  undoManager.undo();
  expect(main.querySelectorAll('img')).toHaveLength(1);
});
