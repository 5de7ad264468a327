/*
 * Checks the rules for naming an untitled page: which path may be renamed, which title counts as
 * written or finished, and when a page holds enough to be named.
 */
import { expect, test } from 'vitest';
import { enoughToName, finishedTitle } from '#shared/documents/naming.ts';
import { autoNameTarget, writtenTitle } from './name-offer.ts';

// An index.html stands for its folder, so it needs three segments: in `ws/index.html` the folder
// would be the first segment itself. `index.htm` doesn't switch to the folder and is judged by its
// own name.
test.each([
  ['a.html', null],
  ['ws/index.html', null],
  ['ws/notes.txt', null],
  ['ws/Plan.html', null],
  ['ws/Untitled document 2.html', { target: 'file', leaf: 'Untitled document 2.html' }],
  ['ws/Untitled document-2.html', { target: 'file', leaf: 'Untitled document-2.html' }],
  ['ws/Neues Dokument (3)/INDEX.HTML', { target: 'folder', path: 'ws/Neues Dokument (3)' }],
  ['ws/Untitled/index.htm', null],
])('what %s would rename', (path, target) => {
  const found = autoNameTarget(path, ['Neues Dokument']);
  if (target) expect(found).toMatchObject(target);
  else expect(found).toBeNull();
});

test.each([
  ['Untitled 3', false],
  ['document', false],
  ['Trang 2', false],
  ['Budget', false],
  ['Spring budget', true],
  ['東京の春の旅', true],
])('"%s" is a finished title: %s', (title, isFinished) => {
  expect(finishedTitle(title)).toBe(isFinished);
});

test('a title comes from the page, or from its first large heading', () => {
  expect(writtenTitle('Plan', '# Other', [])).toBe('Plan');
  // "Untitled" is passed over, and four hashes are too small a heading.
  expect(writtenTitle('Untitled', 'text\n#### small\n## Costs ', [])).toBe('Costs');
});

test('a deck with enough words can be named, a document that is all headings can’t', () => {
  // Headings without words: a single plain line is what tips the document.
  const headings = Array.from({ length: 10 }, () => '# ').join('\n');
  const text = `# ${'word '.repeat(40)}\n${headings}`;
  expect([enoughToName('deck', text), enoughToName('doc', text), enoughToName('doc', `${text}\nmore`)]).toEqual(
    [true, false, true],
  );
});
