/*
 * Exports small HTML pages through a running export service and checks the presentations that come
 * back. Each test puts a page under a path of its own; slidesOf then asks for the file, unzips it
 * and reads words, background picture and markup out of each slide. All tests share one service,
 * which is started before the first and ended after the last.
 */
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startExports, type TestExports } from '../test-exports.ts';

let exports: TestExports;
// The void keeps the assigned value from being the hook's result, since Vitest would run a
// returned function as a teardown.
beforeAll(async () => void (exports = await startExports()));
afterAll(() => exports.end());

interface Slide {
  /**
   * One entry for each run of text, so a sentence with a bold word is spread over several.
   */
  words: string[];
  /** The picture behind all. */
  picture: Uint8Array | undefined;
  xml: string;
}

/**
 * Slides are counted first and then fetched by number, because the order of names in an archive
 * needn't be that of the slides: slide10 may come before slide2.
 */
async function slidesOf(path: string, html: string): Promise<Slide[]> {
  exports.put(path, html);
  const files = unzipSync(await exports.file(path, { format: 'pptx' }));
  const count = Object.keys(files).filter((name) => /^ppt\/slides\/slide\d+\.xml$/.test(name)).length;
  return Array.from({ length: count }, (_, at) => {
    const xml = strFromU8(files[`ppt/slides/slide${at + 1}.xml`]!);
    const relations = strFromU8(files[`ppt/slides/_rels/slide${at + 1}.xml.rels`]!);
    // Only the first picture is looked up, as the one at the back is written first. Without a
    // picture the id is undefined, no relation matches, and the slide's picture ends up undefined
    // too.
    const id = /<p:pic>.*?r:embed="(\w+)"/s.exec(xml)?.[1];
    const target = new RegExp(`<Relationship [^>]*Id="${id}"[^>]*>`).exec(relations)?.[0];
    // Targets are relative to the folder of the slides, so what follows the ../ is a path within
    // ppt.
    const name = /Target="\.\.\/([^"]+)"/.exec(target ?? '')?.[1];
    return {
      words: [...xml.matchAll(/<a:t>([^<]*)<\/a:t>/g)].map(([, text]) => text!),
      picture: files[`ppt/${name}`],
      xml,
    };
  });
}

/**
 * The class lined gives words an underline, a shadow and an arrow before them, all of which would
 * show in the background picture if they were left behind.
 */
const deck = (slides: string[]) =>
  `<!doctype html><html lang="en"><title>Deck</title><link rel="stylesheet" href="/static/presentation/presentation-widget.css">
  <style>.lined { text-decoration: underline; text-shadow: 2px 2px red } .lined::before { content: "→"; display: inline-block; text-shadow: none }</style>
  <div data-lx-visual="presentation@v1" data-lumivex-presentation>${slides.join('')}</div>`;
const slide = (boxes: string, attributes = '') =>
  `<section data-lumivex-slide data-lumivex-canvas ${attributes}>${boxes}</section>`;
const box = (place: string, content: string, attributes = '') =>
  `<div data-lumivex-box ${attributes} style="${place}">${content}</div>`;

const DOT = 'data:image/gif;base64,R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';
const LEFT = 'left:5%;top:10%;width:40%;height:70%';
const RIGHT = 'left:55%;top:10%;width:40%;height:70%;background:#fde';

// The first and the third slide have the same boxes, one with words and one without, so their
// backgrounds can be compared. The skipped one between them must not appear.
test('a deck keeps its slides; their words can be edited, and are not in the pictures behind them', async () => {
  const [first, second, ...more] = await slidesOf(
    'Deck.html',
    deck([
      slide(
        box(LEFT, '<p class="lined">Some <b>words</b></p>') + box(RIGHT, '<ul><li>One</li><li>Two</li></ul>'),
      ),
      slide(box(LEFT, 'Hidden'), 'data-lx-skip'),
      slide(`${box(LEFT, '<p class="lined"></p>')}${box(RIGHT, '')}<aside data-lumivex-notes>Notes</aside>`),
    ]),
  );
  expect(more).toEqual([]);
  // Words are joined before the comparison, as the bold one is a run of its own.
  expect(first!.words.join('').replace(/\s+/g, ' ')).toBe('Some wordsOneTwo');
  expect(second!.words).toEqual([]);
  // Guards the comparison below, which two empty pictures would pass as well.
  expect(second!.picture!.length).toBeGreaterThan(1000);
  // Equal to the byte: neither letters nor underline, shadow, arrow or bullets have stayed in the
  // first picture.
  expect(Buffer.compare(first!.picture!, second!.picture!)).toBe(0);
});

