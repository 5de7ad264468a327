/*
 * Goes through the sample Drive as one signed-in person: lists its files, downloads them by the
 * ids in that list, and compares each download with the size it was listed with.
 */
import { expect, test } from 'vitest';
import { lineOf, place, playOnService } from './test-road.ts';

playOnService();

test('the sample Drive lists its files, and gives them to those who are signed in', async () => {
  const ada = await lineOf('ada');
  const { files } = await ada.ask('GET /teammate/drive/files', {});
  expect(files).toHaveLength(8);
  for (const { id, name, sizeBytes } of files) {
    const path = `/teammate/drive/files/${id}`;
    const answer = await ada.fetch(path, {});
    expect((await answer.arrayBuffer()).byteLength, name).toBe(sizeBytes);
    // Opened here, it would run as a page of the app's own host.
    expect(answer.headers.get('content-type')).toBe('application/octet-stream');
    // This plain fetch carries no session, so the route has to refuse it.
    expect((await fetch(`${place().origin}/api/v1${path}`)).status).toBe(401);
  }
});
