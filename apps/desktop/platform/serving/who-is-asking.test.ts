/*
 * Puts the cookies of two `WindowKeys` into one browser's jar and checks that each finds its own
 * key.
 */
import { expect, test } from 'vitest';
import { WindowKeys } from './who-is-asking.ts';

test('two programs in one browser keep their keys: neither takes the other’s place', () => {
  const programs = [new WindowKeys(47831), new WindowKeys(47901)];
  // Equal names would overwrite each other in the Map, leaving one program without its key.
  const jar = new Map(programs.map(({ setCookie }) => setCookie.split(';')[0]!.split('=') as [string, string]));
  const cookie = [...jar].map(([name, value]) => `${name}=${value}`).join('; ');
  const judged = programs.map((keys) => keys.judge({ cookie, 'sec-fetch-site': 'same-origin' }));
  expect(judged).toEqual(['may ask', 'may ask']);
});
