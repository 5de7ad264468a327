// People take a quiz and fill in a form; what they answered is listed, marked and exported, here and on a service.
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame, Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { buildForm, buildQuiz } from '../apps/desktop/main/page-writing/builders/capture-block.ts';
import { markDocObject } from '../apps/desktop/main/page-writing/elements/root-marks.ts';
import { loadWorkbookLibrary } from '../apps/desktop/main/sheets/workbook-library.ts';
import { choose, documentFrame, fromShareMenu, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/**
 * The quiz and the form can share one id because they are put on separate pages.
 */
const LOOK = { id: 'ab12', lang: 'en', surface: 'doc' } as const;
/**
 * With two questions each right answer is worth half, which gives the 100, 50 and 0 percent
 * expected below.
 */
const QUIZ = buildQuiz(
  {
    title: 'Colours',
    intro: '',
    submit: 'Hand in',
    questions: [
      { prompt: 'Which is red?', choices: ['The sky', 'A rose'], answer: 'A rose' },
      { prompt: 'Which is blue?', choices: ['The sky', 'A rose'], answer: 'The sky' },
    ],
  },
  LOOK,
);
const FORM = buildForm(
  { title: 'Wishes', intro: '', submit: 'Send', fields: [{ label: 'Your wish', type: 'text' }] },
  LOOK,
);

test('a quiz that has been given a field for names is taken by three people, and a wish stays a text', async () => {
  const program = await startProgram();
  const folder = mkdtempSync(join(tmpdir(), 'lx-answers-'));
  try {
    const page = await program.open();
    await putPage(page, program.workspace, 'Colours', markDocObject(QUIZ.wrap(QUIZ.form), 'quiz'));
    const frame = await documentFrame(page);
    // The click puts the cursor into the document, so the command has a place at which to insert
    // the field.
    await frame.getByText('Which is blue?').click();
    await command(page, 'text field');
    await frame.locator('input[type="text"]').waitFor();
    // The new field must be left ready for its label, since these letters go to wherever the focus
    // is.
    await page.keyboard.type('Your name');
    await frame.getByRole('heading', { name: 'Colours', level: 1 }).click();
    // The file on disk is what counts, and it is written some time after the typing. The label
    // “Your name” has become the field name your_name in it.
    await expect
      .poll(() => readFileSync(join(program.workspace, 'School/Colours.html'), 'utf8'))
      .toContain('your_name');

    const preview = await previewed(page);
    // Both right, one right and none right, handed in through one preview that empties itself in
    // between.
    await handIn(preview, 'Ada Berg', 'A rose', 'The sky');
    await handIn(preview, 'Ben Osei', 'A rose', 'A rose');
    await handIn(preview, 'Carla Novak', 'The sky', 'A rose');
    const roster = await json(page, 'Colours', 'assessment/roster');
    expect(roster.rows).toMatchObject([
      { name: 'Ada Berg', scorePct: 100, passed: true },
      { name: 'Ben Osei', scorePct: 50, passed: false },
      { name: 'Carla Novak', scorePct: 0, perQuestion: [{ correct: false }, { correct: false }] },
    ]);
    const { columns, students } = await json(page, 'Colours', 'gradebook?sort=average&dir=desc');
    // The order is part of the check: the request sorts by average, highest first.
    expect(students.map((one: { name: string; averagePct: number }) => [one.name, one.averagePct])).toEqual([
      ...[
        ['Ada Berg', 100],
        ['Ben Osei', 50],
        ['Carla Novak', 0],
      ],
    ]);
    // Three people have handed in, but they share one quiz and so one column.
    expect(columns).toHaveLength(1);

    const { read, utils } = await loadWorkbookLibrary();
    const book = read(await file(page, 'Colours', 'export-section/gradebook/xlsx'), { type: 'buffer' });
    // With header set to 1 the rows come as plain arrays; index 0 holds the headings and index 1
    // the first student.
    expect(utils.sheet_to_json(book.Sheets['Grade Book']!, { header: 1 })[1]).toEqual([
      'Ada Berg',
      100,
      100,
      0,
    ]);
    writeFileSync(join(folder, 'report.pdf'), await file(page, 'Colours', 'export-section/question-level/pdf'));
    // A missing program doesn't throw here but leaves the status null, so the text of the report
    // is compared only where pdftotext is installed and succeeds.
    const { stdout, status } = spawnSync('pdftotext', ['-layout', join(folder, 'report.pdf'), '-'], {
      encoding: 'utf8',
    });
    if (status === 0) expect(stdout).toMatch(/Carla Novak .*Fail/);

    await putPage(page, program.workspace, 'Wishes', markDocObject(FORM.wrap(FORM.form), 'form'));
    await documentFrame(page);
    const wishes = await previewed(page);
    // A spreadsheet would take this for a formula and show 2; the rest of the test follows it as
    // text through the table, the CSV and an office program.
    await write(wishes.getByLabel('Your wish'), '=1+1');
    await wishes.getByRole('button', { name: 'Send' }).click();
    await wishes.getByText(/^Sent|have been sent/).waitFor();
    await page.goto(new URL('/app/~local/?view=data', page.url()).href);
    await page.getByTestId('collecting-pages').getByText('Wishes').click();
    const table = page.getByTestId('responses-table');
    await table.getByText('=1+1').waitFor();
    // After loading anew the answer can't come from what the page still had in memory.
    await page.reload();
    await table.getByText('=1+1').waitFor();
    await page.goto(new URL('/app/~local/School/Wishes.html', page.url()).href);
    await page.getByTestId('responses-pill').getByText('1', { exact: true }).waitFor();
    const csv = await file(page, 'Wishes', 'export/csv');
    // The export puts an apostrophe before the equals sign, so the cell no longer begins like a
    // formula.
    expect(csv.toString('utf8')).toMatch(/,'=1\+1/);
    writeFileSync(join(folder, 'wishes.csv'), csv);
    // Without an office program the test ends here as passed; the cleanup below still runs.
    if (spawnSync('soffice', ['--version']).status !== 0) return;
    // A profile of its own inside the temporary folder keeps the conversion apart from an office
    // program that is already open, and it is deleted with the folder.
    const settings = `-env:UserInstallation=file://${folder}/office`;
    execFileSync('soffice', [
      ...[settings, '--headless', '--convert-to', 'ods', '--outdir', folder, join(folder, 'wishes.csv')],
    ]);
    const shown = Object.values(read(readFileSync(join(folder, 'wishes.ods')), { type: 'buffer' }).Sheets)[0]!;
    // B2 is the second column of the first row below the headings. Type s means a string; a
    // calculated cell would be a number.
    expect(shown.B2).toMatchObject({ t: 's', v: "'=1+1" });
  } finally {
    // The program ends before the folder is deleted, and both happen even when a check has failed.
    await program.end();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}, 180_000);

test('on a service a teacher reads what the class has answered; who may only read pages sees no answers', async () => {
  const service = await startSampleService({ aiPace: async () => {} });
  try {
    const address = 'ben/Class 7b/Life on the coast/index.html';
    const ben = await service.open('ben', `/app/${encodeURI(address)}`);
    await documentFrame(ben);
    const preview = await previewed(ben);
    const quiz = preview.locator('form').first();
    await write(quiz.getByLabel('Your name'), 'Zoe Adler');
    // Each of these is only part of a choice's text, so it has to be long enough to match a single
    // choice.
    for (const choice of ['It clamps itself', 'Sea anemone', 'They hold the sand', 'It filters', 'High on'])
      await quiz.getByText(choice).click();
    await quiz.getByRole('button', { name: 'Hand in' }).click();
    await quiz.getByText('Sent. Thank you!').waitFor();
    // The requests run inside the given page and so carry that person's session. The path is first
    // resolved to an id. A refusal comes back as its bare status number, which lets the checks
    // below compare with 403 directly.
    const ask = (page: Page, path: string, rest: string, method = 'GET') =>
      page.evaluate(
        async ([path, rest, method]) => {
          const found = await fetch(`/api/v1/pages/resolve?filePath=${encodeURIComponent(path!)}`);
          const { id } = await found.json();
          const answer = await fetch(`/api/v1/pages/${id}/responses/${rest}`, { method });
          return answer.ok ? answer.json() : answer.status;
        },
        [path, rest, method],
      );
    // The search is in small letters and still finds Zoe, and nobody else.
    const book = await ask(ben, address, 'gradebook?q=zoe');
    expect(book).toMatchObject({
      total: 1,
      students: [{ name: 'Zoe Adler', missing: 1 }],
    });
    expect(await ask(ben, address, 'collected-data', 'POST')).toMatchObject({ hasData: true });

    await ben.goto(`${service.appOrigin}/app/${encodeURI(address)}?responses=1&responsesTab=results`);
    // The count in this button's name is checked again after grading: one graded person takes it
    // from 7 to 6.
    await ben.getByRole('button', { name: '7 need review' }).click();
    await ben.getByRole('button', { name: 'Farid Nazari' }).first().click();
    const pick = (criterion: string, points: string) =>
      ben.getByRole('group', { name: criterion }).getByRole('button', { name: points }).click();
    await pick('My points for Says why', '3');
    await pick('My points for Is told', '1');
    await ben.getByRole('button', { name: 'Save my grade' }).click();
    await ben.getByText('Saved. Your grade is the one that counts.').waitFor();
    await ben.getByRole('button', { name: 'All students' }).click();
    await ben.getByRole('button', { name: '6 need review' }).waitFor();
    await ben.getByRole('button', { name: 'Grade book' }).click();
    const graded = ben.getByRole('row', { name: 'Farid Nazari' });
    await graded.getByText('86%').waitFor();
    // The download is awaited before the click that starts it, or a quick one would be missed.
    const [download] = await Promise.all([
      ben.waitForEvent('download'),
      ben.getByRole('button', { name: 'Excel' }).click(),
    ]);
    const { read, utils } = await loadWorkbookLibrary();
    const workbook = read(readFileSync(await download.path()), { type: 'buffer' });
    const students = utils.sheet_to_json<unknown[]>(workbook.Sheets['Grade Book']!, { header: 1 });
    // The page shows 86% where the workbook keeps 85.7. The 82.9 agrees with the mean of 80 and
    // 85.7, which is 82.85 before rounding.
    expect(students.find(([name]) => name === 'Farid Nazari')).toEqual(['Farid Nazari', 80, 85.7, 82.9, 0]);
    // This leads the page away to another document, so it comes after the checks that need the
    // results open.
    await tryOut(ben);

    const plan = 'harbour/Spring fair/Plan/index.html';
    const chiara = await service.open('chiara', '/app/harbour');
    // The three requests start at once and are awaited together with the fourth, which posts;
    // reading and writing must be refused alike.
    const refused = ['', 'export/csv', 'forms'].map((rest) => ask(chiara, plan, rest));
    expect(await Promise.all([...refused, ask(chiara, plan, 'collected-data', 'POST')])).toEqual([
      403, 403, 403, 403,
    ]);
    // The same page answers Ben, so the refusals above come from who is asking and not from a page
    // that doesn't exist.
    expect(await ask(ben, plan, '')).toMatchObject({ total: 0 });
  } finally {
    await service.end();
  }
}, 180_000);

test('a pasted class answers by its names, live on the wall and on the board, until the teacher ends it', async () => {
  const service = await startSampleService();
  try {
    const address = '/app/ada/Book%20evening/index.html';
    const teacher = await service.open('ada', `${address}?live=1`);
    const board = teacher.getByTestId('live-answers');
    await board.getByText('60 answers').first().waitFor();
    await teacher.keyboard.press('Escape');
    // Closing the board must also take it out of the address, or loading the page again would
    // reopen it.
    await expect.poll(() => teacher.url()).not.toContain('live');
    await fromShareMenu(teacher, 'Responses');
    await teacher.getByRole('button', { name: 'Give to a class' }).click();
    const sheet = teacher.getByTestId('give-to-class');
    await sheet.getByLabel('Name of the class').fill('Class 8a');
    // Pasted as from a spreadsheet: a row of headings, then a number and a name separated by a
    // tab. Only the two names may become students, which “1 of 2” confirms below.
    await sheet.getByLabel('Names, one on each line').fill('No\tName\n1\tNora Lind\n2\tTim Falk');
    await sheet.getByRole('button', { name: 'Give to class' }).click();
    const code = await teacher.getByTestId('projector-code').textContent();

    // A new context shares no cookies with the teacher's, so the student comes without her
    // account.
    const student = await (await teacher.context().browser()!.newContext()).newPage();
    await student.goto(`${service.appOrigin}/a/${code}`);
    await student.getByRole('button', { name: 'Nora Lind' }).click();
    // Used twice, before and after the end. The name typed here differs on purpose from the one
    // chosen from the list, to see which of them the board shows.
    const answer = async () => {
      await student.getByLabel('Your name').fill('N.');
      await student.getByLabel('Mail address').fill('nora@example.com');
      await student.locator('[data-lx-save]').click();
    };
    await answer();
    // Returns the polling check unfinished; the caller adds the expected text and awaits it.
    const shown = (part: string) => expect.poll(() => teacher.getByTestId(part).textContent());
    await shown('projector-joined').toBe('1');
    await shown('projector-answered').toBe('1 of 2');
    await teacher.getByTestId('projector-close-answers').click();
    await teacher.getByText('Nobody can answer any more.').waitFor();
    // The form empties itself after the first answer. Filling it again before that could lose the
    // new words.
    await expect.poll(() => student.getByLabel('Your name').inputValue()).toBe('');
    await answer();
    await student.getByText('could not be sent').waitFor();

    await teacher.keyboard.press('Escape');
    await teacher.getByTestId('responses-live').click();
    // The 60 from before and one more: the attempt after the end has not been counted.
    await board.getByText('61 answers').first().waitFor();
    // The name chosen from the class list stands here, not the “N.” that was typed.
    expect(await board.locator('ol b').first().textContent()).toBe('Nora Lind');
  } finally {
    await service.end();
  }
}, 180_000);

/** A made-up class answers the quiz; what the AI says of it is downloaded, and lies with a new page in the folder. */
async function tryOut(page: Page): Promise<void> {
  // Expects the results of a quiz to be open on the page, and leaves it on the practice page that
  // the run has made.
  await page.getByTestId('auto-loop-open').click();
  await page.getByTestId('auto-loop-run').click();
  const loop = page.getByTestId('auto-loop');
  await loop.getByText('All four stages are done.').waitFor({ timeout: 60_000 });
  // The comparison covers the whole list, so there must be exactly four entries, one for each
  // stage and in this order.
  expect(await loop.locator('li').allInnerTexts()).toEqual([
    ...[expect.stringContaining('60 answers in'), expect.stringMatching(/avg \d+%/)],
    ...[expect.stringMatching(/\d+ of 60 missed/), expect.stringContaining('Practice')],
  ]);
  const [download] = await Promise.all([
    page.waitForEvent('download', { timeout: 60_000 }),
    page.getByTestId('analysis-pdf').click(),
  ]);
  expect(download.suggestedFilename()).toBe('Life on the coast analysis.pdf');
  // Read as latin1, every byte becomes one character, so a binary file can be tested for the mark
  // with which a PDF begins.
  expect(readFileSync(await download.path(), 'latin1')).toMatch(/^%PDF-/);
  await page.getByTestId('auto-loop-page').click();
  // The address has to change first, or the frame of the old document could be taken for the new
  // one.
  await page.waitForURL(/Practice/);
  await (await documentFrame(page)).getByRole('heading', { name: /^Practice for/ }).waitFor();
}

/** Writes a document with this element, connected, into the workspace on this computer, and opens it. */
async function putPage(page: Page, workspace: string, name: string, element: string): Promise<void> {
  const document = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${name}</title>
<link rel="stylesheet" href="/static/doc/doc-widget.css"></head><body><article data-lx-visual="doc@v1" data-lx-doc>
<section data-lx-doc-tab><h1>${name}</h1>${element}<p>Thank you.</p></section></article></body></html>`;
  // The element is connected by the running program, asked from within the page so that the
  // relative address and the session fit. The page must therefore already be open on the program.
  const { html } = await page.evaluate(
    async ([html, pagePath]) => {
      const headers = { 'Content-Type': 'application/json' };
      const body = JSON.stringify({ html, pagePath });
      return (await fetch('/api/v1/capture-pages/wire', { method: 'POST', headers, body })).json();
    },
    [document, `~local/School/${name}.html`],
  );
  // The folder already exists when a second page is put there; with recursive that is no error.
  mkdirSync(join(workspace, 'School'), { recursive: true });
  // The file is written past the program, straight into its workspace, before the page is opened.
  writeFileSync(join(workspace, 'School', `${name}.html`), html);
  await page.goto(new URL(`/app/~local/School/${name}.html`, page.url()).href);
}

async function handIn(quiz: Frame, name: string, red: string, blue: string): Promise<void> {
  await write(quiz.getByLabel('Your name'), name);
  // The keys double as search words: “red” finds the group “Which is red?”, because names match by
  // part. The inner name hides the person's name, which has been written by then.
  for (const [name, answer] of Object.entries({ red, blue })) {
    const question = quiz.getByRole('group', { name });
    await choose(question.getByText(answer), question.getByLabel(answer));
  }
  await quiz.getByRole('button', { name: 'Hand in' }).click();
  // It is empty again for the next one.
  await expect.poll(() => quiz.getByLabel('Your name').inputValue()).toBe('');
}

/** Letters that come before the frame has the focus go elsewhere. */
async function write(field: Locator, words: string): Promise<void> {
  // Each attempt replaces the whole content, so repeating it can't double the words. Reading the
  // value back shows whether they have stayed.
  const written = async () => {
    await field.fill(words);
    return field.inputValue();
  };
  await expect.poll(written).toBe(words);
}

/** Finds a command of the menus by typing, and runs it. */
async function command(page: Page, words: string): Promise<void> {
  // Enter takes what the search offers for these words, so they must be distinct enough to bring
  // up the intended command.
  await page.keyboard.press('Alt+/');
  const search = page.getByTestId('menu-search').getByRole('combobox');
  await search.fill(words);
  await search.press('Enter');
}

async function previewed(page: Page): Promise<Frame> {
  await command(page, 'preview');
  // This waits until the preview's frame is attached; its first button then shows that the content
  // has been drawn and can be used.
  const element = await page.locator('iframe[src*="mode=preview"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.getByRole('button').first().waitFor();
  return frame;
}

function file(page: Page, name: string, rest: string): Promise<Buffer> {
  // A local page's id is its path within the workspace in base64url, which has no slash and so
  // fits into one segment of the address.
  const id = `local-${Buffer.from(`School/${name}.html`).toString('base64url')}`;
  // What evaluate returns is serialised on its way out of the browser, so the bytes travel as a
  // plain list of numbers and become a buffer again here.
  return page
    .evaluate(
      async (address) => [...new Uint8Array(await (await fetch(address)).arrayBuffer())],
      `/api/v1/pages/${id}/responses/${rest}`,
    )
    .then((bytes) => Buffer.from(bytes));
}

// biome-ignore lint/suspicious/noExplicitAny: as a window reads it
async function json(page: Page, name: string, rest: string): Promise<any> {
  // Goes through the same download as the exports, so an answer that isn't JSON fails here while
  // parsing.
  return JSON.parse((await file(page, name, rest)).toString('utf8'));
}
