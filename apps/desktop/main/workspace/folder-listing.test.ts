import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { LOCAL_KEY_RULES } from '#shared/files/local-key.ts';
import { countUnshown } from './folder-listing.ts';

test.skipIf(process.platform === 'win32')(
  'files that no list can show are counted, hidden ones aren’t',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'lx-unshown-'));
    for (const name of ['Plan.html', 'Why us?.html', 'Standup 10:30.html', '.hidden?'])
      writeFileSync(join(folder, name), '');
    expect(await countUnshown(folder, LOCAL_KEY_RULES)).toBe(2);
    expect(await countUnshown(join(folder, 'none'), LOCAL_KEY_RULES)).toBe(0);
    rmSync(folder, { recursive: true });
  },
);
