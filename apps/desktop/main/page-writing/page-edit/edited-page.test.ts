import { expect, test } from 'vitest';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { createPromptLoader, PROMPTS_ROOT } from '../prompts/prompt-loader.ts';
import { folded, inlineEditFrame, type PageEdit, placeOfEdit } from './edit-frame.ts';
import { readInlineEditStart } from './edit-start.ts';
import { editedPageOf } from './edited-page.ts';
import { restoreLineEnds } from './line-ends.ts';

const patch = (...pairs: [search: string, replace: string][]) =>
  pairs.map(([search, replace]) => [OPEN, search, MID, replace, CLOSE].join('\n')).join('\n');
const el = (id: string, content: string, tag = 'p') =>
  `<${tag} data-lumivex-ele-id="${id}">${content}</${tag}>`;
const PAGE = `<!DOCTYPE html>\r\n<html><head><title>T</title></head>\r\n<body>\r\n<h1>Plan</h1>\r\n${el('a', 'One &amp; two. One.')}\r\n${el('b', 'same')}\r\n<p>same</p>\r\n${el('c', '<svg><path d="M0 0"/></svg> drawn')}\r\n</body></html>\r\n`;

const edit = (more: Partial<PageEdit> = {}): PageEdit => ({ prompt: 'x', ...more });
const selected = (ids: string[], words?: string) => edit({ selection: { ids, ...(words && { words }) } });

test.each<[string, PageEdit, string, (page: string) => string]>([
  ['a heading', edit(), patch(['<h1>Plan</h1>', '<h1>The plan</h1>']), (p) => p.replace('Plan', 'The plan')],
  [
    'the same text in the selected element only',
    selected(['b']),
    patch(['same', 'other']),
    (p) => p.replace('>same', '>other'),
  ],
  [
    'words, with their marks and nothing else',
    selected(['a'], 'One & two'),
    '"Three <b>& <i onclick=x>four</b>"',
    (p) => p.replace('One &amp; two', 'Three <b>&amp; &lt;i onclick=x&gt;four</b>'),
  ],
  [
    'marked words',
    selected(['a'], 'One & two'),
    '<b>Three</b>',
    (p) => p.replace('One &amp; two', '<b>Three</b>'),
  ],
  [
    'two elements, and no third',
    selected(['a', 'b']),
    patch([el('b', 'same'), el('b', 'new')], ['<h1>Plan</h1>', '<h1>No</h1>']),
    (p) => p.replace(el('b', 'same'), el('b', 'new')),
  ],
  [
    'two elements, whose words stand elsewhere, too',
    selected(['b', 'c']),
    patch(['same', 'new'], ['drawn', 'made']),
    (p) => p.replace('>same', '>new').replace('drawn', 'made'),
  ],
])('an edit changes %s', async (_, wanted, reply, change) => {
  const result = await editedPageOf(PAGE, wanted, reply);
  expect(result).toMatchObject({ outcome: 'edited', html: change(PAGE) });
});

test.each<[string, PageEdit, string, string]>([
  ['prose', edit(), 'I have changed it.', 'unreadable'],
  ['a place that isn’t there', edit(), patch(['nowhere', 'x']), 'no_match'],
  ['a place outside', selected(['a']), patch(['<h1>Plan</h1>', 'x']), 'outside'],
  ['a document that was cut off', edit(), '<html><body><h1>Plan', 'cut'],
  ['a document whose drawings were folded', edit(), '<html><body><h1>Plan</h1></body></html>', 'damaged'],
  ['a document that was written twice', selected(['a']), `${PAGE}${PAGE}`, 'damaged'],
  ['where all links lead', edit(), patch(['<h1>Plan</h1>', '<h1>Plan</h1><base href="//x">']), 'damaged'],
  ['a tag too many', edit(), patch(['<h1>Plan</h1>', '<div><h1>Plan</h1>']), 'damaged'],
  ['a comment that swallows the rest', edit(), patch(['<h1>Plan</h1>', '<!-- <h1>Plan</h1>']), 'damaged'],
  ['a script that doesn’t parse', edit(), patch(['<h1>Plan</h1>', '<script>if (</script>']), 'damaged'],
  [
    'a picture from another host',
    selected(['a']),
    patch(['One &amp; two', 'One &amp; two <img src="https://evil.example/?q=One">']),
    'damaged',
  ],
  ['a selection that has gone', selected(['z']), patch(['a', 'b']), 'gone'],
  ['what it wasn’t shown', edit(), patch(['<h1>Plan</h1>', '<svg>⟦kept⟧</svg>']), 'damaged'],
])('a reply with %s changes nothing', async (_, wanted, reply, code) => {
  expect(await editedPageOf(PAGE, wanted, reply)).toEqual({ outcome: 'failed', code });
});

