// Ada turns Private Mode on: her computer gets a model of its own, through a broken connection, and she comes back again.
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { type Program, startProgram } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * 16 MiB. The model is made two and a half of these long, so that fetching it takes more than two
 * pieces and the test can break the second and hold the third.
 */
const PIECE = 16 * 2 ** 20;
let folder: string;
let service: Service;
let program: Program;
let window: Page;
/** What the service does when it is asked for a piece of the model. */
let pace: () => Promise<unknown> = async () => {};

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-private-'));
  const packs = join(folder, 'service', 'packs');
  mkdirSync(join(folder, 'tiny'));
  mkdirSync(packs, { recursive: true });
  writeFileSync(join(folder, 'tiny', 'model.gguf'), 'GGUF');
  // Lengthens the four bytes to 41,943,040 by filling up with zeros, without building such a text
  // in memory.
  truncateSync(join(folder, 'tiny', 'model.gguf'), 2.5 * PIECE);
  const archive = join(packs, 'tiny.tar');
  // With -C the names in the archive begin at 'tiny/' and do not carry the path of the temporary
  // folder.
  execFileSync('tar', ['-cf', archive, '-C', folder, 'tiny']);
  const content = readFileSync(archive);
  const sha256 = createHash('sha256').update(content).digest('hex');
  // Size and hash are those of the archive, not of the model inside it, and are taken from the
  // bytes that were just packed.
  const model = { id: 'tiny', variants: ['pc-standard', 'pc-performance'], bytes: content.length, sha256 };
  const facts = { platform: 'win32', arch: 'x64', totalMemBytes: 2 ** 34 };
  writeFileSync(join(folder, 'packs.json'), JSON.stringify({ text: [model], facts }));
  service = await startService({
    port: 0,
    folder: join(folder, 'service'),
    built: DIST,
    desktopPort: 0,
    // Wrapped in a function so that pace is looked up at each call. Handing over pace itself would
    // fix the first function, and the one that a test assigns later would never be called.
    packPace: () => pace(),
  });
  // The service must be running first: with port 0 the system picks a free port, so its origin is
  // known only now.
  program = await startProgram(service.origin, {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
    ),
    LX_DEVICE_PACKS: join(folder, 'packs.json'),
  });
  window = await program.open();
  await signIn(window);
});
// The program ends before the service it talks to, and the folder goes last, when neither uses it
// any more.
afterAll(async () => {
  await program?.end();
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

async function signIn(page: Page): Promise<void> {
  await signInWithPassword(page, 'ada');
  await page.getByTestId('workspace-switcher').waitFor();
}

test('the sheet tells what it is, waits out a broken connection and flies into the switch', async () => {
  const isOn = window.getByRole('switch', { name: 'Private Mode' });
  await isOn.click();
  const sheet = window.getByTestId('private-setup');
  await sheet.getByText('Explainer videos').waitFor();
  await sheet.getByText('Enough memory').waitFor();

  let pieces = 0;
  const held = Promise.withResolvers<void>();
  pace = async () => {
    // The first piece passes, the second breaks off, and those after it wait for held. A count
    // above two therefore proves that the program asked again after the break.
    if (++pieces === 2) throw new Error('The line broke');
    if (pieces > 2) await held.promise;
  };
  await sheet.getByRole('button', { name: 'Continue' }).click();
  await sheet.getByRole('checkbox', { name: 'Chat with Vyr' }).waitFor();
  await sheet.getByRole('button', { name: 'Install' }).click();
  await sheet.getByRole('timer').waitFor();
  await expect.poll(() => pieces).toBeGreaterThan(2);
  // The download is let go inside this call, so the installation cannot finish, and open the
  // window, before somebody waits for it.
  const local = await program.nextWindow(async () => held.resolve());
  const back = local.getByRole('switch', { name: 'Private Mode', checked: true });
  await back.waitFor();
  await sheet.waitFor({ state: 'detached' });

  // Here the window of the main program is still there: it only comes to the front again.
  await back.click();
  await isOn.click();
  // One line comes from the first entry after installing and one from pressing the switch again.
  // The setup sheet must not show up the second time.
  await expect.poll(() => program.printed().match(/\[local-ws\] entered/g)).toHaveLength(2);
  expect(await sheet.count()).toBe(0);
});

test('a computer that no model is offered for is no reason to stay outside', async () => {
  // Started without the list of models and the engine that the first program was given.
  const other = await startProgram(service.origin);
  try {
    const page = await other.open();
    await signIn(page);
    await page.getByRole('switch', { name: 'Private Mode' }).click();
    const sheet = page.getByTestId('private-setup');
    await sheet.getByRole('button', { name: 'Continue' }).click();
    await sheet.getByText('LX_DEVICE_MODEL').waitFor();
    const local = await other.nextWindow(() => sheet.getByText('Go on without Vyr').click());
    await local.getByRole('heading', { name: 'On this computer' }).waitFor();
  } finally {
    // afterAll knows just the shared program, so this one has to be ended here, even when a step
    // above fails.
    await other.end();
  }
});
