// A document with a picture is exported right after something was typed: as a web page, which looks the same without the
// program, and as files for other programs, which hold the picture and the last words.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SAMPLE_DOCUMENT } from '../apps/desktop/app/exports/text/sample-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * A tiny picture, kept here as bytes so that the exported copy can be compared with it exactly.
 * The web page below must show it two pixels wide.
 */
const QUAY = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAIAAAB7QOjdAAAADUlEQVR4nGP4zwAE/wEHAAH/4iOeWQAAAABJRU5ErkJggg==',
  'base64',
);

let program: Program;
beforeAll(async () => {
  program = await startProgram();
}, 60_000);
afterAll(() => program?.end());

test('a document leaves for other programs with its pictures and the words typed last', async () => {
  const folder = join(program.workspace, 'Harbour');
  mkdirSync(join(folder, 'media'), { recursive: true });
  // The name has a space on purpose of the test's path: on disk it is a plain space, and in the
  // document's address it is written %20.
  writeFileSync(join(folder, 'media/the quay.png'), QUAY);
  // Both replacements change the first match and no other: the address of the static files, and
  // the source of the first picture, which now lies beside the document.
  const html = SAMPLE_DOCUMENT.replace('/dist/static/', '/static/').replace(
    /<img src="[^"]*"/,
    '<img src="media/the%20quay.png"',
  );
  writeFileSync(join(folder, 'index.html'), html);
  const page = await program.open();
  await page.goto(new URL('/app/~local/Harbour/index.html', page.url()).href);
  const frame = await documentFrame(page);
  await frame.getByText('Canvas, in the middle').click();
  await page.keyboard.press('End');
  // The export follows at once, with no wait for the file to be saved. It must hold these words
  // anyway.
  await page.keyboard.type(' of April');

  // An odt file is a zip archive. Unpacking gives an object from path to bytes, with the text in
  // content.xml.
  const odt = unzipSync(readFileSync(await exported(page, 'odt', program.home)));
  expect(Buffer.from(odt['content.xml']!).toString()).toContain('Canvas, in the middle of April');
  // The picture may have another name in the archive, so each one in the folder is compared by its
  // bytes.
  const pictures = Object.entries(odt).filter(([path]) => path.startsWith('Pictures/'));
  expect(pictures.some(([, bytes]) => Buffer.from(bytes).equals(QUAY))).toBe(true);

  const file = await exported(page, 'html', program.home);
  const reader = await page.context().newPage();
  const asked: string[] = [];
  // Listening starts before the page is opened, so the list also holds the request for the file
  // itself.
  reader.on('request', (request) => asked.push(request.url()));
  await reader.goto(`file://${file}`);
  const look = await reader.evaluate(async () => {
    // The fonts have to be done loading first, or the check for a loaded Inter could come too
    // early.
    await document.fonts.ready;
    const tab = document.querySelector('[data-lx-doc-tab]')!;
    return {
      paper: getComputedStyle(tab).backgroundColor,
      letters: [...document.fonts].some(
        ({ family, status }) => family.includes('Inter') && status === 'loaded',
      ),
      pictures: [...document.images].map(({ naturalWidth }) => naturalWidth),
      words: tab.textContent?.includes('in the middle of April'),
    };
  });
  expect(look).toEqual({ paper: 'rgb(255, 255, 255)', letters: true, pictures: [2], words: true });
  // The one address left is the exported file. Pictures and fonts therefore come from inside it,
  // and the page needs neither the program nor the network.
  expect(asked.filter((address) => !address.startsWith('data:'))).toHaveLength(1);
}, 120_000);

async function exported(page: Page, format: string, folder: string): Promise<string> {
  await page.getByRole('menuitem', { name: 'File', exact: true }).click();
  await page.getByRole('menuitem', { name: /^Export/ }).click();
  await page.getByTestId(`export-${format}`).click();
  // The wait for the download starts together with the click. If it started afterwards, a quick
  // download could be missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('dialog').getByRole('button', { name: 'Export' }).click(),
  ]);
  const path = join(folder, download.suggestedFilename());
  await download.saveAs(path);
  // The dialog must be gone before this returns, because the next export opens the menu again.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  return path;
}
