// A document gets a design, a cover, colours and chips: each shows at once, reaches its file and a colleague.
import { readFileSync, writeFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * The spaces around data-lx-doc keep the first replacement from hitting a longer attribute that
 * begins the same way. The second puts a heading and the single word See in place of the blank
 * text.
 */
const PAGE = blankDocumentHtml('Notes')
  .replace(' data-lx-doc ', ' data-lx-doc data-lx-doc-mode="paged" ')
  .replace(/<h1.*\n.*<\/p>/, '<h1>Notes</h1>\n<p>See</p>');
const ADDRESS = '/app/harbour/Spring fair/Notes.html';

/**
 * Ada's window is opened once and used by both tests, so the second one starts with the document
 * as the first left it.
 */
let service: SampleService;
let ada: Page;
const saved = () => readFileSync(service.fileOf('harbour/Spring fair/Notes.html'), 'utf8');

beforeAll(async () => {
  service = await startSampleService();
  // The file has to be there before Ada's window opens its address.
  writeFileSync(service.fileOf('harbour/Spring fair/Notes.html'), PAGE);
  ada = await service.open('ada', ADDRESS);
}, 90_000);
afterAll(() => service?.end());

/**
 * Goes through the list of all commands, as a person would who types a name. The same name filters
 * the list and picks the option, so it must fit one option: with two matches the click would fail.
 */
async function runCommand(name: string): Promise<void> {
  await ada.getByRole('button', { name: 'All commands' }).click();
  await ada.getByTestId('menu-search').getByRole('combobox').fill(name);
  await ada.getByRole('option', { name }).click();
}

test('a design, a cover and colours are seen by a colleague and saved; colours can be undone', async () => {
  const adas = await documentFrame(ada);
  const bens = await documentFrame(await service.open('ben', ADDRESS));
  // Sums up the look in one text, such as "center on rgb(23, 25, 26)": how the heading is aligned
  // and the colour of the element around it. It takes a frame, so the same question can be put to
  // Ada's page and to Ben's.
  const look = (frame: Frame) =>
    frame.locator('h1').evaluate((title) => {
      const paper = getComputedStyle(title.parentElement!).backgroundColor;
      return `${getComputedStyle(title).textAlign} on ${paper}`;
    });

  await ada.getByRole('button', { name: 'Look' }).click();
  await ada.getByRole('menuitem', { name: 'Design and cover' }).click();
  await ada.getByRole('button', { name: 'Journal, with a cover' }).click();
  await bens.locator('[data-lx-doc-cover]').waitFor();
  await runCommand('Colours');
  await ada.getByRole('button', { name: 'Night' }).click();
  await expect.poll(() => look(bens)).toBe('center on rgb(23, 25, 26)');
  // The s flag lets the dot cross line breaks. The design has to stand before the colours in the
  // file.
  await expect.poll(saved).toMatch(/<style data-lx-doc-design="journal">.*<style data-lx-doc-theme="night">/s);

  await runCommand('Undo');
  // The undo takes back the colours alone: the heading is still centred by the design, on the
  // paper that belongs to it.
  await expect.poll(() => look(adas)).toBe('center on rgb(248, 242, 231)');
  await expect.poll(saved).not.toContain('data-lx-doc-theme');
  await runCommand('Design and cover');
  await ada.getByRole('button', { name: 'No design', exact: true }).click();
  // With no design the page is back to white paper and the browser's own alignment, "start", on
  // Ben's side too.
  await expect.poll(() => look(bens)).toBe('start on rgb(255, 255, 255)');
  await expect.poll(saved).not.toMatch(/data-lx-doc-(?:design|cover)/);
}, 120_000);

test('chips go where the caret is, a placeholder gives way to what is typed, and a watermark is kept', async () => {
  const frame = await documentFrame(ada);
  const line = frame.locator('p').first();
  // Keys go to whatever has the focus. After a menu or dialog closes, the document gets the focus
  // back a little later, and letters typed before that would be lost to the text.
  const typeWhenBack = async (text: string) => {
    await expect.poll(() => frame.evaluate(() => document.hasFocus())).toBe(true);
    await ada.keyboard.type(text);
  };
  await line.click();
  await typeWhenBack(' ');
  await runCommand('File chip');
  await ada.getByRole('button', { name: 'Spring fair › Budget' }).click();
  await line.getByText('Budget').waitFor();
  await typeWhenBack(' at ');
  await runCommand('Place chip');
  // The angle brackets show that the name is kept as text: the file must hold &lt;4&gt; and not a
  // tag.
  await ada.getByTestId('place-chip').getByRole('textbox').fill('Pier <4>');
  await ada.getByTestId('place-chip').getByRole('button', { name: 'Insert' }).click();
  await line.getByText('Pier <4>').waitFor();
  await typeWhenBack(' on ');
  await runCommand('Placeholder chip');
  await ada.getByRole('button', { name: 'Date' }).click();
  await expect.poll(saved).toContain('data-lx-wants="date"');
  // The click is on the placeholder itself, and what is typed next replaces it. In the final text
  // Friday stands where Date was.
  await line.getByText('Date').click();
  await typeWhenBack('Friday');
  await runCommand('Watermark');
  await ada.getByRole('button', { name: 'Apply' }).click();

  await expect.poll(saved).toContain('data-lx-watermark=');
  // Attributes that don't matter for this comparison are removed, each with the space before it,
  // and hard spaces become plain ones. The whole paragraph can then be compared as one text.
  const kept = saved()
    .replace(/ (?:data-lumivex-ele-id|contenteditable)="[^"]*"/g, '')
    .replaceAll('&nbsp;', ' ');
  // The link to the file is relative to the folder of Notes.html, where Budget is a folder with
  // its own index.html.
  expect(kept).toContain(
    '<p>See <a data-lx-chip="file" href="Budget/index.html">Budget</a> at <span data-lx-chip="place">Pier &lt;4&gt;</span> on Friday</p>',
  );
}, 120_000);
