/*
 * Runs small pages through `servedLocalHtml` and `servedLocalBytes` and compares what comes out
 * with exact markup, so a moved blank or attribute fails a test. Most cases take the mode `edit`,
 * in which the page runtime is put in; `preview`, `live` and `capture` come in where readers are
 * to get something else. The helpers `edit` and `marked` take away what would hide the point of a
 * case: the marks on scripts, and the long runtime itself. Nothing is shared between tests but
 * constants and these helpers, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { EQUATION_PAGE_CSS } from '#shared/math/equation-css.ts';
import { equationHtml } from '#shared/math/tex-to-mathml.ts';
import { workedMs } from '../../../../scripts/worked-ms.ts';
import { FONTS_AHEAD } from './fonts-ahead.ts';
import { findRealTag } from './real-tags.ts';
import { servedLocalBytes, servedLocalHtml } from './served-html.ts';

const TYPEFACES = '<link rel="stylesheet" href="/static/fonts.css" data-veskarune-overlay="typefaces">';
const SCRIPT = '<script src="/static/iframe-preload.js" data-veskarune-preload="true"></script>';
/**
 * The order counts, since the three are looked for as one string. `SCRIPT` also serves below as
 * the leftover of an earlier serving.
 */
const RUNTIME = FONTS_AHEAD + SCRIPT + TYPEFACES;
/** Without what tells the editor how a page with scripts looked before they ran. */
const unmarked = (html: string) =>
  html.replace(/<script type="text\/plain" .*?<\/script>| data-lxp-source="\d+"/g, '');
const edit = (html: string) => unmarked(servedLocalHtml(html, 'edit'));
/** The page as it is served, with ‹› where the page runtime was put in. */
const marked = (html: string) => edit(html).replace(RUNTIME, '‹›');

// Each page is written as it should come out. Without its ‹› it is the input, and `marked` puts
// the sign back where the runtime went in. Only the first runtime is replaced, so a second one
// would show up in the comparison.
test('the page runtime runs before anything of the page, and the doctype stays first', () => {
  for (const page of [
    '<!doctype html><html><head>‹›<title>a</title></head><body>b</body></html>',
    '<!DOCTYPE html>\n<HTML lang="en"><HEAD data-a=">">‹›<script>early()</script></HEAD>',
    // In a comment or an attribute's value, a tag is only text; so are quotes in comments, titles and scripts.
    `<!-- it's a page --><html data-was="<head>"><head>‹›</head>`,
    `‹›<title>Tom's</title><head></head>`,
    // What stands ahead of the head is the page's first script all the same.
    '<!doctype html>‹›<script>early()</script><html><head></head>',
    `‹›<script>if (a<b) say("it's")</script><body class="x">b`,
    '‹›<body><header>no head here</header></body>',
    '\uFEFF <!-- kept --> <!doctype html>‹›<p>only a paragraph',
    '‹›<p>only a paragraph',
    '‹›',
  ])
    expect(marked(page.replace('‹›', ''))).toBe(page);
  // With an `html` tag but no head, the runtime brings a head of its own.
  expect(edit('<!doctype html><html lang="en"><body>b')).toBe(
    `<!doctype html><html lang="en"><head>${RUNTIME}</head><body>b`,
  );
  // The picture ahead of the head could run its handler first, so the new head goes before it, and
  // the page's own head tag stays where it was.
  expect(edit('<html><img onerror="early()" src="x"><head>b')).toBe(
    `<html><head>${RUNTIME}</head><img onerror="early()" src="x"><head>b`,
  );
  // The `<body>` in the title is passed over as part of a quoted value, and the real tag at 18
  // counts although the page ends before its `>`. In the next line, `<header` only begins like
  // `<head`.
  expect(findRealTag('<p title="<body>"><BODY', 'body')).toBe(18);
  expect(findRealTag('<header></header>', 'head')).toBe(-1);
});

test('a script that an earlier serving left in the page goes, in both modes', () => {
  // Leftovers are known by their file name or by their mark, however they are quoted, and even if
  // the closing tag holds a blank.
  const old = `<script async src='/old/iframe-preload.js'></script><script data-veskarune-preload>boot()</script >`;
  const page = `<head>${SCRIPT}${old}<script src="/static/a.js"></script></head>`;
  expect(marked(page)).toBe('<head>‹›<script src="/static/a.js"></script></head>');
  expect(servedLocalHtml(page, 'preview')).not.toContain('preload');
  // Text and scripts that merely mention these names must stay as they are.
  const mention =
    '<head>‹›</head><p>iframe-preload.js and data-veskarune-preload</p><script>"iframe-preload.js"</script>';
  expect(marked(mention.replace('‹›', ''))).toBe(mention);
});

