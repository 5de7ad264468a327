/*
 * Checks how a page's HTML becomes the document model, and how its pictures are fetched, redrawn
 * and laid out. The reading cases parse a snippet, pass it to inlinesOf, listOf or docModel, and
 * mostly compare a short text that written and outline make of the result, so a failure shows as
 * one readable line. The picture cases need the canvas, Image and layout of a browser. Two of them
 * replace the global fetch with a stub that notes each address, and put it back when the test
 * ends.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type DocBlock, type DocInline, picturesOf } from '#shared/exports/model/doc-model.ts';
import { imageSize } from '#shared/exports/model/image-size.ts';
import { inlinesOf, listOf } from './inlines.ts';
import { withLaidOutPage } from './laid-out-page.ts';
import { withObjectPictures } from './object-pictures.ts';
import { docPictureFetcher } from './picture-fetcher.ts';
import { docModel } from './read-model.ts';
import { toPng } from './to-png.ts';

const bodyOf = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

/** "b:bold | plain", with the marks before each text. */
function written(runs: readonly DocInline[]): string {
  return runs
    .map((run) => {
      if ('br' in run) return '/';
      if ('img' in run) return `[${JSON.stringify(run.img)}]`;
      if ('math' in run) return `<${run.math.linear}>`;
      const { text, href, ...marks } = run;
      const names = Object.keys(marks).join('+') + (href ? `(${href})` : '');
      return names ? `${names}:${text}` : text;
    })
    .join(' | ');
}

/**
 * Goes through docModel rather than the block reader alone, so blank lines and page breaks at both
 * ends are already cut. The snippets hold no tabs, which makes the whole article the one chapter.
 */
const blocksOf = (body: string) => docModel(`<article data-lx-doc>${body}</article>`).chapters[0]!.blocks;

/** A line for each block: its kind, and its words. */
function outline(blocks: readonly DocBlock[]): string[] {
  return blocks.map((block) => {
    // Cells are joined by commas and rows by semicolons, so the empty cell that a span leaves
    // behind shows as nothing beside a comma: "head a,;b,c" is a cell over two columns, then a row
    // of two.
    if (block.kind === 'table')
      return block.rows
        .map(({ header, cells }) => (header ? 'head ' : '') + cells.map(written).join(','))
        .join(';');
    if (block.kind === 'heading')
      return `${block.title ? 'title' : `h${block.level}`} ${written(block.inlines)}`;
    // An empty paragraph would end in a space, "p ", so the trim makes it plain "p".
    if (block.kind === 'para')
      return `${block.subtitle ? 'subtitle' : (block.align ?? 'p')} ${written(block.inlines)}`.trim();
    if (block.kind === 'picture') return `picture ${block.picture.src} ${written(block.caption)}`;
    // Only the items' own words are written. Lists inside an item are its children and don't
    // appear, so a test about them has to look at the items themselves.
    if (block.kind === 'list') return `list ${block.items.map(({ inlines }) => written(inlines)).join(';')}`;
    if (block.kind === 'code') return `code ${block.text}`;
    if (block.kind === 'math') return `math ${block.math.linear}`;
    return 'inlines' in block ? `${block.kind} ${written(block.inlines)}` : block.kind;
  });
}

