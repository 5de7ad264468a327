/*
 * Checks the plain functions behind the kits without drawing anything: what counts as a choice and
 * how it reaches the preview address, the log, the ink on a swatch, the font address and the
 * layers of a crossfade.
 */
import { expect, test } from 'vitest';
import { withLayer } from './crossfade.tsx';
import { fontAddress } from './font-faces.ts';
import { effectiveChoice, inkOn, themeChangeActions, themedPreview } from './theme-choice.ts';

test('only what differs from the kit itself is a choice', () => {
  expect([{ colour: 'default', font: 'default' }, {}, null].map(effectiveChoice)).toEqual([null, null, null]);
  expect(effectiveChoice({ colour: '#aa0011', font: 'default' })).toEqual({ colour: '#aa0011' });
  const kit = { previewUrl: '/preview?face=presentation' };
  // The '#' has to be encoded, or the colour would be read as the fragment of the address.
  expect(themedPreview(kit, { colour: '#aa0011' })).toBe('/preview?face=presentation&colour=%23aa0011');
  expect(themedPreview(kit, { font: 'default' })).toBe(kit.previewUrl);
});

test('the run log hears of each change', () => {
  // An own colour is logged as 'custom', without its value.
  expect(themeChangeActions(null, { colour: '#aa0011' })).toEqual([
    { action: 'template_colour', detail: { colour: 'custom' } },
  ]);
  // The font is missing from the new choice, which counts as going back to 'default'.
  expect(themeChangeActions({ font: 'serif', colour: 'sea' }, { colour: 'night' })).toEqual([
    { action: 'template_colour', detail: { colour: 'night' } },
    { action: 'template_font', detail: { font: 'default' } },
  ]);
  // Two ways to write the same look, so there is no change to log.
  expect(themeChangeActions({ colour: 'default' }, null)).toEqual([]);
});

test('words on a swatch can be read', () => {
  // Six digits are read with or without '#'. A short or empty value gets the light ink, even
  // '#fff'.
  expect(['#ffffff', 'FFD84A', '#000000', '#1b66b3', '#fff', ''].map(inkOn)).toEqual([
    ...['#111113', '#111113', '#fff', '#fff', '#fff', '#fff'],
  ]);
});

test('letters are asked for once', () => {
  const option = (display: string, body: string, query?: string) => ({ id: display, display, body, query });
  const fonts = [
    option('Open Sans', 'Open Sans'),
    option('Lora', 'Open Sans'),
    option('X', 'Y', 'family=Z:wght@400'),
  ];
  // Open Sans is named three times and asked for once. The query of the third option takes the
  // place of X and Y.
  expect(fontAddress(fonts).split('/css2?')[1]).toBe(
    'family=Open+Sans&family=Lora&family=Z:wght@400&display=swap',
  );
  // An empty query is still a query: Inter isn't asked for, and 'display=swap' alone makes no
  // address.
  expect(fontAddress([option('Inter', 'Inter', '')])).toBe('');
});

test('of looks that come quickly one after the other, the last one drawn stays below the newest', () => {
  const first = [{ id: 0, url: 'a', ready: true }];
  const second = withLayer(first, 'b', 1);
  // 'b' was never drawn, so 'c' replaces it and 'a' stays below.
  const third = withLayer(second, 'c', 2);
  expect(third.map(({ url }) => url)).toEqual(['a', 'c']);
  // The same array comes back, and the id 3 is not used.
  expect(withLayer(third, 'c', 3)).toBe(third);
});
