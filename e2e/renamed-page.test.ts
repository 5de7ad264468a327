// A page is renamed while it is being written: it stays in its frame, and goes on finding what lies beside it.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

function writeProject(folder: string): void {
  mkdirSync(join(folder, 'media'), { recursive: true });
  writeFileSync(join(folder, 'index.html'), blankDocumentHtml('Trip'));
  writeFileSync(
    join(folder, 'media/map.svg'),
    '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>',
  );
  writeFileSync(join(folder, 'stops.json'), '[]');
}

async function renameAndAskAgain(page: Page): Promise<void> {
  const frame = await documentFrame(page);
  await frame.locator('h1').click();
  await page.keyboard.type('Day one');
  await page.getByRole('button', { name: 'Rename' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('Journey #2');
  await page.keyboard.press('Enter');
  // The next keys go on in the text.
  await page.keyboard.type(' and two');
  const statuses = () =>
    frame.evaluate(async () => {
      if (!location.pathname.includes('Journey')) return null;
      const answers = await Promise.all(['media/map.svg', 'stops.json'].map((name) => fetch(name)));
      return answers.map(({ status }) => status);
    });
  await expect.poll(statuses, { timeout: 30_000 }).toEqual([200, 200]);
  expect(await frame.locator('h1').textContent()).toBe('Day one and two');
}

test('on this computer', async () => {
  const program = await startProgram();
  onTestFinished(() => program.end());
  writeProject(join(program.workspace, 'Trip'));
  const page = await program.open();
  await page.goto(new URL('/app/~local/Trip/index.html', page.url()).href);
  await renameAndAskAgain(page);
}, 90_000);

test('on the service', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  writeProject(service.fileOf('ada/Trip'));
  await renameAndAskAgain(await service.open('ada', '/app/ada/Trip/index.html'));
}, 90_000);