// Each case holds a rule of its own: plain spaces beside a no-break space vanish, a link within
// the page is mere text, weight 600 is bold and 500 is not, a width of 0 is left out, and a height
// of 12.5px is rounded to 13.
test.each([
  ['a \u00a0 b', 'a\u00a0b'],
  ['Name: <u>\u00a0 \u00a0 </u>', 'Name:  | u:\u00a0 \u00a0 '],
  ['<b>x<i>y</i></b>', 'b:x | b+i:y'],
  ['<a href="#here">in</a> <a href="MAILTO:a@b.c">out</a>', 'in |   | (MAILTO:a@b.c):out'],
  ['<span style="font-weight:600">yes</span><span style="font-weight:500">no</span>', 'b:yes | no'],
  ['<span style="text-decoration: underline line-through; FONT-STYLE: Italic">x</span>', 'i+u+s:x'],
  [
    '<img src="javascript:alert(1)"><img src="a.png" width="0" height="12.5px">',
    '[{"src":"a.png","alt":"","height":13}]',
  ],
  ['<span data-lx-equation="inline" data-lx-tex="x">x</span>', ''],
  ['a<script>b</script><span data-veskarune-overlay>c</span><br>d', 'a | / | d'],
])('the runs of %j', (html, runs) => {
  expect(written([...bodyOf(html).childNodes].flatMap((node) => inlinesOf(node)))).toBe(runs);
});

test('a formula gets the namespace that it needs alone', () => {
  // Markup taken from an HTML page carries no xmlns, which XML readers need. The display attribute
  // has to go as well, since the expected element has the namespace and nothing else.
  const [run] = inlinesOf(bodyOf('<math display="block"><mi>x</mi></math>').firstChild!);
  expect(run).toHaveProperty(
    'math.mathml',
    '<math xmlns="http://www.w3.org/1998/Math/MathML"><mi>x</mi></math>',
  );
});

test('what a row says below its inner list is a line of its own', () => {
  // The words after the inner list follow a line break, while "d", with nothing after its list,
  // gets no trailing one. The inner "b" is missing here because outline leaves out children.
  expect(outline(blocksOf('<ul><li>a<ul><li>b</li></ul>c</li><li>d<ul><li>e</li></ul></li></ul>'))).toEqual([
    'list a | / | c;d',
  ]);
});

test('a list knows its start, its checked rows and the lists in it', () => {
  const list = bodyOf(
    '<ol start="0" data-lx-list="check"><li> Hello <ul><li>in</li></ul></li><li data-lx-checked>b</li></ol>',
  );
  const { start, items } = listOf(list.firstElementChild!);
  // A start of 0 is read as 1. In a check list an unmarked row is false rather than undefined,
  // which keeps an empty box apart from no box.
  expect([start, items.map(({ checked }) => checked)]).toEqual([1, [false, true]]);
  const formats = ['data-lx-list-format="upper-roman"', 'style="list-style-type: lower-alpha"', 'type="i"', ''];
  expect(formats.map((said) => listOf(bodyOf(`<ol ${said}></ol>`).firstElementChild!).format)).toEqual([
    ...['upper-roman', 'lower-alpha', 'lower-roman', undefined],
  ]);
  expect([items[0]!.inlines, items[0]!.children[0]!.items[0]]).toEqual([
    [{ text: 'Hello' }],
    { inlines: [{ text: 'in' }], children: [] },
  ]);
});

test('the paper of a document comes along', () => {
  const page =
    '<article data-lx-visual="doc@v1" data-lx-doc data-lx-page-size="tabloid" data-lx-page-orientation="landscape" data-lx-page-margin="0.5in">';
  // Landscape swaps the sides, so 11 by 17 becomes 17 by 11. The margin of 0.5 is far below the
  // limit of (11 - 1) / 2 = 5 and stays as it is.
  expect(docModel(page).paper).toEqual({ width: 17, height: 11, margin: 0.5 });
  expect(docModel('<p>a').paper).toBeUndefined();
});

// Escapes that are already there stay, and only what would break the address is encoded: a lone
// percent sign, a second #, and brackets in the path but not in the host. An address that leads
// nowhere loses its link and keeps its words.
test.each([
  ['https://shop.example/?discount=50%', 'https://shop.example/?discount=50%25'],
  ['https://a.example/x%20y#one#two', 'https://a.example/x%20y#one%23two'],
  ['http://[::1]/a[1]', 'http://[::1]/a%5B1%5D'],
  ['http://', undefined],
  ['mailto:', undefined],
])('a link to %j leads to %j', (address, href) => {
  const [block] = blocksOf(`<p><a href="${address}">x</a></p>`);
  expect(block).toHaveProperty('inlines.0', { text: 'x', ...(href && { href }) });
});

