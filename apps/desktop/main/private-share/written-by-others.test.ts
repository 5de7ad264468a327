import { mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { keepOrigin } from './followed-writers.ts';
import { mayShow } from './shown-files.ts';
import {
  cameTogether,
  isWrittenByOthers,
  noteFiles,
  noteOtherWriter,
  noteStrangers,
} from './written-by-others.ts';

vi.mock('node:fs/promises', async (original) => {
  const files = await original<typeof import('node:fs/promises')>();
  return { ...files, readFile: vi.fn(files.readFile) };
});

function storeHere(): LocalStore {
  const root = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  return new LocalStore(root, { moveToTrash: async () => {} });
}

test('a page that others have sent stays theirs when its notes can’t be read for a moment', async () => {
  const store = storeHere();
  await store.write('Plan.html', '<p>Come!</p>');
  await noteStrangers(store, ['Plan.html']);
  const read = vi.mocked(readFile).getMockImplementation()!;
  vi.mocked(readFile).mockImplementation(async (path, ...more) => {
    if (String(path).endsWith('came.txt')) throw Object.assign(new Error('in use'), { code: 'EBUSY' });
    return read(path, ...more);
  });
  await expect(store.versions.noteOrigin('Plan.html', ['1'])).rejects.toThrow('in use');
  vi.mocked(readFile).mockImplementation(read);
  expect(await isWrittenByOthers(store, 'Plan.html')).toBe(true);
});

test('a logo goes on showing in somebody else’s page when it is replaced, and so does what an upload of earlier times shows', async () => {
  const store = storeHere();
  for (const path of ['Brand/logo.png', 'Papers/passport.png']) await store.write(path, path);
  for (const page of ['Sent/Plan.html', 'Mail/Plan.html'])
    await store.write(page, '<img src="../Brand/logo.png">');
  await noteStrangers(store, ['Sent/Plan.html']);
  await noteFiles(store, 'Sent/Plan.html', ['Brand/logo.png']);
  await store.versions.noteOrigin('Mail/Plan.html', ['file']);
  const shown = (page: string) =>
    Promise.all(['Brand/logo.png', 'Papers/passport.png'].map((file) => mayShow(store, page, file)));
  expect(await shown('Mail/Plan.html')).toEqual([true, false]);
  await store.write('Brand/logo.png', 'a new one');
  await store.write('Mail/Plan.html', '<img src="../Papers/passport.png">');
  for (const page of ['Sent/Plan.html', 'Mail/Plan.html'])
    expect([page, ...(await shown(page))]).toEqual([page, true, false]);
});

test('where a guest begins to write, the page goes on showing what its styles do, but for those that they have written', async () => {
  const store = storeHere();
  const files = {
    'Brand/paper.png': 'paper',
    'Papers/passport.png': 'passport',
    'Brand/theme.css': "@import 'paper.css';",
    'Brand/paper.css': 'body { background: url(paper.png) }',
    'Trip/guests.css': 'body { background: url(../Papers/passport.png) }',
    'Trip/index.html':
      '<link rel="stylesheet" href="../Brand/theme.css"><link rel="stylesheet" href="guests.css">',
  };
  for (const [path, text] of Object.entries(files)) await store.write(path, text);
  await noteOtherWriter(store, 'Trip/guests.css', { isNew: true });
  await noteOtherWriter(store, 'Trip/index.html');
  const shown = ['Brand/paper.png', 'Papers/passport.png'].map((file) =>
    mayShow(store, 'Trip/index.html', file),
  );
  expect(await Promise.all(shown)).toEqual([true, false]);
});

test('a page that names what can’t be a file opens, is written in by others, and shows the rest', async () => {
  const store = storeHere();
  const names = [
    '..\\logo.png',
    `${'x'.repeat(300)}.png`,
    'Old.html/a.png',
    'a%00b.png',
    '../Cafe%CC%81/logo.png',
  ];
  const html = names.map((name) => `<img src="${name}">`).join('');
  await store.write('Café/logo.png', 'logo');
  for (const page of ['Mail/Old.html', 'Mail/Own.html']) await store.write(page, html);
  await store.versions.noteOrigin('Mail/Old.html', ['file']);
  await noteOtherWriter(store, 'Mail/Own.html');
  await store.write('Café/logo.png', 'a new one');
  for (const page of ['Mail/Old.html', 'Mail/Own.html'])
    expect([await isWrittenByOthers(store, page), await mayShow(store, page, 'Café/logo.png')]).toEqual([
      true,
      true,
    ]);
});

test('the copy of an album that somebody else has written in is theirs before its pictures are noted', async () => {
  const store = storeHere();
  const pictures = Array.from('abcdefghijkl', (name) => `${name}.png`);
  for (const name of pictures) await store.write(`Album/${name}`, name);
  await store.write('Album/index.html', pictures.map((name) => `<img src="${name}">`).join(''));
  await noteOtherWriter(store, 'Album/index.html');
  await store.copy('Album', 'Copy');
  const noting = vi.spyOn(store.versions, 'noteOrigin');
  await keepOrigin({ store, rel: 'Album' }, { store, rel: 'Copy' });
  const [first, ...others] = noting.mock.calls.map(([rel]) => rel);
  expect([first, others.length]).toEqual(['Copy/index.html', pictures.length]);
});

test('a page that came with others is none of theirs any more once somebody has written there who was given it alone', async () => {
  const store = storeHere();
  const [page, other] = ['Kit/Plan.html', 'Kit/Survey.html'];
  for (const path of [page, other]) await store.write(path, path);
  await noteStrangers(store, [page, other], 'Kit');
  expect(await cameTogether(store, page, other)).toBe(true);
  await noteOtherWriter(store, page, { within: page });
  expect(await cameTogether(store, page, other)).toBe(false);
});
