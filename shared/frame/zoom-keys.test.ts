/*
 * Turns each row of a table into a made-up key press and checks which zoom, or null, it gets on a
 * PC or an Apple system.
 */
import { expect, test } from 'vitest';
import { zoomKeyAction } from './zoom-keys.ts';

// Modifiers, key, system: "ctrl+=" on a PC.
test.each([
  ['ctrl', '=', 'pc', 'in'],
  ['ctrl', '+', 'pc', 'in'],
  ['ctrl', '-', 'pc', 'out'],
  ['ctrl', '_', 'pc', 'out'],
  ['ctrl', '0', 'pc', 'reset'],
  ['ctrl', 'Numpad0', 'pc', 'reset'],
  ['ctrl', 'NumpadAdd', 'pc', 'in'],
  ['ctrl', 'f', 'pc', null],
  ['', '=', 'pc', null],
  ['meta', '=', 'pc', null],
  ['ctrl alt', '=', 'pc', null],
  ['meta', '=', 'apple', 'in'],
  ['ctrl', '=', 'apple', null],
  ['ctrl meta', '=', 'apple', null],
  ['meta alt', '0', 'apple', null],
])('%s %s on a %s zooms: %s', (held, name, system, action) => {
  // "Numpad0" becomes the code beside a key that matches nothing, "=" the key beside an empty
  // code, so a row passes by one of the two alone.
  const isCode = /^Numpad/.test(name);
  const press = {
    key: isCode ? 'Unidentified' : name,
    code: isCode ? name : '',
    ctrlKey: held.includes('ctrl'),
    metaKey: held.includes('meta'),
    altKey: held.includes('alt'),
  };
  expect(zoomKeyAction(press, system === 'apple')).toBe(action);
});