test('a picture as wide as its text is so on every paper, and half as wide in a table of two columns', () => {
  const img = '<img src="a.png" style="width:100%">';
  const page = `<article data-lx-visual="doc@v1" data-lx-doc data-lx-page-size="tabloid" data-lx-page-orientation="landscape">${img}<table><tr><td>${img}<td>b</table>`;
  // The paper is 17 inches wide with an inch of margin on each side, which leaves 15 inches at 96
  // pixels, or 1440. A column of two has half of that, 720.
  expect(picturesOf(docModel(page)).map(({ width }) => width)).toEqual([15 * 96, 7.5 * 96]);
});

test('every tab is a chapter with a name', () => {
  const tab = (title: string) => `<section data-lx-doc-tab data-lx-doc-tab-title="${title}"></section>`;
  // A lang of one space passes the || checks as a filled string, and only the trim in docModel
  // makes it fall back to "en". The nameless second tab takes the page's title and its place,
  // "Report 2".
  const { lang, chapters } = docModel(`<html lang=" "><title>Report</title>${tab('A')}${tab('')}${tab('C')}`);
  expect([lang, chapters.map(({ title }) => title)]).toEqual(['en', ['A', 'Report 2', 'C']]);
  expect(docModel('<p>x').chapters).toMatchObject([{ title: 'Document', blocks: [{ kind: 'para' }] }]);
});

// In the page break case the first and last breaks are cut as blank ends, the one after the rule
// stays because a rule counts as written, and the column break leaves no block.
test.each([
  [
    'loose words and boxes',
    'a <b>b</b><div>c<p style="text-align:center">d</p></div>e',
    ['p a  | b:b', 'p c', 'center d', 'p e'],
  ],
  [
    'titles',
    '<p data-lx-style="title">a</p><p data-lx-style="subtitle">b</p><h2>c</h2>',
    ['title a', 'subtitle b', 'h2 c'],
  ],
  [
    'empty lines between words only',
    '<p><br></p><p>a<br></p><p><br></p><p>b</p><p><br></p>',
    ['p a', 'p', 'p b'],
  ],
  ['quotes', '<blockquote>a<p>b</p><ul><li>c</li></ul></blockquote>', ['quote a', 'quote b', 'list c']],
  ['code', '<pre><code>a\n  b<br>c\n</code></pre>', ['code a\n  b\nc']],
  [
    'page breaks',
    '<hr data-lx-break="page"><hr><hr data-lx-break="page"><p>a</p><hr data-lx-break="column"><p>b</p><hr data-lx-break="page">',
    ['rule', 'page', 'p a', 'p b'],
  ],
  [
    'a caption with its number',
    '<figure><img src="a.png"><figcaption data-lx-caption="figure">Quay</figcaption></figure>',
    ['picture a.png b:Figure 1. |   | Quay'],
  ],
  [
    'cells that span others',
    '<table><tr><th colspan="2">a</th></tr><tr><td rowspan="2">b</td><td><p>c</p><p>d</p></td></tr><tr><td>e</td></tr></table>',
    ['head a,;b,c | / | d;,e'],
  ],
  [
    'empty lines in cells',
    '<table><tr><td><p>a</p><p><b><br></b></p><p>b</p></td><td><p><br></p><p>c</p></td><td><p><br></p></td></tr></table>',
    ['a | / | / | b,/ | c,'],
  ],
  ['rows between rows', '<ul><li><p>a</p>b</li><ul><li>c</li></ul></ul>', ['list a | / | b']],
  [
    'notes',
    '<p>a<sup data-lx-fn="x"></sup></p><section data-lx-footnotes><p data-lx-fn-note="x">b</p></section>',
    ['p a | sup:1', 'rule', 'list b'],
  ],
  [
    'questions',
    '<label>Name <input></label><label><input type="radio" checked> Yes</label><select><option>No</option></select>',
    [`p Name  | ${'_'.repeat(32)}`, 'list Yes', 'list No'],
  ],
  [
    'the words of a drawing',
    '<svg aria-label="Tide"><title>x</title><text>High</text><text>12</text></svg>',
    ['p Tide: High'],
  ],
  ['a film', '<iframe src="https://example.org/film"></iframe>', ['p (https://example.org/film):example.org']],
  ['nothing hidden', '<p style="display:none">a</p><p hidden>b</p><header data-lx-doc-header>c</header>', []],
])('%s become blocks', (_, html, blocks) => {
  expect(outline(blocksOf(html))).toEqual(blocks);
});

