// A newcomer without a service finds a file of their own; put off, the setup comes back, also after a restart.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

let program: Program;

beforeAll(async () => {
  program = await startProgram();
  const notes = join(program.workspace, 'Notes');
  mkdirSync(notes, { recursive: true });
  writeFileSync(join(notes, 'Roofer in the attic.txt'), 'Two tiles are missing');
}, 60_000);
afterAll(() => program?.end());

test('put off and taken up again, the setup ends with a file out of the box', async () => {
  const open = async () => {
    const page = await program.open({ isNew: true });
    await page.getByRole('button', { name: 'Tiravel' }).first().click();
    await page.locator('[data-testid="onboarding"][data-step="choose"]').waitFor();
    return page;
  };
  const first = await open();
  await first.keyboard.press('Escape');
  await first.getByTestId('finish-setup').waitFor();
  await first.close();

  await program.kill();
  await program.start();
  const page = await open();
  await page.getByTestId('onboarding-skip').click();
  await page.getByTestId('first-box-ask').fill('tiles');
  await page.getByRole('heading', { name: 'Roofer in the attic.txt' }).waitFor();
  await page.getByTestId('first-box-done').click();
  await page.getByTestId('mine-input').waitFor();
  expect(await page.getByTestId('finish-setup').count()).toBe(0);
});
