/*
 * Checks, without a page, how loosely typed answers are taken in and how a shortcut is written on
 * a Mac and elsewhere.
 */
import { expect, test } from 'vitest';
import { capsText, shortcutCaps } from './shortcut-caps.ts';
import { readView } from './summon-key.ts';
import { readSurfaces } from './surfaces.tsx';

test('what an answer doesn’t tell of the key stays as it was', () => {
  const first = readView({ key: 'Alt+Space', os: 'win' }, null);
  // Nothing came before, so keyOn and keyState come from the defaults.
  expect(first).toEqual({ key: 'Alt+Space', keyOn: true, keyState: null, os: 'win' });
  expect(readView({ keyOn: false, keyState: 'taken', key: 7 }, first)).toEqual({
    key: 'Alt+Space',
    keyOn: false,
    keyState: 'taken',
    os: 'win',
  });
  // The very same object, not a copy, which lets React skip the update.
  expect(readView('nothing', first)).toBe(first);
});

test('only places that are told of in full are shown', () => {
  const place = { available: true, on: false };
  const told = {
    a: place,
    'Share-menu': place,
    'file-picker': { available: true, on: 'yes' },
    'share-menu': place,
  };
  // "a" is too short for an id, "Share-menu" has a capital, and the `on` of "file-picker" isn't a
  // boolean.
  expect(readSurfaces(told)).toEqual({ 'share-menu': place });
  expect(readSurfaces(null)).toEqual({});
});

test.each([
  ['Control+Shift+K', false, 'Ctrl+Shift+K'],
  ['Control+Shift+K', true, '⌃⇧K'],
  ['Command+K', true, '⌘K'],
])('%s, on a Mac: %s, is %s', (shortcut, mac, text) => {
  expect(capsText(shortcutCaps(shortcut, mac), mac)).toBe(text);
});
