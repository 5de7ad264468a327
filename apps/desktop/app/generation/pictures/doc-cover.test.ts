/*
 * An upload function that records its arguments takes the place of the real one, so that the
 * stored bytes, key and type can be compared. The refusals are then tried with one property
 * changed at a time, and the naming is checked alone with a fixed time.
 */
import { expect, test } from 'vitest';
import { coverUploadName, uploadDocCover } from './doc-cover.ts';

test('a cover is stored in the media folder beside its page', async () => {
  const stored: [string, string, string][] = [];
  // The digits of the time become N, since the name differs with each run.
  const upload = async (file: File, key: string, type: string) =>
    void stored.push([await file.text(), key.replace(/\d+/, 'N'), type]);
  const picture = {
    name: 'My Photo!.JPG',
    type: 'image/jpeg',
    dataUrl: `data:image/jpeg;base64,${btoa('points')}`,
  };
  const answer = await uploadDocCover('~local/Spring fair/Notes.html', picture, upload);
  expect(stored).toEqual([['points', '~local/Spring fair/media/cover-N-my-photo.jpg', 'image/jpeg']]);
  expect(answer).toMatchObject({ ok: true, url: expect.stringMatching(/^media\/cover-\d+-my-photo\.jpg$/) });

  // Refused in turn are a page without a folder, a type that isn't listed, a picture without bytes
  // and an upload that fails.
  const refused = { ok: false, reason: 'upload' };
  expect(await uploadDocCover('Notes.html', picture, upload)).toEqual(refused);
  expect(await uploadDocCover('a/b.html', { ...picture, type: 'image/svg+xml' }, upload)).toEqual(refused);
  expect(await uploadDocCover('a/b.html', { ...picture, dataUrl: 'data:image/jpeg;base64,' }, upload)).toEqual(
    refused,
  );
  expect(await uploadDocCover('a/b.html', picture, () => Promise.reject(new Error('gone')))).toEqual(refused);
  // Still only the first picture: the other refusals came before the upload was called.
  expect(stored).toHaveLength(1);
});

// The ending follows the type, not the name. A name without Latin letters or digits leaves
// nothing, so "cover" steps in.
test.each([
  ['My Photo!.JPG', 'image/jpeg', 'cover-42-my-photo.jpg'],
  ['', 'image/png', 'cover-42-cover.png'],
  ['写真.gif', 'text/plain', 'cover-42-cover.png'],
])('%s is stored as %s', (name, type, stored) => expect(coverUploadName(name, type, 42)).toBe(stored));
