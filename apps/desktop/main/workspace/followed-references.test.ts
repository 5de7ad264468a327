// What pages show and lead to when items get other names and places, in the program and beside it.
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setImmediate, setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { followedReferences, rewritePage } from './followed-references.ts';
import { LocalStore } from './local-store.ts';

/**
 * Both are made anew for every test, so no page or move carries over; the test of the next start
 * puts further stores into the same variable.
 */
let root: string;
let store: LocalStore;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-references-'));
  store = new LocalStore(root, { moveToTrash: async () => {} });
  // The belonging hears of each relocate and rename through this store and writes the pages anew.
  // Its answer is awaited, which is why most tests read the page right after the move.
  store.belongings.add(followedReferences(store));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

function write(rel: string, text: string): void {
  mkdirSync(dirname(join(root, rel)), { recursive: true });
  writeFileSync(join(root, rel), text);
}
const read = (rel: string) => readFileSync(join(root, rel), 'utf8');

const RAW = '/api/v1/media/raw/~local';

/** Each row: what is moved, the page that is looked at afterwards, and what it says before and after. */
test.each([
  [
    'a picture',
    'A/media/sea (1).png',
    'A/media/Bay é.png',
    'A/P.html',
    'media/sea%20(1).png',
    'media/Bay%20%C3%A9.png',
  ],
  [
    'a picture of the drive',
    'A/media/sea (1).png',
    'A/bay.png',
    'A/P.html',
    `${RAW}/A/media/sea%20(1).png?w=2`,
    `${RAW}/A/bay.png?w=2`,
  ],
  [
    'a picture for another page',
    'A/media/sea (1).png',
    'B/bay.png',
    'P.html',
    'A/media/sea (1).png',
    'B/bay.png',
  ],
  ['its folder', 'A/media', 'A/pictures', 'A/P.html', './media/sea%20(1).png', 'pictures/sea%20(1).png'],
  ['the folder of both', 'A', 'C', 'C/P.html', 'media/sea%20(1).png', 'media/sea%20(1).png'],
  ['the page alone', 'A/P.html', 'B/P.html', 'B/P.html', 'media/sea%20(1).png', 'media/sea%20(1).png'],
  ['the page that leads to another', 'A/P.html', 'B/P.html', 'B/P.html', 'Q.html', '../A/Q.html'],
  ['a linked page', 'A/Q.html', 'A/R.html', 'A/P.html', 'Q.html#end', 'R.html#end'],
  ['what nobody finds', 'A/media', 'A/pictures', 'A/P.html', 'media/gone.png', 'media/gone.png'],
  [
    'one with a like name',
    'A/media/sea (1).png',
    'A/b.png',
    'A/P.html',
    'media/sea (1).png.jpg',
    'media/sea (1).png.jpg',
  ],
])('a page shows what it showed: %s moves', async (_what, from, to, page, before, after) => {
  // Rows name the page by its place after the move, so its earlier place has to be worked out.
  // With A moved to C, C/P.html was A/P.html; a page that is itself the moved item was at `from`;
  // any other page stays where it is.
  const was = page.startsWith(`${to}/`) ? from + page.slice(to.length) : page === to ? from : page;
  // The .jpg has a name that begins like the picture's and must not be taken for it. B/x.txt is
  // there so that folder B exists before anything moves into it. media/gone.png is left out on
  // purpose: an address that leads to no item keeps its wording.
  for (const rel of ['A/media/sea (1).png', 'A/media/sea (1).png.jpg', 'A/Q.html', 'B/x.txt']) write(rel, 'x');
  // The picture's name in plain text, the line break with \r and the outside address in single
  // quotes must come through unchanged, as the whole page is compared.
  const html = (address: string) =>
    `<img src="${address}"> sea (1).png\r\n<a href='https://a.example/media/sea'>`;
  write(was, html(before));
  await store.relocate(from, to);
  expect(read(page)).toBe(html(after));
});

