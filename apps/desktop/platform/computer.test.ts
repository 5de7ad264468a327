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
    const system = (then: string) => {
      writeFileSync(join(folder, 'powershell'), `#!/bin/sh\nsleep 3.2\n${then}\n`);
      chmodSync(join(folder, 'powershell'), 0o755);
    };
    system(`printf %s "$LX_PATH" > "${folder}/taken"`);
    await moveToTrash('C:\\Plan $a.html', 'win32');
    expect(readFileSync(join(folder, 'taken'), 'utf8')).toBe('C:\\Plan $a.html');
    system('exit 1');
    await expect(moveToTrash('C:\\Plan.html', 'win32')).rejects.toThrow('1');
  },
);
