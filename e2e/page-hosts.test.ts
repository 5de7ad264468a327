// Each page has a host of its own. One waits for whatever is opened next; a page that is opened by its address comes back to
// the one that it had. In a second window it has another one, and is written in as ever.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/** Those whose frame has the page runtime by now. */
async function waitingHosts(page: Page): Promise<string[]> {
  const frames = page.frames().filter((frame) => /^http:\/\/d-.*\?mode=waiting\b/.test(frame.url()));
  const states = frames.map((frame) => frame.evaluate(() => document.readyState).catch(() => null));
  const ready = await Promise.all(states);
  return frames.filter((_, i) => ready[i] === 'complete').map((frame) => new URL(frame.url()).hostname);
}
const hostOf = async (page: Page) => new URL((await documentFrame(page)).url()).hostname;

test('a page gets the host that waits, and comes back to its own', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  const page = await service.open('ada', '/app/harbour/?view=files&at=Spring%20fair');
  const opened: string[] = [];
  for (const name of ['Plan', 'Report']) {
    await expect.poll(async () => (await waitingHosts(page)).length).toBe(1);
    const [host] = await waitingHosts(page);
    await page.locator('[data-drive-row]', { hasText: name }).dblclick();
    expect(await hostOf(page)).toBe(host);
    // What waited is gone, and with it all that the page could hide there.
    await expect.poll(() => waitingHosts(page)).not.toContain(host);
    opened.push(host!);
    await page.goBack();
  }
  expect(new Set(opened).size).toBe(2);

  const address = `${service.appOrigin}/app/harbour/Spring%20fair/Plan/index.html`;
  await page.goto(address);
  const own = await hostOf(page);
  await page.reload();
  expect(await hostOf(page)).toBe(own);
  const second = await page.context().newPage();
  await second.goto(address);
  // One that hangs holds up no other.
  expect(await hostOf(second)).not.toBe(own);
  for (const [window, words] of [
    [page, 'First window. '],
    [second, 'Second window. '],
  ] as const) {
    await (await documentFrame(window)).locator('h1').first().click();
    await window.keyboard.type(words);
  }
  for (const window of [page, second])
    for (const words of ['First window.', 'Second window.'])
      await expect
        .poll(async () => (await documentFrame(window)).locator('h1').first().textContent())
        .toContain(words);
}, 120_000);

test('on this computer it does so after the program was started again, but never for a new page of the same name', async () => {
  const program = await startProgram();
  onTestFinished(() => program.end());
  const file = join(program.workspace, 'Notes.html');
  mkdirSync(program.workspace, { recursive: true });
  writeFileSync(file, blankDocumentHtml('Notes'));
  const hostInNewWindow = async () => {
    const page = await program.open();
    await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
    const host = await hostOf(page);
    return { page, host };
  };
  const { host, page } = await hostInNewWindow();
  await program.kill();
  await page.close();
  await program.start();
  const again = await hostInNewWindow();
  expect(again.host).toBe(host);

  const deleted = await again.page.evaluate(async () => {
    const answer = await fetch('/api/v1/items/~local%2FNotes.html', { method: 'DELETE' });
    return answer.status;
  });
  expect(deleted).toBeLessThan(300);
  await again.page.close();
  // With the same text it would be the old one, back from the trash.
  writeFileSync(file, blankDocumentHtml('Other notes'));
  expect((await hostInNewWindow()).host).not.toBe(host);
}, 120_000);
