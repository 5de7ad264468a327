/*
 * Checks that the page's kept memory is started once and shared, and is null where the bridge
 * doesn't offer it.
 */
import { expect, test } from 'vitest';
import { scriptedMemory } from '../../../standalone/scripted-phone/program/kept-memory.ts';
import { keptPage } from './kept-page.ts';

test('a phone’s memory starts once for the page; elsewhere there is none', async () => {
  expect(await keptPage({ ...scriptedMemory(), has: () => false }, 'ada')).toBeNull();
  const phone = scriptedMemory();
  phone.older = { owner: 'ada', learned: 'before' };
  // Both calls come before the start has finished, so they must share its promise, not just its
  // result.
  const [first, second] = await Promise.all([keptPage(phone, 'ada'), keptPage(phone, 'ada')]);
  expect(first?.accountOf('ada')).toMatch(/^[0-9a-f]{32}$/);
  expect(second).toBe(first);
  expect(await first!.page.store('search-learn').load()).toMatchObject({ learned: 'before' });
});
