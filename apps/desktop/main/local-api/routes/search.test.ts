import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../../workspace/local-store.ts';
import { searchPages } from './search.ts';

test('a page is found behind any number of newer notes', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-search-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  for (let at = 0; at < 40; at++) writeFileSync(join(root, `${at}.md`), 'Quay');
  writeFileSync(join(root, 'page.html'), '<p>Quay');
  utimesSync(join(root, 'page.html'), 1, 1);
  const found = await searchPages(new LocalStore(root, { moveToTrash: async () => {} }), 'quay');
  expect(found.at(-1)?.name).toBe('page.html');
});
