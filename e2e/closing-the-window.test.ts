// Somebody types a word and closes the program's own window at once.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { blankDocumentHtml } from '#shared/page/format/blank-document.ts';
import { findBrowser } from '../apps/desktop/platform/find-browser.ts';
import { ROOT } from '../scripts/folders.ts';
import { documentFrame } from './program.ts';
import { SETTLED, settle } from './settled-person.ts';

const home = mkdtempSync(join(tmpdir(), 'lx-closing-'));
const file = join(home, 'work/Notes.html');
/**
 * The draw gives 21000 to 29999. The port after it goes to the browser's debugging, so the pair
 * reaches 30000 at most.
 */
const port = 21_000 + Math.floor(Math.random() * 9000);
let program: ChildProcess;
let ended: Promise<unknown>;

beforeAll(() => {
  mkdirSync(join(home, 'work'));
  writeFileSync(file, blankDocumentHtml('Notes').replace('</section>', '<p>Bread and</p></section>'));
  // The window needs no screen, and can be reached from here as well.
  const browser = join(home, 'browser.sh');
  const flags = `--headless --remote-debugging-port=${port + 1}`;
  // The arguments that the program passes follow the flags through "$@". With exec the browser
  // takes the place of the shell, and the mode lets the script be run.
  writeFileSync(browser, `#!/bin/sh\nexec '${findBrowser()}' ${flags} "$@"\n`, { mode: 0o700 });
  program = spawn(process.execPath, [join(ROOT, 'apps/desktop/main/start.ts')], {
    env: {
      ...process.env,
      DISPLAY: 'none',
      LX_BROWSER: browser,
      LX_WORKSPACE: join(home, 'work'),
      LX_USER_DATA: join(home, 'settings'),
      LX_DESKTOP_PORT: `${port}`,
      LX_SERVICE_ORIGIN: '',
    },
    stdio: 'ignore',
  });
  // The listener is set right after the start, so an exit that comes before the test awaits it
  // still counts.
  ended = new Promise((resolve) => program.once('exit', resolve));
});
afterAll(() => {
  program.kill('SIGKILL');
  rmSync(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
});

test('the word is in the file', async () => {
  const connect = (): Promise<Browser> => chromium.connectOverCDP(`http://127.0.0.1:${port + 1}`);
  const browser = await vi.waitFor(connect, { interval: 300 });
  const page = await vi.waitFor(() => browser.contexts()[0]!.pages()[0]!);
  // Without a listener Playwright dismisses dialogs by itself. An empty one leaves them open.
  page.on('dialog', () => {}); // The program answers for its window.
  // An init script runs in documents that load later, and this one is already there; hence the
  // reload.
  await page.addInitScript(settle, SETTLED);
  await page.reload();
  await page.getByText('Notes').first().click();
  const frame = await documentFrame(page);
  await frame.getByText('Bread and').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' butter');
  // Closing this way runs the page's unload handlers and doesn't wait for the page to go. The file
  // is therefore read after the program has ended.
  await page.close({ runBeforeUnload: true });
  await ended;
  expect(readFileSync(file, 'utf8')).toContain('Bread and butter');
});
