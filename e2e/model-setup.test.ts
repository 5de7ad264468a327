// Ada's computer gets a model of its own, and the program ends in the middle of that.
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
import { keepDevice, type Program, startProgram } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * 16 MiB, or 16,777,216 bytes: what the download is expected to have received when it is held
 * back.
 */
const PIECE = 16 * 2 ** 20;
let folder: string;
let service: Service;
let program: Program;
/**
 * Read anew at each call of packPace, so setting it to false lets the pieces through without a new
 * service.
 */
let isHeldBack = true;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-packs-'));
  const packs = join(folder, 'service', 'packs');
  mkdirSync(join(folder, 'tiny'));
  mkdirSync(packs, { recursive: true });
  writeFileSync(join(folder, 'tiny', 'model.gguf'), 'GGUF');
  // Here truncateSync makes the file longer: after the four letters come zeros up to 41,943,040
  // bytes. The archive is therefore more than two pieces long, and a download can be stopped after
  // the first.
  truncateSync(join(folder, 'tiny', 'model.gguf'), 2.5 * PIECE);
  const archive = join(packs, 'tiny.tar');
  // With -C the paths in the archive begin at "tiny" and not at the temporary folder.
  execFileSync('tar', ['-cf', archive, '-C', folder, 'tiny']);
  const content = readFileSync(archive);
  const sha256 = createHash('sha256').update(content).digest('hex');
  // Length and hash are those of the finished archive, so they can't be worked out before tar has
  // run.
  const model = { id: 'tiny', variants: ['pc-standard', 'pc-performance'], bytes: content.length, sha256 };
  const facts = { platform: 'win32', arch: 'x64', totalMemBytes: 2 ** 34 };
  writeFileSync(join(folder, 'packs.json'), JSON.stringify({ text: [model], facts }));
  // Counts up only while pieces are held back: the first call makes it 1 and passes, the second
  // makes it 2 and waits on a promise that never settles.
  let served = 0;
  service = await startService({
    port: 0,
    folder: join(folder, 'service'),
    built: DIST,
    desktopPort: 0,
    // The second piece doesn't come before the program has been ended.
    packPace: async () => (isHeldBack && ++served > 1 ? new Promise(() => {}) : undefined),
  });
  program = await startProgram(service.origin, {
    LX_DEVICE_ENGINE: fileURLToPath(
      new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
    ),
    LX_DEVICE_PACKS: join(folder, 'packs.json'),
  });
});
afterAll(async () => {
  await program?.end();
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * An init script takes effect from the next load on, hence the reload. A window opened after a
 * restart needs it again, so both are opened through here.
 */
async function openWindow(): Promise<Page> {
  const page = await program.open();
  await page.addInitScript(keepDevice);
  await page.reload();
  return page;
}
const textPack = (page: Page) =>
  page.evaluate(async () => (await window.device.setup.status()).packs[0]!.state);

test('a download goes on where it was when the program ended, and the model is used at once', async () => {
  const first = await openWindow();
  await signInWithPassword(first, 'ada');
  await first.getByTestId('workspace-switcher').waitFor();
  // Whether AI stays on this computer is kept for the account that has signed in.
  await expect
    .poll(() => first.evaluate(() => window.device.privateMode.set(true).catch(() => null)))
    .toBe(true);
  // True was set only to see that the account is known by now; it is taken back before the
  // download.
  await first.evaluate(() => window.device.privateMode.set(false));
  expect(await textPack(first)).toMatchObject({ state: 'available', modelId: 'tiny' });
  await first.evaluate(() => window.device.setup.start([]));
  // As the second piece is held back, the count stays at exactly one piece and the poll can't miss
  // it.
  await expect.poll(() => textPack(first)).toMatchObject({ state: 'downloading', received: PIECE });
  // The hold is lifted only once the program is gone, so that it can't fetch the rest before it
  // ends.
  await program.kill();
  isHeldBack = false;
  await program.start();
  // The first window went with the program. Nobody signs in again here: the switcher has to appear
  // from the session that was kept.
  const second = await openWindow();
  await second.getByTestId('workspace-switcher').waitFor();
  await second.evaluate(() => window.device.setup.start([]));
  await expect.poll(() => textPack(second)).toMatchObject({ state: 'installed' });
  const status = () => second.evaluate(() => window.device.status());
  await expect.poll(status).toMatchObject({ ready: true, variant: 'pc-standard' });
});
