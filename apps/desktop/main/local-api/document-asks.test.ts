// New files that a page's scripts may put beside it.
import { expect, test } from 'vitest';
import { type DocumentPlace, documentMayAsk } from './document-asks.ts';

test.each([
  // At the top, it would be the workspace's own page on the web, without anybody's doing.
  ['ada/invoice.html', 'index.html', 'refused'],
  ['ada/invoice.html', 'Index.HTM', 'refused'],
  ['ada/invoice.html', 'notes.html', 'open'],
  ['ada/Mail/invoice.html', 'index.html', 'open'],
])('%s makes %s: %s', async (page, fileName, access) => {
  const place = { page, pathOf: String, isFree: async () => true } as unknown as DocumentPlace;
  const folderPath = page.slice(0, page.lastIndexOf('/'));
  const ask = (path: string, body: object) =>
    documentMayAsk(place, {
      method: 'POST',
      path,
      query: new URLSearchParams(),
      json: () => body as Record<string, unknown>,
    });
  expect(await ask('/files', { folderPath, fileName })).toBe(access);
  expect(await ask(`/files/${encodeURIComponent(`${folderPath}/${fileName}`)}`, { content: 'x' })).toBe(access);
});
