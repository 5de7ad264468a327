/*
 * Holds the rewriting of addresses in a page to its rules, on the way out and where a copy lands.
 * Small callbacks play the receiving side, and pageReferences reads results back, so that finding
 * and rewriting must agree on what an address is. Where a whole page is expected, it is compared
 * character for character.
 */
import { expect, test } from 'vitest';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import {
  carriedPath,
  mediaUrlToRel,
  resolvePackageUrls,
  rewriteAddresses,
  toPackageHtml,
} from './package-addresses.ts';
import { pageReferences } from './page-references.ts';

const media = (rel: string) => mediaRawUrl(`~local/${rel}`);

// Only a scheme and host may stand before the media path. Segments are split before they are
// decoded, so "%2E%2E" turns into ".." and gives null, as do an empty segment and the broken
// escape "%E0%A4%A".
test.each([
  [`http://app.lxlocal.localhost:4100${media('docs/a b.png')}?w=2#x`, 'docs/a b.png'],
  [media('a.png'), 'a.png'],
  [`/proxy${media('a.png')}`, null],
  [`http://host/proxy${media('a.png')}`, null],
  [mediaRawUrl('other/a.png'), null],
  ['/api/v1/media/raw/~local/a/%2E%2E/b.png', null],
  ['/api/v1/media/raw/~local//b.png', null],
  ['/api/v1/media/raw/~local/%E0%A4%A', null],
  ['/api/v1/media/raw/~local', null],
])('%s names %s', (address, rel) => {
  expect(mediaUrlToRel(address)).toBe(rel);
});

test('a page travels without its place and finds every file where it lands', () => {
  const names = ['photo (2).jpg', 'a#1.png', "Ann's, best.png", '100% sure.png', 'plain.png', 'ü & x.png'];
  for (const name of names) {
    const source = media(`docs/${name}`);
    // Five addresses of one file, each in another place. Characters that would end the address
    // there are percent-encoded first, such as the apostrophe as %27.
    const html = [
      `<img src="${source}"><img src='${source.replaceAll("'", '%27')}'>`,
      `<img srcset="${source} 1x, data:image/png;base64,AAAA 2x">`,
      `<style>p { background: url(${source.replace(/[()']/g, (c) => `%${c.charCodeAt(0).toString(16)}`)}) }</style>`,
      `<p style="background: url(&quot;${source}&quot;)">`,
    ].join('\n');
    const sent = toPackageHtml(html, 'docs', new Map());
    expect(sent).not.toContain('/api/v1/');
    const asked: string[] = [];
    const landed = resolvePackageUrls(sent, (path) => {
      // A path is tried as written, then decoded. In the srcset, "100% sure.png" travels as
      // "100%25%20sure.png"; null for that first reading leads on to the real name.
      if (path !== name) return null;
      asked.push(path);
      return media(`Private copies/${path}`);
    });
    expect(asked, sent).toHaveLength(5);
    expect(landed).toContain('data:image/png;base64,AAAA 2x');
    const givesAll = (path: string) => media(`Private copies/${path}`);
    // This resolver answers for every path, so the undecoded reading would win if the third
    // argument didn't turn it down.
    expect(resolvePackageUrls(sent, givesAll, (path) => path === name)).toBe(landed);
    const found = pageReferences(landed, 'x.html').filter(({ rel }) => rel === `Private copies/${name}`);
    expect(found, landed).toHaveLength(5);
  }
});

test('addresses without quotes travel, too, and are changed once', () => {
  const html = '<img src=a/b.png srcset=a/b.png><a href=c.html>c</a><script>x.src=a</script>';
  expect(pageReferences(html, 'p.html').map(({ rel }) => rel)).toEqual(['a/b.png', 'a/b.png', 'c.html']);
  // Unquoted attributes are rewritten last, because they come back with quotes: done earlier,
  // "a/a/b.png" would be found again and become "a/a/a/b.png".
  const deeper = (address: string) => (address.startsWith('a/') ? `a/${address}` : null);
  expect(rewriteAddresses(html, deeper)).toBe(
    '<img src="a/a/b.png" srcset="a/a/b.png"><a href=c.html>c</a><script>x.src=a</script>',
  );
});

test('what is outside the folder travels only when it is carried, and the rest of the page stays as it was', () => {
  const html = `<A HREF = '${media('docs/b.html')}' >x</A> <img src="${media('out/c.png')}"> <img srcset="a.png 1x,b.png   2x">`;
  // A rewritten attribute loses the spaces around "=" but keeps its case. The srcset has no media
  // address, so even its uneven spacing stays.
  expect(toPackageHtml(html, 'docs', new Map())).toBe(
    `<A HREF='lxcopy:b.html' >x</A> <img src="${media('out/c.png')}"> <img srcset="a.png 1x,b.png   2x">`,
  );
  expect(toPackageHtml(html, 'docs', new Map([['out/c.png', '_included/c.png']]))).toContain(
    '"lxcopy:_included/c.png"',
  );
  expect(toPackageHtml(html, '', new Map())).toContain('"lxcopy:out/c.png"');
});

