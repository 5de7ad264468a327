/*
 * Tries out the way from a kit's page to a finished deck or document: single functions on small
 * kits made here, the shipped kits as a whole, and the routes on a real temporary folder. Decks
 * are built with `face`, filled, and read back with `slidesOf`, whose lines name the layout that
 * was taken and the words on it. The route tests send their wishes through `callOf` and look at
 * what lies in `root` afterwards. `words` and `KIT` must stand above the `test.each` table, which
 * uses them while the module loads.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeckSlideWords } from '#shared/page/making/kit-request.ts';
import { mirroredBoxes } from '#shared/page/slide-operations.ts';
import type { LocalApiAnswer } from '../local-api/answers.ts';
import { readCall } from '../local-api/api-call.ts';
import { elementsIn, parsePage, textOf } from '../page-writing/source/page-tree.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { PageVersions } from '../workspace/page-versions.ts';
import { markDocDesign, nameKitDeck, rescopeKitAssets } from './kit-markup.ts';
import { fromKitRoutes, type SentKitSeed, shippedKitAnswer } from './kit-routes.ts';
import { themedSeed, themeOptions } from './kit-theme.ts';
import { cleanDeckWords, cleanOutline, cleanSkHints } from './kit-words.ts';
import { reflowDeck } from './reflow-deck.ts';
import { plainSeed, SHIPPED_SLUGS, shippedKit, shippedKits } from './shipped-kits.ts';
import { sizeFor } from './slots.ts';
import { kitStartPage } from './start-page.ts';

/** "cover: title/text" is a slide with that role and these slots; "h1" is a heading without a slot. */
function face(...slides: string[]): string {
  const sections = slides.map((slide, at) => {
    // "cover: label/title" gives the role "cover" and two slots. "heading/text" has no colon, so
    // its role is undefined and the slide gets no role attribute.
    const [, role, slots = ''] = /^(?:(\w+): ?)?(.*)$/.exec(slide)!;
    const places = slots.split('/').filter(Boolean);
    const boxes = places.map((slot) => {
      // Slots without an entry here, such as "label" and "text", are paragraphs.
      const tag = { title: 'h1', heading: 'h2', h1: 'h1' }[slot] ?? 'p';
      // The style mixes a variable of the kit's own with a plain colour, so that a test can see
      // the first go and the second stay.
      const marks = slot === 'h1' ? '' : ` data-lx-sk data-lx-sk-role="${slot}" style="--sk-l:9;color:red"`;
      return `<div data-lumivex-box id="b${at}"><${tag}${marks}></${tag}></div>`;
    });
    const says = role ? ` data-slide-role="${role}"` : '';
    // The class carries the slide's place in the kit. It survives the filling, and so tells which
    // layout a finished slide came from.
    return `<section data-lumivex-slide${says} class="s${at}">${boxes.join('')}</section>`;
  });
  return `<html><head><title>Kit</title><style data-lx-sk-css>x</style></head><body><main>${sections.join('')}</main></body></html>`;
}

const words = (title: string, ...texts: string[]): DeckSlideWords => ({ role: 'content', title, texts });

/** Each slide as "look: text|text", where "?" begins a hint and " / " a new line. */
function slidesOf(html: string): string[] {
  // Line breaks are replaced before parsing, since the text of an element wouldn't show them.
  return elementsIn(parsePage(html.replaceAll('<br>', ' / ')), '[data-lumivex-slide]').map((slide) => {
    // An element with neither text nor hint gives an empty part, so a place left over in the
    // layout shows up as a stray "|".
    const lines = elementsIn(slide, 'h1, h2, p, li').map(
      (el) => textOf(el) || (el.attribs['data-lx-placeholder'] ? `?${el.attribs['data-lx-placeholder']}` : ''),
    );
    return `${slide.attribs.class}: ${lines.join('|')}`;
  });
}

/**
 * The layouts are s0 to s4 in the expected lines below: s2 has room for one text beside its
 * heading, s3 for two.
 */
const KIT = face(
  'cover: label/title/text',
  'section: title',
  'heading/text',
  'heading/text/text',
  'closing: title',
);