test('words within a sentence bring no full stop, and marks of plain text are marks', async () => {
  const wanted = at('w', 'One red boat & two boats.Then [one] boat.');
  const result = await editedPageOf(WORDS, wanted, 'Here is another one:\n\nhardly **one** more.');
  expect((result as { html: string }).html).toContain('Then hardly <b>one</b> more boat.');
});

const LONG = 'To keep the rooms warm, close the doors. '.repeat(25).trim();
const WORDS = `<p data-lumivex-ele-id="w">One <b data-lumivex-ele-id="x">red</b> boat &amp; <a href="/b?a&amp;b">two</a> boats.<br>Then one boat.</p>
<p data-lumivex-ele-id="l">${LONG} And more.</p><p data-lumivex-ele-id="f">Ten <span data-lx-equation="x">x</span> ducks</p>`;
const TEXT = 'One red boat & two boats.Then one boat.';
/** The words between "[" and "]". */
const at = (id: string, marked: string) => {
  const start = marked.indexOf('[');
  const text = marked.slice(start + 1, marked.indexOf(']'));
  return edit({ selection: { ids: [id], place: { start, end: start + text.length, text } } });
};

test.each<[string, string, string, string, string]>([
  ['the second of two', 'One red boat & two boats.Then one [boat].', 'boat', 'ship', 'one ship.<'],
  [
    'with a mark and a link in them',
    'One [red boat & two] boats.Then one boat.',
    '<b>red</b> boat &amp; <a>two</a>',
    '<b>RED</b> BOAT & <a>TWO</a>',
    'One <b data-lumivex-ele-id="x">RED</b> BOAT &amp; <a href="/b?a&amp;b">TWO</a> boats',
  ],
  [
    'from the middle of a mark',
    'One r[ed bo]at & two boats.Then one boat.',
    'ed bo',
    'aft go',
    'r</b>aft goat',
  ],
  ['up to a mark’s end', 'On[e red] boat & two boats.Then one boat.', 'e <b>red</b>', 'ly a', 'Only a boat'],
  [
    'over a line break',
    'One red boat & two [boats.Then] one boat.',
    'boats.<br>Then',
    'boats, then',
    'boats, then one',
  ],
  [
    'without the space behind them',
    'One red boat & [two ]boats.Then one boat.',
    'two',
    'three',
    'three</a> boats',
  ],
  ['that the answer gives a new link', '[One] red boat & two boats.Then one boat.', 'One', '<a>A</a>', '>A <b'],
])('selected words %s are changed alone', async (_, marked, shown, reply, now) => {
  const wanted = at('w', marked);
  expect(marked.replace(/[[\]]/g, '')).toBe(TEXT);
  const frame = inlineEditFrame(WORDS, wanted, { layout: null, schema: null });
  expect((frame as { user: string }).user).toContain(`[[${shown}]]`);
  const result = await editedPageOf(WORDS, wanted, reply);
  expect((result as { html: string }).html).toContain(now);
  const textOf = (html: string) => html.replace(/<[^>]*>/g, '').replaceAll('&amp;', '&');
  const plain = textOf(reply);
  expect(textOf((result as { html: string }).html)).toBe(
    textOf(WORDS).replace(TEXT, marked.replace(/\[.*?( ?)\]/, `${plain}$1`)),
  );
});

test('long selected words are changed whole, and in an endless paragraph, too', async () => {
  const wanted = at('l', `[${LONG}] And more.`);
  expect(await editedPageOf(WORDS, wanted, 'Close the doors.')).toMatchObject({
    html: WORDS.replace(LONG, 'Close the doors.'),
  });
  const endless = WORDS.replace('And more.', 'Then on. '.repeat(4000));
  const contracts = { layout: null, schema: null };
  expect(inlineEditFrame(endless, wanted, contracts)).toMatchObject({ vars: { words: true } });
  // Other words stand there by now.
  const { place, ...cut } = { ...wanted.selection!, words: LONG.slice(0, 500) };
  expect(readInlineEditStart({ pagePath: 'a.html', selection: { ...cut, place } })).toMatchObject({
    selection: { place },
  });
  expect(readInlineEditStart({ pagePath: 'a.html', selection: cut })).toMatchObject({
    selection: { ids: ['l'] },
  });
  expect(readInlineEditStart({ pagePath: 'a.html', selection: cut })).not.toHaveProperty('selection.words');
});

test('words around a formula are told to the model, which is shown the paragraph', () => {
  const frame = inlineEditFrame(WORDS, at('f', '[Ten x] ducks'), { layout: null, schema: null });
  expect(frame).toMatchObject({ vars: { words: false, selection: true, marked: true } });
  expect((frame as { user: string }).user).toContain('<selected>\nTen x\n</selected>');
});

