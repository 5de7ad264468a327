/*
 * Checks which faces are chosen to travel in an export and which font name a written run gets.
 * Most tests turn stacks and texts into a demand, build small fonts from short names such as "A
 * 400i", pass both to the selection and compare the faces as plain strings. The last test uses the
 * program's own typefaces instead, and hands the results to an outside checker where one is
 * installed.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { TYPEFACES } from '#shared/page/typefaces.ts';
import { cmapCoverage } from './cmap.ts';
import { addFontDemand, type FamilyNames, type FontDemand } from './font-demand.ts';
import { webSafeFont } from './run-font.ts';
import { type EmbeddedFace, embeddableFontsFor, selectEmbeddableFonts } from './select-faces.ts';
import { sfntTables } from './sfnt.ts';
import { staticFaces } from './shipped-faces.ts';
import { type TestFace, testFace } from './test-faces.ts';

/**
 * The map of spelled names is thrown away here; only the test that fetches families needs to keep
 * one.
 */
function demandOf(texts: Record<string, string>): FontDemand {
  const demand: FontDemand = new Map();
  for (const [stack, text] of Object.entries(texts)) addFontDemand(demand, stack, text, new Map());
  return demand;
}

const named = (faces: EmbeddedFace[]) =>
  faces.map(({ family, bold, italic }) => family + (bold ? ' bold' : '') + (italic ? ' italic' : ''));

/** "A 400i" is an italic face of the family A. */
const faceOf = (name: string, face: TestFace = {}) => {
  // The first group is greedy, so "Open Sans 400" gives the family "Open Sans". A name without a
  // weight doesn't match, and the destructuring throws.
  const [, family, weight, italic] = /^(.*) (\d+)(i?)$/.exec(name)!;
  return testFace({ family, weight: Number(weight), italic: Boolean(italic), ...face });
};

// With a limit of 3: a lone bold is dropped, since its family has no regular face; 700 beats 600
// for the one bold place; B is the fourth face and is cut off; C is in no demand, while "b"
// answers the demand for B and keeps its own spelling.
test.each([
  ['A 700', []],
  ['A 400, A 700i, A 600, A 700', ['A', 'A bold italic', 'A bold']],
  ['A 700, A 400, A 400i, B 400', ['A bold', 'A', 'A italic']],
  ['C 400, b 400', ['b']],
])('of the files %s these travel: %j', async (files, faces) => {
  const demand = demandOf({ '"A", serif': 'ab', B: 'abc' });
  expect(
    named(
      await selectEmbeddableFonts(
        files.split(', ').map((name) => faceOf(name)),
        demand,
        3,
      ),
    ),
  ).toEqual(faces);
});

// All three weights compete for the regular place, at distances 100, 0 and 100 from 400. In the
// second case the 400 draws two of three letters, 0.67 and so under the 0.9 that is needed, and
// the next candidate is taken.
test('the weight nearest to the usual one travels, unless it lacks the letters', async () => {
  const weightsOf = async (files: Uint8Array[]) => {
    const faces = await selectEmbeddableFonts(files, demandOf({ A: 'abc' }));
    // The weight class lies 4 bytes into OS/2. Reading from `data.buffer` works only while `data`
    // begins where its buffer begins.
    return faces.map(({ data }) =>
      new DataView(data.buffer).getUint16(sfntTables(data).get('OS/2')!.offset + 4),
    );
  };
  expect(await weightsOf([faceOf('A 300'), faceOf('A 400'), faceOf('A 500')])).toEqual([400]);
  expect(await weightsOf([faceOf('A 300'), faceOf('A 400', { text: 'ab' })])).toEqual([300]);
});

// The number is how many characters the result draws, null when no face comes back. Five means the
// whole font travelled; three means ы and ю, which nobody asked for, were cut away. The variable
// face at 100 is 300 from the usual weight, where at most 100 is allowed, and 21 MiB is over the
// limit of 20.
test.each([
  ['may not travel', { fsType: 2 }, null],
  ['is of dots only', { fsType: 0x200 }, null],
  ['may only travel whole', { fsType: 0x108, text: 'abcыю' }, 5],
  ['may travel for reading', { fsType: 4, text: 'abcыю' }, 3],
  ['would be drawn in hairlines', { variable: 100 }, null],
  ['is variable, and regular by itself', { variable: 400 }, 3],
  ['is too large', { extra: { wide: new Uint8Array(21 * 2 ** 20) } }, null],
])('a face that %s', async (_, face, characters) => {
  const [found] = await selectEmbeddableFonts([faceOf('A 400', face)], demandOf({ A: 'abc' }));
  expect(found ? cmapCoverage(found.data).size : null).toBe(characters);
});

// What no file of the family draws is taken out of the need first, so A is measured against "ab"
// alone and not as 2 of 5. For B nothing remains, and it is passed over.
test('a typeface travels with the letters that it has, though the page has others that it lacks', async () => {
  const faces = await selectEmbeddableFonts(
    [faceOf('A 400'), faceOf('B 400')],
    demandOf({ A: 'ab日本語', B: '日' }),
  );
  expect(named(faces)).toEqual(['A']);
});