// Each case has a name, a kit, the slides to bring in, and the lines expected from `slidesOf`.
// Room decides for plain content: one text goes to s2, two go to s3. With three, the last two
// share a place in s3; four become one list in s2. The first slide takes the cover even when its
// role is "content", unless its role has a layout of its own.
test.each<[string, string, DeckSlideWords[], string[]]>([
  [
    'each slide gets the layout with room for its texts',
    KIT,
    [words('A'), words('B', 'b'), words('C', 'c', 'd')],
    ['s0: A', 's2: B|b', 's3: C|c|d'],
  ],
  [
    'roles have layouts of their own',
    KIT,
    [
      { ...words('A'), role: 'section' },
      { ...words('B'), role: 'closing' },
      { ...words('C'), role: 'cover' },
    ],
    ['s1: A', 's4: B', 's0: C'],
  ],
  [
    'one text too many joins the last',
    KIT,
    [words('A'), words('B', 'b', 'c', 'd')],
    ['s0: A', 's3: B|b|c / d'],
  ],
  [
    'many texts are one list',
    KIT,
    [words('A'), words('B', 'b', 'c', 'd', 'e')],
    ['s0: A', 's2: B|b / c / d / e'],
  ],
  ['without a title the first line is it', KIT, [words('A'), words('', 'B\nb', 'c')], ['s0: A', 's3: B|b|c']],
  [
    'what is still to write is a hint',
    KIT,
    [words('A'), { ...words('B', 'b'), holds: 'more' }],
    ['s0: A', 's3: B|b|?more'],
  ],
  [
    'notes and the mark of a hidden slide stay',
    face('cover: title'),
    [{ ...words('A'), notes: 'N', isSkipped: true }],
    ['s0: A'],
  ],
  [
    'a kicker without a place is a text',
    face('cover: title/text'),
    [{ ...words('A', 'a'), kicker: 'K' }],
    ['s0: A|K / a'],
  ],
  [
    'a slide without places for text has it in its title',
    face('cover: h1', 'h1'),
    [words('A'), words('B', 'b')],
    ['s0: A', 's1: B / b'],
  ],
  [
    'of two slides the last is no end',
    face('cover: title', 'heading/text'),
    [words('A'), { ...words('B', 'b'), role: 'closing' }],
    ['s0: A', 's1: B|b'],
  ],
])('%s', (_what, kit, slides, expected) => {
  const html = reflowDeck(kit, { slides });
  expect(slidesOf(html)).toEqual(expected);
  expect(html).toMatch(/^<!DOCTYPE html>\n/);
  // One layout can serve several slides, so ids copied from the kit would occur twice.
  expect(html).not.toContain(' id="');
  // Both sides are truth values: the mark must be there in the case that asks for it, and absent
  // in all others.
  expect(html.includes(' data-lx-skip="">')).toBe(slides.some(({ isSkipped }) => isSkipped));
  expect(html.includes('<div data-lumivex-notes="" hidden="">N</div>')).toBe(slides.some(({ notes }) => notes));
});

test('a deck brings all its words into every kit, and nothing of the kit stays empty', async () => {
  // "$&" would be expanded if the text were used as a replacement pattern, and "<b>" would vanish
  // as a tag if it weren't escaped.
  const all = Array.from({ length: 8 }, (_, at) => `text ${at} & <b>"$&"`);
  // The eight slides have from none to seven texts, and each role comes twice, once with few texts
  // and once with more.
  const slides = all.map((_, count) => ({
    role: (['cover', 'section', 'content', 'closing'] as const)[count % 4]!,
    title: `title ${count}`,
    kicker: `kicker ${count}`,
    texts: all.slice(0, count),
  }));
  for (const seed of [await plainSeed(), ...(await shippedKits()).map((kit) => kit.seed)]) {
    const { html, reflowed } = kitStartPage(seed, { face: 'presentation', deck: { slides } });
    expect(reflowed).toBe(8);
    const said = elementsIn(parsePage(html), '[data-lumivex-slide]').map((slide) => textOf(slide));
    // Words are looked for on the slide with the same index, so a text that slipped to a neighbour
    // fails, too.
    slides.forEach(({ title, kicker, texts }, at) => {
      for (const text of [title, kicker, ...texts]) expect(said[at]).toContain(text);
    });
    // An empty heading, paragraph or list item would be a place that nothing filled; the other two
    // patterns are marks for the filling, which a finished page no longer has.
    expect(html).not.toMatch(/<(h1|h2|p|li)\b[^>]*><\/|--sk-|data-lx-sk/);
  }
});

