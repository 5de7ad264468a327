/*
 * Checks the Linux search of findBrowser against a temporary folder of empty files, where the
 * permission bits alone decide what counts as a browser.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { findBrowser } from './find-browser.ts';

test('takes the first program on PATH that can be run, and the named one before it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-browser-'));
  writeFileSync(join(folder, 'chromium'), '', { mode: 0o644 });
  writeFileSync(join(folder, 'google-chrome'), '', { mode: 0o755 });
  expect(findBrowser({ PATH: `/nowhere:${folder}` }, 'linux')).toBe(join(folder, 'google-chrome'));
  // The folder still holds a google-chrome that can be run, yet a missing LX_BROWSER gives null.
  expect(findBrowser({ PATH: folder, LX_BROWSER: join(folder, 'missing') }, 'linux')).toBeNull();
  expect(findBrowser({ PATH: '/nowhere' }, 'linux')).toBeNull();
});