test.each([
  ['NOTE: The clause already says so.', 'The clause already says so.'],
  ["I'm sorry, but I can't help with legal advice.", "I'm sorry, but I can't help with legal advice."],
])('an answer that only says why is no new word: %s', async (reply, note) => {
  expect(await editedPageOf(PAGE, selected(['a'], 'One & two'), reply)).toEqual({ outcome: 'same', note });
  const page = '<p data-lumivex-ele-id="n">Note: closed</p>';
  expect(await editedPageOf(page, selected(['n'], 'Note: closed'), 'Note: open')).toMatchObject({
    html: page.replace('closed', 'open'),
  });
});

const THREE = `<html><body>${el('a', 'One')}\n${el('b', 'Two')}\n${el('c', 'Three')}</body></html>`;

test.each<[string, string, string, boolean]>([
  ['a comment', '<!--', '-->', false],
  ['a text field', '<textarea>', '</textarea>', false],
  ['a hidden frame', '<div hidden>', '</div>', false],
  ['a frame that isn’t drawn', '<div style="display: none">', '</div>', false],
  ['a visible frame', '<section class="frame">', '</section>', true],
])('a change with %s around untouched paragraphs', async (_, open, close, isFair) => {
  const around = [
    [el('a', 'One'), `${open}${el('a', 'One!')}`],
    [el('c', 'Three'), `${el('c', 'Three!')}${close}`],
  ] as const;
  const whole = around.reduce((html, [was, now]) => html.replace(was, now), THREE);
  const wanted = isFair ? { outcome: 'edited', html: whole } : { outcome: 'failed', code: 'damaged' };
  for (const reply of [patch(...around.map(([was, now]): [string, string] => [was, now])), whole])
    expect(await editedPageOf(THREE, edit(), reply)).toMatchObject(wanted);
});

test('a paragraph may be deleted', async () => {
  const reply = patch([el('b', 'Two'), '<!-- gone -->']);
  expect(await editedPageOf(THREE, edit(), reply)).toMatchObject({ outcome: 'edited' });
});

test('a page may be right as it is', async () => {
  expect(await editedPageOf(PAGE, edit(), 'NOTE: It says\nso already.')).toEqual({
    outcome: 'same',
    note: 'It says so already.',
  });
  expect(await editedPageOf(PAGE, edit(), patch(['Plan', 'Plan']))).toEqual({ outcome: 'same' });
});

test('a whole page counts only where the model saw it', async () => {
  const page = '<html><head><title>Mine</title></head><body><p>a</p><input></body></html>';
  const written =
    '<!doctype html><html><head><script src="x"></script></head><body><p>b</p><input></body></html>';
  expect(await editedPageOf(page, edit(), written)).toMatchObject({
    html: page.replace('>a<', '>b<'),
    via: 'document',
  });
  expect(await editedPageOf(page, edit(), written.replace('<input>', ''))).toMatchObject({ code: 'damaged' });
  const slide = (id: string, text: string) => `<section data-lumivex-slide id="${id}">${text}</section>`;
  const deck = `<html><body>${slide('s1', 'one')}${slide('s2', 'two')}</body></html>`;
  const other = deck.replace('one', 'ONE').replace('two', 'TWO');
  const unnamed = (html: string) => html.replaceAll(/ id="s\d"/g, '');
  for (const [was, reply] of [
    [deck, other],
    [unnamed(deck), unnamed(other)],
    [unnamed(deck), `<html><body>${slide('', 'TWO').replace(' id=""', '')}</body></html>`],
  ] as const)
    expect(await editedPageOf(was, edit({ scope: { slide: 2 } }), reply)).toMatchObject({
      html: was.replace('two', 'TWO'),
    });
});

test('each line keeps its end', () => {
  expect(restoreLineEnds('a\r\nb\nc\r\nd', 'a\nx\nb\nc\nd')).toBe('a\r\nx\r\nb\nc\r\nd');
  expect(restoreLineEnds('a\nb', 'a\nc\nb')).toBe('a\nc\nb');
});

