// A person looks at an earlier version of their page and brings it back; what they wrote last isn't lost by it.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Program, startProgram } from './program.ts';

// Others use the machine, too.
vi.setConfig({ testTimeout: 60_000 });

let program: Program;
let page: Page;
let file: string;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Trips'), { recursive: true });
  file = join(program.workspace, 'Trips/Rome.html');
  writeFileSync(file, '<!doctype html><title>Rome</title><p>We land on Monday.</p>');
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

const text = (): string => readFileSync(file, 'utf8');
const soon = (has: () => unknown) => expect.poll(has);
const version = (place: number) => page.locator('.vh-row').nth(place);
const bringBack = async (place: number): Promise<void> => {
  await version(place).click();
  await page.getByRole('button', { name: 'Bring it back' }).click();
  await page.getByRole('group').getByRole('button', { name: 'Bring it back' }).click();
};

test('what a page was comes back, and so does what was typed a moment before', async () => {
  await page.locator('[data-drive-row][aria-label="Trips"]').click();
  await page.locator('[data-drive-row][aria-label="Rome"]').click();
  const frame = (await (await page.locator('iframe[src*="mode=edit"]').elementHandle())!.contentFrame())!;
  await frame.locator('p').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Then the Forum.');
  await page.getByTestId('file-history').click();
  await version(1).waitFor();
  await soon(() => page.locator('.vh-summary').textContent()).toContain('Reworded the paragraph');

  await bringBack(1);
  await soon(text).not.toContain('Forum');
  await soon(() => page.locator('.vh-row').count()).toBe(3);
  await bringBack(1);
  await soon(text).toContain('Then the Forum.');
  await page.keyboard.press('Escape');
  const shown = page.frameLocator('iframe[src*="mode=edit"]').locator('p');
  await soon(() => shown.textContent()).toContain('Forum');
});
