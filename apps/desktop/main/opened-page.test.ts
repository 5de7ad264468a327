/*
 * Checks where the window begins for a given start argument, which arguments count as outside the
 * workspace, and how a later start makes its path absolute before handing it over.
 */
import { expect, test } from 'vitest';
import { handedOver, isOutside, openedPageAddress } from './opened-page.ts';

test.each([
  [undefined, ''],
  ['/home/ada/Lumivex/Notes/Été 1.html', 'Notes/%C3%89t%C3%A9%201.html'],
  ['Lumivex/Notes', 'Notes'],
  ['/home/ada/Lumivex', ''],
  ['../../etc/passwd', ''],
  ['/home/ada/Lumivex-old/a.html', ''],
  ['https://lumivex.example/app/x', ''],
])('started with %s, the window begins at "%s" of the workspace', (argument, place) => {
  // These arguments also open the workspace itself, but name nothing outside it: none given, the
  // workspace folder, and a web address.
  const told = [undefined, '/home/ada/Lumivex', 'https://lumivex.example/app/x'];
  expect(openedPageAddress('/home/ada/Lumivex', argument, '/home/ada')).toBe(`/app/~local/${place}`);
  // Nobody wonders why another page has opened.
  const isElsewhere = !place && !told.includes(argument);
  expect(isOutside('/home/ada/Lumivex', argument, '/home/ada')).toBe(isElsewhere);
});

// Only the relative path is resolved; the address and the missing argument pass unchanged.
test('a later start may stand in another folder', () => {
  const given = ['Notes/Plan.html', '/srv/a.html', 'lumivex://open', undefined];
  expect(given.map((one) => handedOver(one, '/home/ada/Lumivex'))).toEqual([
    ...['/home/ada/Lumivex/Notes/Plan.html', '/srv/a.html', 'lumivex://open', undefined],
  ]);
});
