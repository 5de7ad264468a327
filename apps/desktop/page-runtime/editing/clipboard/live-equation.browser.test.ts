/*
 * Checks when an equation turns from TeX text into MathML, and that the drawing never becomes an
 * undo step. The converter is state of the module under test: the first test hands it over, and
 * the second draws with what the first left there, so their order matters.
 */
import { expect, test } from 'vitest';
import { texToMathML } from '#shared/math/tex-to-mathml.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { typeText } from '../keys/typed-text.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';
import { convertTexWith } from './live-equation.ts';

const drawn = () => document.querySelector('[data-lx-equation] msup');

test('the first formula stands there at once, and is drawn when the converter has come', async () => {
  const page = openPage('<p>so ^</p>');
  // Held open by hand, so that the source `x^2` can be seen as text before anything is drawn.
  const converter = Promise.withResolvers<typeof texToMathML>();
  convertTexWith(converter.promise);
  applyToolbarAction({ command: 'insertEquation', value: '{"display":"inline","tex":"x^2"}' });
  typeText('!');
  expect(page.tab.textContent).toMatch(/^so\sx\^2!$/);

  converter.resolve(texToMathML);
  await expect.poll(drawn).not.toBeNull();
  // Inserting and typing may post operations too; the last one carries the drawn formula.
  const { payload } = page.posted.findLast(({ channel }) => channel === 'operation')!;
  expect(payload).toMatchObject({ type: 'elementReplace', newOuterHTML: expect.stringContaining('<msup') });
  // The insertion and the typed "!".
  expect(undoManager.undoStack).toHaveLength(2);

  performUndo();
  performUndo();
  expect(page.tab.querySelector('p')!.innerHTML).toBe('so ');
  performRedo();
  await expect.poll(drawn).not.toBeNull();
  // Two steps undone, one redone: the "!" must still be waiting after the redrawing.
  expect(undoManager.redoStack).toHaveLength(1);
});

test('an equation that comes as its source is drawn and closed for typing, and that is no edit', async () => {
  const page = openPage('<p>a^</p><div data-lx-equation="block">y_1</div>');
  await expect.poll(() => page.tab.querySelector('msub')).not.toBeNull();
  expect(page.tab.querySelector<HTMLElement>('[data-lx-equation]')!.isContentEditable).toBe(false);
  // Only equations written through `writeFormula` are reported once drawn.
  expect(page.posted.filter(({ channel }) => channel === 'operation')).toEqual([]);
});
