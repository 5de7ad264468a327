/*
 * Checks that `use` turns each engine's status to ready when it is handed the folder of its pack,
 * with no second `installEngines`. Empty executable files stand for the two programs, since
 * nothing here starts them. The status comes from a shared holder, so it is read again after each
 * step.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { installEngines } from './install-engines.ts';
import { packFits } from './packs/pack-fits.ts';
import { getDeviceStatus } from './status-holder.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-engines-'));
afterEach(() => rmSync(folder, { recursive: true }));

test('what draws and speaks works as soon as its pack is there', () => {
  for (const program of ['engine/lx-image', 'engine/audio/lx-audio']) {
    mkdirSync(dirname(join(folder, program)), { recursive: true });
    writeFileSync(join(folder, program), '', { mode: 0o755 });
  }
  const app = { userData: folder, resources: folder, packaged: true, version: '1' };
  const host = { app, onQuit: () => () => {} } as unknown as Parameters<typeof installEngines>[0];
  // The environment is given by hand: LX_IMAGE_ENGINE or LX_AUDIO_ENGINE from outside would make
  // an engine ready before its pack is there.
  const engines = installEngines(host, {}, { PATH: '' });
  const status = () => [getDeviceStatus().pictures, getDeviceStatus().speech];
  const without = packFits('audio') ? 'fits' : 'none';
  expect(status()).toEqual(['none', without]);
  engines.use({ pictures: folder });
  expect(status()).toEqual(['ready', without]);
  engines.use({ pictures: folder, audio: folder });
  expect(status()).toEqual(['ready', 'ready']);
});
