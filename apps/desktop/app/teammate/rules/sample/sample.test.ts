import { expect, test } from 'vitest';
import { buildCorpus, countFor, fileMatches } from './corpus.ts';
import { createFakeEngine } from './engine.ts';

test('the first suggestion makes two rules: firms are always asked about', async () => {
  const engine = createFakeEngine();
  const [starter] = await engine.suggestions();
  expect(starter!.lines!.map(({ count }) => count > 0)).toEqual([true, true, false]);
  await engine.answer(starter!.id, 'yes');
  const rules = await engine.list();
  expect(rules.map(({ effect, origin }) => `${effect} ${origin}`)).toEqual(['auto starter', 'hold starter']);
  expect(await engine.suggestions()).toEqual([]);
});

test('what was kept from somebody is kept no longer once the person has said so', async () => {
  const engine = createFakeEngine({ seed: 'full' });
  const before = await engine.list();
  await engine.answer('sg-salaries', 'yes');
  const after = await engine.list();
  expect(after).toEqual(before.map((rule) => (rule.id === 'r-salaries' ? { ...rule, on: false } : rule)));
});

test('a rule’s limit is a whole number from 1 to 200, and only one that sends has one', async () => {
  const engine = createFakeEngine({ seed: 'full' });
  const cap = async (id: string, dailyCap: number) => (await engine.update(id, { dailyCap }))!.dailyCap;
  expect([await cap('r-invoices', 0), await cap('r-invoices', 250), await cap('r-invoices', 7.6)]).toEqual([
    1, 200, 8,
  ]);
  expect(await cap('r-salaries', 5)).toBeUndefined();
  expect(await engine.update('nobody', { on: true })).toBeNull();
});

test('a stopped rule that is turned on again has its sends back; what was taken back stays away', async () => {
  const engine = createFakeEngine({ seed: 'full' });
  const states = async () => (await engine.autoSent()).map(({ state }) => state);
  expect(await engine.activity()).toMatchObject({ held: expect.any(Number), askedYou: 2 });
  expect(await engine.withdraw('t-april')).toBe(false);
  expect(await engine.withdraw('t-may')).toBe(true);
  expect(await engine.stopRule('r-invoices', 't-april')).toBe('here');
  expect(await states()).toEqual(['withdrawn', 'stopped', 'sent']);
  await engine.update('r-invoices', { on: true });
  expect(await states()).toEqual(['withdrawn', 'sent', 'sent']);
  await engine.wrong('t-lease');
  expect((await engine.list()).find(({ id }) => id === 'g-leases')!.on).toBe(false);
});

test('the same folder for the same person is one grant', async () => {
  const engine = createFakeEngine();
  const input = {
    folder: '/home/Leases',
    to: { kind: 'person', userId: 'ben' },
    family: null,
    madeFrom: 'card',
  } as const;
  const first = await engine.remember(input);
  await engine.stopRule(first!.id);
  expect(await engine.remember(input)).toMatchObject({ id: first!.id, on: true });
  expect(await engine.remember({ ...input, family: 'lease' })).not.toMatchObject({ id: first!.id });
  expect(await engine.list()).toHaveLength(2);
});

test('a preview promises no more than a rule would send', () => {
  const files = buildCorpus(20);
  const what = { topics: ['invoices'], folders: ['Contracts'], kinds: [], keywords: [] };
  expect(files.filter((file) => fileMatches({ what }, file)).length).toBeGreaterThan(0);
  expect(countFor({ effect: 'auto', what }, files)).toBe(0);
});
