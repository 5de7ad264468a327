// An answer that was sent outlives the program's sudden end, goes where its page goes, and is found from the files and from the toolbar.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { buildForm } from '../apps/desktop/main/page-writing/builders/capture-block.ts';
import { markDocObject } from '../apps/desktop/main/page-writing/elements/root-marks.ts';
import { documentFrame, startProgram } from './program.ts';

/**
 * The label and the id given here come back later: "Your name" is the key your_name in the kept
 * answer, and ab12 is the form_ab12 that the toolbar's menu lists. Changing either means changing
 * the expectations below.
 */
const FORM = buildForm(
  { title: 'Guests', intro: '', submit: 'Send', fields: [{ label: 'Your name', type: 'text' }] },
  { id: 'ab12', lang: 'en', surface: 'doc' },
);
/**
 * The form's section is followed directly by the "Thank you." paragraph. The quiz test cuts the
 * form out by that neighbourhood, so nothing may be put between the two.
 */
const DOCUMENT = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Guests</title>
<link rel="stylesheet" href="/static/doc/doc-widget.css"></head><body><article data-lx-visual="doc@v1" data-lx-doc>
<section data-lx-doc-tab><h1>Guests</h1>${markDocObject(FORM.wrap(FORM.form), 'form')}<p>Thank you.</p></section></article></body></html>`;

test('the program ends at "Sent", its page moves and goes, and the answer is there', async () => {
  const program = await startProgram();
  try {
    let page = await program.open();
    const folder = join(program.workspace, 'Fair');
    mkdirSync(folder);
    // The page has to be open before the file is written, because wired asks the running program
    // through that page. The path that wired sends is the one the file gets here.
    writeFileSync(join(folder, 'Guests.html'), await wired(page));
    await page.goto(new URL('/app/~local/Fair/Guests.html', page.url()).href);
    await documentFrame(page);
    const preview = await previewed(page);
    await preview.getByLabel('Your name').fill('Ada');
    await preview.getByRole('button', { name: 'Send' }).click();
    await preview.getByText('Sent. Thank you!').waitFor();
    // The kill follows the confirmation with no wait in between. Whatever "Sent" promises must be
    // kept by then; a pause here would let an answer that is written late pass as well.
    await program.kill();
    await page.close();

    // The same workspace is started again, so what is found from here on comes from the disk and
    // not from the memory of the first run.
    await program.start();
    page = await program.open();
    await page.goto(new URL('/app/~local/?view=files', page.url()).href);
    const row = (name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);
    await row('Fair').click({ button: 'right' });
    await page.getByTestId('menu-rename').click();
    await page.getByTestId('rename').getByRole('textbox').fill('Party');
    await page.getByTestId('rename').getByRole('button', { name: 'Rename' }).click();
    await row('Party').waitFor();

    // A second page outside the folder, with another title but the same form id ab12, since
    // replaceAll touches the word "Guests" alone. Its toolbar therefore offers form_ab12, though
    // the answer was given in the other page.
    writeFileSync(join(program.workspace, 'Other.html'), DOCUMENT.replaceAll('Guests', 'Other'));
    await page.goto(new URL('/app/~local/Other.html', page.url()).href);
    await documentFrame(page);
    await page.getByTestId('toolbar-more').click();
    await page.getByTestId('toolbar-datasets').click();
    await page.getByRole('menuitem', { name: /form_ab12/ }).click();
    // The address has to name Party. The answer was sent while the folder was still called Fair,
    // so this shows that the way from the answers to their page followed the renaming.
    await page.waitForURL(/Party\/Guests\.html/);

    await page.goto(new URL('/app/~local/?view=files', page.url()).href);
    await row('Party').click({ button: 'right' });
    await page.getByTestId('menu-trash').click();
    await page.getByTestId('delete').locator('.qd-primary').click();
    // The folder goes some time after the click, hence the poll. Reading the rows before it is
    // gone would not show that they outlive their page.
    await expect.poll(() => existsSync(join(program.workspace, 'Party'))).toBe(false);
    // An array in toMatchObject has to match in length too, so this also says that the answer was
    // kept once and not doubled by the restart.
    expect(rowsIn(program.workspace)).toMatchObject([{ responses: { your_name: 'Ada' } }]);
  } finally {
    await program.end();
  }
}, 120_000);

test('a quiz that Vyr has made in the page is taken under a name, and its marks are kept', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-quiz-'));
  const questions = [
    { prompt: 'The capital of Norway?', choices: ['Bergen', 'Oslo'], answer: 'Oslo' },
    { prompt: 'And of Italy?', choices: ['Rome', 'Milan'], answer: 'Rome' },
  ];
  // The answer is turned into a string here and once more as part of the list below, because the
  // scripted model replies with text that happens to be JSON, not with an object.
  const answer = JSON.stringify({ title: 'Capitals', intro: '', submit: 'Hand in', questions });
  writeFileSync(join(folder, 'answers.json'), JSON.stringify([{ in: 'quiz', answer }]));
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  const engine = new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url);
  const program = await startProgram('', {
    LX_DEVICE_ENGINE: fileURLToPath(engine),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
  });
  try {
    const page = await program.open();
    // The match runs greedily to the last closing section tag that has a paragraph right behind
    // it. The outer section's closing tag is followed by the article's, so it stays, and the page
    // keeps its heading and "Thank you.".
    writeFileSync(
      join(program.workspace, 'Capitals.html'),
      DOCUMENT.replace(/<section data-lx-object[\s\S]*<\/section>(?=<p>)/, ''),
    );
    await page.goto(new URL('/app/~local/Capitals.html', page.url()).href);
    const frame = await documentFrame(page);
    await frame.getByText('Thank you.').click();
    await page.keyboard.press('End');
    await page.keyboard.press('Enter');
    await page.keyboard.type('/quiz about capitals');
    // The entry has to be on offer before Enter is pressed, as Enter is what picks it.
    await frame.getByText('Quiz', { exact: true }).first().waitFor();
    await page.keyboard.press('Enter');
    // This waits for the quiz to be made, thus the longer timeout, and puts the caret into its
    // second question, so that the text field from the menu lands there.
    await frame.getByText('And of Italy?').click({ timeout: 60_000 });
    await page.keyboard.press('Alt+/');
    const search = page.getByTestId('menu-search').getByRole('combobox');
    await search.fill('text field');
    await search.press('Enter');
    await frame.locator('input[type="text"]').waitFor();
    await page.keyboard.type('Full name');
    await frame.getByText('Thank you.').click();
    // The label "Full name" has become the field name full_name. Waiting for it in the file makes
    // sure that typing and saving are over before the preview is opened.
    await expect
      .poll(() => readFileSync(join(program.workspace, 'Capitals.html'), 'utf8'))
      .toContain('name="full_name"');

    const preview = await previewed(page);
    await preview.getByLabel('Full name').fill('Ada King');
    // Oslo is the right answer to the first question and Milan the wrong one to the second, which
    // gives the score of 1 out of 2 and the marks true and false below.
    for (const choice of ['Oslo', 'Milan']) await preview.getByText(choice).click();
    await preview.getByRole('button', { name: 'Hand in' }).click();
    await preview.getByText('Sent. Thank you!').waitFor();
    // What was typed into the "Full name" field is expected as the row's userFullName, beside the
    // marks.
    expect(rowsIn(program.workspace)).toMatchObject([
      { userFullName: 'Ada King', score: 1, maxScore: 2, responses: [{ correct: true }, { correct: false }] },
    ]);
  } finally {
    await program.end();
    rmSync(folder, { recursive: true, force: true });
  }
}, 180_000);

/** As Vyr's elements are connected when they are made. */
async function wired(page: Page): Promise<string> {
  // The function runs in the browser, where this module's constants don't exist, so DOCUMENT is
  // handed over as an argument. The short address is resolved against the open page, which must
  // already belong to the program.
  const { html } = await page.evaluate(async (html) => {
    const headers = { 'Content-Type': 'application/json' };
    const body = JSON.stringify({ html, pagePath: '~local/Fair/Guests.html' });
    return (await fetch('/api/v1/capture-pages/wire', { method: 'POST', headers, body })).json();
  }, DOCUMENT);
  return html;
}

async function previewed(page: Page): Promise<Frame> {
  // The preview is reached by the keyboard through the searchable menu, so the document has to be
  // loaded first; both callers see to that. The frame returned is the preview's, not the one for
  // editing.
  await page.keyboard.press('Alt+/');
  const search = page.getByTestId('menu-search').getByRole('combobox');
  await search.fill('preview');
  await search.press('Enter');
  const element = await page.locator('iframe[src*="mode=preview"]').elementHandle();
  return (await element!.contentFrame())!;
}

function rowsIn(workspace: string): unknown[] {
  // Each line of a .jsonl file is one record, of which the data part is returned. The trim removes
  // the last line break; otherwise the split would yield an empty piece that JSON.parse refuses. A
  // missing folder or an empty file throws as well.
  const folder = join(workspace, '.lumivex/data');
  return readdirSync(folder)
    .filter((name) => name.endsWith('.jsonl'))
    .flatMap((name) => readFileSync(join(folder, name), 'utf8').trim().split('\n'))
    .map((line) => JSON.parse(line).data);
}
