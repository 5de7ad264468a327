// Asks for files as people type them, each with what a careful colleague would give, and what they wouldn't.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { EVERYDAY_FILES } from './everyday-files.fixture.ts';
import { FileIndex } from './file-index.ts';
import { findFiles } from './find-files.ts';
import { aboutText } from './reading/file-reading.ts';
import { respelled } from './respelled.ts';
import { understandAsk } from './understood-ask.ts';
import { kindOfName } from './walk-folder.ts';
import { withFolder } from './whole-folder.ts';

/** A Wednesday. */
const NOW = new Date('2026-10-14T10:00:00Z');

const folder = mkdtempSync(join(tmpdir(), 'lx-everyday-'));
const index = new FileIndex(join(folder, 'files.db'));
// Each line of the list becomes a file under /home. Its position makes its size and its hash
// differ from those of all others, so no two look like copies.
for (const [at, { path, day, text }] of EVERYDAY_FILES.entries()) {
  const name = basename(path);
  // The folder is written with "Home" in front, so "Price list.pdf", which lies in none, is in
  // "Home" itself. Noon in UTC keeps the day the same in time zones up to eleven hours away, which
  // "gestern" and "this weekend" depend on.
  const file = {
    path: `/home/${path}`,
    root: '/home',
    name,
    folder: dirname(`Home/${path}`),
    kind: kindOfName(name),
    sizeBytes: 1000 + at,
    mtimeMs: Date.parse(`${day}T12:00:00Z`),
  };
  // An empty text becomes null, so of a picture only the name, the folder and the day are known.
  // The others are cut into lines at each full stop with a space after it.
  index.noteReading(index.byId([index.meet(file)])[0]!, {
    ...aboutText(name, text ? { text: text.replaceAll('. ', '\n'), whole: true } : null),
    sha256: String(at),
    media: {},
  });
}
afterAll(() => {
  index.close();
  rmSync(folder, { recursive: true });
});

/**
 * The ask first goes through withFolder, which has the index at hand to see whether a folder was
 * named. The limit is above the number of files in the list, so nothing is cut off and a file
 * missing from the result was really not found. The paths come back as the list has them, without
 * "/home/".
 */
const found = (text: string, root = '/home') =>
  findFiles(index, withFolder(index, understandAsk(text, NOW)), {
    roots: [root],
    people: { asker: 'Lena Brandt', asked: 'Anna Keller' },
    limit: 50,
  }).map(({ path }) => path.slice('/home/'.length));

/** The first files, in any order, and what isn't found at all. Parts of a path are enough; "|" is between several. */
test.each<[ask: string, first: string, not?: string]>([
  ['everything in the folder Taxes 2025', '2025/Tax return|from 2024|Commute', 'Taxes 2024'],
  ['Could you send me the folder Taxes 2025? Thanks, Ben', '2025/Tax return|from 2024|Commute', 'Taxes 2024'],
  ['alles aus dem Ordner Taxes 2025', '2025/Tax return|from 2024|Commute', 'Taxes 2024'],
  ['all files in the folder Photos of May', 'IMG_5|IMG_6|List of places'],
  ['everything in the folder Signed contracts', 'Phone|Gym'],
  ['everything in the folder Taxes 2025 except the assessment', '2025/Tax return', 'Assessment|assessment'],
  ["the invoices that aren't paid", 'Invoice 101|Invoice 103', 'Invoice 102|peintre'],
  ['factures non payées', 'plombier'],
  ["isn't there a guest list?", 'Guest list'],
  ['photos, not screenshots', 'IMG_4|IMG_3', 'Screenshot|Bildschirmfoto'],
  ['Fotos, keine Screenshots', 'IMG_4|IMG_3', 'Screenshot|Bildschirmfoto'],
  ['photos except gifs', 'IMG_4|IMG_3', 'gif'],
  ['music but no podcasts', 'Band practice', 'Podcast'],
  ['spreadsheets, not csv', 'Timesheet|Contacts.xlsx', 'csv'],
  ['latest screenshot', 'Bildschirmfoto'],
  ['the latest photo', 'IMG_4'],
  ['Dateien von gestern', 'Brief an Vermieter|IMG_4'],
  ['archivos de ayer', 'Brief an Vermieter|IMG_4'],
  ["fichiers d'hier", 'Brief an Vermieter|IMG_4'],
  ['файлы за вчера', 'Brief an Vermieter|IMG_4'],
  ['昨日のファイル', 'Brief an Vermieter|IMG_4'],
  ['Protokoll 05.10.2026', 'Protokoll 05'],
  ['minutes from 12 October', 'Protokoll 12'],
  ['the invoice from October 5', 'Invoice 102'],
  ['the invoice from 12 October', 'Invoice 103'],
  ['photos of the Christmas party', 'IMG_1|IMG_2'],
  ['photos from this weekend', 'IMG_3'],
  ['the newest version of the Miller offer', 'v10'],
  ['the photo consent form', 'consent form'],
  ['the song list', 'Song list'],
  ['the film script', 'Film script'],
  ['the newsletter', 'Newsletter'],
  ['the logo as svg', 'Logo.svg'],
  ['contacts csv', 'contacts.csv'],
  ['About us', 'About us'],
  ['receipts between 50 and 100 euros', 'bicycle', 'chair'],
  ['Quittungen zwischen 50 und 100 €', 'bicycle', 'chair'],
  ['Daniel, can you send me the price list?', 'Price list.pdf', 'CV Daniel'],
  ['Could I have the timesheet? Best, Nora', 'Timesheet', 'Letter from Nora'],
  ['Briefe', 'Brief an', 'Briefing'],
  ['Preislisten', 'Preisliste'],
])('"%s" finds %s, and not %s', (ask, first, not) => {
  const paths = found(ask);
  const wanted = first.split('|');
  // As many of the first paths as there are wanted parts. For "IMG_4|IMG_3" these are the first
  // two, and either may lead.
  const best = paths.slice(0, wanted.length);
  // What is left over are the parts that no path among the best has, so an empty list is success.
  // The message shows the paths that came first instead.
  expect(
    wanted.filter((part) => !best.some((path) => path.includes(part))),
    best.join(', '),
  ).toEqual([]);
  // This goes through all that was found, not just the best. Capitals count, which is why one row
  // has both "Assessment" and "assessment".
  const wrong = not?.split('|').flatMap((part) => paths.filter((path) => path.includes(part)));
  expect(wrong ?? []).toEqual([]);
});

test.each([
  'the film script',
  'About us',
  'everything in the folder Taxes 2025',
  'the latest photo',
  'Logo.svg',
])('whoever may ask for files of another folder finds nothing for "%s"', (ask) => {
  // The same asks find files under /home, and even the exact name "Logo.svg" must not reach beyond
  // the roots that are given.
  expect(found(ask, '/others')).toEqual([]);
});

test.each([
  ['invioce nolan', 'invoice nolan'],
  ['Preislitse', 'Preisliste'],
  ['Protokolll', 'Protokoll'],
  ['offene', null],
  ['the song list', null],
  ['Zzyzx', null],
])('"%s" was meant as %s', (typed, meant) => {
  // Only the mistyped word changes: "nolan" stays in "invoice nolan". Null means that there is
  // nothing to suggest, be it that the words are in the files already, as with "the song list", or
  // that none comes near, as with "Zzyzx".
  expect(respelled(index, understandAsk(typed, NOW))).toBe(meant);
});
