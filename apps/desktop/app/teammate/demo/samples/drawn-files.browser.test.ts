/*
 * Makes sample files in a real browser, since drawing and decoding a picture need one. It looks at
 * what the files hold, not only at the type they claim.
 */
import { expect, test } from 'vitest';
import { libraryBlob } from '../library/library-file-body.ts';
import { sampleLibrary } from '../library/sample-library.ts';
import { mockCandidateBlob } from './candidate-blob.ts';

/**
 * A fixed moment, handed to both the library and its files, so that no run depends on the clock.
 */
const NOW = Date.parse('2026-12-28T12:00:00Z');

test('a picture that nobody has taken is drawn', async () => {
  const drawn = await mockCandidateBlob({ name: 'Beach.jpg', kind: 'image' });
  const { width, height } = await createImageBitmap(drawn!);
  expect([drawn!.type, width, height]).toEqual(['image/png', 480, 360]);
});

test('every photo and recording of the library opens as what its name says', async () => {
  for (const file of sampleLibrary(NOW)) {
    if (!file.picture && !file.name.endsWith('.m4a')) continue;
    const { file: body, type } = await libraryBlob(file, NOW);
    const start = new Uint8Array(await body.slice(0, 8).arrayBuffer());
    // A JPEG begins with these two bytes.
    const isJpeg = start[0] === 0xff && start[1] === 0xd8;
    // The name is compared with itself only so that a failure shows which file it was.
    expect([file.name, type, isJpeg]).toEqual([
      file.name,
      file.picture ? 'image/jpeg' : 'audio/mp4',
      !!file.picture,
    ]);
  }
});
