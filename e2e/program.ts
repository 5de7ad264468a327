// Starts the real program for a scenario, with a workspace and settings of its own, and opens it in a browser.

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  type Browser,
  type BrowserContext,
  chromium,
  type Frame,
  type Locator,
  type Page,
} from 'playwright-core';
import { LATER_KEY } from '../apps/desktop/app/teammate/onboarding/layer/put-off.ts';
import { WITH_FEATURES } from '../apps/desktop/platform/windows/driven-browser.ts';
import { ROOT } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import type { AiDeviceBridge } from '../shared/device-ai/device-bridge.ts';
import type { ShellClaim } from '../shared/shell/shell-capabilities.ts';
import { SETTLED, settle } from './settled-person.ts';

declare global {
  interface Window {
    /** What `keepDevice` has kept. */
    device: AiDeviceBridge;
  }
}

export interface Program {
  /** With a service, the person's home folder. */
  home: string;
  /** The workspace folder on disk. */
  workspace: string;
  /**
   * Opens a window on the program, as a person would with the printed address. Unless `isNew` is set, they have put off the
   * first run of the teammate; unless `hasMoments` is, nothing else comes up by itself, either.
   */
  open(options?: { width?: number; height?: number; isNew?: boolean; hasMoments?: boolean }): Promise<Page>;
  /** Does what makes the program want one more window, and opens that. */
  nextWindow(cause: () => Promise<void>): Promise<Page>;
  /** All that it has printed since its last start. */
  printed(): string;
  /** It hears and does nothing more, until it is ended. */
  hang(): void;
  /** Ends the program at once, as a crash or a power cut does. */
  kill(): Promise<void>;
  /** Starts it again on the same workspace. */
  start(): Promise<void>;
  end(): Promise<void>;
}

/**
 * With a service, the window that opens is the main window on it; without, the workspace on this computer. `settings` are
 * variables of the program's environment.
 */
export async function startProgram(
  serviceOrigin = '',
  settings: Record<string, string> = {},
): Promise<Program> {
  const home = mkdtempSync(join(tmpdir(), 'lx-e2e-'));
  const workspace = join(home, 'Lumivex');
  const port = await freePort();
  let running: { process: ChildProcess; address: string; printed(): string } | null = null;
  let browser: Browser | null = null;
  let profile: BrowserContext | null = null;

  const program: Program = {
    home,
    workspace,
    async start() {
      running = await launch({
        LX_WORKSPACE: workspace,
        LX_USER_DATA: join(home, 'settings'),
        LX_DESKTOP_PORT: String(port),
        LX_SERVICE_ORIGIN: serviceOrigin,
        ...(serviceOrigin && { HOME: home }),
        ...settings,
        // Without a screen the program prints its address and opens no window of its own.
        DISPLAY: '',
        WAYLAND_DISPLAY: '',
      });
    },
    async open({ width = 1280, height = 800, isNew = false, hasMoments = false } = {}) {
      // As the program's own windows run.
      browser ??= await chromium.launch({ ...TEST_BROWSER, args: [...TEST_BROWSER.args!, WITH_FEATURES] });
      profile ??= await browser.newContext();
      const page = await profile.newPage();
      if (!isNew) await page.addInitScript(putOffFirstRun, LATER_KEY);
      if (!hasMoments) await page.addInitScript(settle, SETTLED);
      await page.setViewportSize({ width, height });
      // The printed address lets a browser in once; afterwards the browser is known.
      await page.goto(running!.address);
      return page;
    },
    async nextWindow(cause) {
      const [address] = await Promise.all([printedAddress(running!.process), cause()]);
      const page = await profile!.newPage();
      await page.addInitScript(putOffFirstRun, LATER_KEY);
      await page.addInitScript(settle, SETTLED);
      await page.goto(address);
      return page;
    },
    printed: () => running!.printed(),
    hang: () => void running!.process.kill('SIGSTOP'),
    async kill() {
      const { process } = running!;
      const ended = new Promise((resolve) => process.once('exit', resolve));
      process.kill('SIGKILL');
      await ended;
    },
    async end() {
      await browser?.close();
      if (running?.process.exitCode === null && !running.process.signalCode)
        await program.kill().catch(() => {});
      // A hidden browser of the program may still be writing there.
      rmSync(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
    },
  };
  await program.start();
  return program;
}

/** Pages of documents may have no storage. */
function putOffFirstRun(key: string): void {
  try {
    sessionStorage.setItem(key, '1');
  } catch {}
}

/** For `addInitScript`: keeps the way to the AI on this computer that the app is given, for calls without a door yet. */
export function keepDevice(): void {
  let claim: ShellClaim | undefined;
  Object.defineProperty(window, 'lxShellClaim', {
    set(given: ShellClaim) {
      claim = () => {
        const capabilities = given();
        if (capabilities) window.device = capabilities.aiDevice;
        return capabilities;
      };
    },
    get: () => claim,
  });
}

/** Waits for the AI on this computer, after `keepDevice`. */
export async function deviceReady(page: Page): Promise<void> {
  const isReady = () => page.evaluate(async () => (await window.device?.status())?.ready);
  while (!(await isReady())) await page.waitForTimeout(50);
}

/** On a slow computer, a press in a page that has just come can miss it: then one presses again. */
export async function choose(label: Locator, input: Locator): Promise<void> {
  for (let tries = 0; tries < 10; tries++) {
    await label.click();
    if (await input.isChecked()) return;
  }
  throw new Error('Nothing was chosen');
}

/** Chooses in a menu. It offers what is known as it opens: right after a page has come, one looks again. */
export async function chooseIn(page: Page, open: () => Promise<void>, row: Locator): Promise<void> {
  for (let tries = 0; tries < 10; tries++) {
    await open();
    const isThere = await row.waitFor({ timeout: 2000 }).then(
      () => true,
      () => false,
    );
    if (isThere) return row.click();
    await page.keyboard.press('Escape');
  }
  throw new Error(`No menu has ${row}`);
}

/** In the menu beside "Share". */
export function fromShareMenu(page: Page, name: string): Promise<void> {
  const open = () => page.getByTestId('toolbar-share-chevron').click();
  return chooseIn(page, open, page.getByRole('menuitem', { name, exact: true }));
}

/** The frame of the document that is open in a window, once it can be written in. */
export async function documentFrame(page: Page): Promise<Frame> {
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.locator('[contenteditable="true"]').first().waitFor();
  return frame;
}

/** Runs the program and waits for the address that it prints. */
async function launch(settings: Record<string, string>) {
  const program = spawn(process.execPath, [join(ROOT, 'apps/desktop/main/start.ts')], {
    env: { ...process.env, ...settings },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let printed = '';
  for (const output of [program.stdout, program.stderr])
    output.on('data', (text) => {
      printed += text;
    });
  return { process: program, address: await printedAddress(program), printed: () => printed };
}

/** The next address that the program prints. */
function printedAddress(program: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let printed = '';
    const read = (text: Buffer): void => {
      printed += text;
      const address = /^Lumivex is ready: (http\S+)/m.exec(printed)?.[1];
      if (address) resolve(address);
    };
    program.stdout!.on('data', read);
    program.stderr!.on('data', read);
    program.once('exit', (code) => reject(new Error(`The program ended with ${code}:\n${printed}`)));
  });
}

/** Below those that the system hands out: nobody gets it while the program is started again. */
function freePort(): Promise<number> {
  const port = 12_000 + Math.floor(Math.random() * 18_000);
  return new Promise((resolve) => {
    const server = createServer().listen(port, '127.0.0.1', () => server.close(() => resolve(port)));
    server.once('error', () => resolve(freePort()));
  });
}
