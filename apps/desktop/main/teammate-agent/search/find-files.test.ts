import { expect, test } from 'vitest';
import { FileIndex } from './file-index.ts';
import { findFiles } from './find-files.ts';
import { aboutText } from './reading/file-reading.ts';
import { understandAsk } from './understood-ask.ts';

test.each([
  ['WhatsApp', 'IMG-20250102-WA0003.jpg'],
  ['Telegram', 'photo_2025-01-02_10-20-30.jpg'],
])('an old photo from %s is found behind hundreds of newer ones', (messenger, name) => {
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
  meet(name, 700);
  const [first] = findFiles(index, understandAsk(`photos from ${messenger}`, now), {
    roots: ['/photos'],
    limit: 10,
  });
  expect(first?.name).toBe(name);
  index.close();
});

test('the name of a paper may stand apart in its title; whoever looks for themself finds what only speaks of it', () => {
  const index = new FileIndex(':memory:');
  const text = 'Minutes of the spring meeting\nWe talked about the roof, and whose passport is still missing.';
  const [name, root] = ['2026-04-02.docx', '/papers'];
  const facts = {
    name,
    root,
    path: `${root}/${name}`,
    folder: 'papers',
    kind: 'doc',
    sizeBytes: 100,
    mtimeMs: 0,
  };
  const reading = { ...aboutText(name, { text, whole: true }), sha256: 'a', media: {} };
  index.noteReading(index.byId([index.meet(facts)])[0]!, reading);
  const found = (ask: string, isOwn: boolean) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10, isOwn }).length;
  expect(found('the minutes of the meeting', false)).toBe(1);
  expect([found('my passport', true), found('my passport', false)]).toEqual([1, 0]);
  // Several files may be sent together.
  expect([found('all my passports', true), found('the lease and the passport', true)]).toEqual([0, 0]);
  index.close();
});