test('a page that follows its picture into a folder shows the one beside it', async () => {
  write('A/P.html', '<img src="sea.png"><a href="Q.html">');
  for (const rel of ['A/sea.png', 'A/Q.html', 'B/x.txt']) write(rel, 'x');
  // The page says ../B/sea.png after this step. Once the page lies in B as well, that address
  // would still work, but it is shortened to sea.png because it goes up only to come back into the
  // page's own folder.
  await store.relocate('A/sea.png', 'B/sea.png');
  await store.relocate('A/P.html', 'B/P.html');
  expect(read('B/P.html')).toBe('<img src="sea.png"><a href="../A/Q.html">');
});

test('stylesheets follow, too: their addresses count from their own folder', async () => {
  const style = (font: string) => `@font-face{src:url("${font}")} a{background:url(#x)}`;
  write('A/css/page.css', style('../fonts/serif.woff2'));
  write('A/fonts/serif.woff2', 'x');
  write('B/x.txt', 'x');
  await store.relocate('A/fonts', 'A/Our fonts');
  expect(read('A/css/page.css')).toBe(style('../Our%20fonts/serif.woff2'));
  // A moved stylesheet, unlike a moved HTML page, gets no exception for what lay in its old
  // folder: its font stays in A, so the address has to go back there. The url(#x) beside it stays
  // as it is.
  await store.relocate('A/css/page.css', 'B/page.css');
  expect(read('B/page.css')).toBe(style('../A/Our%20fonts/serif.woff2'));
});

// The new address is put in quotes, while alt=Sea keeps its bare form and the assignment in the
// script, which only looks like an attribute, is not touched.
test('a page whose attributes have no quotes shows its picture wherever that goes', async () => {
  write('P.html', '<img src=A/sea.png alt=Sea><script>x.src=photo</script>');
  write('A/sea.png', 'x');
  await store.relocate('A', 'Our pictures');
  expect(read('P.html')).toBe('<img src="Our%20pictures/sea.png" alt=Sea><script>x.src=photo</script>');
});

// Here the address stands in JSON inside a script element, and only that string may change.
test('an explainer keeps its voice where that has another place', async () => {
  const page = (clip: string) =>
    `<script type="application/json" data-lxm-data>{"scenes":[{"clips":{"for":"a","src":"${clip}","dur":2}}]}</script>`;
  write('A/media/s1.mp3', 'x');
  write('A/Quay.html', page('media/s1.mp3'));
  await store.relocate('A/media', 'A/Our voices');
  expect(read('A/Quay.html')).toBe(page('Our%20voices/s1.mp3'));
});

test('a cover keeps its picture where that has another place, also when it is framed anew', async () => {
  // The style is written from the document's own attribute each time that the cover changes.
  const cover = (picture: string) =>
    `<style data-lx-doc-cover-style>p{background:url("${picture}")}</style><article data-lx-doc-cover-src="${picture}">`;
  write('A/P.html', cover('media/cover-1.png'));
  write('A/media/cover-1.png', 'waves');
  await store.relocate('A/media', 'A/pictures');
  expect(read('A/P.html')).toBe(cover('pictures/cover-1.png'));
});

test('whoever sends a form sees the page of thanks, also when that has another name by now', async () => {
  const form = (thanks: string) => `<form><button data-veska-rune-redirect="${thanks}">Send</button></form>`;
  write('A/P.html', form('thank-you-P.html'));
  write('A/thank-you-P.html', 'Thanks');
  write('B/x.txt', 'x');
  // The new name has spaces, so they must arrive as %20. The page of thanks is HTML, which is not
  // expected to come along with the form's page; the second move therefore leads back to A.
  await store.relocate('A/thank-you-P.html', 'A/Thanks a lot.html');
  expect(read('A/P.html')).toBe(form('Thanks%20a%20lot.html'));
  await store.relocate('A/P.html', 'B/P.html');
  expect(read('B/P.html')).toBe(form('../A/Thanks%20a%20lot.html'));
});