test('a plan fills a deck and a document', () => {
  // The section with an empty title is dropped, which is why `outlined` is 2 below and not 3.
  const outline: { title: string; subtitle: string; kicker: string; sections: Record<string, unknown>[] } = {
    title: 'Fair',
    subtitle: 'In May',
    kicker: 'Plan',
    sections: [{ title: 'Who', holds: 'the "people"' }, { title: '' }, { title: 'When', holds: 'days' }],
  };
  const seed = { slug: 'k', format: 2, faces: { presentation: KIT, doc: DOCUMENT } };
  const hints = { text: 'Write <here>' };
  const deck = kitStartPage(seed, { face: 'presentation', outline, hints });
  // The cover has places for all three of kicker, title and subtitle. Double quotes in `holds`
  // become single ones, and the brackets of the hint fall out. No section fills the closing slide,
  // so it stays with a hint.
  expect(slidesOf(deck.html)).toEqual([
    's0: Plan|Fair|In May',
    "s2: Who|?the 'people'",
    's2: When|?days',
    's4: ?Write here',
  ]);
  expect(deck).toMatchObject({ outlined: 2, reflowed: null });
  expect(deck.html).toContain('style="color:red"');
  expect(deck.html).not.toContain('data-lx-sk');

  // With blocks a section is written out: its `holds` no longer appears as a hint, while "When"
  // still shows its own.
  outline.sections[0] = {
    ...outline.sections[0],
    blocks: [
      { type: 'ul', items: ['Ada', 'Ben'] },
      { type: 'h3', text: 'Guests' },
      { type: 'p', text: 'All' },
    ],
  };
  const { html } = kitStartPage(seed, { face: 'doc', outline, hints });
  // The replacement takes out slot marks and general hints, so that only the structure is
  // compared. The article has also lost its `data-lx-doc-mode` and bears the kit's slug.
  expect(html.replace(/ (?:data-lx-slot=""|data-lx-placeholder="Write here")/g, '')).toContain(
    '<article data-lx-doc="" data-lx-doc-design="k"><h1>Fair</h1><p>In May</p><h2>Who</h2><ul><li>Ada</li><li>Ben</li></ul>' +
      '<h3>Guests</h3><p>All</p><h2>When</h2><p data-lx-placeholder="days"><br></p></article>',
  );
  // An outline in which no section has a title counts as none: `outlined` is null, and the page is
  // called by `title`, not by the outline's "x".
  expect(
    kitStartPage(seed, { face: 'doc', title: 'A & B', outline: { title: 'x', sections: [{}] } }),
  ).toMatchObject({
    outlined: null,
    html: expect.stringMatching(/<title>A &amp; B<\/title>.*<h1[^>]*>A &amp; B<\/h1>/),
  });
  expect(() => kitStartPage(seed, { face: 'sheet' })).toThrow('the kit has no sheet face');
  // A kit of format 1 comes back exactly as it was, marks included, though `reflowed` still counts
  // the one slide.
  const first = kitStartPage({ ...seed, format: 1 }, { face: 'presentation', deck: { slides: [words('A')] } });
  expect(first).toEqual({ html: KIT, outlined: null, reflowed: 1 });
});

/**
 * It may stand below the test that uses it, because test bodies run only after the whole module
 * has loaded.
 */
const DOCUMENT = `<html><head><title>Kit</title></head><body><article data-lx-doc data-lx-doc-mode="paged"><h1 data-lx-sk data-lx-sk-role="title"></h1><p data-lx-sk></p><h2 data-lx-sk data-lx-sk-role="heading"></h2><p data-lx-sk></p></article></body></html>`;

test('words from outside are cleaned', () => {
  // Tag brackets, quotes and outer spaces go. A blank hint, a number and an unknown key are left
  // out altogether.
  expect(cleanSkHints({ title: ' <b>"Hi"\n ', heading: ' ', text: 4, more: 'x' })).toEqual({ title: 'bHi' });
  expect(cleanOutline({ title: 'A', sections: [{ holds: 'x' }] })).toBeNull();
  expect(cleanOutline('A')).toBeNull();
  // The null slide is dropped and the odd role becomes "content". A line break in a title turns
  // into a space, whereas a text keeps one: "c \r\n\n d" becomes "c\nd". The number and the blank
  // text disappear.
  const slides = [null, { holds: 'say "hi"', role: 'odd' }, { title: ' a\nb ', texts: ['c \r\n\n d', 7, ' '] }];
  expect(cleanDeckWords({ slides })).toEqual({
    slides: [
      { role: 'content', holds: "say 'hi'", title: '', texts: [] },
      { role: 'content', title: 'a b', texts: ['c\nd'] },
    ],
  });
  // A deck in which no slide says anything is no deck at all.
  expect(cleanDeckWords({ slides: [{}] })).toBeNull();
  // A slide with a picture only can have its speaker's notes.
  expect(cleanDeckWords({ slides: [{ notes: 'Wait for questions.' }] })).toEqual({
    slides: [{ role: 'content', title: '', texts: [], notes: 'Wait for questions.' }],
  });
});

