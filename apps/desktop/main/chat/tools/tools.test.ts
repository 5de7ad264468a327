/*
 * Checks the reading side of the chat tools against real files in a temporary folder: listing,
 * finding by name, searching, cutting texts into sections, and turning HTML into plain notation.
 * Tests that need a workspace write files with put and then call the tool functions on a store
 * over that folder; the others work on strings alone. Expected answers are mostly spelled out word
 * for word, since that wording is what a model reads, so rephrasing a note breaks a test.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { LocalStore } from '../../workspace/local-store.ts';
import { Corpus } from './corpus.ts';
import { listFiles } from './list-files.ts';
import { localRel, resolveInto } from './model-paths.ts';
import { htmlToNotation } from './page-notation.ts';
import { readNamedFile } from './read-file.ts';
import { grepFiles, matching, searchFiles } from './search.ts';
import { excerptOf, findSection, readText, sectionsOf } from './text-sections.ts';

let root: string;
let store: LocalStore;
// A new folder for each test, so that files left by one can't show up in another's listing or
// search.
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-tools-'));
  store = new LocalStore(root, { moveToTrash: async () => {} });
});
afterEach(() => rmSync(root, { recursive: true }));

/**
 * The change time is set by hand, in seconds, because listings sort by it and print it. Files
 * written in the same instant would otherwise have no sure order.
 */
function put(path: string, text = 'x', at = 1_700_000_000): void {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), text);
  utimesSync(join(root, path), at, at);
}

test('a folder is listed in parts, folders first and then what changed last', async () => {
  expect((await listFiles(store, '')).content).toBe('Nothing is in the top level of the workspace yet.');
  // The files are a day apart, so 59.md is the newest, 59 days after the first, and must come
  // right after the folder.
  for (let n = 0; n < 60; n++) put(`Notes/${String(n).padStart(2, '0')}.md`, 'x', 1_700_000_000 + n * 86_400);
  put('Notes/Old/a.html');
  const { content } = await listFiles(store, '~local/Notes/');
  expect(content.split('\n').slice(0, 3)).toEqual([
    'In "Notes" — 61 items (paths are inside the workspace):',
    '- Notes/Old/ — folder',
    '- Notes/59.md — text, changed 2024-01-12',
  ]);
  // 60 files and one folder make 61 items. The first 50, numbered 0 to 49, are shown, so 11 remain
  // and the next part starts at 50.
  expect(content).toContain('…11 more: list again with start 50.');
  expect((await listFiles(store, 'Notes', 100)).content).toBe(
    '"Notes" has 61 items; there is nothing from 100 on.',
  );
  expect(await listFiles(store, '../etc')).toMatchObject({ isError: true });
});

test('a file is found by its bare name, and what can’t be read says why', async () => {
  // The list items are left unclosed on purpose; the title and the script must not appear in the
  // text.
  put('Trips/Plan.html', '<title>x</title><h1>Boats</h1><ul><li>Caf&eacute;<li>Pier</ul><script>no</script>');
  put('Trips/fare.pdf');
  put('b/Plan b.md');
  expect(await readNamedFile(store, 'plan.HTML')).toEqual({
    label: 'Trips/Plan.html',
    text: '# Boats\n- Café\n- Pier',
  });
  expect(await readNamedFile(store, 'Trips/fare.pdf')).toMatchObject({
    error: expect.stringContaining('PDF file; its text cannot'),
  });
  expect(await readNamedFile(store, 'plan.txt')).toEqual({
    error:
      '(no file "plan.txt" that you can open)\nClosest names (best first):\n- b/Plan b.md\n- Trips/Plan.html',
  });
  expect(await readNamedFile(store, 'Trips')).toMatchObject({ label: 'Trips' });
  expect(await resolveInto(store, 'Trips')).toEqual({ path: '~local/Trips', kind: 'folder' });
  expect(await resolveInto(store, 'Trips/fare.pdf')).toMatchObject({
    error: expect.stringContaining('is a PDF file'),
  });
  expect(await resolveInto(store, '')).toMatchObject({ error: expect.stringContaining('Nothing at') });
  // The prefix and doubled slashes are dropped, while a path with a step upwards or a hidden
  // folder gives null.
  expect([...['/~local/a//b/', 'a/../b', '.git/x'].map((path) => localRel(store, path))]).toEqual([
    'a/b',
    null,
    null,
  ]);
});

