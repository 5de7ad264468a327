/*
 * Runs the page makers in a real browser on small files built in memory, and checks the HTML that
 * they answer. Most tests go the same way: helpers write the markup of a slide, a letter or a PDF
 * page, a converter turns the packed file into one HTML string, and `parsed` makes a document of
 * it to query. Expected places are shares of a slide that is 1280 by 720 units, and font sizes are
 * shares of its width, where 960 points are 100cqw. The tests share one tiny picture, drawn once
 * while the module loads, so its top-level awaits must finish before a test can use it.
 */
import { utils, write } from '@e965/xlsx';
import { expect, test, vi } from 'vitest';
import { extractComposition } from '#shared/exports/dom/deck/composition-walk.ts';
import {
  ACCENT,
  docxOf,
  pdfLine,
  pdfOf,
  placeAt,
  pptxOf,
  shape,
  type TestSlide,
} from '../../drive/viewer/test-files.ts';
import { adjustColor } from './deck-layout.ts';
import { pptxToDeckHtml } from './deck-page.ts';
import { docxToDocHtml } from './docx-page.ts';
import { extractLocalText } from './local-text.ts';
import { inItsLanguage } from './page-frames.ts';
import { pdfToDeckHtml } from './pdf-page.ts';
import { sheetToPageHtml } from './sheet-page.ts';
import { textToDocHtml } from './text-page.ts';

/**
 * The parsed document is inert: its scripts don't run, and nothing of it enters the page that the
 * tests run in.
 */
const parsed = (html: string) => new DOMParser().parseFromString(html, 'text/html');
/**
 * The title holds a quote and a tag on purpose, so that a deck built here also passes through the
 * escaping of titles. `more` adds entries to the archive, such as `PICTURE`.
 */
const deckOf = async (slides: TestSlide[], more = {}) =>
  parsed(await pptxToDeckHtml(new Blob([pptxOf(slides, more)]), `Ada's <deck>`));
/**
 * Only direct children count, so a box inside another one would not shift the positions that the
 * tests take apart.
 */
const boxesOf = (slide: Element) => [...slide.querySelectorAll(':scope > [data-lumivex-box]')];
/**
 * Reads the attribute as it was written. `element.style` would give colours back as rgb() and
 * could reorder or drop declarations, and the exact comparisons below would fail.
 */
const styleOf = (element: Element | null | undefined) => element?.getAttribute('style');

/**
 * `decode` waits until the picture is there and rejects for data that is no picture; before that
 * the natural sizes could still be 0.
 */
async function sizeOf(address: string): Promise<number[]> {
  const picture = Object.assign(new Image(), { src: address });
  await picture.decode();
  return [picture.naturalWidth, picture.naturalHeight];
}

/**
 * The sides differ, so that a cut or a turned picture shows in its size: 3 wide, 2 high.
 */
const canvas = new OffscreenCanvas(3, 2);
// Called for its effect alone: a browser may refuse `convertToBlob` for a canvas that never had a
// context.
canvas.getContext('2d');
const pixel = await (await canvas.convertToBlob()).arrayBuffer();
/**
 * The key is the path inside the archive. Slides name the same file relative to their own folder,
 * as `../media/a.png`.
 */
const PICTURE = { 'ppt/media/a.png': new Uint8Array(pixel) };