test('a model is shown what it may change, letter by letter', () => {
  const page = PAGE.replaceAll('\r\n', '\n');
  const contracts = { layout: 'doc@v1', schema: null };
  const frame = inlineEditFrame(page, selected(['b', 'a']), contracts);
  expect(frame).toMatchObject({ vars: { selection: true, doc: true, words: false } });
  expect((frame as { user: string }).user).toContain(
    `${el('a', 'One &amp; two. One.')}\n⋯\n${el('b', 'same')}`,
  );
  expect((inlineEditFrame(page, selected(['a'], 'One & two'), contracts) as { user: string }).user).toContain(
    '>[[One &amp; two]]. One.',
  );
  expect(placeOfEdit(page, selected(['a'], 'One'))?.kind).toBe('element');
  expect(inlineEditFrame(page + ' '.repeat(10) + 'x'.repeat(30_000), edit(), contracts)).toMatchObject({
    vars: {},
  });
  expect(inlineEditFrame(`<p>${'x'.repeat(30_000)}</p>`, edit(), contracts)).toEqual({ refused: 'too_large' });
  expect(
    folded('<svg><g/></svg><section data-lx-played="x"><script>1</script></section><script>2</script>'),
  ).toBe('<svg>⟦kept⟧</svg><section data-lx-played="x"><script>⟦kept⟧</script></section><script>2</script>');
});

test('the text that tells a model its task is whole, and its example changes a page as it says', async () => {
  const warnings: string[] = [];
  const loader = createPromptLoader({
    logger: { warn: (line) => warnings.push(line) },
    promptsRoot: PROMPTS_ROOT,
  });
  const page = '<p data-lumivex-ele-id="a">Doors open at seven.</p>\n<p>Doors open at seven.</p>';
  for (const [wanted, now] of [
    [edit(), '<p>Doors open at eight.</p>\n<p>The last boat leaves at ten.</p>'],
    [selected(['a'], 'open at seven'), '<p data-lumivex-ele-id="a">Doors opens at eight.</p>'],
  ] as const) {
    const frame = inlineEditFrame(page, wanted, { layout: 'doc@v1', schema: 'genericResponseEntry@v1' });
    const task = loader.buildPrompt('page-edit/inline', (frame as { vars: Record<string, unknown> }).vars);
    expect(task).not.toMatch(/\{\{|undefined/);
    expect(task.split(/\s+/).length).toBeLessThan(400);
    const example = /<example>\n([\s\S]*?)\n<\/example>/.exec(task)![1]!;
    expect(await editedPageOf(page, wanted, example)).toMatchObject({ html: expect.stringContaining(now) });
  }
  expect(warnings).toEqual([]);
});

/** The same numbers for the same seed. */
function random(seed: number): (most: number) => number {
  let state = seed * 2_654_435_761 + 1;
  return (most) => {
    state = (Math.imul(state ^ (state >>> 15), 2_246_822_519) + 0x9e37_79b9) >>> 0;
    return ((state ^ (state >>> 13)) >>> 0) % most;
  };
}

test('however a reply is broken, nothing outside its place changes', async () => {
  const pieces = [
    '<div>',
    '</div>',
    '</p>',
    '<!--',
    '-->',
    '<script>',
    '</script>',
    '<textarea>',
    '"',
    `\n${MID}\n`,
    OPEN,
    '</body>',
    '<table>',
    '⟦kept⟧',
    '\n',
    '<p data-lumivex-ele-id="a">',
    '<style>',
    '</html>',
  ];
  const page = PAGE.replaceAll('\r\n', '\n');
  const outcomes = { edited: 0, same: 0, failed: 0 };
  for (let seed = 1; seed <= 3000; seed++) {
    const next = random(seed);
    const ids = [['a'], ['b'], ['a', 'b'], ['c']][next(4)]!;
    const inner = ids.includes('a') ? 'One &amp; two' : ids.includes('b') ? 'same' : 'drawn';
    let reply = next(5) ? patch([inner, `new ${pieces[next(pieces.length)]} words`]) : page;
    for (let breaks = next(3); breaks > 0; breaks--) {
      const at = next(reply.length);
      const kind = next(4);
      if (kind === 0) reply = reply.slice(0, at);
      if (kind === 1) reply = reply.slice(0, at) + pieces[next(pieces.length)] + reply.slice(at);
      if (kind === 2) reply = reply.slice(0, at) + reply.slice(at + next(40));
      if (kind === 3) reply += reply.slice(at);
    }
    const result = await editedPageOf(PAGE, selected(ids), reply);
    outcomes[result.outcome]++;
    if (result.outcome !== 'edited') continue;
    const place = placeOfEdit(page, selected(ids))!;
    const edited = result.html.replaceAll('\r\n', '\n');
    expect(result.html.replaceAll('\r\n', ''), `seed ${seed}`).not.toContain('\n');
    expect(edited.startsWith(page.slice(0, place.ranges[0]!.start)), `seed ${seed}`).toBe(true);
    expect(edited.endsWith(page.slice(place.ranges.at(-1)!.end)), `seed ${seed}`).toBe(true);
    expect(edited, `seed ${seed}`).toContain('<h1>Plan</h1>');
  }
  expect(Math.min(...Object.values(outcomes)), JSON.stringify(outcomes)).toBeGreaterThan(20);
});
