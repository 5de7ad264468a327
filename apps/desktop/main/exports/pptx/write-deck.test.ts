/*
 * Writes whole presentations from made-up captured pages and looks at what comes out. Small
 * builders make runs, paragraphs and texts, and `write` fills in the rest of each band before it
 * calls `writeComposedDeck`. Most tests unzip the file and read its parts as text: words, links,
 * list numbers and sounds. One has LibreOffice turn the deck into a PDF and measures where the
 * words are drawn, and it is skipped where that program isn't installed.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import type { LiftedItem, LiftedParagraph, LiftedRun, LiftedText } from '#shared/exports/deck/composition.ts';
import { exportLog } from '../window/export-log.ts';
import type { CapturedBand } from './captured-deck.ts';
import { writeComposedDeck } from './write-deck.ts';

/**
 * All bands share this picture unless they bring their own, which is why a file with two slides
 * can be expected to hold just one.
 */
const DOT = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==',
  'base64',
);

const run = (text: string, look: Partial<LiftedRun> = {}): LiftedRun => ({
  text,
  size: 20,
  fontStack: 'Arial, sans-serif',
  color: '102030',
  ...look,
});
const line = (runs: LiftedRun[], look: Partial<LiftedParagraph> = {}): LiftedParagraph => ({
  runs,
  lineHeight: 30,
  ...look,
});

/**
 * Goes on counting across the tests. It is the layer too, so texts lie above one another in the
 * order in which they were made.
 */
let id = 0;
function textAt(
  x: number,
  y: number,
  w: number,
  paragraphs: LiftedParagraph[],
  more: Partial<LiftedText> = {},
): LiftedText {
  // Paragraphs count as one line each unless `more` says otherwise. The box is 30 high for each
  // line, so a text with a break in it has to give `lines: 2`.
  const lines = more.lines ?? paragraphs.length;
  return {
    kind: 'text',
    id: String(++id),
    layer: id,
    box: { x, y, w, h: 30 * lines },
    paragraphs,
    lines,
    ...more,
  };
}

function write(bands: (Partial<CapturedBand> & { items: LiftedItem[] })[], badge = false): Promise<Uint8Array> {
  // What a test doesn't care about: a band of 720 below a width of 1280, without boxes, motion or
  // links between texts and boxes.
  const band = { top: 0, height: 720, picture: DOT, boxes: [], motion: null, txToBox: {} };
  return writeComposedDeck(
    { title: 'A & B', lang: 'en', width: 1280, bands: bands.map((one) => ({ ...band, ...one })) },
    { fonts: { files: [], urls: [] }, badge, log: exportLog(() => {}) },
  );
}

const MATH = '<math xmlns="http://www.w3.org/1998/Math/MathML"><mi>x</mi><mo>=</mo><mn>2</mn></math>';

test('a presentation holds every word once, equations as equations, and no link but those of the web', async () => {
  // The second and third are no links of the web and have to be missing from the relations further
  // down, though their words stay.
  const links = [
    'https://a.example/?b="c"&d',
    'javascript:alert(1)',
    'file:///etc/passwd',
    'mailto:a@b.example',
    'tel:+49301234',
  ];
  const files = unzipSync(
    await write(
      [
        {
          items: [
            textAt(0, 0, 500, [line([run('⟦LXMATH:0⟧'), run(' <b>\u0007'), run('\n'), run('two')])], {
              lines: 2,
            }),
            textAt(0, 90, 500, [line([run('x = 2', { math: { mathml: MATH } })])]),
          ],
        },
        { items: [textAt(0, 0, 500, [line(links.map((link, at) => run(`link ${at}`, { link })))])] },
      ],
      true,
    ),
  );
  const slides = [1, 2].map((at) => strFromU8(files[`ppt/slides/slide${at}.xml`]!));
  const wordsOf = (xml: string) => [...xml.matchAll(/<a:t>([^<]*)</g)].map(([, text]) => text);
  // The first text only looks like a token of the equations. It keeps its words, but with an
  // invisible word joiner in it, so that no equation is put in its place. The control character is
  // gone, and the markup is escaped.
  expect(wordsOf(slides[0]!)).toEqual([
    '⟦\u2060LXMATH:0⟧',
    ' &lt;b&gt;',
    'two',
    'x = 2',
    'Made with ',
    'Lumivex',
  ]);
  expect(slides[0]!.match(/<m:oMath[ >]/g)).toHaveLength(1);
  expect(slides[0]!.match(/<a:br>/g)).toHaveLength(1);
  // Only targets outside the file have a `TargetMode` after them, so the layout and the picture
  // aren't caught here.
  const outside = [
    ...strFromU8(files['ppt/slides/_rels/slide2.xml.rels']!).matchAll(/Target="([^"]*)" TargetMode/g),
  ];
  // The quotes in the first address come back percent-encoded and its "&" escaped. The last one is
  // the link of the badge.
  expect(outside.map(([, target]) => target)).toEqual([
    'https://a.example/?b=%22c%22&amp;d',
    'mailto:a@b.example',
    'tel:+49301234',
    expect.stringContaining('lumivex'),
  ]);
  // The same picture is there once, and whatever a part refers to is in the file.
  expect(Object.keys(files).filter((name) => name.startsWith('ppt/media/'))).toHaveLength(1);
  for (const [name, bytes] of Object.entries(files)) {
    if (!name.endsWith('.rels')) continue;
    // The host is made up and serves only to resolve relative paths: from
    // "ppt/slides/_rels/slide1.xml.rels" the folder is "ppt/slides/", and "../media/a.png" leads
    // to "ppt/media/a.png".
    const folder = new URL(`http://file/${name.replace(/_rels\/[^/]*$/, '')}`);
    // Matches targets that end their tag, which leaves out those with a `TargetMode`. The name is
    // given as a list because a plain string would be split at its dots.
    for (const [, target] of strFromU8(bytes).matchAll(/Target="([^"]*)"\/>/g))
      expect(files).toHaveProperty([new URL(target!, folder).pathname.slice(1)]);
  }
});

