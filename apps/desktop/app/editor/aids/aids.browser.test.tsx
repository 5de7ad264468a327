// Which keys open the shortcuts, whether a bar fits, and a panel that is dragged by its head.
import { afterEach, expect, test } from 'vitest';
import { cleanup } from 'vitest-browser-react';
import { rowOk } from './bar-fit.ts';
import { isShortcutSheetKey } from './shortcuts-sheet.tsx';

// The tests put elements into the body by hand, and `cleanup` only removes what was rendered
// through the library.
afterEach(() => {
  cleanup();
  document.body.innerHTML = '';
});

// The columns are the key, what is held, where the keyboard is, and whether the sheet opens. A
// bare "?" must not open it where it would be typed; the slash with ctrl or meta opens it even in
// an input, but not with alt as well.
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

// The padding row leaves 200 - 2 = 198 for a child of 199, which is more than the half pixel of
// slack forgives. The grid passes unmeasured, though its child is 300 wide in 100.
test.each([
  ['two buttons that fit', 'width:200px', '<i style="width:100px"></i><i style="width:100px"></i>', true],
  ['one that is too wide', 'width:199px', '<i style="width:100px"></i><i style="width:100px"></i>', false],
  ['padding', 'width:200px;padding:0 1px', '<i style="width:199px"></i>', false],
  ['what floats', 'width:100px', '<i style="width:300px;position:absolute"></i>', true],
  ['a grid', 'width:100px;display:grid', '<i style="width:300px"></i>', true],
])('a row with %s', (_, style, inside, fits) => {
  // `flex:none` keeps the children from shrinking; otherwise they would give way and hide that the
  // row is too narrow.
  document.body.innerHTML = `<style>i{flex:none;height:9px;display:block}</style><div id="bar" style="position:fixed;left:0;box-sizing:border-box;display:flex;${style}">${inside}</div>`;
  expect(rowOk(document.getElementById('bar')!)).toBe(fits);
});
