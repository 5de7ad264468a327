// Words come by themselves while somebody writes in the desktop program: from the page and its language alone, from this
// computer's own model, and from the service behind the main window. What is only offered reaches no file.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * The dot does not cross a line break, so the pattern takes the heading's line and the next one up
 * to its closing tag. If the blank document no longer had that shape, the text would stay as it is
 * and the scenarios would not find their sentences.
 */
const LETTER = blankDocumentHtml('Letter').replace(
  /<h1.*\n.*<\/p>/,
  '<h1>Harbour</h1>\n<p>We open at nine.</p>\n<p>See you there.</p>',
);

let folder: string;
let service: SampleService;
/**
 * Each started program is noted here, so that the end of the run can close them all, whichever
 * scenario began them.
 */
const programs: Program[] = [];

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  // The pace resolves at once, so the service's replies are not held back.
  service = await startSampleService({ aiPace: async () => {} });
});
afterAll(async () => {
  // The programs go first, since they may still be using the service and the model file in the
  // folder.
  for (const program of programs) await program.end();
  await service?.end();
  rmSync(folder, { recursive: true, force: true });
});

async function start(...options: Parameters<typeof startProgram>): Promise<{ program: Program; page: Page }> {
  const program = await startProgram(...options);
  // The program is noted before its window opens, so it is ended even when the opening fails.
  programs.push(program);
  return { program, page: await program.open() };
}

async function openLetter({ workspace }: Program, page: Page): Promise<Frame> {
  // The letter is written before the page goes to it. The address is built on the page's present
  // one, because the origin belongs to the program that was started.
  writeFileSync(join(workspace, 'Letter.html'), LETTER);
  await page.goto(new URL('/app/~local/Letter.html', page.url()).href);
  return documentFrame(page);
}

async function write(page: Page, frame: Frame, after: string, text: string): Promise<void> {
  await frame.getByText(after).click();
  await page.keyboard.press('End');
  // The keys come 40 milliseconds apart, more like a person's typing than a single burst.
  await page.keyboard.type(text, { delay: 40 });
}

const ghost = (frame: Frame) => frame.locator('.ac-ghost');

test('without any model, a name that was written once is finished, and Tab takes it', async () => {
  const { program, page } = await start();
  const frame = await openLetter(program, page);
  // The words of the language come with the first letters.
  const words = page.waitForResponse(/lexicon\/en/);
  await write(page, frame, 'We open', ' It');
  await words;
  // The long word now stands in the text once and is begun a second time: "Win" is typed, and
  // "tergarden" is what remains to be offered.
  await page.keyboard.type(' is in the Wintergarden. Go to the Win', { delay: 40 });
  await expect.poll(() => ghost(frame).innerText()).toContain('tergarden');
  await page.keyboard.press('Tab');
  const saved = () => readFileSync(join(program.workspace, 'Letter.html'), 'utf8');
  // The closing tag in the expected text shows that the word was completed once, with nothing
  // behind it.
  await expect.poll(saved).toContain('Go to the Wintergarden</p>');
});

test('this computer’s own model goes on with a sentence; what is left standing is in no file', async () => {
  // The file holds no model, just the four letters with which the GGUF format begins. The engine
  // named below is a test script.
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  const { program, page } = await start('', {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
    ),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
  });
  // The host of each request is noted from here on, before the letter is opened, so that the last
  // line can show that the writing called on nothing but local hosts.
  const asked: string[] = [];
  page.on('request', (request) => asked.push(new URL(request.url()).hostname));
  const frame = await openLetter(program, page);
  await write(page, frame, 'We open', ' Be early. ');
  await ghost(frame).waitFor();
  // The line shown also holds a zero-width space and the hint for the key. Both are cut off, the
  // hint with the space before it and all that follows, so that the bare words can be looked for
  // in the file.
  const offered = (await ghost(frame).locator('.ac-l').first().innerText()).replace(
    /\u200B|\s*Tab[\s\S]*/g,
    '',
  );
  const saved = () => readFileSync(join(program.workspace, 'Letter.html'), 'utf8');
  // First the typed words must have reached the file. Without that, the missing offer would prove
  // nothing, as the file might simply not have been saved yet.
  await expect.poll(saved).toContain('Be early.');
  expect(saved()).not.toContain(offered);
  expect(saved()).not.toMatch(/data-lxp-|ac-ghost/);
  await page.keyboard.press('Tab');
  await expect.poll(saved).toContain(`Be early. ${offered}`);
  expect(asked.filter((host) => !/\.localhost$/.test(host))).toEqual([]);
});

test('in the main window, the service answers a document on its own host', async () => {
  const { page } = await start(service.origin);
  await signInWithPassword(page, 'ada');
  // The switcher shows that the signing in is through; going on to another address earlier could
  // cut it short.
  await page.getByTestId('workspace-switcher').waitFor();
  await page.goto(new URL('/app/harbour/Spring fair/Plan/index.html', page.url()).href);
  const frame = await documentFrame(page);
  await write(page, frame, 'Last year it rained', ' Bring a coat. ');
  await expect.poll(() => ghost(frame).innerText()).toContain('The next step is to agree on a date.');
});