// The Arabic letters make the second file the one whose rules are kept, and the result isn't cut
// down: 5 Latin and 4 Arabic characters make 9. When only Latin is asked for, no file is chosen
// for its rules and GSUB is gone.
test('letters that join keep the rules of their script, and have the letters of the other files beside them', async () => {
  const rules = { GSUB: new Uint8Array([1, 2, 3]) };
  const files = [faceOf('A 400', { text: 'abcde' }), faceOf('A 400', { text: 'سلام', extra: rules })];
  const [arabic] = await selectEmbeddableFonts(files, demandOf({ A: 'abسلام' }));
  expect(sfntTables(arabic!.data).get('GSUB')).toMatchObject({ length: 3 });
  expect(cmapCoverage(arabic!.data).size).toBe(9);
  const [latin] = await selectEmbeddableFonts(files, demandOf({ A: 'ab' }));
  expect(sfntTables(latin!.data).has('GSUB')).toBe(false);
});

test('families that the page did not load can be fetched, and no failure ends the export', async () => {
  const log = { warn: vi.fn() };
  const demand: FontDemand = new Map();
  const names: FamilyNames = new Map();
  for (const stack of ["'Open Sans', serif", 'A', 'opensans']) addFontDemand(demand, stack, 'abc', names);
  const missing = vi.fn(async () => [faceOf('Open Sans 400'), faceOf('A 400')]);
  const files = [faceOf('A 400')];
  // The first and third stacks share one key, so one name is asked for, in its first spelling. The
  // fetched A isn't added again, because only the lacking families are chosen from what was
  // fetched.
  expect(named(await embeddableFontsFor(files, demand, names, ['//f'], { log, missing }))).toEqual([
    'A',
    'Open Sans',
  ]);
  expect(missing).toHaveBeenCalledWith(['Open Sans'], ['//f']);

  // A failed fetch costs only the fetched families; the faces already found are still returned.
  missing.mockRejectedValueOnce(new Error('offline'));
  expect(named(await embeddableFontsFor(files, demand, names, [], { log, missing }))).toEqual(['A']);
  expect(log.warn.mock.lastCall![0]).toMatch(/^\[page-export\] static font fetch skipped.*offline/);

  const damaged = testFace({
    family: 'A',
    extra: { cmap: new Uint8Array([0, 0, 0, 1, 0, 3, 0, 1, 0, 0, 0, 12, 0, 4, 0, 0]) },
  });
  // Copied, so that the buffer itself ends with the 16 bytes of `cmap` and a read beyond them
  // can't find other data.
  const last = new Uint8Array(damaged.subarray(0, sfntTables(damaged).get('cmap')!.offset + 16));
  expect(await embeddableFontsFor([last], demand, names, [], { log })).toEqual([]);
});

test.each([
  ['"Open Sans", serif', 'Open Sans'],
  ['Georgia', 'Georgia'],
  ['-apple-system, BlinkMacSystemFont, sans-serif', 'Arial'],
  ['ui-monospace, monospace', 'Courier New'],
  ['serif', 'Times New Roman'],
  ['"Fira Mono"', 'Courier New'],
  ['Lora, "Times New Roman", serif', 'Times New Roman'],
  ['Lora', 'Arial'],
  ['"Liberation Serif", system-ui, sans-serif', 'Liberation Serif'],
  // Only Apple's computers have it, and Word elsewhere knows nothing like it.
  ['"Helvetica Neue", Helvetica, Arial, sans-serif', 'Arial'],
  [' , serif', undefined],
])('a run in %s asks for %s', (stack, font) => {
  // Only the first family can be answered by its own name, which is why Helvetica in second place
  // doesn't help "Helvetica Neue". Otherwise the last generic name decides, then "mono" within the
  // first family, and Arial is what remains.
  expect(webSafeFont(stack, new Set(['opensans']))).toBe(font);
});

function canCheckFonts(): boolean {
  try {
    // Throws when the program is missing or fails. Its output is a Buffer, which counts as true
    // even when empty.
    return Boolean(execFileSync('ots-sanitize', ['--version']));
  } catch {
    return false;
  }
}

test("the program's own typefaces travel in regular and bold", async ({ skip }) => {
  const names = ['inter-latin', 'inter-cyrillic', 'jetbrains-mono-latin', 'caveat-latin'];
  const loaded = [...names, 'fraunces-latin', 'source-serif-4-latin', 'space-grotesk-latin'].map(
    (name) => `http://d-1.localhost/static/fonts/${name}-wght-normal.woff2`,
  );
  const files = (await Promise.all(loaded.map(staticFaces))).flatMap((faces) => faces!);
  const words = Object.fromEntries(Object.keys(TYPEFACES).map((family) => [family, 'Hi']));
  // Inter's text needs both its Latin and its Cyrillic file, so its faces must be joined from the
  // two.
  const faces = await selectEmbeddableFonts(files, demandOf({ ...words, Inter: 'Hi, Пётр' }));
  expect(named(faces).sort()).toEqual(
    Object.keys(TYPEFACES)
      .flatMap((family) => [family, `${family} bold`])
      .sort(),
  );
  expect(await staticFaces('https://b.example/fonts/roboto-latin-wght-normal.woff2')).toBe(null);
  // Skipping ends the test at this point, after the choice of faces has been checked.
  if (!canCheckFonts()) skip('ots-sanitize is not installed');
  const folder = mkdtempSync(join(tmpdir(), 'faces-'));
  try {
    for (const { data } of faces) {
      writeFileSync(join(folder, 'face.ttf'), data);
      // Fails for a font that a browser would refuse.
      execFileSync('ots-sanitize', [join(folder, 'face.ttf')]);
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});