test('markup is changed in small places only', () => {
  const page =
    '<link href="./shareddesign.css"><img src="media/a.png"><img src="/media/b.png"><i style="background:url( \'./media/c.png\')">';
  // Relative addresses get the kit's folder in front and lose their "./", also inside a style. The
  // one that begins with a slash stays.
  expect(rescopeKitAssets(page, '/kits/a/')).toBe(
    '<link href="kits/a/shareddesign.css"><img src="kits/a/media/a.png"><img src="/media/b.png"><i style="background:url(\'kits/a/media/c.png\')">',
  );
  // Only the first heading gets the name, and a missing title is added to the head. The "$&" must
  // arrive as it is, not as a replacement pattern.
  expect(nameKitDeck('<head></head><h1 class="a">Old</h1><h1>Next</h1>', ' $& <1> ')).toBe(
    '<head><title>$&amp; &lt;1&gt;</title></head><h1 class="a">$&amp; &lt;1&gt;</h1><h1>Next</h1>',
  );
  // The first article merely has an attribute that begins alike, and must be passed over.
  expect(markDocDesign('<article data-lx-docs><article class="a" data-lx-doc-mode="x">', 'a"b')).toBe(
    '<article data-lx-docs><article class="a" data-lx-doc-mode="x" data-lx-doc-design="ab">',
  );
  // The new left edge is 100 - 5 - 20 = 75. The inner element has the same style but is no box, so
  // it stays where it is.
  expect(
    mirroredBoxes('<i data-lumivex-box style="left:5%;top:1%;width:20%"><i style="left:5%;width:20%">'),
  ).toBe('<i data-lumivex-box style="left:75%;top:1%;width:20%"><i style="left:5%;width:20%">');
});

test('a kit in other colours and typefaces', async () => {
  const journal = (await shippedKit('journal'))!;
  const options = themeOptions(journal);
  expect(options.colours[0]).toEqual({
    id: 'default',
    swatch: '#8a2f1c',
    swatches: ['#f8f2e7', '#2b221c', '#8a2f1c', '#b98237'],
  });
  expect(options.fonts.map(({ id, display }) => `${id} ${display}`)).toContain('charter Charter');
  // Gives the `:root` variables of each face, which hold the whole look that a choice can change.
  const variables = (choice: unknown) =>
    Object.values(themedSeed(journal, choice).faces).map((face) => /:root \{([^}]*)\}/.exec(face)![1]!);
  // The look without a choice is the yardstick for the checks below.
  const own = variables(undefined)[0]!;
  for (const look of variables({ colour: 'sea' })) expect(look).toContain('--primary: #21486b;');
  // Comparing the whole block shows that nothing but this one colour has changed.
  expect(variables({ colour: '#223344' })[0]).toBe(own.replace('#8a2f1c', '#223344'));
  // Too pale for words on paper.
  expect(variables({ colour: '#FFEE00' })[0]).toMatch(/--primary: #(?!ffee00)[\da-f]{6};/);
  // Choices that are malformed or not on offer leave the kit as it is. The first would otherwise
  // close the CSS rule with its bracket.
  for (const odd of [
    { colour: '#123;}x' },
    { colour: 'red', font: 'Arial' },
    'sea',
    { colour: ['sea'] },
    null,
  ]) {
    expect(variables(odd)[0]).toBe(own);
  }
});

// "one ten" has seven letters and fits at full size into a line of seven; with room for 3.5 it
// shrinks to 0.48. A line break of its own makes two lines of three. Each Japanese character
// counts as two letters: four of them need eight.
test.each([
  ['one ten', 1, 7, 1],
  ['one ten', 1, 3.5, 0.48],
  ['one\nten', 2.4, 3, 1],
  ['春の祭り', 1, 8, 1],
  ['春の祭り', 1, 4, 0.48],
])('%j in %d lines of %d letters', (text, lines, letters, size) => {
  expect(sizeFor(text, { lines, letters })).toBe(size);
});