test('a numbered list goes on counting after what lies between, and begins anew where the page does', async () => {
  const item = (level: number, number?: number) =>
    line([run('item')], {
      bullet: { ordered: Boolean(number), level, number, style: number ? 'upper-roman' : 'square' },
    });
  // The outer list counts 3, 4 and then jumps to 9, 10. So 4 still belongs to the list that starts
  // at 3, while 9 starts another. The inner item at the end begins with 1 again.
  const list = [item(0, 3), item(1), item(0, 4), item(1, 1), item(0, 9), item(0, 10), item(1, 1)];
  const files = unzipSync(await write([{ items: [textAt(100, 0, 500, list)] }]));
  const xml = strFromU8(files['ppt/slides/slide1.xml']!);
  // An item that starts at 1 has no `startAt`, so the bare end of its tag is matched and read as
  // "1".
  expect(
    [...xml.matchAll(/startAt="(\d+)"|char="(.)"|(romanUcPeriod"\/)/g)].map(
      (found) => found[1] ?? found[2] ?? '1',
    ),
  ).toEqual(['3', '▪', '3', '1', '9', '9', '1']);
});

/**
 * Where the program is missing, `spawnSync` gives a status of null and doesn't throw, so the test
 * is skipped.
 */
const hasOffice = spawnSync('soffice', ['--version']).status === 0;

test.skipIf(!hasOffice)(
  'LibreOffice draws the words where the page had them',
  { timeout: 120_000 },
  async () => {
    const dot = { ordered: false, level: 0, style: 'disc' };
    const pptx = await write([
      {
        items: [
          textAt(100, 100, 90, [line([run('Heading', { size: 60 })], { lineHeight: 30 })]),
          textAt(100, 200, 500, [line([run('first'), run('\n'), run('second')], { lineHeight: 44 })], {
            lines: 2,
          }),
          textAt(200, 400, 300, [
            line([run('one')], { bullet: dot }),
            line([run('inner')], { bullet: { ...dot, level: 1 }, indent: 40 }),
            line([run('large', { size: 40 })], { lineHeight: 60, spaceBefore: 20 }),
          ]),
          textAt(700, 100, 38, [line([run('right')], { align: 'right' })]),
          textAt(700, 300, 100, [line([run('turned')])], { rotation: 90 }),
        ],
      },
    ]);
    const folder = mkdtempSync(join(tmpdir(), 'lx-office-'));
    try {
      writeFileSync(join(folder, 'deck.pptx'), pptx);
      // A settings folder of its own keeps the run apart from the user's profile and from an
      // office that is already open.
      const settings = `-env:UserInstallation=file://${folder}/settings`;
      execFileSync('soffice', [
        settings,
        '--headless',
        '--convert-to',
        'pdf',
        '--outdir',
        folder,
        join(folder, 'deck.pptx'),
      ]);
      const pdf = await getDocument({ data: new Uint8Array(readFileSync(join(folder, 'deck.pdf'))) }).promise;
      const { items } = await (await pdf.getPage(1)).getTextContent();
      // A PDF measures in points from the bottom of the page, the boxes in pixels from the top.
      // Dividing by 0.75 gives pixels, and taking the height from 720 turns the axis round.
      const places = new Map(
        items.flatMap((item) =>
          'str' in item
            ? [[item.str, { x: item.transform[4] / 0.75, y: 720 - item.transform[5] / 0.75 }] as const]
            : [],
        ),
      );
      // Letters of Arial stand 0.35 of their size below the middle of their line.
      const expected: [string, number, number][] = [
        ['Heading', 100, 115 + 0.35 * 60],
        ['first', 100, 222 + 7],
        ['second', 100, 266 + 7],
        ['one', 200, 415 + 7],
        ['inner', 240, 445 + 7],
        ['large', 200, 480 + 30 + 14],
        ['right', 700, 115 + 7],
        ['turned', 750 - 7, 265],
      ];
      // "turned" shows the sum at its hardest: its box has its middle at 750, 315 and is 100 wide.
      // After a quarter turn clockwise the word begins 50 above that, at 265, and its baseline
      // lies 7 to the left, at 743.
      for (const [word, x, y] of expected) {
        const place = places.get(word);
        // The distance may be up to 2 pixels, as letters are not placed to the exact pixel.
        expect(Math.hypot(place!.x - x, place!.y - y), `${word} at ${place!.x}, ${place!.y}`).toBeLessThan(2);
      }
    } finally {
      // Runs after a failure too, so no folder stays behind.
      rmSync(folder, { recursive: true, force: true });
    }
  },
);

// The second slide has no motion, so its relations must not name the sound, although both slides
// are in the same file.
test('a slide brings the sounds that its motion makes, and no others', async () => {
  const motion = { transition: 'fade sound:chime', top: 0, boxes: [] };
  const files = unzipSync(await write([{ items: [], motion }, { items: [] }]));
  const sounds = Object.keys(files).filter((name) => name.endsWith('.wav'));
  expect(sounds).toHaveLength(1);
  // Every WAV file begins with these four letters, so the part holds real sound and not just the
  // name.
  expect(strFromU8(files[sounds[0]!]!.slice(0, 4))).toBe('RIFF');
  const relations = [1, 2].map((slide) => strFromU8(files[`ppt/slides/_rels/slide${slide}.xml.rels`]!));
  expect(relations.map((text) => text.includes('.wav'))).toEqual([true, false]);
});
