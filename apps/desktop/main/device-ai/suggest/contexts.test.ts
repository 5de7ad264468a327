/*
 * Checks what readContext gathers for the writer, and what it must hold back. The first test hands
 * it a made-up reader and looks at how tables are described. The second builds a real LocalStore
 * in a temporary folder and asks the same question from two paths, so that just the place of the
 * page decides whether other pages and tables are let in.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { type PageContext, pageContexts } from '../../local-api/reading/page-context.ts';
import { LocalStore } from '../../workspace/local-store.ts';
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
    owner: 1,
    reader,
    systemChars: 0,
    // Four characters count as a token, which keeps this small context far below the limit, so
    // nothing is cut from its beginning.
    countTokens: async (text) => text.length / 4,
  });
  expect(context).toMatchObject({ datasets: ['Boats', 'Wages'], dataAbout: true });
  expect(context.stable).toContain('- Boats: Berth (40 rows)\n  - Berth: 12 different values\n- Wages: Pay');
  expect(context.stableText).not.toContain('Wages');
});

test('a page that somebody else has written hears nothing of the other pages, whatever its script asks about', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-contexts-'));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  const secret = 'The salary of the captain is 7300 a month, and the salary of the cook is 4100.';
  await store.write('HR/Salaries.html', `<h1>Salaries</h1><p>${secret}</p>`);
  const datasets = async () => [{ name: 'Wages', columns: ['Pay'] }];
  const contextFor = async (path: string) => {
    await store.write(path, '<p>Hello</p>');
    // The title and the question both aim at the salaries page, so a search would find it if one
    // were made.
    const asked = {
      pagePath: `~local/${path}`,
      kind: 'doc',
      title: 'salary',
      doc: 'What is the salary of the cook?',
    };
    const reader = pageContexts(store, { datasets })(asked.pagePath);
    return readContext(asked, { owner: 1, reader, systemChars: 0, countTokens: async () => 1 });
  };
  const own = await contextFor('HR/Letter.html');
  // Shows first that the secret can be found at all. Otherwise its absence below would prove
  // nothing.
  expect([own.stable, own.datasets]).toEqual([expect.stringContaining('4100'), ['Wages']]);
  const received = await contextFor('Private copies/From Ben/Letter/Letter.html');
  // The word "salary" itself can't be tested for, because the page's own title and text have it.
  expect(received.stable).not.toMatch(/4100|Salaries|Wages/);
  expect(received.datasets).toEqual([]);
  await rm(folder, { recursive: true });
});
