import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openSheet } from '../opened-sheet.ts';
import { gridSelectionCells } from '../selection/grid-selection.ts';
import { headsOf } from '../view/heads.ts';

test('the letter of a column and the number of a row have the menu of the cells that they stand for', () => {
  const sheet = openSheet([
    ['Name', 'Sold'],
    ['Bread', '1'],
    ['Soup', '2'],
  ]);
  const opened: EventTarget[] = [];
  sheet.table().addEventListener('contextmenu', ({ target }) => opened.push(target!));
  const press = (head: Element, pointerType = 'mouse') => {
    opened.length = 0;
    const at = { button: pointerType === 'mouse' ? 2 : 0, pointerType, bubbles: true, cancelable: true };
    head.dispatchEvent(new PointerEvent('pointerdown', at));
    head.dispatchEvent(new MouseEvent('contextmenu', at));
    return opened.find((target) => target !== head);
  };
  const chosen = () => gridSelectionCells().flatMap((cell) => cell.textContent || []);
  const { letters, numbers } = headsOf(sheet.table());
  expect([press(letters[1]!), chosen()]).toEqual([sheet.cell('B1'), ['Sold', '1', '2']]);
  expect([press(numbers[2]!), chosen()]).toEqual([sheet.cell('A3'), ['Soup', '2']]);
  expect([press(letters[0]!, 'touch'), chosen()]).toEqual([sheet.cell('A1'), ['Name', 'Bread', 'Soup']]);
});

test.each(['the cell', 'the bar'])(
  'a cell that is pressed twice for the formula in %s keeps its own text',
  async (where) => {
    const sheet = openSheet([['250', '']]);
    await userEvent.click(sheet.cell('B1'));
    if (where === 'the bar') await userEvent.click(document.querySelector('.lxk-gridbar input')!);
    await userEvent.keyboard('=');
    await userEvent.dblClick(sheet.cell('A1'));
    await userEvent.keyboard('*2{Enter}');
    expect(sheet.shown()).toEqual([['250', '500']]);
  },
);
