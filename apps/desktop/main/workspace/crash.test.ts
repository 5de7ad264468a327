// The program can end at any moment: by a power cut, the system, or a person in a hurry. Afterwards every file is
// whole, the old one or the new one, and a person sees nothing that nobody put there.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { LocalStore } from './local-store.ts';

/** More of them find rarer moments: LX_CRASH_RUNS=3000 takes half an hour. */
const RUNS = Number(process.env.LX_CRASH_RUNS ?? 12);

test('killed at any moment, the workspace is whole', { timeout: 60_000 + RUNS * 3000 }, async () => {
  const root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  const source = `${root}-source.html`;
  writeFileSync(source, `7:${'x'.repeat(500_000)}:7`);
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  let found = 0;
  try {
    for (let run = 0; run < RUNS; run++) {
      const child = fork(join(import.meta.dirname, 'crash-child.ts'), [root, source]);
      await once(child, 'message');
      // A busy machine needs a while to write anything at all.
      await setTimeout(Math.random() * 60 + run * 10);
      child.kill('SIGKILL');
      await once(child, 'exit');
      for (const rel of filesIn(await store.list('', 9), store)) {
        found++;
        expect(rel, `after run ${run}`).toMatch(
          /(?:^|\/)(?:page \d|new|copy \d+|lumivex-\w+-source)(?: \(\d+\))?\.html$/i,
        );
        expect(await store.read(rel), `${rel} after run ${run}`).toMatch(/^(\d+):x*:\1$/);
      }
      if (run % 5 === 4)
        for (const name of ['a', 'c']) rmSync(join(root, name), { recursive: true, force: true });
    }
    expect(found).toBeGreaterThan(0);
  } finally {
    rmSync(root, { recursive: true });
    rmSync(source);
  }
});

function filesIn(nodes: TreeNode[], store: LocalStore): string[] {
  return nodes.flatMap((node) => (node.children ? filesIn(node.children, store) : store.relOf(node.path)));
}
