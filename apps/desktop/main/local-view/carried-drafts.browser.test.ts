/*
 * Writes drafts twice into a database named after the present time and reads them back: a record
 * that is there wins over a later one with its key.
 */
import { expect, test } from 'vitest';
import { readDrafts, writeDrafts } from './carried-drafts.ts';

test('drafts arrive in a place that has none yet, and replace none of those that are there', async () => {
  const database = `drafts-${Date.now()}`;
  const where = { database, stores: { pages: 'filePath', grounds: 'id' } };
  expect(await readDrafts(where)).toEqual({});
  // Opening a database would make it, so the read has to look through the names first.
  expect((await indexedDB.databases()).map(({ name }) => name)).not.toContain(database);
  const draft = (filePath: string, content: string) => ({ filePath, content });
  const grounds = [{ id: 'g', text: 'long' }];
  await writeDrafts({ ...where, records: { pages: [draft('a', 'mine')], grounds } });
  await writeDrafts({ ...where, records: { pages: [draft('a', 'old'), draft('b', 'new')] } });
  expect(await readDrafts(where)).toEqual({ pages: [draft('a', 'mine'), draft('b', 'new')], grounds });
  indexedDB.deleteDatabase(database);
});
