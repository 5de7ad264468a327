/*
 * Tables of addresses and keys run the conversions in both directions. A file's address becomes
 * relative to the page that shows it, and making it whole again lets copied markup find its file
 * from another folder. For keys, a reference that steps out of its workspace or hides a separator
 * gives null. The last test rewrites a whole page at once.
 */
import { expect, it } from 'vitest';
import {
  keyFromPath,
  normalizeMediaApiRefs,
  pageRelativeUrl,
  portableMediaUrl,
  resolvePageRef,
  wholeMediaUrl,
} from './media-references.ts';

const PAGE = 'https://lx.example/api/v1/preview/w/site/index.html?mode=edit';

// Both addresses are cut to keys first. The page is w/site/index.html, so w/media/a b.png shares
// only w with it and becomes ../media/a%20b.png, encoded anew. The row raw/x.png stays because its
// key has one segment, a workspace without a file.
it.each([
  ['/api/v1/media/raw/w/site/media/x.png', 'media/x.png'],
  ['../../api/v1/media/raw/w/media/a%20b.png', '../media/a%20b.png'],
  ['http://d-1.lxlocal.localhost:5/api/v1/preview/w/site/x.png', 'x.png'],
  // The app's addresses are always of the page's workspace.
  ['/app/other/site/x.png', 'x.png'],
  // What is not a file of this workspace, or more than its address, stays.
  ...[
    '/api/v1/media/raw/other/x.png',
    '/api/v1/media/raw/w/.trash/x.png',
    '/api/v1/media/raw/w/site/x.png?v=1',
    '/api/v1/media/raw/x.png',
    '/api/v1/media/raw/w/a%2F..%2Fb',
    'https://else.example/api/v1/media/raw/w/site/x.png',
    'data:image/png;base64,AA',
    '#part',
    'http://[bad',
    '',
  ].map((source) => [source, source]),
])('the page points to %s as %s', (source, portable) => {
  expect(portableMediaUrl(source!, PAGE)).toBe(portable);
});

// From Other, media/a b.png becomes whole under w/Other, then relative to w/Talk, one step up. The
// logo keeps its address since both folders lie equally deep.
it.each([
  ['media/a%20b.png', '../Other/media/a%20b.png'],
  ['media/a b.png', '../Other/media/a%20b.png'],
  ['../logo.png', '../logo.png'],
  ...['https://else.example/x.png', 'media/x.png?v=1', 'data:image/png;base64,AA', ''].map((is) => [is, is]),
])('what is copied with %s has %s in a page of another folder', (source, there) => {
  const at = (folder: string) =>
    `http://d-1.lxlocal.localhost:5/api/v1/preview/w/${folder}/index.html?mode=edit`;
  expect(portableMediaUrl(wholeMediaUrl(source!, at('Other')), at('Talk'))).toBe(there);
});

it('leaves addresses alone where the page itself is not viewed from its folder', () => {
  const source = '/api/v1/media/raw/w/site/x.png';
  expect(portableMediaUrl(source, 'https://lx.example/w/index.html')).toBe(source);
  expect(portableMediaUrl(source, null)).toBe(source);
});

it.each([
  ['w/site/blog/post.html', 'w/site/media/a.png', '../media/a.png'],
  ['w/site/index.html', 'w/site/media/a.png', 'media/a.png'],
  ['w/index.html', 'w/index.html', 'index.html'],
  ['w/index.html', 'v/a.png', null],
])('from %s to %s: %s', (page, asset, relative) => {
  expect(pageRelativeUrl(page, asset)).toBe(relative);
  if (relative) expect(resolvePageRef(page, relative)).toBe(asset);
});

// With ../../x.png the first step takes away site, and the second would take w, the workspace
// itself. 100%.png cannot be decoded, so it counts as written.
it.each([
  ['w/site/index.html', '../../../x.png', null],
  ['w/site/index.html', '../../x.png', null],
  ['w/site/index.html', './a%20b.png?v=1#x', 'w/site/a b.png'],
  ['w/site/index.html', '%2e%2e/x.png', null],
  ['w/site/index.html', 'a%2Fb.png', null],
  ['w/site/index.html', '100%.png', 'w/site/100%.png'],
  ['w/site/index.html', 'mailto:a', null],
  ['w/site/index.html', '/x.png', null],
  ['index.html', 'x.png', null],
])('%s names by %s the file %s', (page, reference, key) => {
  expect(resolvePageRef(page, reference)).toBe(key);
});

// Unlike in a reference, one segment that cannot be decoded spoils the whole key here.
it.each([
  ['/w//a%20b', ['w', 'a b']],
  ['w/%00', null],
  ['w/a%5Cb', null],
  ['w/%', null],
  ['w/../x', null],
  ['/', null],
])('%s has the key %j', (path, key) => {
  expect(keyFromPath(path)).toEqual(key);
});

it('roots the references that lead nowhere, each once', () => {
  const page = `<img src="api/v1/media/raw/w/a.png" srcset='../api/v1/media/raw/w/a.png 1x, api/v1/media/raw/w/b.png 2x'><p style="background: url( ./api/v1/media/raw/w/c.png )">api/v1/media/raw/</p><img src="/api/v1/media/raw/w/d.png">`;
  // Takes in the image that is rooted already and puts the same back. The route in the paragraph's
  // text has no w behind it and stays. Four are counted: one src, two in the srcset, one style
  // address.
  const rooted = page.replaceAll(/(?:\.{0,2}\/)?api\/v1\/media\/raw\/w/g, '/api/v1/media/raw/w');
  expect(normalizeMediaApiRefs(page)).toEqual({ html: rooted, fixed: 4 });
  expect(normalizeMediaApiRefs(rooted)).toEqual({ html: rooted, fixed: 0 });
  expect(normalizeMediaApiRefs(null)).toEqual({ html: '', fixed: 0 });
});
