/*
 * Runs systemApps against one temporary folder that serves as program path and as data folder. A
 * shell script called gio answers there: it writes its arguments to one file and prints the
 * contents of another. The list is checked first, then the launch, whose arguments are read back
 * from the same note, since each call overwrites the one before.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { systemApps } from './system-apps.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-apps-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('the programs for a kind of file are known by name, the usual one first, and get the file', async () => {
  const apps = join(folder, 'applications');
  mkdirSync(apps);
  // The German name stands first, so a search that ignored the language in brackets would give
  // "Leser".
  writeFileSync(
    join(apps, 'org.Reader.desktop'),
    '[Desktop Entry]\nName[de]=Leser\nName=Reader\nExec=reader %f\n',
  );
  writeFileSync(join(apps, 'draw.desktop'), '[Desktop Entry]\nName=Drawing\n');
  const said = join(folder, 'said');
  // The reader is named twice and expected once; gone.desktop has no entry file, so it has to drop
  // out of the list.
  const told =
    'Default application for “application/pdf”: org.Reader.desktop\nRegistered applications:\n\tdraw.desktop\n\torg.Reader.desktop\n\tgone.desktop\n';
  writeFileSync(join(folder, 'told'), told);
  writeFileSync(
    join(folder, 'gio'),
    `#!/bin/sh\nprintf '%s|' "$@" > '${said}'\ncat '${join(folder, 'told')}'\n`,
  );
  chmodSync(join(folder, 'gio'), 0o755);
  const system = systemApps({ PATH: `${folder}:/usr/bin:/bin`, XDG_DATA_HOME: folder, XDG_DATA_DIRS: folder });
  expect(await system.forType('application/pdf')).toEqual([
    { id: 'org.Reader.desktop', name: 'Reader', icon: null, isDefault: true },
    { id: 'draw.desktop', name: 'Drawing', icon: null, isDefault: false },
  ]);
  await system.open('/home/ada/$(x) a.pdf', 'draw.desktop');
  expect(readFileSync(said, 'utf8')).toBe(`launch|${join(apps, 'draw.desktop')}|/home/ada/$(x) a.pdf|`);
  await expect(system.open('/a.pdf', 'gone.desktop')).rejects.toThrow('No such program');
});
