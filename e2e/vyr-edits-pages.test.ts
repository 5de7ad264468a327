// Vyr edits pages that people have open, as jobs. No door of the app begins them yet, so the scenarios ask the service as
// the signed-in person, and look at what happens in the open page and its file.
import { readFileSync, writeFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { sheetChartAttrs } from '#shared/charts/sheet/sheet-chart-spec.ts';
import type { InlineEditJobState, InlineEditStart } from '#shared/page/making/page-edit-job.ts';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const PLAN = 'harbour/Spring fair/Plan/index.html';
const BUDGET = 'harbour/Spring fair/Budget/index.html';

let service: SampleService;
let page: Page;
let frame: Frame;
/** Vyr writes half of a reply, and the rest when the scenario lets it. */
let halfWay = Promise.withResolvers<void>();
const goOn = () => halfWay.resolve();

beforeAll(async () => {
  service = await startSampleService({ aiPace: async (sent) => sent > 0.5 && halfWay.promise });
}, 60_000);
beforeEach(() => {
  halfWay = Promise.withResolvers();
});
afterEach(async () => {
  goOn();
  await page.context().close();
});
afterAll(() => service?.end());

const file = (path: string) => readFileSync(service.fileOf(path), 'utf8');
const soon = <T>(read: () => T) => expect.poll(read);

async function open(path: string): Promise<void> {
  page = await service.open('ada', `/app/${path}`);
  frame = await documentFrame(page);
}

/** Begins an edit, and answers its job. */
async function ask(start: InlineEditStart): Promise<string> {
  const answer = await service.ask(page, '/ai/page-edit-inline', start);
  expect(answer.status).toBe(201);
  return (await answer.json()).jobId;
}

/** Types at the end of a line, until the page's file has it. */
async function write(line: string, text: string): Promise<void> {
  await frame.locator(line).first().click();
  await page.keyboard.press('End');
  await page.keyboard.type(text);
  await soon(() => file(PLAN)).toContain(text);
}

async function stateOf(jobId: string): Promise<InlineEditJobState> {
  return (await service.ask(page, `/ai/page-edit-inline/${jobId}`)).json();
}

test('a summary appears in the open page, and nothing else of its file changes', async () => {
  await open(PLAN);
  const before = file(PLAN);
  goOn();
  const jobId = await ask({ pagePath: PLAN, prompt: 'Add a short summary at the top' });
  await frame.getByText('this page says what has been agreed').waitFor();
  await soon(() => stateOf(jobId)).toMatchObject({ status: 'done', edits: 1 });
  const after = file(PLAN);
  const at = before.indexOf('</h1>') + '</h1>'.length;
  expect(after.slice(0, at)).toBe(before.slice(0, at));
  expect(after.endsWith(before.slice(at))).toBe(true);
});

test('whatever is wrong with a reply, the page stays as it is, and nobody is told that it was edited', async () => {
  await open(PLAN);
  // With the first change, every element's id is in the file.
  await write('li', ' and sails');
  const id = (await frame.locator('article > section > p').first().getAttribute('data-lumivex-ele-id'))!;
  const before = file(PLAN);
  const shown = await frame.locator('article').innerText();
  goOn();
  for (const [how, error] of Object.entries({
    quote: 'no_match',
    cut: 'cut',
    marker: 'unreadable',
    tag: 'damaged',
    comment: 'damaged',
    script: 'damaged',
    prose: 'unreadable',
    silence: 'unreadable',
  })) {
    const jobId = await ask({ pagePath: PLAN, prompt: `Write it broken ${how}`, selection: { ids: [id] } });
    await soon(() => stateOf(jobId)).toMatchObject({ status: 'failed', error });
  }
  expect(file(PLAN)).toBe(before);
  expect(await frame.locator('article').innerText()).toBe(shown);

  const jobId = await ask({ pagePath: PLAN, prompt: 'In capitals', selection: { ids: [id] } });
  await frame.getByText('WHO LOOKS AFTER IT.').waitFor();
  await soon(() => stateOf(jobId)).toMatchObject({ status: 'done', changed: [id] });
});

test('whoever writes while Vyr does finds both in the page, and whoever presses Stop finds their words alone', async () => {
  await open(PLAN);
  const summaries = () => file(PLAN).split('this page says what has been agreed').length - 1;
  const before = summaries();
  const asked = await ask({ pagePath: PLAN, prompt: 'Add a summary' });
  await write('h2', ' this year');
  goOn();
  await page.keyboard.type(' and next');
  await soon(() => stateOf(asked)).toMatchObject({ status: 'done', edits: 1 });
  expect(summaries()).toBe(before + 1);
  await soon(() => file(PLAN)).toContain(' this year and next</h2>');
  await frame.getByText('this year and next').waitFor();
  await soon(() => frame.getByText(/this page says what has been agreed/).count()).toBe(before + 1);

  // With the first letter after the summary, the ids of its elements are in the file.
  await write('h2', ' and later');
  halfWay = Promise.withResolvers();
  const written = file(PLAN);
  const stopped = await ask({ pagePath: PLAN, prompt: 'Add a summary' });
  await soon(() => stateOf(stopped)).toMatchObject({ status: 'running', phase: 'writing' });
  await service.ask(page, `/ai/page-edit-inline/${stopped}/stop`, {});
  goOn();
  await write('h2', ' too');
  expect(await stateOf(stopped)).toMatchObject({ status: 'stopped' });
  expect(file(PLAN).replace(' too', '')).toBe(written);
});

test('with a price, the total and the chart follow', async () => {
  const chart = sheetChartAttrs({
    type: 'column',
    range: 'A1:B5',
    x: 0,
    series: [1],
    headers: true,
    title: 'Planned',
    legend: 'none',
  });
  const figure = `<figure ${chart.map(([name, value]) => `${name}="${value}"`).join(' ')} data-lx-object="" contenteditable="false" id="chart-1" style="left:420px;top:40px;width:420px;height:260px"></figure>`;
  writeFileSync(
    service.fileOf(BUDGET),
    file(BUDGET).replace('</table></section>', `</table>${figure}</section>`),
  );
  page = await service.open('ada', `/app/${BUDGET}`);
  const sheet = page.frameLocator('iframe[src*="mode=edit"]');
  const drawing = sheet.locator('#chart-1 svg');
  await drawing.waitFor();
  const drawn = await drawing.innerHTML();
  goOn();
  const jobId = await ask({ pagePath: BUDGET, prompt: 'Set the tents to 2400' });
  await sheet.getByRole('cell', { name: '3620', exact: true }).waitFor();
  await soon(() => drawing.innerHTML()).not.toBe(drawn);
  await soon(() => stateOf(jobId)).toMatchObject({ status: 'done', recalculatedCells: 1 });
  expect(file(BUDGET)).toMatch(/=SUM\(B2:B5\)"[^>]*>3620</);
});

test('only those who may write there ask for an edit, or see one', async () => {
  page = await service.open('chiara', `/app/${PLAN}`);
  const routes = '/ai/page-edit-inline';
  const data = { pagePath: PLAN, prompt: 'Add a summary' };
  for (const route of [routes, `${routes}/device/begin`])
    expect((await service.ask(page, route, data)).status).toBe(403);
});