let root: string;
let store: LocalStore;
// Every test gets an empty folder of its own, so files such as "Fair.html" can't meet those of
// another test.
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  store = new LocalStore(root, { moveToTrash: async () => {} });
});
afterEach(() => rmSync(root, { recursive: true }));

/**
 * The body goes in as bytes of JSON, as a request would bring it; without one it is null.
 */
const callOf = (method: string, path: string, body?: unknown) =>
  readCall({
    method,
    url: new URL(`http://a.test/api/v1${path}`),
    body: body ? Buffer.from(JSON.stringify(body)) : null,
  });
const jsonOf = ({ body }: LocalApiAnswer) => JSON.parse(body as string);

test('what a colleague writes while a deck gets another design is in it', async () => {
  const page = (words: string) =>
    `<!doctype html><html><head><title>Talk</title></head><body><div data-lumivex-presentation><section data-lumivex-slide data-lumivex-ele-id="s"><div data-lumivex-box data-lumivex-ele-id="b"><p data-lumivex-ele-id="p">${words}</p></div></section></div></body></html>`;
  await store.write('Fair.html', page('Stalls open at ten. Come early'));
  // The deck and `readFrom` both hold the state that the sender had seen, which ends in "Com". The
  // file on the disk has gone on to "Come early", and only the comparison with `readFrom` can show
  // that.
  const wish = {
    folderPath: '~local',
    fileName: 'Fair.html',
    kitSlug: 'report',
    face: 'presentation',
    replace: true,
    deck: { slides: [words('', 'Stalls open at ten. Com')] },
    readFrom: page('Stalls open at ten. Com'),
  };
  await fromKitRoutes(store)['POST /files/from-kit']!(callOf('POST', '/files/from-kit', wish), '');
  const dressed = readFileSync(join(root, 'Fair.html'), 'utf8');
  expect(dressed).toContain('Stalls open at ten. Come early<');
  // The new words are worked into the sentence once, not added beside it.
  expect(dressed.match(/early/g)).toHaveLength(1);

  // A slide that changes its place says nothing new.
  const two = (...lines: string[]) => lines.map(page).join('');
  await store.write('Fair.html', two('Bread', 'Cheese'));
  const deck = { slides: [words('', 'Cheese'), words('', 'Bread')] };
  // The file has Bread before Cheese, the deck and `readFrom` the other way round. The deck's
  // order wins, and neither line is taken for new and brought in twice.
  const moved = { ...wish, deck, readFrom: two('Cheese', 'Bread') };
  await fromKitRoutes(store)['POST /files/from-kit']!(callOf('POST', '/files/from-kit', moved), '');
  const both = readFileSync(join(root, 'Fair.html'), 'utf8');
  expect(both.match(/>(?:Cheese|Bread)</g)).toEqual(['>Cheese<', '>Bread<']);
});

