import { expect, test } from 'vitest';
import { DesignChoices } from './design-choices.ts';

const FOLDER = 'harbour/Fair';
const always = () => true;

test('a build gets the first design that it is told, and none after it has begun', async () => {
  const designs = new DesignChoices();
  const pick = { folderPath: FOLDER, slug: 'report' };
  expect(designs.tell(pick)).toEqual({ ok: false, reason: 'no-job' });
  const asked = designs.ask(FOLDER, 10_000, always);
  expect(designs.tell(pick)).toEqual({ ok: true });
  expect(designs.tell({ ...pick, slug: 'poster' })).toEqual({ ok: false, reason: 'too-late' });
  expect(await asked).toEqual(pick);
  expect(designs.tell(pick)).toEqual({ ok: false, reason: 'too-late' });
  const without = designs.ask(FOLDER, 10_000, always);
  designs.tell({ folderPath: FOLDER, slug: null });
  expect(await without).toBeNull();
});

test('a design that is chosen after the folder got another name is the build’s', async () => {
  const designs = new DesignChoices();
  const asked = designs.ask(FOLDER, 10_000, always);
  designs.moved('harbour/Fair', 'harbour/Spring fair');
  const pick = { folderPath: 'harbour/Spring fair', slug: 'report' };
  expect(designs.tell(pick)).toEqual({ ok: true });
  expect(await asked).toEqual(pick);
});

test('a build for which nobody chooses is put aside', async () => {
  const designs = new DesignChoices();
  const asked = designs.ask(FOLDER, 0, always);
  const pick = { folderPath: FOLDER, slug: 'report' };
  await expect.poll(() => designs.tell(pick).reason, { interval: 10 }).toBe('parked-soon');
  expect(await asked).toBe('parked');
  expect(designs.tell(pick).reason).toBe('parked');
});

test('a folder that keeps its design has it until something else is chosen', () => {
  const designs = new DesignChoices();
  designs.tell({ folderPath: FOLDER, slug: null, note: 'reuse' });
  expect(designs.keepsItsOwn(FOLDER)).toBe(true);
  designs.tell({ folderPath: FOLDER, slug: null });
  expect(designs.keepsItsOwn(FOLDER)).toBe(false);
});
