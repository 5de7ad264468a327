/*
 * Checks by random work that undo and redo lead through the same states of a slide, back and
 * forth. Each of 40 seeds opens a fresh frame with three shapes and tries up to twelve actions:
 * drawing a line, moving a shape, restyling a line or deleting a shape. The markup after each
 * recorded action is kept in a list, which is then walked backwards with undo and forwards with
 * redo. Before that, the ends of bound lines are measured against their shapes.
 */
import { expect, test } from 'vitest';
import { RandomEdits } from '../../core/history/test-edits.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushElementDelete } from '../../core/operations/record-edit.ts';
import { styleStep } from '../../core/operations/style-step.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openFrame } from '../../core/test-frame.ts';
import { recordInsertedElement } from '../../editing/caret/inserted-blocks.ts';
import { recordGesture } from '../placing/gesture-step.ts';
import { readConnector } from './connector-box.ts';
import { startConnector } from './draw-connector.ts';
import { styleSelectedConnector } from './restyle.ts';
import { installLines } from './start-lines.ts';

const shapes = [
  ['a', 8, 12],
  ['b', 60, 20],
  ['c', 30, 66],
].map(
  ([id, left, top]) =>
    `<div data-lx-shape="ellipse" data-lumivex-ele-id="${id}" style='position:absolute; left:${left}%;top: ${top}%;width:16%;height:18.50%'></div>`,
);

test('after any work with shapes and lines, as many undos give the first slide, and redos the last', () => {
  installLines();
  for (let seed = 1; seed <= 40; seed++) {
    const { at } = openFrame(
      `<style>body{margin:0}</style><section data-lumivex-slide data-lumivex-ele-id="s" style="position:relative;width:800px;height:450px">${shapes.join('')}</section>`,
    );
    undoManager.undoStack = [];
    const slide = () => at('section');
    // Compared without editor chrome and without ids that begin with "r". The line breaks between
    // tags only make a failed comparison easier to read.
    const shown = () =>
      stripTransientEditorChrome(slide().outerHTML)
        .replace(/ data-lumivex-ele-id="r\w+"/g, '')
        .replaceAll('><', '>\n<');
    const random = new RandomEdits(seed);
    // Holds the state before any action too, so it is one longer than the number of recorded
    // actions.
    const steps = [shown()];
    const boxes = (selector: string) => [...slide().querySelectorAll<HTMLElement>(`:scope > ${selector}`)];
    for (let count = 0; count < 12; count++) {
      const before = undoManager.undoStack.length;
      const [shape, line] = [
        random.pick(boxes('[data-lx-shape]')),
        random.pick([...boxes('[data-lx-line]'), null]),
      ];
      // 0 and 1 draw, 2 and 3 move, 4 restyles, 5 deletes. A 4 without a line to restyle falls
      // through to the deletion, which leaves at least one shape standing.
      const kind = random.below(6);
      if (kind < 2) {
        const drawn = startConnector(
          slide(),
          random.below(800),
          random.below(450),
          (el) => el.getAttribute('data-lumivex-ele-id')!,
          null,
          random.pick(['arrow', 'elbow', 'curve']),
        );
        const to = random.pick(boxes('[data-lx-shape]')).getBoundingClientRect();
        drawn.move(to.left, to.top + to.height / 2, false);
        if (drawn.end()) recordInsertedElement(drawn.box, { inPlace: true });
      } else if (kind < 4 && shape) {
        const steps = [
          ...styleStep(shape, 'left', `${random.below(80)}%`),
          ...styleStep(shape, 'top', `${random.below(80)}%`),
        ];
        recordGesture(steps, 'move-absolute', [shape]);
      } else if (kind === 4 && line) {
        selectElementForEdit(line);
        styleSelectedConnector(random.pick([{ dash: 'dot' }, { kind: 'elbow' }, { weight: '' }, { from: '' }]));
      } else if (shape && boxes('[data-lx-shape]').length > 1) {
        // The place among the children has to be read before the shape is removed, as it is lost
        // afterwards.
        const index = [...slide().children].indexOf(shape);
        const markup = shape.outerHTML;
        shape.remove();
        pushElementDelete(slide(), index, markup);
      }
      // One action is one undo at most: lines that follow a moved shape must not add an entry of
      // their own.
      expect(undoManager.undoStack.length - before, `seed ${seed}`).toBeLessThan(2);
      if (undoManager.undoStack.length > before) steps.push(shown());
    }
    // Every end that holds on to a shape stands on it.
    for (const box of boxes('[data-lx-line]')) {
      for (const { el, at: end } of [readConnector(box)!.from, readConnector(box)!.to]) {
        if (!el) continue;
        const { left, top, right, bottom } = at(`[data-lumivex-ele-id="${el}"]`).getBoundingClientRect();
        // On a slide of 800 by 450 pixels one percent is 8 across and 4.5 down. The slide starts
        // at the frame's corner, so these compare directly with the rectangle, give or take a
        // pixel.
        const [x, y] = [end.x * 8, end.y * 4.5];
        expect(x > left - 1 && x < right + 1 && y > top - 1 && y < bottom + 1, `seed ${seed}`).toBe(true);
      }
    }
    // With the states 0, 1 and 2, two undos must show 1 and then 0, and two redos 1 and then 2.
    for (const step of steps.slice(0, -1).reverse()) {
      undoManager.undo();
      expect(shown(), `seed ${seed}`).toBe(step);
    }
    for (const step of steps.slice(1)) {
      undoManager.redo();
      expect(shown(), `seed ${seed}`).toBe(step);
    }
  }
});
