import { expect, test } from 'vitest';
import { FileIndex } from './file-index.ts';
import { findFiles } from './find-files.ts';
import { understandAsk } from './understood-ask.ts';

test('an old photo from a messenger is found behind hundreds of newer ones', () => {
  const index = new FileIndex(':memory:');
  const now = new Date('2026-12-28T10:00:00Z');
  const meet = (name: string, daysAgo: number) =>
    index.meet({
      path: `/photos/${name}`,
      root: '/photos',
      name,
      folder: 'photos',
      kind: 'image',
      sizeBytes: 1000,
      mtimeMs: now.getTime() - daysAgo * 86_400_000,
    });
  for (let at = 0; at < 300; at++) meet(`DSC_${at}.jpg`, at / 10);
  meet('IMG-20250102-WA0003.jpg', 700);
  const [first] = findFiles(index, understandAsk('photos from WhatsApp', now), {
    roots: ['/photos'],
    limit: 10,
  });
  expect(first?.name).toBe('IMG-20250102-WA0003.jpg');
  index.close();
});