test('a presentation keeps its slides, places, words and notes', async () => {
  // In the file the words are XML, so `&amp; &lt;b>` is read as `& <b>`. The page must escape them
  // once more, or the heading would hold a tag instead of these letters.
  const title = shape({ role: 'type="ctrTitle"', lines: ['Fair &amp; &lt;b>'] });
  const points = shape({ role: 'idx="1"', lines: ['Stalls', '-Bread'] });
  // Neither words nor a look: this shape must leave no box at all, which the empty `none` below
  // proves. The filled one has no words either, but is seen, and so it stays.
  const quiet = shape({ at: [0, 0, 640, 360], lines: [''] });
  const filled = shape({
    at: [640, 360, 640, 360],
    look: `<a:prstGeom prst="ellipse"/>${ACCENT}`,
    lines: [''],
  });
  const cells = ['One', 'Two'].map(
    (text) => `<a:tc><a:txBody><a:p><a:r><a:t>${text}</a:t></a:r></a:p></a:txBody></a:tc>`,
  );
  // `replace` with a string changes the first match alone, so only "One" spans two columns. The
  // cell with `hMerge` is covered by a neighbour and must not become a `td`.
  const table = `<p:graphicFrame><p:xfrm>${placeAt([0, 0, 128, 72])}</p:xfrm><a:graphic><a:graphicData><a:tbl><a:tr>${cells.join('').replace('<a:tc>', '<a:tc gridSpan="2">')}<a:tc hMerge="1"/></a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
  const page = await deckOf([
    { shapes: title + points, notes: ' Smile "now" ' },
    { shapes: quiet + filled + table },
  ]);
  expect(page.title).toBe(`Ada's <deck>`);
  // The child selector also checks the structure: slides have to stand directly in the wrapper
  // that carries the contract.
  const [first, second] = page.querySelectorAll(
    '[data-lx-visual="presentation@v1"] > section[data-lumivex-slide]',
  );
  expect(first!.querySelector('[data-lumivex-notes][hidden]')!.textContent).toBe('Smile "now"');
  // The first box is a band that the shapes of this test don't contain. It is 20 of 720 units
  // high: 700 / 720 is 97.222% and 20 / 720 is 2.778%. Tests that count boxes have to step over
  // it.
  const [band, heading, list] = boxesOf(first!);
  expect(styleOf(band)).toContain('top:97.222%;width:100%;height:2.778%;background:#0c716b;');
  expect(heading!.textContent).toBe('Fair & <b>');
  // 4.375cqw is 42 points: 42 / 960 of the width of the slide.
  expect(styleOf(heading!.querySelector('span'))).toBe(
    "font-size:4.375cqw;font-weight:700;color:#0c716b;font-family:'Georgia',system-ui,sans-serif;",
  );
  // An indented point stays an item of the same list and gets a margin; it doesn't open a nested
  // list.
  expect([...list!.querySelectorAll('ul > li')].map(styleOf)).toEqual([
    'text-align:start;line-height:1.2;',
    'text-align:start;line-height:1.2;margin-left:1.5em;',
  ]);
  const [, ellipse, cellsBox, ...none] = boxesOf(second!);
  expect([none, ellipse!.textContent]).toEqual([[], '\u00a0']);
  expect(styleOf(ellipse)).toMatch(
    /^left:50%;top:50%;.*border-radius:50%;padding:.*justify-content:flex-start$/,
  );
  const shown = [...cellsBox!.querySelectorAll('td')].map((cell) => `${cell.textContent} ${cell.colSpan}`);
  expect(shown).toEqual(['One 2', 'Two 1']);
});

// The body may not hold a bare backslash, yet the parsed words must equal the original, so the
// sign has to be written as a character reference. The head is cut off first, because its styles
// are not in question.
test('a backslash on a slide begins no equation', async () => {
  const text = String.raw`C:\(old\)`;
  const html = await pptxToDeckHtml(new Blob([pptxOf([{ shapes: shape({ lines: [text] }) }])]), 'T');
  expect(html.slice(html.indexOf('<body'))).not.toContain('\\');
  expect(parsed(html).querySelector('[data-lumivex-slide]')!.textContent).toBe(text);
});

test('indented points are so again when the deck goes out', async () => {
  const page = await deckOf([{ shapes: shape({ role: 'idx="1"', lines: ['Stalls', '-Bread', 'Boats'] }) }]);
  // `extractComposition` is given no root, so the deck has to stand in the live document. It is
  // taken out again before the expectation, so that a failure leaves nothing behind for later
  // tests.
  document.body.innerHTML = page.body.innerHTML;
  const paragraphs = extractComposition({ maxTexts: 9 }).items.flatMap((item) =>
    item.kind === 'text' ? item.paragraphs : [],
  );
  document.body.replaceChildren();
  expect(paragraphs.map(({ runs, bullet }) => `${runs[0]?.text} ${bullet?.level}`)).toEqual([
    'Stalls 0',
    'Bread 1',
    'Boats 0',
  ]);
});

