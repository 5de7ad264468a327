/*
 * Runs systemShare with small scripts in place of the mail and clipboard programs, and compares
 * what each was given with what was to be handed over. The path holds signs that a shell would act
 * on, so any detour through one would show in the notes.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { systemShare } from './system-share.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-share-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** Notes what it is given. */
function program(name: string): void {
  const path = join(folder, name);
  // The arguments begin the note anew, each ended by a bar, and the input is appended after them.
  // The mail program gets no input, so its note ends with a bar.
  writeFileSync(path, `#!/bin/sh\nprintf '%s|' "$@" > '${path}.said'\ncat >> '${path}.said'\n`);
  chmodSync(path, 0o755);
}
const said = (name: string) => readFileSync(join(folder, `${name}.said`), 'utf8');

test('files go into a mail and onto the clipboard as they are called, where the system has a program for it', async () => {
  const env = { PATH: `${folder}:/usr/bin:/bin` };
  // Has to come before the scripts are written: the only folder on this path is still empty.
  const bare = systemShare({ PATH: folder }, 'linux');
  expect([await bare.canMail(), await bare.copy(['/a'])]).toEqual([false, false]);
  for (const name of ['xdg-email', 'xclip']) program(name);
  const share = systemShare(env, 'linux');
  const path = '/home/ada/$(rm -r x), signed; lease.pdf';
  expect([await share.canMail(), await systemShare(env, 'win32').canMail()]).toEqual([true, false]);
  await share.mail([path, '/b'], 'The "lease"');
  expect(said('xdg-email')).toBe(`--subject|The "lease"|--attach|${path}|--attach|/b|`);
  expect(await share.copy([path])).toBe(true);
  // Only the spaces are encoded; the dollar sign, brackets, comma and semicolon stay as they are
  // in a file address.
  const address = 'file:///home/ada/$(rm%20-r%20x),%20signed;%20lease.pdf';
  expect(said('xclip')).toBe(`-selection|clipboard|-t|text/uri-list|${address}\r\n`);
});