test('pictures are asked for beside the page, and nowhere but in the app', async () => {
  const asked: string[] = [];
  // The page's own origin is cut off, so the expected addresses hold wherever the tests are
  // served. The type is in capitals to show that it comes back in lower case, and "x" is the byte
  // 120.
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.replace(location.origin, ''));
    return new Response('x', { headers: { 'Content-Type': 'IMAGE/PNG' } });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const fetchPicture = docPictureFetcher('team/our reports/q1.html');
  expect(await fetchPicture('img/a b.png')).toEqual({ bytes: new Uint8Array([120]), type: 'image/png' });
  for (const src of [
    'c%20d.png',
    '/static/e.png',
    '//elsewhere.invalid/f.png',
    'https://elsewhere.invalid/g.png',
    'file:///h',
  ])
    await fetchPicture(src);
  const folder = '/api/v1/preview/team/our%20reports/';
  const page = '?pagePath=team%2Four+reports%2Fq1.html';
  // Of the six addresses only three are asked for: the other hosts and the file address never
  // reach fetch. "c%20d.png" isn't encoded twice, and a path from the root gets no pagePath.
  expect(asked).toEqual([`${folder}img/a%20b.png${page}`, `${folder}c%20d.png${page}`, '/static/e.png']);
});

test('a picture that few programs draw becomes a PNG, and no picture nothing', async () => {
  const of = (text: string, type: string) => toPng({ bytes: new TextEncoder().encode(text), type });
  const drawn = await of('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="4"/>', 'image/svg+xml');
  // 0x89 and 0x50 begin every PNG, so the bytes themselves are checked and not just the named
  // type. The JSON below can't be decoded as a picture, which toPng answers with undefined.
  expect([drawn?.type, ...drawn!.bytes.slice(0, 2)]).toEqual(['image/png', 0x89, 0x50]);
  expect(await of('{"message":"Not found"}', 'application/json')).toBeUndefined();
});

test('a photo that is stored lying stands upright in other programs, too', async () => {
  const canvas = new OffscreenCanvas(40, 20);
  canvas.getContext('2d')!.fillRect(0, 0, 20, 20);
  const lying = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer());
  const note = 'Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0';
  // The length of a JPEG segment counts its own two bytes. The note has 32 signs, so the length is
  // 34 and fits the lower byte, with 0 as the upper one.
  const exif = [255, 225, 0, note.length + 2, ...Array.from(note, (sign) => sign.charCodeAt(0))];
  // The segment goes right behind the first two bytes, which mark the start of a JPEG, and ahead
  // of everything that the canvas wrote.
  const photo = Uint8Array.from([...lying.slice(0, 2), ...exif, ...lying.slice(2)]);
  const upright = await toPng({ bytes: photo, type: 'image/jpeg' });
  expect([upright?.type, imageSize(upright!.bytes)]).toEqual(['image/jpeg', { width: 20, height: 40 }]);
  // toBe asks for the very same array: a photo that needs no turning must not be encoded again, as
  // that would cost quality.
  expect((await toPng({ bytes: lying, type: 'image/jpeg' }))?.bytes).toBe(lying);
});

