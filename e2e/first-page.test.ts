// A person starts Lumivex, makes a page and writes: the words are in the file, and nothing takes them away.

import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { keptHere } from './kept-here.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

const pagePath = (): string => join(program.workspace, globSync('*/*.html', { cwd: program.workspace })[0]!);
const saved = (): string =>
  readFileSync(pagePath(), 'utf8').replace(/ data-(lumivex-ele-id|lx-placeholder)="[^"]*"/g, '');

test('what is typed into a new page is in its file', async () => {
  await page.getByTestId('first-page').click();
  await documentFrame(page);
  await page.keyboard.type('My plan');
  await page.keyboard.press('Enter');
  await page.keyboard.type('## First\n- one\ntwo\n\nSome ');
  await page.keyboard.press('Control+b');
  await page.keyboard.type('bold');
  await page.keyboard.press('Control+b');
  await page.keyboard.type(' words, and a slip');
  await expect.poll(saved).toContain('and a slip');
  expect(saved()).toMatch(/<h1>My plan<\/h1>\s*<h2>First<\/h2>\s*<ul><li>one<\/li><li>two<\/li><\/ul>/);
  expect(saved()).toMatch(/<(strong|b)>bold<\/\1>/);
});

test('undo takes the last words back, on screen and in the file', async () => {
  await page.keyboard.press('Control+z');
  await expect.poll(saved).not.toContain('a slip');
  expect(saved()).toContain('My plan');
});

test('the page is there again after the window and the program were closed', async () => {
  const address = page.url();
  await page.close();
  await program.kill();
  await program.start();
  page = await program.open();
  await page.goto(address);
  const frame = await documentFrame(page);
  expect(await frame.locator('h1').textContent()).toBe('My plan');
});

test('a change from another program and the one typed here both stand', async () => {
  const frame = await documentFrame(page);
  await frame.locator('h2').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' of all');
  writeFileSync(pagePath(), readFileSync(pagePath(), 'utf8').replace('My plan', 'Our plan'));
  await expect.poll(saved).toContain('First of all');
  expect(saved()).toContain('Our plan');
  await expect.poll(() => frame.locator('h1').textContent()).toBe('Our plan');
});

test('what was typed just before a crash is offered when the page is opened again', async () => {
  const address = page.url();
  const frame = await documentFrame(page);
  await frame.locator('h2').click();
  await page.keyboard.press('End');
  // However long the rest takes, nothing is saved any more.
  program.hang();
  await page.keyboard.type(', unsaved');
  await expect.poll(() => page.evaluate(keptHere)).toContain(', unsaved');
  await program.kill();
  await page.close({ runBeforeUnload: false });
  expect(saved()).not.toContain('unsaved');
  await program.start();
  page = await program.open();
  await page.goto(address);
  await page.getByTestId('restore-draft').getByRole('button', { name: 'Restore my text' }).click();
  await expect.poll(saved).toContain(', unsaved');
});
