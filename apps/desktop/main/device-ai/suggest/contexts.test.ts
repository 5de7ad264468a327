import { expect, test } from 'vitest';
import type { PageContext } from '../../local-api/reading/page-context.ts';
import { readContext } from './contexts.ts';

test('the writer knows the workspace’s tables, and more of the one that its page is about', async () => {
  const reader: PageContext = {
    readFile: async () => null,
    search: async () => [],
    listFiles: async () => [],
    nearby: async () => ({ where: 'folder', pages: [] }),
    datasets: async () => [
      { name: 'Boats', columns: ['Berth'], rows: 40, profile: [{ name: 'Berth', cardinality: 12 }] },
      { name: 'Wages', columns: ['Pay'] },
    ],
  };
  const page = { pagePath: 'a.html', kind: 'doc', title: 'Boats in the harbour', doc: 'Our boats lie well.' };
  const context = await readContext(page, {
    ...{ owner: 1, reader, systemChars: 0 },
    countTokens: async (text) => text.length / 4,
  });
  expect(context).toMatchObject({ datasets: ['Boats', 'Wages'], dataAbout: true });
  expect(context.stable).toContain('- Boats: Berth (40 rows)\n  - Berth: 12 different values\n- Wages: Pay');
  expect(context.stableText).not.toContain('Wages');
});
