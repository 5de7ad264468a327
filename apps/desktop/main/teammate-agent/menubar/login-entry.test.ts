/*
 * Switches the login entry on and off in a temporary folder, and reads the written `Exec` line
 * back into arguments to see that special characters survive and no other variables are passed on.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { linuxLoginEntry } from './login-entry.ts';

test('the program starts with the computer as it was started now, until it is switched off', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-login-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const env = {
    XDG_CONFIG_HOME: folder,
    LX_WORKSPACE: '/home/ada/100% "mine" $x\\',
    LX_BROWSER: '/opt/chrome',
    LX_DEVICE_ENGINE: '/opt/llama',
    LX_DEVICE_KEY: 'left out',
    OTHER: 'left out',
  };
  const entry = linuxLoginEntry(['/usr/bin/node', '/opt/lumivex/start.ts'], env);
  expect(await entry.get()).toBe(false);
  await entry.set(true);
  expect(await entry.get()).toBe(true);
  const path = join(folder, 'autostart/lumivex.desktop');
  const written = readFileSync(path, 'utf8');
  const [, line = ''] = /^Exec=(.*)$/m.exec(written) ?? [];
  expect(readExec(line)).toEqual([
    '/usr/bin/env',
    `XDG_CONFIG_HOME=${folder}`,
    `LX_WORKSPACE=${env.LX_WORKSPACE}`,
    'LX_BROWSER=/opt/chrome',
    'LX_DEVICE_ENGINE=/opt/llama',
    '/usr/bin/node',
    '/opt/lumivex/start.ts',
  ]);
  // The file still exists, so `get` has to go by what it says and not just by its being there.
  writeFileSync(path, `${written}Hidden=true\n`);
  expect(await entry.get()).toBe(false);
  await entry.set(false);
  // Switching off what is already off must not fail.
  await entry.set(false);
  expect(await entry.get()).toBe(false);
});

/** As a desktop reads it: first the file's own escapes, then the quotes of each argument. */
function readExec(line: string): string[] {
  // Both layers have to be undone in this order: four backslashes become two here and one in the
  // next step. An argument without quotes would be dropped there, and the comparison would fail.
  const text = line.replace(/\\(.)/g, '$1');
  return [...text.matchAll(/"((?:\\.|[^"\\])*)"/g)].map(([, inside = '']) =>
    inside.replace(/\\(.)/g, '$1').replaceAll('%%', '%'),
  );
}