test('who deletes a picture and brings it back finds it in its pages', async () => {
  const place = '.trash/u-1-9-A/sea.png';
  write('A/P.html', '<img src="sea.png">');
  write('A/sea.png', 'waves');
  mkdirSync(dirname(join(root, place)), { recursive: true });
  // The file is moved by hand and the move is then announced to the belongings directly. A place
  // in the trash makes them return at once, so the page keeps the address to which the picture can
  // come back.
  renameSync(join(root, 'A/sea.png'), join(root, place));
  await store.belongings.moved('A/sea.png', place, true);
  expect(read('A/P.html')).toBe('<img src="sea.png">');
});

test('who renames a folder twice in a hurry finds everything where it is in the end', async () => {
  // Forty pages give the first move enough to write for the second one to begin meanwhile. Some
  // may then already say ../Old/B/sea.png, others still ../A/sea.png, and all must end at
  // ../C/sea.png.
  const pages = Array.from({ length: 40 }, (_, at) => `Pages/${at}.html`);
  for (const page of pages) write(page, '<img src="../A/sea.png">');
  write('A/sea.png', 'waves');
  write('A/P.html', '<a href="../Pages/1.html">');
  write('Old/x.txt', 'x');
  const first = store.relocate('A', 'Old/B');
  // The first relocate can't be awaited here, or nothing would overlap. Once its folder is on the
  // disk, the short wait lets it get to the pages.
  while (!existsSync(join(root, 'Old/B'))) await setImmediate();
  await setTimeout(5);
  await Promise.all([first, store.relocate('Old/B', 'C')]);
  // On a slow computer, some links follow later.
  await store.allWhole();
  expect(new Set(pages.map(read))).toEqual(new Set(['<img src="../C/sea.png">']));
  expect(read('C/P.html')).toBe('<a href="../Pages/1.html">');
});

test('a page that can’t be written shows a renamed picture after the next start', async () => {
  // A new store on the same folder stands for a new start of the program: only what is on the disk
  // is known to it, and takeUp goes on with the moves noted in moves.json.
  const start = () => {
    store = new LocalStore(root, {
      moveToTrash: async () => {},
      begunMoves: join(root, '.lumivex/moves.json'),
    });
    store.belongings.add(followedReferences(store));
    return store.takeUp();
  };
  write('P.html', '<img src="sea.png">');
  write('sea.png', 'waves');
  // A page that refuses to be written doesn't make the rename fail; it is noted as left and tried
  // again at each start. The second start below still finds it read-only, so the old address
  // stays.
  chmodSync(join(root, 'P.html'), 0o444);
  await start();
  await store.rename('sea.png', 'bay.png');
  await start();
  expect(read('P.html')).toBe('<img src="sea.png">');
  await store.rename('bay.png', 'cove.png');
  chmodSync(join(root, 'P.html'), 0o644);
  await start();
  expect(read('P.html')).toBe('<img src="cove.png">');
  // The list goes once no page is left to write.
  expect(existsSync(join(root, '.lumivex/moves.json'))).toBe(false);
});

test('whoever renames a picture is not named as the last one who has written the pages that show it', async () => {
  let asking = 'ada';
  store.whoWrites = () => asking;
  write('media/sea.png', 'sea');
  await store.write('P.html', 'one');
  await store.write('P.html', '<img src="media/sea.png">');
  asking = 'ben';
  // The pages are written anew while ben is asking, but as upkeep, which must leave ada as the
  // author.
  await store.rename('media', 'pictures');
  expect(read('P.html')).toContain('pictures/sea.png');
  expect((await store.versions.authors('P.html')).now).toBe('ada');
  // A second store shows that the author is also right when read from the disk.
  expect((await new LocalStore(root, { moveToTrash: async () => {} }).versions.authors('P.html')).now).toBe(
    'ada',
  );
});

test('a page that is renamed while its links are written anew is there once', async () => {
  write('P.html', 'one');
  // The callback runs between reading and writing, the one moment in which a rename could make the
  // write bring P.html back. The page is then gone from its place, so the answer is false and
  // Q.html keeps its old text.
  const change = () => {
    renameSync(join(root, 'P.html'), join(root, 'Q.html'));
    return 'two';
  };
  expect(await rewritePage(store, 'P.html', change)).toBe(false);
  expect([existsSync(join(root, 'P.html')), read('Q.html')]).toEqual([false, 'one']);
});
