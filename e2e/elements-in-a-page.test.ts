// Elements that Vyr has made stand in a document like those that people make: a chart follows its table, a line its boxes,
// a simulation runs, and a quiz and a form are filled in by keyboard. No door of the app asks for them yet, so the scenario asks the service as
// the signed-in person and puts them into the page itself.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { blankDocumentHtml } from '#shared/page/format/blank-document.ts';
import type { ElementJobState } from '#shared/page/making/element-job.ts';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const PAGE = 'harbour/Spring fair/Made/index.html';

let service: SampleService;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  service = await startSampleService({ aiPace: async () => {} });
  page = await service.open('ada', '/app/harbour');
  // The file is written twice. The elements are asked for with this page's path, so an empty page
  // stands there first; the finished one replaces it before it is opened.
  const file = service.fileOf(PAGE);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, blankDocumentHtml('Made'));
  const made: string[] = [];
  // One after the other, and each with a paragraph behind it. The tests click on these paragraphs
  // to leave an element or to put the caret outside of it.
  for (const kind of ['table', 'chart', 'diagram', 'quiz', 'form', 'simulation'])
    made.push(`${await make(kind)}<p>After the ${kind}</p>`);
  // The replacement is a function because in a string signs such as $& have a meaning of their
  // own, and the made HTML may contain them.
  writeFileSync(
    file,
    blankDocumentHtml('Made').replace(/<h1.*\n.*<\/p>/, () => `<h1>Made</h1>${made.join('')}`),
  );
  await page.goto(`${service.appOrigin}/app/${encodeURI(PAGE)}`);
  frame = await documentFrame(page);
}, 150_000);
afterAll(() => service?.end());

/**
 * Begins a job and asks for its state until it is done. Any other state is thrown, which makes
 * waitFor ask again; if time runs out, the error carries the last state.
 */
async function make(kind: string): Promise<string> {
  const ask = { pagePath: PAGE, pendingId: `lxp_made_${kind}`, kind, description: `A ${kind}`, surface: 'doc' };
  const begun = await service.ask(page, '/ai/element-create', ask);
  expect(begun.status).toBe(201);
  const { jobId } = await begun.json();
  return vi.waitFor(async () => {
    const state: ElementJobState = await (await service.ask(page, `/ai/element-create/${jobId}`)).json();
    if (state.status !== 'done') throw new Error(JSON.stringify(state));
    return state.outerHTML;
  });
}

test('a table is written in like any other, and a chart follows its own', async () => {
  const chart = frame.locator('figure[data-lx-viz] svg');
  const before = await chart.innerHTML();
  // The table marked as an object is the one that was made as a table; the one without the mark,
  // further down, belongs to the chart.
  await frame.locator('table[data-lx-object] td').nth(1).click();
  await page.keyboard.press('End');
  await page.keyboard.type(', at last');
  // The double click selects what is in the cell, so 40 replaces it: the file must hold a cell
  // with 40 and nothing else.
  await frame.locator('table:not([data-lx-object]) td').nth(1).dblclick();
  await page.keyboard.type('40');
  // Leaves the chart's table before the drawing is compared with the earlier one.
  await frame.getByText('After the chart').click();
  await expect.poll(() => chart.innerHTML()).not.toBe(before);
  await expect.poll(() => readFileSync(service.fileOf(PAGE), 'utf8')).toMatch(/, at last<[\s\S]*<td[^>]*>40</);
});

test('a line follows its box', async () => {
  const box = frame.locator('[data-lx-shape]').first();
  const lines = () =>
    frame.locator('[data-lx-line]').evaluateAll((all) => all.map((one) => one.getAttribute('style')));
  // The mouse is moved to bare coordinates below and does not scroll by itself, so the box has to
  // be in view first.
  await box.scrollIntoViewIfNeeded();
  const before = await lines();
  const canvas = frame.locator('[data-lx-draw]');
  // Close to the corner of the drawing, to open it. The box is measured after the tools have
  // appeared.
  await canvas.dblclick({ position: { x: 8, y: 8 } });
  await frame.locator('#lx-draw-strip').waitFor();
  const { x, y, width, height } = (await box.boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width / 2 + 10, y + height / 2 + 12, { steps: 4 });
  await page.mouse.move(x + width / 2 + 14, y + height / 2 + 24, { steps: 4 });
  await page.mouse.up();
  await expect.poll(lines).not.toEqual(before);
  await page.keyboard.press('Escape');
});

test('by keyboard a simulation is run, and a quiz and a form are filled in whose answers are kept', async () => {
  // Puts the keyboard into the document, where Alt and the slash then open the commands.
  await frame.getByText('After the form').click();
  await page.keyboard.press('Alt+/');
  const search = page.getByTestId('menu-search').getByRole('combobox');
  await search.fill('preview');
  await search.press('Enter');
  const element = await page.locator('iframe[src*="mode=preview"]').elementHandle();
  const preview = (await element!.contentFrame())!;
  await preview.getByRole('slider').focus();
  await page.keyboard.press('ArrowRight');
  await preview.getByText('2.1 m').waitFor();
  const lamp = preview.locator('.lamp');
  const angle = await lamp.getAttribute('transform');
  // Nobody touches anything between the two readings, so a lamp with another transform shows that
  // the simulation moves by itself.
  await expect.poll(() => lamp.getAttribute('transform')).not.toBe(angle);

  for (const kind of ['quiz', 'form'] as const) {
    const form = preview.locator(`form[data-lx-${kind}]`);
    await form.locator('input').first().focus();
    // Goes from field to field with Tab until the focus is on the submit button. Sixty steps are a
    // limit against going round for ever; if the button is not reached, the wait for the thanks
    // fails.
    for (let i = 0; i < 60; i++) {
      const type = await preview.evaluate(() => (document.activeElement as HTMLInputElement).type);
      if (type === 'submit') break;
      // Space chooses the option that has the focus. Other fields are typed into, with "Ada" for
      // types that TYPED does not list.
      if (type === 'radio' || type === 'checkbox') await page.keyboard.press('Space');
      else await page.keyboard.type(TYPED[type] ?? 'Ada');
      await page.keyboard.press('Tab');
    }
    await page.keyboard.press('Enter');
    await form.getByRole('status').filter({ hasText: 'Sent. Thank you!' }).waitFor();
  }
  const folder = join(service.fileOf('harbour'), '.lumivex/data');
  // The files in this folder hold one JSON record on a line, so they are split into lines before
  // parsing.
  const kept = readdirSync(folder).flatMap((name) =>
    readFileSync(join(folder, name), 'utf8').trim().split('\n'),
  );
  const answers = kept.map((line) => JSON.parse(line).data);
  // The quiz has to leave a record with a score that is a number; the form is recognised below by
  // the name typed into it.
  expect(answers).toContainEqual(
    expect.objectContaining({ schemaContract: 'assessmentEntry@v1', score: expect.any(Number) }),
  );
  expect(answers.map((answer) => answer?.responses?.your_name)).toContain('Ada');
});

/**
 * A date or time field takes digits part by part, so these are typed without separators. 05052026
 * reads the same whether the day or the month comes first.
 */
const TYPED: Readonly<Record<string, string>> = {
  email: 'ada@example.org',
  url: 'https://example.org',
  number: '3',
  tel: '123',
  date: '05052026',
  time: '0930AM',
};