test('an open deck gets another design: its old self is a version, and it keeps its name and language', async () => {
  const before = '<html lang="he" dir="rtl"><title>Talk &amp; more</title><p>Old';
  await store.write('Talk.html', before);
  const make = fromKitRoutes(store)['POST /files/from-kit']!;
  const wish = {
    folderPath: '~local',
    fileName: 'Talk.html',
    kitSlug: 'report',
    face: 'presentation',
    language: 'en',
    replace: true,
    deck: { slides: [words('A'), words('B', 'b')] },
  };
  expect(jsonOf((await make(callOf('POST', '/files/from-kit', wish), ''))!)).toEqual({
    success: true,
    filePath: '~local/Talk.html',
  });
  const page = readFileSync(join(root, 'Talk.html'), 'utf8');
  // The wish says "en", but the language and direction of the page that is replaced come first.
  expect(page).toContain('<html lang="he" dir="rtl">');
  expect(page).toContain('<title>Talk &amp; more</title>');
  // The page runs from right to left, so boxes are mirrored: one that is 27% wide and 5% from the
  // left comes to 100 - 5 - 27 = 68.
  expect(page).toContain('left:68%;top:16%;width:27%');
  // However often it changes within minutes.
  await make(callOf('POST', '/files/from-kit', { ...wish, kitSlug: 'poster' }), '');
  const versions = new PageVersions(() => store.appPath('versions'));
  const kept = await Promise.all(
    (await versions.times('Talk.html')).map(async (time) =>
      Buffer.from(await versions.read('Talk.html', time)).toString(),
    ),
  );
  // The last version is the deck as it was before the poster design, the first one the page from
  // before both changes.
  expect(kept.slice(-1)).toEqual([page]);
  expect(kept[0]).toContain('<p>Old');

  const { filePath } = jsonOf(
    (await make(callOf('POST', '/files/from-kit', { ...wish, replace: false }), ''))!,
  );
  // Without `replace` the file that is there is left alone, and the new one gets a number.
  expect(filePath).toBe('~local/Talk (2).html');
  // Each call changes one thing in a wish that is fine otherwise, so the status belongs to that
  // one thing.
  const refused = (more: object) => make(callOf('POST', '/files/from-kit', { ...wish, ...more }), '');
  await expect(refused({ kitSlug: '../x' })).rejects.toMatchObject({ status: 404 });
  await expect(refused({ face: 'sheet' })).rejects.toMatchObject({ status: 400 });
  await expect(refused({ deck: { slides: Array(301).fill(words('A')) } })).rejects.toMatchObject({
    status: 413,
  });
  await expect(refused({ fileName: '../Talk.html' })).rejects.toThrow();
});

test('another kit brings its pictures along, and nothing else', async () => {
  // Of the assets only the first is a picture at a plain path. The second leads out of its folder,
  // the third is a script.
  const seed: SentKitSeed = {
    slug: 'far',
    format: 2,
    faces: { doc: DOCUMENT.replace('</article>', '<img src="media/a.png"></article>') },
    assets: { 'media/a.png': 'aGk=', 'media/../../x.html': 'aGk=', 'x.js': 'aGk=' },
  };
  // "far" isn't among the shipped kits; the second argument supplies its seed.
  const make = fromKitRoutes(store, async () => seed)['POST /files/from-kit']!;
  await make(
    callOf('POST', '/files/from-kit', {
      folderPath: '~local/New',
      fileName: 'a.html',
      kitSlug: 'far',
      face: 'doc',
    }),
    '',
  );
  // The address is relative to the page in "New", and the picture lies at just that path beneath
  // the same folder.
  expect(await store.read('New/a.html')).toContain('src="media/kits/far/media/a.png"');
  expect(await store.read('New/media/kits/far/media/a.png')).toBe('hi');
  expect((await store.list('', 9)).map(({ name }) => name)).toEqual(['New']);
});

test('the shelf and the previews', async () => {
  const ask = async (method: string, path: string, body?: unknown) =>
    (await shippedKitAnswer(callOf(method, path, body), root))!;
  const slugs = async (path: string) =>
    jsonOf(await ask('GET', path)).results.map(({ slug }: { slug: string }) => slug);
  expect(await slugs('/templates/popular?visualFormat=doc@v1&q=')).toEqual(SHIPPED_SLUGS);
  // The offset skips three kits, so these are the fourth and fifth.
  expect(await slugs('/templates/popular?visualFormat=presentation&limit=2&offset=3')).toEqual([
    'poster',
    'evening',
  ]);
  expect(await slugs('/templates/popular?visualFormat=sheet@v1')).toEqual([]);
  const found = jsonOf(
    await ask('POST', '/templates/search', { prompt: 'Notes on my research', visualFormat: 'presentation@v1' }),
  );
  expect(found.results[0]).toMatchObject({
    slug: 'notebook',
    previewUrl: '/api/v1/templates/notebook/preview?face=presentation',
  });
  // Null means that the call isn't answered here, as for a kit that isn't shipped.
  expect(await shippedKitAnswer(callOf('GET', '/templates/other/preview'), root)).toBeNull();
  for (const slug of SHIPPED_SLUGS) {
    for (const query of ['', '?face=presentation']) {
      const preview = (await ask('GET', `/templates/${slug}/preview${query}`)).body as string;
      expect(preview).toContain((await shippedKit(slug))!.sample.title.replace('&', '&amp;'));
      // A preview must show without loading anything: no scripts, style sheets or pictures by
      // address, and in styles only `data:` contents.
      expect(preview).not.toMatch(/<(?:script|link|img)\b|url\((?!["']?data:)/);
    }
  }
});
