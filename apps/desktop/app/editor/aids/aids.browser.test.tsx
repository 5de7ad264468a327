// Which keys open the shortcuts, whether a bar fits, and a panel that is dragged by its head.
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { useDraggable } from '../source/draggable-panel.ts';
import { fitsNow } from './bar-fit.ts';
import { isShortcutSheetKey } from './shortcuts-sheet.tsx';

afterEach(() => {
  cleanup();
  document.body.innerHTML = '';
});

test.each([
  ['?', '', 'p', true],
  ['?', '', 'input', false],
  ['?', '', 'editable', false],
  ['?', 'ctrl', 'p', false],
  ['/', 'ctrl', 'input', true],
  ['/', 'meta', 'p', true],
  ['/', 'ctrl alt', 'p', false],
  ['/', '', 'p', false],
])('%s with "%s" in %s: %s', (key, held, place, opens) => {
  const el = document.createElement(place === 'editable' ? 'div' : place);
  if (place === 'editable') el.contentEditable = 'true';
  document.body.append(el);
  const has = (name: string) => held.includes(name);
  const press = { key, ctrlKey: has('ctrl'), metaKey: has('meta'), altKey: has('alt') };
  expect(isShortcutSheetKey(press, el)).toBe(opens);
});

test.each([
  ['two buttons that fit', 'width:200px', '<i style="width:100px"></i><i style="width:100px"></i>', true],
  ['one that is too wide', 'width:199px', '<i style="width:100px"></i><i style="width:100px"></i>', false],
  ['padding', 'width:200px;padding:0 1px', '<i style="width:199px"></i>', false],
  ['what floats', 'width:100px', '<i style="width:300px;position:absolute"></i>', true],
  ['a grid', 'width:100px;display:grid', '<i style="width:300px"></i>', true],
  [
    'a row inside',
    'width:200px',
    '<u data-eb-row style="display:flex;width:50px"><i style="width:60px"></i></u>',
    false,
  ],
  ['half a pixel outside', 'width:50px;left:calc(100vw - 49.5px)', '', true],
  ['a pixel outside', 'width:50px;left:calc(100vw - 49px)', '', false],
])('a bar with %s', (_, style, inside, fits) => {
  document.body.innerHTML = `<style>i{flex:none;height:9px;display:block}</style><div id="bar" style="position:fixed;left:0;box-sizing:border-box;display:flex;${style}">${inside}</div>`;
  expect(fitsNow(document.getElementById('bar')!)).toBe(fits);
});

function Panel() {
  const { handleProps, modalStyle } = useDraggable();
  return (
    <div data-testid="panel" style={modalStyle}>
      <div data-testid="head" {...handleProps}>
        Panel <button type="button">Close</button>
      </div>
    </div>
  );
}

test('a panel follows the pointer from its head, not from a button on it', async () => {
  const screen = await render(<Panel />);
  const drag = async (from: Element, button: number, x: number) => {
    const at = { bubbles: true, cancelable: true, button };
    from.dispatchEvent(new MouseEvent('mousedown', { ...at, clientX: 10, clientY: 10 }));
    window.dispatchEvent(new MouseEvent('mousemove', { ...at, clientX: 10 + x, clientY: 15 }));
    window.dispatchEvent(new MouseEvent('mouseup', at));
    window.dispatchEvent(new MouseEvent('mousemove', { ...at, clientX: 900, clientY: 900 }));
    // The panel moves in a frame of its own.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    return (screen.getByTestId('panel').element() as HTMLElement).style.transform;
  };
  const head = screen.getByTestId('head').element();
  expect(await drag(head, 0, -500)).toBe('translate3d(-500px, 5px, 0px)');
  expect(await drag(head, 0, 20)).toBe('translate3d(-480px, 10px, 0px)');
  expect(await drag(head, 2, 20)).toBe('translate3d(-480px, 10px, 0px)');
  expect(await drag(head.querySelector('button')!, 0, 20)).toBe('translate3d(-480px, 10px, 0px)');
});
