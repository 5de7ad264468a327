// Whatever a page can be told to do has a door in the program: a menu, a bar, a card or a tool names it.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ROOT } from '../scripts/folders.ts';
import { SHORTCUTS } from '../shared/frame/shortcuts.ts';
import { SIZE_WHERE_LEFT } from '../shared/frame/toolbar-action.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/** They answer what the page itself asks for, carry what a screen has made for it, or are another command's way there. */
const ANSWERS = [
  ...['addLink', 'editLink', 'applyImageSrc', 'applyGalleryConfig', 'insertMotionVideo'],
  SIZE_WHERE_LEFT,
];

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
  const told = () => page.evaluate(() => (window as { commandsOfPage?: string[] }).commandsOfPage ?? []);
  await expect.poll(async () => (await told()).length).toBeGreaterThan(100);
  const commands = await told();
  const doors = globSync(['apps/desktop/app/**/*.{ts,tsx}', 'shared/frame/insertions.ts'], { cwd: ROOT })
    .filter((file) => !file.includes('.test.'))
    .map((file) => readFileSync(join(ROOT, file), 'utf8'))
    .join('\n');
  const hasDoor = (name: string) => new RegExp(`['"\`.]${name}\\b|\\b${name}:`).test(doors);
  expect(commands.filter((name) => !hasDoor(name) && !ANSWERS.includes(name))).toEqual([]);
});

test('every shortcut that is shown is answered', async () => {
  const page = await program.open();
  writeFileSync(join(program.workspace, 'Keys.html'), blankDocumentHtml('Keys'));
  await page.goto(new URL('/app/~local/Keys.html', page.url()).href);
  const frame = await documentFrame(page);
  await frame.locator('p').last().click();
  const unanswered: string[] = [];
  for (const [name, chord] of Object.entries(SHORTCUTS)) {
    // Objects are grouped on slides and free pages.
    if (name === 'group' || name === 'ungroup') continue;
    await page.keyboard.type('word ');
    const seen = await frame.evaluateHandle(() => {
      const state = { isAnswered: true, stop: new AbortController() };
      const look = (event: KeyboardEvent) => {
        if (!['Control', 'Shift', 'Alt'].includes(event.key)) state.isAnswered = event.defaultPrevented;
      };
      // What is stopped on its way never arrives here: somebody has taken it.
      window.addEventListener('keydown', look, { signal: state.stop.signal });
      return state;
    });
    await page.keyboard.press(
      chord.replace('Mod', 'Control').replace(/\b[A-Z]$/, (letter) => letter.toLowerCase()),
    );
    await page.waitForTimeout(350);
    const isAnswered = await seen.evaluate((state) => {
      state.stop.abort();
      return state.isAnswered;
    });
    if (!isAnswered) unanswered.push(name);
    // What has come up goes again, also when a busy machine shows it late.
    const isBack = async () => {
      await page.keyboard.press('Escape');
      await page.keyboard.press('Escape');
      const press = frame.locator('p').last().click({ timeout: 2000 });
      return press.then(
        () => true,
        () => false,
      );
    };
    await expect.poll(isBack).toBe(true);
  }
  expect(unanswered).toEqual([]);
});
