import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { placeFor } from './place-for.ts';

test('a menu opens where it has room', async () => {
  await page.viewport(800, 600);
  const at = (left: number, top: number) => placeFor(new DOMRect(left, top, 60, 20));
  expect(at(100, 100)).toEqual({ left: 100, top: 126 });
  expect(at(700, 500)).toEqual({ left: 468, bottom: 106 });
  document.documentElement.dir = 'rtl';
  expect(at(500, 100)).toEqual({ left: 240, top: 126 });
  document.documentElement.dir = '';
});