test('the workspace is searched by lines and by what a question is about', async () => {
  put('a.html', '<title>Harbour fees</title><p>The fee for boats is 12 EUR.</p>');
  put('b.md', '# Boats\nAll boats pay.\n# Trains\nNo fee');
  put('c.bin', 'fee');
  const corpus = new Corpus(store, () => {});
  const files = await corpus.read();
  expect(files.map(({ rel }) => rel)).toEqual(['a.html', 'b.md']);
  expect(searchFiles(files, 'harbour fee')).toMatch(/^- a\.html — "Harbour fees"\n {2}.*12 EUR/);
  expect(grepFiles([{ name: 'b.md', text: files[1]!.text }], 'PAY|fee')).toBe(
    'b.md:2 [Boats]: All boats pay.\n  # Boats\n  # Trains\n  No fee\nb.md:4 [Trains]: No fee\n  All boats pay.\n  # Trains',
  );
  // The same corpus is read again after the file got a later time, so it must not answer with the
  // text it read before.
  put('b.md', 'Nothing', 1_700_000_500);
  expect((await corpus.read())[1]!.text).toBe('Nothing');
  const data = [{ path: 'x/Sales 2024.csv', name: 'Sales' }];
  expect([matching(data, 'my sales data'), matching(data, 'the data')]).toEqual([data, null]);
});

test('a text is read by lines and sections, also one whose line is endless', () => {
  const text = ['before', '# Introduction', 'a', '### Deep', 'b', '## Next', 'c', '# End'].join('\n');
  const sections = sectionsOf(text);
  expect(sections.map(({ heading, start, end }) => [heading, start, end])).toEqual([
    ['', 1, 1],
    ['Introduction', 2, 7],
    ['Deep', 4, 5],
    ['Next', 6, 7],
    ['End', 8, 8],
  ]);
  expect(findSection(sections, 'Intro')?.start).toBe(2);
  expect(readText(text, { section: 'next' })).toBe('6: ## Next\n7: c');
  expect(readText(text, { section: 'no' })).toContain('its headings: # Introduction · ### Deep');
  const long = Array.from({ length: 1000 }, (_, n) => `line ${n + 1}`).join('\n');
  expect(readText(long).endsWith('200: line 200\n(1000 lines in all)')).toBe(true);
  expect(readText(long, { lines: [300, 400] }, 60)).toContain('read on with lines: [304, 400]');
  expect(readText(`${'x'.repeat(20_000)}\nend`)).toContain('the line goes on)');
  // "one" also stands alone at the very start; the excerpt has to pick the later place where both
  // words meet.
  const far = `one ${'. '.repeat(300)} the one and only two of them. More`;
  expect(excerptOf(far, ['one', 'two'])).toContain('one and only two');
  expect(excerptOf(far, ['three'])).toBe('');
});

test('a model sees which cell is empty and what is done', () => {
  const page = `<h2>Party</h2><table><tr><th>Name</th><th>Allergies</th><th>Brings</th></tr>
    <tr><td><p>Ada</p></td><td></td><td>Nut cake</td></tr>
    <tr><td><p>Ben</p><p>and Cem</p></td><td>Nuts</td><td></td></tr></table>
    <ul data-lx-list="check"><li data-lx-checked="">Tent<ul><li>Pegs</li></ul></li><li>Rope</li></ul>
    <label><input type="checkbox" checked> Paid</label><p>80 m<sup>2</sup> at 500<sup>1</sup>`;
  // An empty cell keeps its place between the bars, so values stay under their headings. The
  // raised 2 joins its unit, but the raised 1 after 500 is set apart, or it would read as 5001.
  expect(htmlToNotation(page).split('\n')).toEqual([
    '## Party',
    'Name | Allergies | Brings',
    'Ada | | Nut cake',
    'Ben and Cem | Nuts |',
    '- [x] Tent',
    '- Pegs',
    '- [ ] Rope',
    '[x] Paid 80 m2 at 500 1',
  ]);
});
