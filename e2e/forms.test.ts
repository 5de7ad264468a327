// A form is made in a document, sent in its preview, and its answer lies beside the page. On a service, a visitor of the
// published page sends it.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

const DOCUMENT = `<!DOCTYPE html><html lang="en"><head><meta charset="utf-8"><title>Sign up</title>
<link rel="stylesheet" href="/static/doc/doc-widget.css"></head><body><article data-lx-visual="doc@v1" data-lx-doc>
<section data-lx-doc-tab><h1>Sign up</h1><p>Tell us who you are.</p></section></article></body></html>`;

test('a form that is made here is sent once, and says so when its answer is stored', async () => {
  const program = await startProgram();
  try {
    const page = await program.open();
    const folder = join(program.workspace, 'Fair');
    mkdirSync(folder);
    const file = join(folder, 'Sign up.html');
    writeFileSync(file, DOCUMENT);
    await page.goto(new URL('/app/~local/Fair/Sign%20up.html', page.url()).href);
    let frame = await documentFrame(page);
    await frame.getByText('Tell us').click();
    await command(page, 'contact fields', frame.getByLabel('Email'));
    await command(page, 'choice field', frame.getByText('Choose one'));
    await page.keyboard.type('Which day?');
    await frame.getByText('Option 1').dblclick();
    await frame.getByLabel('Option 1', { exact: true }).last().fill('Saturday');
    await frame.getByRole('button', { name: 'Save' }).click();
    await frame.getByText('Saturday').waitFor();

    await command(page, 'thank-you page', frame.getByRole('dialog'));
    await frame.getByRole('button', { name: 'Make a thank-you page' }).click();
    await frame.getByText('The thank-you page is ready').waitFor();
    await frame.getByRole('button', { name: 'Save' }).click();
    await expect.poll(() => readFileSync(file, 'utf8')).toContain('thank-you-Sign up.html');

    await command(page, 'preview', page.locator('iframe[src*="mode=preview"]'));
    frame = await previewed(page);
    await frame.getByRole('button', { name: 'Submit' }).click();
    expect(answersIn(program.workspace)).toEqual([]);
    await frame.getByLabel('Email').fill('ada@example.org');
    await frame.getByText('Saturday').click();
    await frame.getByRole('button', { name: 'Submit' }).dblclick();
    await page.frameLocator('iframe[src*="thank-you"]').getByText('Thank you!').waitFor();
    expect(answersIn(program.workspace)).toEqual([
      { name: '', email: 'ada@example.org', phone: '', which_day: 'Saturday' },
    ]);
  } finally {
    await program.end();
  }
}, 120_000);

test('visitors of a published page send its form from a phone, and read nothing', async () => {
  const service = await startSampleService();
  try {
    const port = new URL(service.origin).port;
    const site = `http://ada.sites.localhost:${port}/Book%20evening/`;
    const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
    const page = await service.open('ada', '/app/ada', phone);
    await page.goto(site);
    // Phones zoom into a field with smaller letters.
    const letters = await page.getByLabel('Your name').evaluate((field) => getComputedStyle(field).fontSize);
    expect(Number.parseFloat(letters)).toBeGreaterThanOrEqual(16);
    await page.getByLabel('Your name').fill('Nils');
    await page.getByLabel('Mail address').fill('nils@example.org');
    await page.getByRole('button', { name: 'Count me in' }).click();
    await page.getByText('Your answers have been sent').waitFor();
    expect(answersIn(service.fileOf('ada')).at(-1)).toMatchObject({ your_name: 'Nils', you_bring: [] });
    const key = await page.locator('[data-lx-write-target]').getAttribute('data-lx-write-target');
    expect(await page.evaluate(async (key) => (await fetch(`/api/v1/ds/${key}`)).status, key)).toBe(404);

    // One that was written elsewhere is meant for a program that isn't here.
    const plain =
      '<form action="send.php" method="post"><label>Who <input name="who"></label><button>Reply</button></form>';
    writeFileSync(service.fileOf('ada/Book evening/rsvp.html'), plain);
    const folder = '/workspaces/ws-ada/folders/Book%20evening/publish/file';
    await service.ask(page, folder, { file: 'rsvp.html', visibility: 'public' });
    await page.goto(`${site}rsvp`);
    await page.getByLabel('Who').fill('Ida');
    await page.getByRole('button', { name: 'Reply' }).dblclick();
    await page.getByText('Sent. Thank you!').waitFor();
    expect(answersIn(service.fileOf('ada')).filter((one) => Object(one).who)).toEqual([{ who: 'Ida' }]);
  } finally {
    await service.end();
  }
}, 120_000);

/** Finds a command of the menus by typing, and runs it. */
async function command(page: Page, words: string, brings: Locator): Promise<void> {
  await page.keyboard.press('Alt+/');
  const search = page.getByTestId('menu-search').getByRole('combobox');
  await search.fill(words);
  await search.press('Enter');
  await brings.waitFor();
}

async function previewed(page: Page): Promise<Frame> {
  const element = await page.locator('iframe[src*="mode=preview"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.getByRole('button', { name: 'Submit' }).waitFor();
  return frame;
}

function answersIn(workspace: string): unknown[] {
  const folder = join(workspace, '.lumivex/data');
  if (!existsSync(folder)) return [];
  return readdirSync(folder)
    .filter((name) => name.endsWith('.jsonl'))
    .flatMap((name) => readFileSync(join(folder, name), 'utf8').trim().split('\n'))
    .map((line) => JSON.parse(line).data.responses);
}