test('a foreign package cannot name anything outside itself', () => {
  const html =
    '<img src="lxcopy:../../secret.png"><img src="lxcopy:%2e%2e/secret.png"><img src="lxcopy:a/./b.png">';
  // The first address leads out in both readings, so the callback isn't asked. "%2e%2e" as written
  // is a plain folder name; only its decoded reading is dropped.
  expect(resolvePackageUrls(html, (path) => `[${path}]`)).toBe(
    '<img src="lxcopy:../../secret.png"><img src="[%2e%2e/secret.png]"><img src="[a/b.png]">',
  );
  expect(resolvePackageUrls(html, (path) => (path.startsWith('%') ? null : path))).toContain(
    'lxcopy:%2e%2e/secret.png',
  );
});

test('files of the same name get places of their own', () => {
  const taken = new Set<string>();
  const paths = ['a/photo.jpg', 'b/photo.jpg', 'c/Photo.JPG', 'README', 'c/README', '.env', 'x/.env'];
  // Order counts, since each call adds to the set. "Photo.JPG" meets both earlier photos in lower
  // case and gets 3. The leading dot of ".env" begins no extension.
  expect(paths.map((path) => carriedPath(path, taken))).toEqual([
    '_included/photo.jpg',
    '_included/photo (2).jpg',
    '_included/Photo (3).JPG',
    '_included/README',
    '_included/README (2)',
    '_included/.env',
    '_included/.env (2)',
  ]);
});

test('a page names its pictures and the pages it links to', () => {
  const html = `<a href="other.html#top">x</a><a href="pic.png">x</a><a href="https://x.org/a.html">x</a>
    <img src="../up.png?1"><img src="../../out.png"><a href="/top.html">x</a><a href="#here">x</a>`;
  // "docs/../up.png" becomes "up.png", while "../../out.png" climbs out of the workspace and is
  // dropped. An href to a picture counts as media.
  expect(pageReferences(html, 'docs/page.html')).toEqual([
    { url: 'other.html#top', rel: 'docs/other.html', kind: 'link' },
    { url: 'pic.png', rel: 'docs/pic.png', kind: 'media' },
    { url: '../up.png?1', rel: 'up.png', kind: 'media' },
  ]);
});

test('styles that another one brings in are files of the page; where it leads by itself, and where its forms go, are links', () => {
  const html = [
    `<style>@import "base.css"; @import url(more.css); @import'print.css' print;</style><object type="image/svg+xml" data="map.svg"><script>data = "no.csv"</script>`,
    '<meta http-equiv="refresh" content="0; URL=de/index.html">',
    "<META content='5;url=de/later.html' http-equiv=Refresh><meta name=refresh content='0; url=no.html'>",
    '<form action="de/find.html"><button formaction="send.php">',
  ].join('\n');
  const found = pageReferences(html, 'start.html').map(({ rel, kind }) => `${kind} ${rel}`);
  expect(found.sort()).toEqual([
    ...['link de/find.html', 'link de/index.html', 'link de/later.html', 'link send.php'],
    ...['media base.css', 'media map.svg', 'media more.css', 'media print.css'],
  ]);
  // Only url(more.css) has no quotes, so its new space must become %20; the quoted imports keep
  // theirs.
  const moved = rewriteAddresses(html, (address) => address.replace(/^de/, 'fr').replace('.css', ' 2.css'));
  expect(moved).toBe(
    html
      .replaceAll('de/', 'fr/')
      .replace('more.css', 'more%202.css')
      .replace(/(base|print)\.css/g, '$1 2.css'),
  );
});

test('a long line of unfinished addresses takes no time', () => {
  const started = workedMs();
  // A pattern that ran to the end of the line from each of these openings would need billions of
  // steps.
  toPackageHtml(
    'url(&quot;a'.repeat(100_000) + 'url("'.repeat(100_000) + 'src="'.repeat(100_001),
    '',
    new Map(),
  );
  toPackageHtml(
    '@import "a'.repeat(100_001) + '<meta http-equiv=refresh content="0;url='.repeat(50_000),
    '',
    new Map(),
  );
  // Commas inside a word belong to the address, so this is a single candidate.
  toPackageHtml(`<img srcset="a${','.repeat(200_000)}b">`, '', new Map());
  expect(workedMs() - started).toBeLessThan(2000);
});
