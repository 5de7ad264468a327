// Somebody asks Vyr about a table and about the answers of a form. The scripted model only gives its answer when the right figures
// have come back from its tools.
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { buildForm } from '../apps/desktop/main/page-writing/builders/capture-block.ts';
import { markDocObject } from '../apps/desktop/main/page-writing/elements/root-marks.ts';
import { documentFrame, keepDevice, startProgram } from './program.ts';

/**
 * North stands in two rows, so its total must be added up: 1200 + 345 = 1545. South has 800 alone.
 */
const SALES = 'Region,Amount,Day\nNorth,1200,2024-01-02\nSouth,800,2024-01-03\nNorth,345,2024-02-01\n';
const FORM = buildForm(
  { title: 'Guests', intro: '', submit: 'Send', fields: [{ label: 'Seats', type: 'number' }] },
  { id: 'ab12', lang: 'en', surface: 'doc' },
);
/**
 * The form is marked as an object of the document, the way a page holds one, and gets its wiring
 * from the service further down.
 */
const PAGE = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Guests</title></head><body>
<article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab><h1>Guests</h1>${markDocObject(FORM.wrap(FORM.form), 'form')}</section></article></body></html>`;

/**
 * Writes a call of query_data as the text a model would give, with one parameter block for each
 * entry of the input.
 */
const query = (input: Record<string, string>) => {
  const values = Object.entries(input).map(([name, value]) => `<parameter=${name}>\n${value}\n</parameter>\n`);
  return `<tool_call>\n<function=query_data>\n${values.join('')}</function>\n</tool_call>`;
};
/**
 * A question is answered with a call of the tool, and the exact rows that come back with a
 * sentence. If a figure is off, its sentence is not given and the test fails.
 */
const ANSWERS = [
  { in: '"rows":[{"sum_Seats":12}]', answer: 'Twelve seats.' },
  { in: 'How many seats', answer: query({ datasetId: 'the Guests form', aggregations: 'sum(Seats)' }) },
  {
    in: '"rows":[{"Region":"North","sum_Amount":1545},{"Region":"South","sum_Amount":800}]',
    answer: 'North leads.',
  },
  {
    in: 'Totals by region',
    answer: query({ datasetId: 'sales [2024].csv', groupBy: 'Region', aggregations: 'sum(Amount)' }),
  },
  { in: 'You are Vyr', answer: 'I don’t know.' },
];

test('totals of a file and of a form’s answers are worked out, and DuckDB is loaded only then', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-tables-'));
  // The model file holds four letters and no weights. What is said comes from answers.json,
  // through the engine named in the settings below.
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  writeFileSync(join(folder, 'answers.json'), JSON.stringify(ANSWERS));
  const engine = new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url);
  const program = await startProgram('', {
    LX_DEVICE_ENGINE: fileURLToPath(engine),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
  });
  try {
    // Square brackets have a meaning in file patterns. With them in the name, the file is found
    // only if the name is taken literally.
    writeFileSync(join(program.workspace, 'sales [2024].csv'), SALES);
    const page = await program.open();
    // Such a script runs when a page loads, so it has to be added before the page is opened
    // further down.
    await page.addInitScript(keepDevice);
    // The service returns the page with its form made ready to receive answers. The path sent
    // along is that of the file written next, so the two must agree.
    const { html } = await page.evaluate(async (html) => {
      const headers = { 'Content-Type': 'application/json' };
      const body = JSON.stringify({ html, pagePath: '~local/Guests.html' });
      return (await fetch('/api/v1/capture-pages/wire', { method: 'POST', headers, body })).json();
    }, PAGE);
    writeFileSync(join(program.workspace, 'Guests.html'), html);
    await page.goto(new URL('/app/~local/Guests.html', page.url()).href);
    await documentFrame(page);
    await page.keyboard.press('Alt+/');
    const search = page.getByTestId('menu-search').getByRole('combobox');
    await search.fill('preview');
    await search.press('Enter');
    const preview = page.frameLocator('iframe[src*="mode=preview"]');
    // This is the one answer the form gets, so the sum of the seats has to be 12.
    await preview.getByLabel('Seats').fill('12');
    await preview.getByRole('button', { name: 'Send' }).click();
    await preview.getByText('Sent. Thank you!').waitFor();
    // A question asked before the model is ready would not test the tables.
    await expect.poll(() => page.evaluate(async () => (await window.device.status()).ready)).toBe(true);

    // Collects the answer piece by piece. A null marks its end and lets the promise resolve; until
    // then each piece is added to what was heard.
    const ask = (content: string) =>
      page.evaluate(async (message) => {
        let heard = '';
        await new Promise<void>((done) => {
          const options = { stream: true, requestId: crypto.randomUUID() };
          void window.device.request('/chat/send', { content: message }, options, (chunk) => {
            if (chunk === null) done();
            else heard += chunk;
          });
        });
        return heard;
      }, content);
    // Checked after the form has been sent and before the first question. The same check right
    // after the answer must be true, so it was the question that loaded the library.
    expect(hasDuckDb(program.home)).toBe(false);
    expect(await ask('Totals by region of "sales [2024].csv"?')).toContain('North leads.');
    expect(hasDuckDb(program.home)).toBe(true);
    expect(await ask('How many seats do the guests want?')).toContain('Twelve seats.');
  } finally {
    // Ends the program before its folder is removed, also when a check has failed.
    await program.end();
    rmSync(folder, { recursive: true, force: true });
  }
}, 120_000);

/** Whether the program that lives in this folder has loaded it. */
function hasDuckDb(home: string): boolean {
  // Linux lists its processes in /proc. The environment tells which ones belong to this program,
  // and the memory map names the libraries they have loaded.
  return readdirSync('/proc').some((process) => {
    try {
      const isOurs = readFileSync(`/proc/${process}/environ`, 'utf8').includes(`LX_USER_DATA=${home}`);
      return isOurs && readFileSync(`/proc/${process}/maps`, 'utf8').includes('duckdb');
    } catch {
      // Entries that are no process lack these files, some belong to other users, and a process
      // may end while it is read. They all count as not having it.
      return false;
    }
  });
}
