import { expect, test } from 'vitest';
import { UnderstoodFeed } from './feed.ts';
import { folderOf, type Gate, type IndexedRecord, understoodOf } from './understood-of.ts';

const OPEN: Gate = { sensitive: [], partial: false, facesCounted: true };
const paper = (id: string, more: Partial<IndexedRecord> = {}): IndexedRecord => ({
  id,
  name: `${id}.pdf`,
  path: `/home/ada/Documents/Flat/${id}.pdf`,
  root: '/home/ada/Documents',
  kind: 'pdf',
  indexedAt: '2026-11-06T00:00:00Z',
  text: 'The tenant may keep one cat in the flat.',
  ...more,
});
const photo = (img: IndexedRecord['img'], more: Partial<IndexedRecord> = {}): IndexedRecord =>
  paper('photo', { kind: 'image', text: '', img: { pass: 'B', ...img }, ...more });

const WORDS = { 1: ['harbour', 'port'], 2: ['boat'], 3: [''], 4: ['dusk'] };

test.each<[what: string, record: IndexedRecord, seen: string | null | 'private', gate?: Partial<Gate>]>([
  ['a document', paper('a'), 'The tenant may keep one cat in the flat.'],
  [
    'its telling passage',
    paper('a', {
      passages: [
        [4, 14],
        [11, 28],
      ],
    }),
    'may keep one cat',
  ],
  ['one that says its name', paper('x', { name: 'The_tenant-may.pdf', passages: [[0, 14]] }), null],
  ['one that was not read yet', paper('a', { indexedAt: null }), null],
  ['one without words', paper('a', { text: ' \n' }), null],
  ['one that lies elsewhere', paper('a', { cloudOnly: true }), null],
  ['a sound', paper('a', { kind: 'audio' }), null],
  ['one word on a picture', photo({ ocr: { text: 'EXIT' } }), null],
  ['two of them', photo({ ocr: { text: 'EXIT\n  here' }, caption: 'a door' }), 'EXIT here'],
  ['what a picture shows', photo({ ocr: { text: 'EXIT' }, caption: 'a door' }), 'a door'],
  [
    'its best labels',
    photo({
      labels: [[2, 0.5] as const, [1, 0.9] as const, [3, 0.8] as const, [4, 0.4] as const].map(
        ([id, conf]) => ({ id: String(id), conf }),
      ),
    }),
    'harbour, boat',
  ],
  ['a broken picture', photo({ err: 'cut', caption: 'a door' }), null],
  ['a film nobody has looked at', photo({ caption: 'a door' }, { kind: 'video' }), null],
  ['a film', photo({ caption: 'a door' }, { kind: 'video', imFrames: [0] }), 'a door'],
  ['a private number', paper('a'), 'private', { sensitive: ['iban'] }],
  ['half a check', paper('a'), 'private', { partial: true }],
  ['a private name', paper('a', { name: 'Payslip May.pdf' }), 'private'],
  ['a private folder', paper('a', { path: '/home/ada/Documents/Diary/a.pdf' }), 'private'],
  ['a private line', paper('a', { text: 'Your blood test is in the post.' }), 'private'],
  [
    'words further on',
    paper('a', { text: `${'A long and harmless beginning. '.repeat(30)}Dear diary, ` }),
    'private',
  ],
  ['a face', photo({ caption: 'a door', faces: 1 }), 'private'],
  ['faces nobody counted', photo({ caption: 'a door' }), 'private', { facesCounted: false }],
  ['a document beside them', paper('a'), 'The tenant may keep one cat in the flat.', { facesCounted: false }],
])('%s', (_, record, seen, gate) => {
  const card = understoodOf(record, () => ({ ...OPEN, ...gate }), WORDS);
  // Nothing but its kind is told of a private file.
  if (seen === 'private') expect(card).toEqual({ id: record.id, kind: expect.any(String), private: true });
  else expect(card && !card.private ? card.seen : card).toBe(seen);
});

test('a file that could not be checked is private', () => {
  const failing = (): Gate => {
    throw new Error('no check');
  };
  expect(understoodOf(paper('a'), failing)).toEqual({ id: 'a', kind: 'doc', private: true });
});

test.each([
  ['/home/ada/Documents/a.pdf', '/home/ada/Documents', 'Documents'],
  ['C:\\Users\\Ada\\Work\\2024\\May\\a.pdf', 'C:\\Users\\Ada\\Work\\', 'Work/2024/May'],
  ['/home/ada/Documents2/x/a.pdf', '/home/ada/Documents', 'Documents'],
])('the folder of %s', (path, root, folder) => {
  expect(folderOf({ path, root })).toBe(folder);
});

test('a reader with a cursor gets every card once, and each private one at once', () => {
  const privates = new Set<string>();
  const feed = new UnderstoodFeed(({ id }) => ({ ...OPEN, partial: privates.has(id) }));
  const ids = (cards: readonly { id: string }[]) => cards.map(({ id }) => id).join('');
  for (const id of 'abcde') feed.see(paper(id));
  privates.add('f');
  feed.see(paper('f'));

  const first = feed.since(0, 2);
  expect([ids(first.cards), first.cursor, first.total]).toEqual(['abf', 2, 6]);
  const second = feed.since(first.cursor, 2);
  expect([ids(second.cards), second.cursor]).toEqual(['cdf', 4]);
  const third = feed.since(second.cursor, 2);
  expect([ids(third.cards), third.cursor]).toEqual(['ef', 6]);
  expect(feed.since(0, -1)).toMatchObject({ cursor: 0, cards: [{ id: 'f' }] });

  feed.see(paper('a'));
  expect(feed.since(third.cursor).cards).toEqual([]);

  // Shown already, then known to be private.
  privates.add('b');
  feed.see(paper('b'));
  feed.see(paper('c', { text: '' }));
  const last = feed.since(third.cursor);
  expect(last).toMatchObject({ cards: [{ id: 'b', private: true }], gone: ['c'], total: 5 });
  feed.see(paper('c'));
  expect(feed.since(last.cursor)).toMatchObject({ cards: [{ id: 'c' }], gone: [] });
});