test('drawings, cropped pictures and the cover are pictured as the page shows them', async () => {
  // The left half is red and the right half blue. The crop below is 40 wide and moves the picture
  // 40 to the left, so a right result shows blue alone.
  const halves =
    'data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22 width=%2280%22 height=%2240%22%3E%3Cpath fill=%22red%22 d=%22M0 0h40v40H0%22/%3E%3Cpath fill=%22blue%22 d=%22M40 0h40v40H40%22/%3E%3C/svg%3E';
  const html = await withObjectPictures(
    `<style>[data-lx-doc] { --tone: rgb(0, 128, 0) } [data-lx-doc-tab]::before { content: ''; display: block; height: 60px; background: var(--tone) }</style>
    <article data-lx-doc data-lx-doc-cover="sea"><section data-lx-doc-tab><p>Words</p>
    <div data-lx-draw aria-label="Box" style="width:80px;height:40px;background:var(--tone)"></div>
    <span data-lx-crop style="display:block;width:40px;height:40px;overflow:hidden"><img src="${halves}" alt="Blue" style="margin-left:-40px;max-width:none"></span></section></article>`,
    'ada/Report/index.html',
  );
  const pictures = [...new DOMParser().parseFromString(html, 'text/html').images];
  const seen = await Promise.all(
    pictures.map(async ({ src, alt, width }) => {
      // A document from DOMParser loads no pictures, so each source is loaded into a new Image
      // before it can be drawn.
      const picture = Object.assign(new Image(), { src });
      await picture.decode();
      const context = document.createElement('canvas').getContext('2d')!;
      context.drawImage(picture, 0, 0, 100, 100);
      // Two points near opposite corners show whether the colour fills the picture. Dividing by 64
      // forgives small differences: 128 becomes 2 and 255 becomes 4.
      const corners = [5, 95].map((at) =>
        [...context.getImageData(at, at, 1, 1).data.slice(0, 3)].map((c) => Math.round(c / 64)),
      );
      return `${alt} ${width} ${corners.join(' ')}`;
    }),
  );
  // The cover comes first and has an empty alt, hence the leading space. Its width follows from
  // the layout, so only three digits or more are asked for.
  expect(seen[0]).toMatch(/^ \d{3,} 0,2,0 0,2,0$/);
  expect(seen.slice(1)).toEqual(['Box 80 0,2,0 0,2,0', 'Blue 40 0,0,4 0,0,4']);
});

test('whoever has written a page gets into its drawings and cropped pictures only what the page shows', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: URL | string) => {
    asked.push(String(address).replace(location.origin, ''));
    return new Response('', { status: 404 });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const diary = '/api/v1/media/raw/ada/Private/diary.png';
  const page = `<div data-lx-draw style="width:80px;height:40px;background:url(${diary})"></div><img src="${diary}" srcset="${diary} 2x">`;
  await withObjectPictures(page, 'ada/Party.html');
  const named = `${diary}?pagePath=ada%2FParty.html`;
  // The address stands in the page three times, yet it is asked for once, and only with the page's
  // path added.
  expect(asked).toEqual([named]);
  const sources = await withLaidOutPage(page, 'ada/Party.html', async ({ images }) =>
    [...images].map(({ src, srcset }) => [src.replace(location.origin, ''), srcset]),
  );
  // The srcset is emptied because the browser could otherwise choose its address, which lacks the
  // pagePath.
  expect(sources).toEqual([[named, '']]);
});

test('a page whose only drawings are small signs is not laid out for them', async () => {
  const page = '<p><svg width="24" height="24"><path d="M0 0h9v9z"/></svg>Words</p>';
  // toBe on the string shows that the page comes back unchanged, without even being parsed and
  // written anew.
  expect(await withObjectPictures(page, 'ada/a.html')).toBe(page);
});