test('whoever edits a page can be shown all that stands in it, also in closed shadow roots', () => {
  const root = (mode: string) =>
    `<head></head><p>shadowrootmode="closed"</p><template id=a ${mode}><p>b</p></template>`;
  // The value may be quoted, bare or in other letter case, or hold a character reference, here
  // `&#99;` for the c. The paragraph in `root` that mentions the attribute must keep its `closed`.
  for (const mode of ['shadowrootmode="closed"', 'ShadowRootMode=CLOSED', 'shadowrootmode="&#99;losed"']) {
    const served = Buffer.from(servedLocalBytes(Buffer.from(root(mode)), 'edit')).toString();
    expect(unmarked(served).replace(`${RUNTIME}<meta data-veskarune-overlay="shadow-roots">`, '')).toBe(
      root('shadowrootmode="open"'),
    );
    expect(servedLocalHtml(root(mode), 'live')).toContain(mode);
  }
});

test.each([
  [true, '<body><div data-lumivex-presentation><section></section></div></body>'],
  [true, '<script src="/static/a.js"></script><main data-lx-visual="presentation@v1"></main>'],
  [false, '<div data-lumivex-presentation></div><script>present()</script>'],
  [false, '<p>data-lumivex-presentation</p>'],
])('gets a player for its slides: %j %s', (isPlayed, page) => {
  // The expression has no `g` flag, so `test` keeps no position between the two pages. The second
  // result is `false` in each case: in `edit` no player is added.
  const player = /presentation-widget\.js/;
  expect([servedLocalHtml(page, 'preview'), edit(page)].map((html) => player.test(html))).toEqual([
    isPlayed,
    false,
  ]);
});

test('only who edits a page reads what Vyr is still asked for', () => {
  const page =
    '<body><p>A</p><figure data-lx-pending="picture"><figcaption>The mayor</figcaption></figure></body>';
  // The word stands only in the caption of the pending figure, so finding it tells whether that
  // figure went out.
  const readers = ['edit', 'preview', 'live', 'capture'].filter((mode) =>
    Buffer.from(servedLocalBytes(Buffer.from(page), mode)).includes('mayor'),
  );
  expect(readers).toEqual(['edit']);
});

test('strangers get a deck without its speaker notes', () => {
  const slide = (notes: string) => `<section data-lumivex-slide><h2>One</h2>${notes}</section>`;
  // The notes hold a nested `div`, a `<b` inside a value and a `</div>` inside a comment. Cutting
  // at the first `</div>` would leave the rest of the notes in the deck.
  const notes =
    '<div data-lumivex-notes="" hidden="">Ask <div title="<b">for “more” > less</div><!-- </div> -->us</div>';
  const page = `<head></head><body>${slide(notes)}${slide('<aside hidden data-lumivex-notes>b</aside>')}</body>`;
  const shown = `<body>${slide('')}${slide('')}</body>`;
  expect(Buffer.from(servedLocalBytes(Buffer.from(page), 'live')).toString()).toContain(shown);
  expect(servedLocalHtml(page, 'preview')).toContain(notes);
  // Notes whose paragraph is never closed end with their slide; the slide after them must survive.
  const open = `<body>${slide('<p data-lumivex-notes>a')}${slide('<p data-lumivex-notes>b')}</body>`;
  expect(servedLocalHtml(open, 'live')).toContain(shown);
  // The `<n` in the loop looks like the start of a tag that holds the attribute. Script and
  // comment have to come through unchanged, both before and after the slides.
  const code =
    '<!-- <p data-lumivex-notes> --><script>for (i = 0; i<n; i++) find("[data-lumivex-notes]")</script>';
  const scripted = (slides: string) => `<body>${code}${slides}${code}<p>The end</p></body>`;
  expect(servedLocalHtml(scripted(slide(notes)), 'live')).toContain(scripted(slide('')));
});

