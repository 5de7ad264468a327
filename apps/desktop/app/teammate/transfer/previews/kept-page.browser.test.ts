import { expect, test } from 'vitest';
import { scriptedPhone } from '../../../private-share/kept/phone-shell.ts';
import { keptPage } from './kept-page.ts';

test('a phone’s memory starts once for the page; elsewhere there is none', async () => {
  expect(await keptPage({ ...scriptedPhone(), has: () => false })).toBeNull();
  const phone = scriptedPhone();
  const [first, second] = await Promise.all([keptPage(phone), keptPage(phone)]);
  expect(first?.accountOf('ada')).toMatch(/^[0-9a-f]{32}$/);
  expect(second).toBe(first);
});