test('a box that moves is a picture of its own with its words on it, and lies where it lay', async () => {
  const moving = 'data-lx-anim="fade-in click"';
  const [only] = await slidesOf(
    'Moving.html',
    deck([
      slide(
        box(RIGHT, `<p>Moves</p><img src="${DOT}" alt="A red dot" width="40" height="40">`, moving) +
          box(LEFT, `<img src="${DOT}" alt="Another one" width="40" height="40">`) +
          box('left:60%;top:20%;width:9%;height:9%;background:red', '<p>Still</p>'),
        'data-lx-transition="fade"',
      ),
    ]),
  );
  // The still image is part of the page's picture and passes its description on to it; the moving
  // box carries its own.
  expect([...only!.xml.matchAll(/name="([^"]*)" descr="([^"]*)"/g)].map(([, ...said]) => said)).toEqual([
    ['Page', 'Another one'],
    [expect.stringMatching(/^lx-motion-/), 'A red dot'],
  ]);
  // Shapes come in the order in which they lie over each other, and those without a name are
  // dropped.
  const shapes = [...only!.xml.matchAll(/<p:cNvPr id="\d+" name="([^"]*)"/g)].map(([, name]) => name!);
  const [ground, picture, words, card, still] = shapes.filter(Boolean);
  expect([ground, picture, words]).toEqual([
    'Page',
    expect.stringMatching(/^lx-motion-/),
    expect.stringMatching(/^lx-motion-/),
  ]);
  expect([card, still]).toHaveLength(2);
  // The still box comes later in the page and covers part of the moving one, so its words have to
  // be written later too.
  expect(only!.xml.indexOf('Moves')).toBeLessThan(only!.xml.indexOf('Still'));
  expect(only!.xml).toContain('<p:timing');
  expect(only!.xml).toContain('<p:fade');
});

// Three blocks of 400 pixels: each is expected whole on a slide, heading and words together.
test('a page is cut between its blocks', async () => {
  const parts = [1, 2, 3].map(
    (part) =>
      `<section style="height:400px;border:1px solid"><h2>Part ${part}</h2><p>Words of ${part}</p></section>`,
  );
  const slides = await slidesOf(
    'Parts.html',
    `<!doctype html><title>Parts</title><body style="margin:0">${parts.join('')}`,
  );
  expect(slides.map(({ words }) => words)).toEqual(
    [1, 2, 3].map((part) => [`Part ${part}`, `Words of ${part}`]),
  );
});

test('a button and a picture lead where they did, and the button isn’t underlined for it', async () => {
  const link = (look: string) =>
    `<p><a href="https://example.com/" style="text-decoration:${look}">Go on</a></p>`;
  const drawn = '<svg width="200" height="100"><rect width="200" height="100" fill="red"/></svg>';
  const logo = `<a href="https://a.example/">${drawn}</a>`;
  // As in a deck that was a PowerPoint file.
  const placed = `<div style="position:absolute;left:640px;top:360px"><a href="https://b.example/" style="display:contents">${drawn}</a></div>`;
  // The four links become four shapes in this order: a plain one, an underlined one, a drawing in
  // the flow and a drawing placed by position.
  const [only] = await slidesOf(
    'Links.html',
    `<!doctype html><title>Links</title>${link('none')}${link('underline')}${logo}${placed}`,
  );
  // What stands before the first shape is cut off.
  const [button, line, picture, other] = only!.xml.split('<p:sp>').slice(1);
  // The link belongs to the shape and occurs once; on the words as well, it would have them
  // underlined.
  expect(button).toMatch(/<p:cNvPr [^>]*><a:hlinkClick /);
  expect(button!.match(/hlinkClick /g)).toHaveLength(1);
  expect(line).toMatch(/<a:rPr [^>]* u="sng".*<a:hlinkClick /);
  // A linked picture gets a fully transparent shape that takes the click.
  expect(picture).toMatch(/<p:cNvPr [^>]*><a:hlinkClick .*<a:alpha val="0"/);
  const [, across, wide, high] = /off x="(\d+)" y="\d+"\/><a:ext cx="(\d+)" cy="(\d+)"/
    .exec(other!)!
    .map(Number);
  // Ratios don't depend on the scale of the slide: 640 / 200 is 3.2, and 200 / 100 is 2.0. The
  // link itself has no box because of display:contents, so these numbers must come from the
  // drawing.
  expect([across! / wide!, wide! / high!].map((share) => share.toFixed(1))).toEqual(['3.2', '2.0']);
});

// Markup with text isn't enough, since its only paragraph is hidden.
test('a page on which there is nothing to see is refused', async () => {
  exports.put('Empty.html', '<!doctype html><title>Empty</title><p hidden>Nothing</p>');
  expect(await exports.ask('Empty.html', { format: 'pptx' })).toMatchObject({ status: 422 });
});
