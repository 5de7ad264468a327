// Sixty papers of many people and languages lie side by side, and each ask is after one of them. Nora asks Daniel. Whoever
// writes more asks writes them as people do, without a look at the words that the readers know.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import documents from '#shared/asks/corpus/documents.json' with { type: 'json' };
import asks from './asks-for-papers.json' with { type: 'json' };
import { FileIndex } from './file-index.ts';
import { findFiles } from './find-files.ts';
import { findValues } from './find-values.ts';
import { aboutText } from './reading/file-reading.ts';
import { understandAsk } from './understood-ask.ts';
import { kindOfName } from './walk-folder.ts';

/**
 * Mid-October, so "in september" is the month just past. The papers are all dated five days
 * earlier.
 */
const NOW = new Date('2026-10-15T10:00:00Z');
/**
 * The root has to be the one under which the papers are put into the index below, or none of them
 * would be found.
 */
const OPTIONS = { roots: ['/papers'], people: { asker: 'Nora Holloway', asked: 'Daniel Okafor' } };

const folder = mkdtempSync(join(tmpdir(), 'lx-papers-'));
const index = new FileIndex(join(folder, 'files.db'));
// This runs while the module loads, before any test. The position in the list is part of each path
// and is also the hash, so two documents of the same name stay two files. Date.UTC counts months
// from zero, so its 9 is October, and as all have that same day, the time of saving favours none
// of them.
for (const [at, { name, text }] of documents.entries()) {
  const lines = text.join('\n');
  const file = {
    path: `/papers/${at}/${name}`,
    root: '/papers',
    name,
    folder: 'Papers',
    kind: kindOfName(name),
    sizeBytes: lines.length,
    mtimeMs: Date.UTC(2026, 9, 10),
  };
  // Two steps for each file: meet makes it known and gives an id, then its reading is noted on the
  // row that byId gives for that id.
  index.noteReading(index.byId([index.meet(file)])[0]!, {
    ...aboutText(name, { text: lines, whole: true }),
    sha256: String(at),
    media: {},
  });
}
afterAll(() => {
  index.close();
  rmSync(folder, { recursive: true });
});

/**
 * The file from which a value was taken goes before the results of the search. Only where
 * findValues gives nothing, or no files, does findFiles decide.
 */
function firstFor(text: string): string | undefined {
  const ask = understandAsk(text, NOW);
  const [source] = findValues(index, ask, OPTIONS)?.files ?? [];
  return (source ?? findFiles(index, ask, { ...OPTIONS, limit: 12 })[0])?.name;
}

test('of many papers, the one that was asked for is found first', () => {
  const all = Object.entries(asks).flatMap(([name, list]) => list.map((ask) => ({ ask, name })));
  const missed = all.flatMap(({ ask, name }) => {
    const first = firstFor(ask);
    return first === name ? [] : [`${ask}: ${first} for ${name}`];
  });
  // A few misses are allowed: of 200 asks, nine leave 0.955 and pass, eleven leave 0.945 and fail.
  // The message lists each miss with what was found and what was wanted, so a failing run shows
  // where to look.
  expect(1 - missed.length / all.length, missed.join('\n')).toBeGreaterThanOrEqual(0.95);
});

test.each([
  ['your license', 'dl front.png'],
  ["what's my salary", 'stub 0915.pdf'],
  ['what is my salary', 'stub 0915.pdf'],
  ['electricity', 'hoa don dien T9.pdf'],
  ['when do we check in', 'hotel porto.pdf'],
  ['what time is check-in?', 'hotel porto.pdf'],
])('"%s" has nothing but everyday words, and finds %s', (text, name) => {
  expect(firstFor(text)).toBe(name);
});

test.each([
  ["what's our electricity account number", '88-1204-773, PE0400182734'],
  ['insurance policy number for the house', 'HO-5529-1187'],
  ['address of the bakery', '77 Mill Road, Portland, ME 04101'],
  // Jonas and Bảo have payslips of that month, too.
  ['how much did I earn in september', '$1,702.31'],
  ['how much does Jonas earn', ''],
])('"%s" is told: %s', (text, values) => {
  // There must be a result even where no value may be told: for Jonas the answers are empty, but
  // findValues still has to return something. Several values are joined in their order, as with
  // the two electricity account numbers.
  const { answers } = findValues(index, understandAsk(text, NOW), OPTIONS)!;
  expect(answers.map(({ value }) => value).join(', ')).toBe(values);
});

test.each([
  ['Führerscheinnummer', 'Führerschein.jpg'],
  ['Reisepassnummer', 'Reisepass.jpg'],
])('"%s" stands in no photo of the paper, and finds it', (text, name) => {
  // An index of its own, held in memory, so that none of the papers above can be found in place of
  // a photo.
  const photos = new FileIndex(':memory:');
  for (const photo of ['Führerschein.jpg', 'Reisepass.jpg', 'Garten.jpg']) {
    const file = { path: `/home/${photo}`, root: '/home', name: photo, folder: 'Home', kind: 'image' };
    const id = photos.meet({ ...file, sizeBytes: 1000, mtimeMs: NOW.getTime() });
    // Nothing was read from the photo, so its name is all there is: "Führerscheinnummer" has to
    // lead to "Führerschein.jpg" without any text that has the number.
    photos.noteReading(photos.byId([id])[0]!, { ...aboutText(photo, null), sha256: photo, media: {} });
  }
  // The photos lie under another root than the papers, so the one in OPTIONS has to be replaced.
  const found = findValues(photos, understandAsk(text, NOW), { ...OPTIONS, roots: ['/home'] });
  expect(found?.files.map((file) => file.name)).toEqual([name]);
  photos.close();
});
