// Whatever a page can be told to do has a door in the program: a menu, a bar, a card or a tool names it.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ROOT } from '../scripts/folders.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/** They answer what the page itself asks for, or carry what a screen has made for it. */
const ANSWERS = ['addLink', 'editLink', 'applyImageSrc', 'applyGalleryConfig', 'insertMotionVideo'];

let program: Program;
beforeAll(async () => {
  program = await startProgram();
}, 60_000);
afterAll(() => program?.end());

test('every command of a page has a door', async () => {
  writeFileSync(join(program.workspace, 'Notes.html'), blankDocumentHtml('Notes'));
  const page = await program.open();
  await page.addInitScript(() => {
    window.addEventListener('message', ({ data }) => {
      const { commands } = data?.args?.[0] ?? {};
      if (Array.isArray(commands)) Object.assign(window, { commandsOfPage: commands });
    });
  });
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  await documentFrame(page);
  const commands = await page.evaluate(() => (window as { commandsOfPage?: string[] }).commandsOfPage ?? []);
  expect(commands.length).toBeGreaterThan(100);
  const doors = globSync('apps/desktop/app/**/*.{ts,tsx}', { cwd: ROOT })
    .filter((file) => !file.includes('.test.'))
    .map((file) => readFileSync(join(ROOT, file), 'utf8'))
    .join('\n');
  const hasDoor = (name: string) => new RegExp(`['"\`.]${name}\\b|\\b${name}:`).test(doors);
  expect(commands.filter((name) => !hasDoor(name) && !ANSWERS.includes(name))).toEqual([]);
});
