import { expect, test } from 'vitest';
import { arrangedFolders, moved, previewUrlFor, savedConfig } from './arranged-folders.ts';

const config = (folders: string[], mode: 'all' | 'custom' = 'custom') =>
  ({ cssSelector: '#g', layout: 'grid', mode, folders, autoInclude: true }) as const;
const all = ['a', 'b', 'c'].map((slug) => ({ slug }));
const slugs = (folders: { slug: string }[]) => folders.map(({ slug }) => slug).join('');

test('the saved folders keep the order that they were given, without those that are no longer picked', () => {
  const order = arrangedFolders(config(['c', 'gone']), all);
  expect([slugs(order), slugs(moved(order, 2, -1)), slugs(moved(order, 0, -1))]).toEqual([
    'cgoneab',
    'cagoneb',
    'cgoneab',
  ]);
  const choice = { autoInclude: false, order: moved(order, 2, -1), picked: new Set(['b', 'c', 'a']) };
  const save = (mode: 'all' | 'custom', picked = choice.picked) =>
    savedConfig(config([]), { ...choice, mode, picked });
  expect(save('custom')).toEqual({ ...config(['c', 'a', 'b']), autoInclude: false });
  expect([save('all').folders, save('custom', new Set()).folders]).toEqual([[], []]);
});

test.each([
  [{ publishedUrl: 'https://x/a/', cardTargetFile: 'index.html' }, 'https://x/a/'],
  [{ publishedUrl: 'https://x/a/', cardTargetFile: 'menu.html' }, 'https://x/a/menu.html'],
  [{ publishedUrl: null }, 'http://ada.sites.localhost:5000/My%20a/'],
])('a card of %j shows %s', (folder, address) => {
  expect(previewUrlFor({ slug: 'My a', ...folder }, 'ada')).toBe(address);
});