test('bytes go out as they are stored: line ends, marks and every character', () => {
  // Byte order mark, CRLF, a null character, a line separator and an emoji: each would show
  // whether the page was rewritten on its way instead of only being added to.
  const page = '\uFEFF<!doctype html>\r\n<head></head>\r\n<p>café 🫖 \u0000 \u2028</p>\r\n';
  const served = Buffer.from(servedLocalBytes(Buffer.from(page), 'edit'));
  expect(served.equals(Buffer.from(page.replace('<head>', `<head>${RUNTIME}`)))).toBe(true);

  // An old page in another encoding is served as UTF-8, and says so.
  const old = Buffer.from('<head><meta charset="iso-8859-1"></head><p>caf\xE9', 'latin1');
  // The lone byte `E9` is é in Latin-1 but not valid UTF-8. It comes out as é in UTF-8, and the
  // declared charset is changed to match.
  expect(Buffer.from(servedLocalBytes(old, 'edit')).toString()).toContain(
    '<meta charset="utf-8"></head><p>café',
  );
});

test.each([
  '<input data-lx-model="x">',
  '<i data-lx-save="x"></i>',
  '<button data-lx-audio="record"></button>',
  '<Audio src="a.mp3"></Audio>',
  '<SCRIPT>early()</SCRIPT>',
  '<img src="../../api/v1/media/raw/ws/a.png">',
  '<math><mi>x</mi></math>',
  '<span data-lx-equation="x"></span>',
  '<p>\\(x\\)</p>',
  '<p>\\[x\\]</p>',
  '<div data-lumivex-card="gallery"></div>',
  '<div data-lumivex-booking-id="b"></div>',
  '<i data-veskarune-live-data="clock"></i>',
])('a page of bytes gets what its text gets, also for a single mark: %s', (block) => {
  const serving = { drawsBlocks: true };
  const page = `<head></head><p>café</p>${block}`;
  const served = Buffer.from(servedLocalBytes(Buffer.from(page), 'edit', serving)).toString();
  // Both ways would also agree if neither noticed the mark, so the last expectation asks for more
  // than the bare runtime.
  expect(served).toBe(servedLocalHtml(page, 'edit', serving));
  // More than any page gets.
  expect(served).not.toBe(page.replace('<head>', `<head>${RUNTIME}`));
});

test('a long page gets the same, wherever its mark stands, and however long its head is', () => {
  const mark = '<i data-veskarune-live-data="clock"></i>';
  const serving = { drawsBlocks: true };
  // The 40 characters of the mark move one by one across position 131072: the first time they end
  // 20 before it, the last time they begin 4 after it.
  for (let before = 128 * 1024 - 60; before < 128 * 1024 + 5; before++) {
    const start = '<head></head><p>';
    const page = `${start}${'x'.repeat(before - start.length)}${mark}`;
    const served = Buffer.from(servedLocalBytes(Buffer.from(page), 'edit', serving)).toString();
    expect(served.includes('__lumivex_live_data_script'), String(before)).toBe(true);
    // Here the head moves across the same position, from 131005 to 131069, and so do the two bytes
    // of the é that follows it.
    const filled = `<!--${'x'.repeat(before - 20)}--><html><head></head><p>café</p>${'x'.repeat(100)}`;
    const opened = Buffer.from(servedLocalBytes(Buffer.from(filled), 'edit')).toString();
    // Comparing to a boolean, with the length as the message, makes a failure name the length
    // instead of printing two long pages.
    expect(opened === filled.replace('<head>', `<head>${RUNTIME}`), String(before)).toBe(true);
  }
});

test('equations are read as text and styled once', () => {
  const serve = (html: string) => unmarked(Buffer.from(servedLocalBytes(Buffer.from(html), 'edit')).toString());
  const page = serve('<head></head><p>\\(é\\)</p>');
  expect(page).toBe(
    `<head>${RUNTIME}<style data-lx-math-css>${EQUATION_PAGE_CSS}</style></head><p>${equationHtml('é')}</p>`,
  );
  // A page that links `doc-widget.css` gets no style of its own for equations.
  expect(serve('<head><link href="/static/doc/doc-widget.css"></head><math></math>')).not.toContain('<style');
});

