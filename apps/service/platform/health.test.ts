/*
 * Starts the service on a free port and asks its health address for the build. Without an
 * app/index.html no version may come; then two builds are written one after the other, and each
 * must show in the next answer, without a restart.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startService } from '../service.ts';

test('the service tells which build it serves now, by the name that a page knows of itself', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-health-'));
  const service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
  try {
    const version = async () => (await (await fetch(`${service.origin}/api/v1/health`)).json()).version;
    expect(await version()).toBeUndefined();
    mkdirSync(join(folder, 'app'));
    for (const build of ['DraSkRRz', 'B_4-xyz9']) {
      writeFileSync(join(folder, 'app/index.html'), `<script type="module" src="/assets/index-${build}.js">`);
      expect(await version()).toBe(build);
    }
  } finally {
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  }
});