test('numbered lines keep their numbers, also behind others', async () => {
  const lines = shape({ role: 'idx="1"', lines: ['One', '-Aside', 'Two', 'Three', 'Point'] });
  // Gives the three words automatic numbers by patching their paragraphs. "Aside" is on level 1
  // and "Point" is not named, so both keep plain bullets.
  const numbered = ['One', 'Two', 'Three'].reduce(
    (markup, word) =>
      markup.replace(
        `<a:pPr lvl="0"/><a:r><a:t>${word}<`,
        `<a:pPr lvl="0"><a:buAutoNum type="arabicPeriod"/></a:pPr><a:r><a:t>${word}<`,
      ),
    lines,
  );
  const page = await deckOf([{ shapes: numbered }]);
  const lists = [...page.querySelectorAll('ul, ol')].map(
    (list) => `${list.localName} ${list.getAttribute('start') ?? ''} ${list.textContent}`,
  );
  // "Aside" interrupts the numbered list, so the next one needs `start` 2 to go on counting. The
  // first has no `start`, which leaves two blanks in its line.
  expect(lists).toEqual(['ol  One', 'ul  Aside', 'ol 2 TwoThree', 'ul  Point']);
});

test('raised, lowered and crossed out words stay so', async () => {
  const run = (text: string, look: string) => `<a:r><a:rPr ${look}/><a:t>${text}</a:t></a:r>`;
  // The sign of `baseline` decides: above zero is raised, below zero is lowered.
  const paragraph = `<a:p>${run('10', '')}${run('3', 'baseline="30000"')}${run(' H', '')}${run('2', 'baseline="-25000"')}${run('old', 'strike="sngStrike"')}</a:p>`;
  const words = shape({ at: [0, 0, 640, 36], lines: ['x'] }).replace(/<a:p>.*<\/a:p>/s, paragraph);
  const table = `<p:graphicFrame><p:xfrm>${placeAt([0, 0, 128, 72])}</p:xfrm><a:graphic><a:graphicData><a:tbl><a:tr><a:tc><a:txBody>${paragraph}<a:p>${run('now', '')}</a:p></a:txBody></a:tc></a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
  const page = await deckOf([{ shapes: words + table }]);
  // Spans carry only looks here and are taken out, so that the order of words and of `sup` and
  // `sub` can be compared as one string.
  expect(page.querySelector('p')!.innerHTML.replace(/<\/?span[^>]*>/g, '')).toBe(
    '10<sup>3</sup> H<sub>2</sub>old',
  );
  expect(page.querySelector<HTMLElement>('p > span:last-child')!.style.textDecoration).toBe('line-through');
  // Cells hold plain text: raised and lowered digits become characters of their own, and a second
  // paragraph follows after a `br`.
  expect(page.querySelector('td')!.innerHTML).toBe('10³ H₂old<br>now');
  // 18 points, as the file has it.
  expect(page.querySelector('table')!.style.fontSize).toBe('1.875cqw');
});

test('links lead where they did, also those of pictures, and none runs a script', async () => {
  // The words of a link are the id of its relation, so the result tells which links have survived.
  const word = (id: string) => `<a:r><a:rPr><a:hlinkClick r:id="${id}"/></a:rPr><a:t>${id}</a:t></a:r>`;
  const words = shape({ at: [0, 0, 640, 36], lines: ['x'] }).replace(
    /<a:p>.*<\/a:p>/s,
    `<a:p>${word('web')}${word('sly')}</a:p>`,
  );
  const picture =
    `<p:pic><p:nvPicPr><p:cNvPr><a:hlinkClick r:id="web"/></p:cNvPr></p:nvPicPr><p:blipFill><a:blip r:embed="own"/></p:blipFill>` +
    `<p:spPr><a:xfrm>${placeAt([0, 0, 64, 36])}</a:xfrm></p:spPr></p:pic>`;
  const links: TestSlide['links'] = [
    ['own', 'image', '../media/a.png'],
    ['web', 'hyperlink', 'https://a.example/'],
    ['sly', 'hyperlink', 'javascript:alert(1)'],
  ];
  const page = await deckOf([{ shapes: words + picture, links }], PICTURE);
  // The link of the picture has no words, hence the empty text. The script address may give no `a`
  // at all.
  expect([...page.querySelectorAll('a')].map((link) => [link.href, link.textContent])).toEqual([
    ['https://a.example/', 'web'],
    ['https://a.example/', ''],
  ]);
});

test.each([
  ['مرحبا بكم في عرضنا السنوي', 'fr', 'ar', 'rtl'],
  ['Wir sehen uns an, was in diesem Jahr gelungen ist, und was für das nächste zu tun ist.', 'fr', 'de', ''],
  ['Budget', 'fr', 'fr', ''],
  ['我们使用 React 和 TypeScript 开发前端应用，并用 PostgreSQL 保存数据', 'fr', 'zh', ''],
  [
    'The tenant pays the rent on the first day of each month to the landlord. يدفع المستأجر الإيجار في اليوم الأول من كل شهر إلى المالك.',
    'fr',
    'en',
    '',
  ],
  [
    'We answer in English, Deutsch, العربية, עברית, 中文 and Русский, and so we do for all of you.',
    'fr',
    'en',
    '',
  ],
])('slides that say "%s" are a deck in that language', async (words, otherwise, lang, dir) => {
  const slides = [{ shapes: shape({ at: [0, 0, 640, 72], lines: [words] }) }];
  const html = await pptxToDeckHtml(new Blob([pptxOf(slides)]), 'Deck');
  expect(parsed(inItsLanguage(html, otherwise)).documentElement).toMatchObject({ lang, dir });
});

test('words that stay on one line get the room beside them', async () => {
  // The box covers 10% to 20% of the width. Aligned left, it keeps its left edge and reaches to
  // the end of the slide, 90%. Centred, it grows evenly around 15% until it meets the left edge,
  // 30%. Aligned right, it keeps its right edge, 20%.
  const words = (align: string) =>
    shape({ at: [128, 0, 128, 72], lines: ['Harbour Studio'] })
      .replace('<a:bodyPr/>', '<a:bodyPr wrap="none"/>')
      .replace('lvl="0"', `lvl="0" algn="${align}"`);
  const page = await deckOf([{ shapes: words('l') + words('ctr') + words('r') }]);
  const places = boxesOf(page.querySelector('section')!)
    .slice(1)
    .map((box) => styleOf(box)!.split(';'));
  expect(places.map(([left, , width]) => [left, width])).toEqual([
    ['left:10%', 'width:90%'],
    ['left:0%', 'width:30%'],
    ['left:0%', 'width:20%'],
  ]);
});

test('pictures come along, on the slide and behind it; what only looks like a font loads nothing', async () => {
  const picture = (id: string) =>
    `<p:pic><p:blipFill><a:blip r:embed="${id}"/></p:blipFill><p:spPr><a:xfrm>${placeAt([0, 0, 64, 36])}</a:xfrm></p:spPr></p:pic>`;
  // A font name with a quote, a bracket and an address in it. Only its letters may reach the
  // style, so that it stays one quoted name and no `background` is parsed from it.
  const sly = `<a:latin typeface="x');background:url(//elsewhere.test/a"/>`;
  const words = shape({ at: [0, 0, 640, 36], lines: ['Hi'] }).replace('<a:r>', `<a:r><a:rPr>${sly}</a:rPr>`);
  const page = await deckOf(
    [
      {
        shapes: picture('own') + picture('gone') + words,
        ground: '<a:blipFill><a:blip r:embed="own"/></a:blipFill>',
        links: [
          ['own', 'image', '../media/a.png'],
          ['gone', 'image', '../media/b.png'],
        ],
      },
    ],
    PICTURE,
  );
  const slide = page.querySelector('section')!;
  expect(styleOf(slide)).toMatch(
    /^background-color:#fff;background-image:url\(data:image\/png;base64,[\w+/=]+\);background-size:cover;background-position:center;$/,
  );
  // One picture and not two: `gone` points to an entry that the archive lacks, and is left out
  // without failing the deck.
  expect([...page.images].map(({ src }) => src.slice(0, 22))).toEqual(['data:image/png;base64,']);
  const span = slide.querySelector('span')!;
  expect(styleOf(span)).toContain("font-family:'xbackgroundurlelsewheretesta',");
  expect(span.style.background).toBe('');
});

test('slides stay hidden, boxes turned and framed, pictures cut; what is left out is told', async () => {
  // A line of 12700 units is one point wide, and 1 / 960 of the width gives the 0.104cqw below.
  const line = (form: string) =>
    `<a:prstGeom prst="${form}"/><a:ln w="12700">${ACCENT.replace('accent1', 'dk1')}</a:ln>`;
  const framed = shape({ at: [0, 0, 64, 36], look: line('ellipse') });
  // Turns are counted in 60,000ths of a degree: 1,800,000 is 30 degrees.
  const turned = shape({ at: [0, 0, 64, 36], lines: ['Askew'] }).replace('<a:xfrm>', '<a:xfrm rot="1800000">');
  // `srcRect` cuts 66.667% from the left, so of 3 by 2 pixels 1 by 2 remain. The cut is made in
  // the picture itself, the mirroring only in its style.
  const picture = `<p:pic><p:blipFill><a:blip r:embed="own"/><a:srcRect l="66667"/></p:blipFill><p:spPr><a:xfrm flipH="1">${placeAt([0, 0, 64, 36])}</a:xfrm></p:spPr></p:pic>`;
  const links: TestSlide['links'] = [['own', 'image', '../media/a.png']];
  // The mock is never reset, so its calls add up: none for the first deck, then one more for a
  // connector, for an EMF drawing and for a film.
  const leftOut = vi.fn();
  const read = async (slides: TestSlide[]) =>
    parsed(await pptxToDeckHtml(new Blob([pptxOf(slides, PICTURE)]), 'Deck', leftOut));
  const page = await read([{ shapes: framed + turned + picture, links, isHidden: true }, { shapes: '' }]);
  expect([...page.querySelectorAll('section')].map((slide) => slide.hasAttribute('data-lx-skip'))).toEqual([
    true,
    false,
  ]);
  const [, rim, askew] = boxesOf(page.querySelector('section')!);
  expect(styleOf(rim)).toContain('border-radius:50%;border:0.104cqw solid #1c2321;');
  expect(styleOf(askew)).toMatch(/;transform:rotate\(30deg\)$/);
  expect(await sizeOf(page.images[0]!.src)).toEqual([1, 2]);
  expect(page.images[0]!.style.transform).toBe('scale(-1, 1)');
  expect(leftOut).not.toHaveBeenCalled();
  await read([{ shapes: shape({ at: [0, 0, 64, 0], look: line('straightConnector1') }) }]);
  expect(leftOut).toHaveBeenCalledOnce();
  await read([{ shapes: picture, links: [['own', 'image', '../media/drawing.emf']] }]);
  expect(leftOut).toHaveBeenCalledTimes(2);
  const film = '<p:nvPicPr><p:nvPr><a:videoFile/></p:nvPr></p:nvPicPr>';
  await read([{ shapes: picture.replace('<p:pic>', `<p:pic>${film}`), links }]);
  expect(leftOut).toHaveBeenCalledTimes(3);
});

test('a form that no block has is drawn as it is; with words it is a block that holds them', async () => {
  const star = (at: [number, number, number, number], lines: string[]) =>
    shape({ at, lines, look: `<a:prstGeom prst="star5"/>${ACCENT}` }).replace('<a:xfrm>', '<a:xfrm flipV="1">');
  const shapes = star([0, 0, 64, 36], ['']) + star([64, 0, 64, 36], ['Best']);
  const page = parsed(await pptxToDeckHtml(new Blob([pptxOf([{ shapes }])]), 'Deck'));
  const [drawn, block] = boxesOf(page.querySelector('section')!).slice(-2);
  // The fill belongs to the path. As a background of the box it would show as a rectangle behind
  // the star.
  expect(styleOf(drawn)).not.toContain('background');
  expect(drawn!.querySelector('svg')!.style.transform).toBe('scale(1, -1)');
  expect(drawn!.querySelector('path')!.outerHTML).toMatch(/^<path d="M32,0 .*Z" fill="#0c716b"/);
  expect([block!.textContent, block!.querySelector('svg')]).toEqual(['Best', null]);
});

// Halves round up: shade 50% takes 51, 102 and 153 to 26, 51 and 77, which is #1a334d. Alpha
// leaves the colour as it is, and the answer is in small letters.
test.each([
  ['#ffffff', '<a:lumMod val="75000"/>', '#bfbfbf'],
  ['#000000', '<a:lumMod val="50000"/><a:lumOff val="50000"/>', '#808080'],
  ['#0C716B', '<a:alpha val="20000"/>', '#0c716b'],
  ['#ff0000', '<a:tint val="50000"/>', '#ff8080'],
  ['#336699', '<a:shade val="50000"/>', '#1a334d'],
])('%s with %s is %s', (colour, changes, expected) => {
  // The prefix has to be declared, or the XML parser would answer with an error document.
  const root = new DOMParser().parseFromString(`<a xmlns:a="a">${changes}</a>`, 'text/xml').documentElement;
  expect(adjustColor(colour, [...root.children])).toBe(expected);
});

test('each page of a PDF file is a picture with its words; a very tall one is still drawn', async () => {
  const file = pdfOf([pdfLine('Boats & piers'), '']);
  const page = parsed(await pdfToDeckHtml(new Blob([file]), 'Boats'));
  const [first, second] = page.images;
  expect(first!.nextElementSibling!.outerHTML).toBe('<p class="sv-hidden-text">Boats &amp; piers</p>');
  expect(second!.nextElementSibling).toBeNull();
  // A page of 595 by 842 is scaled by 1600 / 595, which makes it 2264 high.
  expect(await sizeOf(first!.src)).toEqual([1600, 2264]);

  // Both boxes are written with eleven characters, so the byte offsets inside the PDF stay right.
  // Here the height sets the scale: 8000 / 9000 makes 99 wide into 88.
  const tall = new TextDecoder('latin1')
    .decode(pdfOf([pdfLine('Scroll')]))
    .replace('0 0 595 842', '0 0 99 9000');
  const [scroll] = parsed(await pdfToDeckHtml(new Blob([tall]), 'Scroll')).images;
  expect(await sizeOf(scroll!.src)).toEqual([88, 8000]);
});

test('a Word file is a document page, unless nothing stands in it', async () => {
  const paragraph = (words: string) => `<w:p><w:r><w:t>${words}</w:t></w:r></w:p>`;
  const page = parsed(await docxToDocHtml(new Blob([docxOf(paragraph('Dear Ben'))]), 'Letter'));
  expect(page.querySelector('[data-lx-doc] p')!.textContent).toBe('Dear Ben');
  await expect(docxToDocHtml(new Blob([docxOf(paragraph(' '))]), 'Letter')).rejects.toThrow('empty document');
  await expect(docxToDocHtml(new Blob(['no archive']), 'Letter')).rejects.toThrow();
});

// Line ends of Windows still part the blocks. Four signs make no heading, a heading must be alone
// in its block, and one line without a bullet turns the whole block into a paragraph.
test.each([
  ['# Plan\r\n\r\n- One\r\n* Two', '<h1>Plan</h1><ul><li>One</li><li>Two</li></ul>'],
  ['### a <b>\n\n#### b', '<h3>a &lt;b&gt;</h3><p>#### b</p>'],
  ['# a\nb\n\n- c\nd', '<p># a<br>b</p><p>- c<br>d</p>'],
])('the text %j', (text, expected) => {
  const body = parsed(textToDocHtml(text, 'Plan')).querySelector('[data-lx-doc-tab]')!;
  expect(body.innerHTML.replaceAll('\n', '')).toBe(expected);
});

test('a text without words is refused', () => {
  expect(() => textToDocHtml(' \n\n ', '')).toThrow('empty text');
});

test('a spreadsheet is a table for each sheet; delimited text keeps its letters and its zeros', async () => {
  const wide = Array.from({ length: 40 }, (_, at) => at);
  const book = { SheetNames: ['Costs', 'Empty', 'Q&A'], Sheets: {} as Record<string, object> };
  // A day is stored as a number with a format. The page must show 2026-01-15 and not 46037.
  const day = { t: 'n', v: 46_037, z: 'yyyy-mm-dd' };
  book.Sheets.Costs = utils.aoa_to_sheet([['Item', 'Cost'], [], ['Tents', day]]);
  book.Sheets.Empty = utils.aoa_to_sheet([]);
  book.Sheets['Q&A'] = utils.aoa_to_sheet([wide]);
  const file = new File([write(book, { type: 'array' })], 'a.xlsx');
  const page = parsed(await sheetToPageHtml(file, 'Fair'));
  // The empty sheet gets neither heading nor table, but still counts as a sheet, so the others
  // keep their names as headings.
  expect([...page.querySelectorAll('h1, h2')].map((heading) => heading.textContent)).toEqual([
    'Fair',
    'Costs',
    'Q&A',
  ]);
  const [costs, questions] = page.querySelectorAll('.sv-sheet');
  expect(costs!.querySelector('tbody')!.innerHTML).toBe(
    '<tr><th>Item</th><th>Cost</th></tr><tr><td>Tents</td><td>2026-01-15</td></tr>',
  );
  // 40 columns are cut to 30.
  expect(questions!.querySelectorAll('th')).toHaveLength(30);

  // The ending is in capitals and the delimiter is a semicolon; both must be recognised. A single
  // sheet gets no heading of its own.
  const csv = parsed(await sheetToPageHtml(new File(['Name;Code\nZoë;00123'], 'a.CSV'), 'Codes'));
  expect([...csv.querySelectorAll('td')].map((cell) => cell.textContent)).toEqual(['Zoë', '00123']);
  expect(csv.querySelector('h2')).toBeNull();
  await expect(sheetToPageHtml(new File([''], 'a.csv'), '')).rejects.toThrow('empty sheet');
});

test('a model on this computer is told what Word and PDF files say', async () => {
  const table = '<w:tbl><w:tr><w:tc><w:p><w:r><w:t>Tents</w:t></w:r></w:p></w:tc></w:tr></w:tbl>';
  const letter = docxOf(`<w:p><w:r><w:t>Dear</w:t><w:br/><w:t>Ben</w:t></w:r></w:p>${table}`);
  expect(await extractLocalText(new Blob([letter]), 'Letter.DOCX')).toBe('Dear\nBen\nTents');
  const pages = pdfOf([pdfLine('One'), pdfLine('Two')]);
  expect(await extractLocalText(new Blob([pages]), 'a.pdf')).toBe('One\n\nTwo');
  // A form field that is filled in. Its value is no part of the page's own text, but has to be
  // read along with it.
  const answer = '/Subtype/Widget/FT/Tx/T(name)/V(Ada Lee)/DA(/F1 32 Tf)/Rect[200 732 400 772]';
  const form = new TextDecoder('latin1')
    .decode(pdfOf([pdfLine('Name:')]))
    .replace('/Type/Page/', `/Type/Page/Annots[<</Type/Annot${answer}>>]/`);
  expect(await extractLocalText(new Blob([form]), 'form.pdf')).toMatch(/^Name: Ada Lee$/);
  // Other kinds of file, and one of 26 MiB, are answered with null and not with an error.
  expect(await extractLocalText(new Blob([pages]), 'a.txt')).toBeNull();
  expect(await extractLocalText(new Blob([new Uint8Array(26 * 2 ** 20)]), 'a.pdf')).toBeNull();
});