test('forms and quizzes get their library once, and only when they are forms', () => {
  // Splitting at the address gives one part more than there are mentions of it, so this counts the
  // library's links.
  const count = (html: string) => edit(html).split('/static/lx-reactive-runtime.js').length - 1;
  expect(count('<head></head><input placeholder="a > b" data-lx-model="x">')).toBe(1);
  expect(count('<body><script>LXReactiveRuntime . boot({})</script>')).toBe(1);
  // The page already links the library, so the count stays at one. In the last case the marks
  // stand only in text, and nothing is added.
  expect(count('<script src="/static/lx-reactive-runtime.js"></script><i data-lx-save="x"></i>')).toBe(1);
  expect(count('<p>Write data-lx-model="x" here</p><p>data-lx-save</p>')).toBe(0);
});

test('sounds that nothing plays get controls', () => {
  // An empty second string means that the tag stays as stored. In `src=/sounds/>` the last slash
  // belongs to the value, so ` controls` goes after it; after a quote or a blank the slash closes
  // the tag, and it goes before.
  const sounds: [stored: string, served: string][] = [
    ['<audio src="a.mp3">', '<audio src="a.mp3" controls>'],
    ['<AUDIO src=a.mp3 title="controls"/>', '<audio src=a.mp3 title="controls" controls/>'],
    ['<audio src=/sounds/>', '<audio src=/sounds/ controls>'],
    ['<audio src="a.mp3" />', '<audio src="a.mp3" controls />'],
    ['<audio src="a.mp3" autoplay>', ''],
    ['<audio controls src="a.mp3">', ''],
    ['<audio data-lx-audio=record src="a.mp3">', ''],
    ['<audio data-lx-audio="speech">', ''],
    ['<audio src="">', ''],
    ['<audio src="a.mp3"></audio><script>ping.play()</script>', ''],
    ['<audio src="a.mp3"', ''],
  ];
  for (const [stored, served] of sounds)
    expect(edit(`<head></head>${stored}`).toLowerCase()).toContain((served || stored).toLowerCase());
  expect(edit('<head></head><audio src="a.mp3" autoplay>')).not.toContain('controls');
});

test('no page can keep the program busy: time grows with length, not with its square', () => {
  // Each piece starts something that has to be searched for an end or a match: a quote, a tag, a
  // comment, a formula. Two million characters gone through once per character would take some
  // 4,000,000,000,000 steps, far beyond the ten seconds allowed.
  const pieces = [
    '<audio "',
    "<audio src='a' ",
    '<!-- -->',
    ' data-lx-model',
    '<script data-veskarune-preload>',
    '<x "',
    '\\(',
    '\\[ <span a="" ',
    '\\( <p "\'',
    ' ',
    '<script src=/static/ ',
  ];
  const kinds = 'data-lx-model data-lx-audio data-lumivex-presentation -preload lx-reactive-runtime';
  for (const piece of pieces) {
    const start = workedMs();
    // First the pieces fill a tag that isn't closed ahead of them, then they follow a closed one.
    // `repeat` drops the fraction, so lengths that don't divide evenly do no harm.
    servedLocalHtml(`<audio ${kinds} ${piece.repeat(2_000_000 / piece.length)}`, 'edit');
    servedLocalHtml(`<audio ${kinds}>${piece.repeat(200_000 / piece.length)}`, 'live');
    expect(workedMs() - start, piece).toBeLessThan(10_000);
  }
}, 90_000);

test('the scripts of drawn blocks come with a page that has such blocks, where a service answers them', () => {
  const page =
    '<head></head><p>é</p><div data-lumivex-card="gallery"></div><i data-veskarune-live-data="clock"></i>';
  // Lists, for `edit` and then for `preview`, the ids of the deferred scripts that were put in.
  const linked = (html: string, drawsBlocks = true) =>
    ['edit', 'preview'].map((mode) => {
      const served = Buffer.from(servedLocalBytes(Buffer.from(html), mode, { drawsBlocks })).toString();
      return [...served.matchAll(/<script id="(\w+)" src="[^"]+" defer/g)].map(([, id]) => id);
    });
  const both = ['__lumivex_gallery_script', '__lumivex_live_data_script'];
  expect(linked(page)).toEqual([both, both]);
  expect(linked(page, false)).toEqual([[], []]);
  const card = '<div data-lumivex-card="booking"></div>';
  expect(linked(card)[0]).toEqual(['__lumivex_booking_script']);
  // The page brings the booking script itself, without an id, so an empty list means that no
  // second one was added.
  expect(linked(`<script src="/static/profile-card-booking.js"></script>${card}`)[0]).toEqual([]);
  expect(linked('<p>data-lumivex-card="gallery"</p>')).toEqual([[], []]);
});
