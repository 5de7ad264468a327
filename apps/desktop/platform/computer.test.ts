/*
 * Checks the Windows branch of moveToTrash on other systems: a shell script named powershell, put
 * first on PATH, plays the system. It logs each start, then copies or rewrites the path list it
 * finds through LX_PATHS, and the test reads the outcome from the files and the promises.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { moveToTrash } from './computer.ts';

test.skipIf(process.platform === 'win32')(
  'a file is in the trash when that is said, and stays where it is when the system could not take it',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'lx-computer-'));
    onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
    onTestFinished(() => void vi.unstubAllEnvs());
    vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
    const starts = () => readFileSync(join(folder, 'starts'), 'utf8').length;
    const system = (then: string) => {
      // Each run lasts over three seconds, so a promise that settled at the start would find no
      // "taken" yet.
      writeFileSync(
        join(folder, 'powershell'),
        `#!/bin/sh\nsleep 3.2\nprintf x >> "${folder}/starts"\n${then}\n`,
      );
      chmodSync(join(folder, 'powershell'), 0o755);
    };
    const paths = ['C:\\Plan $a.html', 'C:\\Übung.html', 'C:\\In use.html'];
    system(`cp "$LX_PATHS" "${folder}/taken"`);
    await Promise.all(paths.map((path) => moveToTrash(path, 'win32')));
    expect([readFileSync(join(folder, 'taken'), 'utf8').split('\n'), starts()]).toEqual([paths, 1]);
    // The script leaves one path in the list and exits with 1: only that path's promise fails, the
    // other two are fulfilled.
    system(`printf 'C:\\\\In use.html\\r\\n' > "$LX_PATHS"\nexit 1`);
    const done = await Promise.allSettled(paths.map((path) => moveToTrash(path, 'win32')));
    expect(done.map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled', 'rejected']);
  },
);
