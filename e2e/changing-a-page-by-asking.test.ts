// Ada asks the bar over her page for changes, which this computer's own model makes, and goes on writing meanwhile.
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { CLOSE, MID, OPEN } from '../shared/page/patch/patch-reply.ts';
import { type Program, startProgram } from './program.ts';

const TEA = `<!doctype html>
<html lang="en"><head><title>Tea</title></head><body>
<h1>Tea for two</h1>
<p>Warm the pot.</p>
<p>Wait for four minutes.</p>
</body></html>
`;
/**
 * The sentence with its space has 14 characters, so 2500 of them add about 35,000 to the page,
 * while the title and the waiting time stay as in TEA.
 */
const LONG = TEA.replace('Warm the pot.', 'Warm the pot. '.repeat(2500));
/**
 * The shape of an answer that changes a page: the text to find, then the text to put there, each
 * on lines of its own between the three marks.
 */
const change = (from: string, to: string) => [OPEN, from, MID, to, CLOSE].join('\n');
/**
 * The first two answers are slowed, which leaves time to type into the page, to press Stop or to
 * reload before they are complete. The other two name no pace.
 */
const ANSWERS = [
  { in: 'A warmer title', answer: change('Tea for two', 'Tea for everybody'), msPerToken: 120 },
  { in: 'Take your time', answer: change('Tea for', 'Coffee for'), msPerToken: 1000 },
  { in: 'Only three', answer: change('four minutes', 'three minutes') },
  { in: 'Shorten the title', answer: change('Tea for two', 'Tea') },
];

let folder: string;
let program: Program;
let page: Page;

beforeAll(async () => {
  // The model file and the answers must exist before the program starts, since it is handed their
  // paths in its environment.
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  writeFileSync(join(folder, 'answers.json'), JSON.stringify(ANSWERS));
  program = await startProgram('', {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
    ),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
  });
  // The pages come after the start, because the workspace is known only from the running program.
  writeFileSync(join(program.workspace, 'Tea.html'), TEA);
  writeFileSync(join(program.workspace, 'Long.html'), LONG);
  page = await program.open();
});
afterAll(async () => {
  // If the start failed there is no program to end, but the folder is still removed.
  await program?.end();
  rmSync(folder, { recursive: true, force: true });
});

const file = (name: string) => readFileSync(join(program.workspace, name), 'utf8');
const bar = () => page.getByTestId('page-change-bar').getByRole('textbox');
const card = () => page.getByTestId('page-edit-card');
const open = async (name: string) => {
  await page.goto(new URL(`/app/~local/${name}`, page.url()).href);
  const frame = page.frameLocator('iframe[src*="mode=edit"]');
  // Both pages hold these words at first, so seeing them means that the page is loaded. A page in
  // which they were changed could not be opened this way.
  await frame.getByText('four minutes').waitFor();
  return frame;
};
const ask = async (request: string) => {
  await bar().click();
  // fill replaces what stands in the bar, including a request that was given back.
  await bar().fill(request);
  await page.keyboard.press('Enter');
};

/** Every text that is kept of earlier states. */
function versions(): string[] {
  const hidden = join(program.workspace, '.lumivex');
  // Goes through all folders below and takes names that end in at least nine digits before
  // ".html", which leaves other files out. The names are relative to the hidden folder, hence the
  // join.
  return readdirSync(hidden, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\d{9,}\.html$/.test(name))
    .map((name) => readFileSync(join(hidden, name), 'utf8'));
}

test('the page changes while she writes in it: both stand, and the page of before is kept', async () => {
  const frame = await open('Tea.html');
  await ask('A warmer title');
  await card().getByText('A warmer title').waitFor();
  await frame.getByText('Warm the pot.').dblclick();
  // The double click starts the editing, and keys pressed before the paragraph is editable would
  // be lost.
  await frame.locator('p[contenteditable="true"]').waitFor();
  await page.keyboard.press('End');
  await page.keyboard.type(' Then pour.');
  await frame.getByText('Tea for everybody').waitFor();
  await frame.getByText('Warm the pot. Then pour.').waitFor();
  await expect.poll(() => file('Tea.html')).toContain('Then pour.');
  // Read without polling: by the time the typed words are in the file, the new title must be there
  // as well, so neither save may overwrite the other.
  expect(file('Tea.html')).toContain('Tea for everybody');
  // On a list, toContain compares whole entries, so one kept version has to equal TEA to the
  // letter.
  expect(versions()).toContain(TEA);
  await card().getByText('Done.').waitFor();

  // Undo takes back the new title alone, although words were typed while it was being made. Redo
  // brings it back, again without touching them.
  await page.keyboard.press('Control+z');
  await frame.getByText('Tea for two').waitFor();
  await frame.getByText('Warm the pot. Then pour.').waitFor();
  await page.keyboard.press('Control+Shift+z');
  await frame.getByText('Tea for everybody').waitFor();
  await frame.getByText('Warm the pot. Then pour.').waitFor();
  await expect.poll(() => file('Tea.html')).toContain('Tea for everybody');
});

test('a change that is stopped gives the request back; one that runs during a reload goes on', async () => {
  const before = file('Tea.html');
  await ask('Take your time');
  // At a second per token the answer is still under way here, which leaves the file as it was.
  await page.getByTestId('page-edit-stop').click();
  await card().getByText('Stopped.').waitFor();
  await expect.poll(() => bar().inputValue()).toBe('Take your time');
  expect(file('Tea.html')).toBe(before);

  await ask('A warmer title');
  await card().getByText('A warmer title').waitFor();
  // It is shown before Vyr has taken it.
  await page.waitForFunction(
    (key) => /"jobId":"[^"]/.test(sessionStorage.getItem(key) ?? ''),
    'lx_page_edit_run',
  );
  // sessionStorage outlasts a reload of the same tab, so the page can find its run again by the
  // job id. The pattern above wants at least one character in that id, as an empty one means there
  // is no job yet.
  await page.reload();
  await card().getByText('A warmer title').waitFor();
});

test('in a very long page only what is selected or named can be changed', async () => {
  const frame = await open('Long.html');
  await ask('Only three');
  await card().getByText('Select the part').waitFor();
  // The refused request stays in the bar, so after the paragraph is selected, Enter alone sends it
  // again.
  await expect.poll(() => bar().inputValue()).toBe('Only three');
  await frame.getByText('Wait for four minutes.').click();
  await page.getByTestId('page-change-bar').getByText('Wait').waitFor();
  await bar().click();
  await page.keyboard.press('Enter');
  await frame.getByText('three minutes').waitFor();
  expect(file('Long.html')).toContain('three minutes');
  await page.keyboard.press('Escape');
  await card().getByText('Done.').waitFor();
  // Drops the selected paragraph as the target. The next request gets through without a selection
  // because it names the title.
  await page
    .getByTestId('page-change-bar')
    .getByRole('button', { name: 'Change the whole page instead' })
    .click();
  await ask('Shorten the title');
  // The heading must consist of "Tea" alone: "Tea for two</h1>" does not match, nor does the title
  // element in the head.
  await expect.poll(() => file('Long.html')).toMatch(/>Tea<\/h1>/);
});
