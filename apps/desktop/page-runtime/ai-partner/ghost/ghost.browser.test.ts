/*
 * Plays suggestions through in a real browser: markup with ^ for the caret becomes a page or a
 * slide, Markdown is offered there, and real keys or pointer events take it, shorten it or end it.
 * What is compared is the page's markup with its caret, the text that is still offered, the
 * outcomes that were told, and the undo steps. A suggestion may be drawn only with a later
 * picture, so many tests poll for it before they press a key. The undo stack and the list of
 * opened jobs are shared by the whole module, so the exact counts hold only if each test starts
 * with both empty.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { restMarkdown } from '#shared/page/suggestion/to-markdown.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { installPagination } from '../../documents/pages/paginate.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { ROOM_ATTR } from './room.ts';
import { opened, openGhostPage, openGhostSlide } from './test-ghost-page.ts';

/** What is taken with Tab, from the page before to the page after. */
const TAKEN: [name: string, before: string, suggestion: string, after: string][] = [
  ['words go on at the caret', '<p>The river^</p>', ' rises.', '<p>The river rises.^</p>'],
  [
    'further lines become blocks',
    '<p>We need:^</p><p>End</p>',
    '\n- rope\n- a **tent**\nThen we go.',
    '<p>We need:</p><ul><li>rope</li><li>a <strong>tent</strong></li></ul><p>Then we go.^</p><p>End</p>',
  ],
  [
    'a heading takes the place of an empty line',
    '<p>One</p><p>^<br></p>',
    '## Two\nIt rains.',
    '<p>One</p><h2>Two</h2><p>It rains.^</p>',
  ],
  [
    'an item goes on in its list',
    '<ul><li>one</li><li>^<br></li></ul>',
    '- two\n- three',
    '<ul><li>one</li><li>two</li><li>three^</li></ul>',
  ],
  [
    'bold ends before it',
    '<p><strong>Note</strong>^</p>',
    ' the date.',
    '<p><strong>Note</strong> the date.^</p>',
  ],
  [
    'and from inside it',
    '<p><em><strong>Note^</strong></em></p>',
    ' the date.',
    '<p><em><strong>Note</strong></em> the date.^</p>',
  ],
  ['a word is finished in its marks', '<p><strong>No^</strong></p>', 'te', '<p><strong>Note^</strong></p>'],
  ['a full stop follows the word', '<p>It ends ^</p>', '. So', '<p>It ends. So^</p>'],
  [
    'rows go on in the table above',
    '<table><tbody><tr><th>Name</th><th>Age</th></tr><tr><td>Ada</td><td>9</td></tr></tbody></table><p>^<br></p>',
    '| Name | Age |\n| --- | --- |\n| Ben | 7 |',
    '<table><tbody><tr><th>Name</th><th>Age</th></tr><tr><td>Ada</td><td>9</td></tr><tr><td>Ben</td><td>7^</td></tr></tbody></table><p><br></p>',
  ],
  [
    'a table below a list is a table of its own, however alike another one is',
    '<table><tbody><tr><th>Name</th></tr><tr><td>Ada</td></tr></tbody></table><ul><li>Tuesday</li></ul><p>^<br></p>',
    '| Name |\n| --- |\n| Ben |',
    '<table><tbody><tr><th>Name</th></tr><tr><td>Ada</td></tr></tbody></table><ul><li>Tuesday</li></ul><table data-lx-object="" data-lx-element="table"><thead><tr><th>Name</th></tr></thead><tbody><tr><td>Ben^</td></tr></tbody></table>',
  ],
  [
    'in a cell, lines stay in the cell',
    '<table><tbody><tr><td>one^</td></tr></tbody></table>',
    '\ntwo',
    '<table><tbody><tr><td>one<br>two^</td></tr></tbody></table>',
  ],
];

// Each row is a test of its own, so a row that fails leaves the others running. The caret's place
// after Tab is part of what a row demands, since ^ stands in its last column too.
for (const [name, before, suggestion, after] of TAKEN) {
  test(`taken with Tab, ${name}, and one undo takes it back`, async () => {
    const page = openGhostPage(before);
    // Kept as plain markup without a caret, because the comparison after undo is about the content
    // and not about where the caret returns to.
    const first = page.tab.innerHTML;
    page.suggest(suggestion);
    await expect.poll(page.ghost).not.toBeNull();
    // The ghost hangs under the body and not in the tab, so nothing offered may be found in the
    // page yet. The last four letters are enough to tell: for ' rises.' that is 'ses.', which 'The
    // river' doesn't contain.
    expect(page.tab.textContent).not.toContain(suggestion.trim().slice(-4));
    // It could be read.
    page.partner.state.ghost!.at -= 400;
    // In a cell, Tab leads on to the next one while a suggestion has only just come. The 400 ms
    // taken off its time above let the row with the cell be taken like the others, without a real
    // wait.
    await userEvent.keyboard('{Tab}');
    expect(page.shown()).toBe(after);
    expect(page.ghost()).toBeNull();
    // However many blocks, items or rows have landed, they are a single step. Two steps here would
    // mean that one undo leaves half of a suggestion behind.
    expect(undoManager.undoStack).toHaveLength(1);
    performUndo();
    expect(bare(page.tab.innerHTML)).toBe(bare(first));
  });
}

/**
 * Evens out what may differ between two markups of the same content: element ids, line breaks that
 * hold an empty line open, and hard spaces. So '<p data-lumivex-ele-id="x"><br></p>' and '<p></p>'
 * count as equal. Breaks go from both sides, so a comparison through this says nothing about them.
 */
function bare(html: string): string {
  return html.replace(/ data-lumivex-ele-id="[^"]*"|<br>/g, '').replaceAll('&nbsp;', ' ');
}

test('an empty line that says what to write there leaves its place to it', async () => {
  const page = openGhostPage('<h1>Party</h1><p data-lx-placeholder="Then start writing">^<br></p>');
  // Asks anew on each call, since the prompt is a pseudo-element that no query can find. It is its
  // visibility that changes, and what is merely invisible keeps its room, so the line doesn't
  // collapse under the suggestion.
  const hint = () => getComputedStyle(page.tab.querySelector('p')!, '::before').visibility;
  expect(hint()).toBe('visible');
  page.suggest('We meet at noon.');
  await expect.poll(page.ghost).not.toBeNull();
  expect(hint()).toBe('hidden');
  await userEvent.keyboard('{Escape}');
  expect(hint()).toBe('visible');
});

test('typing along makes it shorter, and any other letter ends it', async () => {
  const page = openGhostPage('<p>The^</p>');
  page.suggest(' river rises');
  await expect.poll(page.ghost).not.toBeNull();
  // Held on to so that its identity can be compared later. A full rebuild empties the ghost and
  // makes a new span, while typing along only writes other text into this one.
  const drawn = document.querySelector('.ac-words');
  await userEvent.keyboard(' ri');
  // ' river rises' without the typed ' ri' leaves 'ver rises'.
  await expect.poll(page.ghost).toEqual(['ver rises']);
  expect(document.querySelector('.ac-words'), 'only its text is drawn anew').toBe(drawn);
  // Typing along is no outcome yet. Only the 'x', where 'v' was expected, ends the suggestion, and
  // that is told once.
  expect(page.told).toEqual([]);
  await userEvent.keyboard('x');
  expect(page.ghost()).toBeNull();
  expect(page.told).toEqual(['typed_past']);
  expect(page.shown()).toBe('<p>The rix^</p>');
});

// The Markdown is the same dash both times. Which mark is drawn depends on the list that the
// caret's item is a direct child of.
test.each([
  ['<ul data-lx-list="check"><li>Loft^</li></ul>', '☐'],
  ['<ul><li>Loft^</li></ul>', '•'],
])('behind %s, the next item is offered with %s', async (list, mark) => {
  const page = openGhostPage(list);
  page.suggest('\n- Posters');
  await expect.poll(page.ghost).not.toBeNull();
  expect(document.querySelector('.ac-mark')!.textContent).toBe(mark);
});

// In a line that starts at a fixed edge, a redraw after a letter may wait until 100 ms have passed
// since the last one. In a centred line every letter shifts what is already drawn, so there is no
// such wait.
test('in a centred line, which moves with each letter, it follows with the next picture', async () => {
  const page = openGhostPage('<p style="text-align: center">The^</p>');
  page.suggest(' river rises');
  await expect.poll(page.ghost).not.toBeNull();
  for (const [key, rest] of [
    [' ', 'river rises'],
    ['r', 'iver rises'],
    ['i', 'ver rises'],
  ] as const) {
    await userEvent.keyboard(key);
    // Two pictures and no polling: polling would also pass if the drawing came late, and being in
    // time is what this is about.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    expect(page.ghost()).toEqual([rest]);
  }
});

test('word by word, the same offer stays open until nothing is left', async () => {
  const page = openGhostPage('<p>The^</p>');
  page.suggest(' old river');
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
  expect(page.shown()).toBe('<p>The old^</p>');
  await expect.poll(page.ghost).toEqual([' river']);
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
  expect(page.shown()).toBe('<p>The old river^</p>');
  expect(page.ghost()).toBeNull();
  // The number is the length of what was taken, with the space before it: ' old' has 4 characters
  // and ' river' has 6.
  expect(page.told).toEqual(['accepted_word 4', 'accepted_word 6']);
});

/** What a key does while a suggestion shows: how that is told, and whether the suggestion is still there. */
const KEYS: [keys: string, told: string[], stays?: boolean][] = [
  ['{Escape}', ['dismissed escape']],
  ['{Enter}', ['typed_past']],
  ['{ArrowLeft}', ['left caret']],
  ['{End}', ['left caret']],
  ['{Control>}b{/Control}', ['left caret']],
  ['{Shift>}{Tab}{/Shift}', [], true],
];

// A row without a third entry expects the suggestion to end. The list of what is told must match
// exactly, so a key that reports two outcomes fails as well.
for (const [keys, told, stays = false] of KEYS) {
  test(`${keys} ${stays ? 'keeps' : 'ends'} it`, async () => {
    const page = openGhostPage('<p>The river^</p>');
    page.suggest(' rises.');
    await expect.poll(page.ghost).toEqual([' rises.']);
    await userEvent.keyboard(keys);
    expect(page.told).toEqual(told);
    // Holds for Enter too: it parts the line, which adds a block but no letters.
    expect(page.tab.textContent).toBe('The river');
    if (!stays) expect(page.ghost()).toBeNull();
  });
}

test('a space is the gap before a new sentence, but ends a word that is being finished', async () => {
  const page = openGhostPage('<p>It ends.^</p>');
  page.suggest('Then it rains');
  // The offer has no space in front, yet the typed one doesn't count against it, because a
  // sentence has just ended. The T is then its first letter, which leaves 'hen it rains'.
  await userEvent.keyboard(' T');
  await expect.poll(page.ghost).toEqual(['hen it rains']);
  const other = openGhostPage('<p>The win^</p>');
  // 'ter' would finish 'win' as 'winter'. A space there says that the word was meant to be 'win',
  // so nothing is left to offer.
  other.suggest('ter', { mode: 'word', source: 'local', word: 'winter' });
  await userEvent.keyboard(' ');
  expect(other.ghost()).toBeNull();
});

test('a line that is said anew shows its old words as gone, and is replaced unless it changed', async () => {
  const page = openGhostPage('<p>The old mill stands by the river</p><p>^<br></p>');
  page.suggest('The old mill stands beside the river Aare.');
  await expect
    .poll(() => document.querySelector('.ac-gone')?.textContent)
    .toBe('The old mill stands by the river');
  // The offer was made in the empty line, but what changes is the line above. The empty one goes
  // with it, so a single paragraph is left, and both changes are one step.
  await userEvent.keyboard('{Tab}');
  expect(page.shown()).toBe('<p>The old mill stands beside the river Aare.^</p>');
  expect(undoManager.undoStack).toHaveLength(1);

  const changed = openGhostPage('<p>The old mill stands by the river</p><p>^<br></p>');
  changed.suggest('The old mill stands beside the river Aare.');
  // The line changes behind the suggestion's back, so the old words it was to replace are no
  // longer there. Tab must then neither overwrite the new text nor put the suggestion anywhere
  // else.
  changed.tab.querySelector('p')!.textContent = 'Gone';
  await userEvent.keyboard('{Tab}');
  expect(changed.tab.textContent).toBe('Gone');
});

// The line said anew may be the one above an empty line, or the caret's own when the offer begins
// with a line break. Words are matched one by one: 'by' becomes 'beside' outside any mark, while
// 'river.' takes the place of 'river' and so stays bold together with its full stop. Lines after
// the first land as blocks of their own.
test.each([
  [
    '<p>The <a href="/m">old mill</a> stands by the <b>river</b></p><p>^<br></p>',
    'The old mill stands beside the river.\n- rope',
    '<p>The <a href="/m">old mill</a> stands beside the <b>river.</b></p><ul><li>rope^</li></ul>',
  ],
  [
    '<p>The <a href="/m">old mill</a> stands by the river^</p><p>End</p>',
    '\nThe old mill stands beside the river',
    '<p>The <a href="/m">old mill</a> stands beside the river^</p><p>End</p>',
  ],
])('a line that is said anew keeps the links and marks of its words: %s', async (line, now, left) => {
  const page = openGhostPage(line);
  const before = page.shown();
  page.suggest(now);
  // The struck words show that the offer was recognised as a replacement. Without that, it would
  // land as further text below the old line.
  await expect.poll(() => document.querySelector('.ac-gone')).not.toBeNull();
  await userEvent.keyboard('{Tab}');
  expect(page.shown()).toBe(left);
  performUndo();
  // The carets are taken out of both sides, so that only the content has to come back.
  expect(page.shown().replaceAll('^', '')).toBe(before.replaceAll('^', ''));
});

test('a line that is said anew bit by bit is replaced once all of it has come', async () => {
  const page = openGhostPage('<p>The old mill stands by the river</p><p>^<br></p>');
  const text = 'The old mill stands beside the river';
  const block = page.tab.querySelectorAll('p')[1]!;
  // Stands for an answer that is still on its way: its text is already complete, but `done` is
  // false.
  const live = {
    block,
    before: '',
    typed: '',
    fresh: true,
    text,
    mode: 'sentence',
    at: Date.now(),
    done: false,
  };
  const arriving = { ...live, ctl: new AbortController(), meta: {} };
  page.suggest('The old', { live: arriving });
  page.partner.ghost.retext(text);
  await expect.poll(page.ghost).toEqual([text]);
  // As long as more may come, the likeness to the line above proves nothing, so no word is shown
  // as gone.
  expect(document.querySelector('.ac-gone')).toBeNull();
  // The text is the same in both calls of retext, so only this flag can make the difference. It is
  // set on the very object that was handed over, which means the ghost has to read it there again.
  arriving.done = true;
  page.partner.ghost.retext(text);
  await expect.poll(() => document.querySelector('.ac-gone')).not.toBeNull();
  await userEvent.keyboard('{Tab}');
  expect(page.shown()).toBe(`<p>${text}^</p>`);
});

// The suggestion writes a straight apostrophe where the page has a curly one. That alone is no
// change: only 'knw' is corrected, and the person's own sign stays, whether the rewrite was asked
// for or recognised from the line above.
test.each([
  ['<p>I don’t knw him^</p>', "I don't know him", { rewrite: true }],
  ['<p>I don’t knw him</p><p>^<br></p>', "I don't know him", {}],
])('a line that is said anew keeps its apostrophes: %s', async (line, now, more) => {
  const page = openGhostPage(line);
  page.suggest(now, more);
  await expect.poll(page.ghost).not.toBeNull();
  await userEvent.keyboard('{Tab}');
  expect(page.shown()).toBe('<p>I don’t know him^</p>');
});

test('Tab leads on from a cell when a suggestion has only just come, and takes one that could be read', async () => {
  for (const [wait, left] of [
    [0, 'Rent'],
    [450, 'Rent and heating'],
  ] as const) {
    const page = openGhostPage('<table><tbody><tr><td>Rent^</td><td>5</td></tr></tbody></table>');
    page.suggest(' and heating');
    await expect.poll(page.ghost).not.toBeNull();
    const { ghost } = page.partner.state;
    // Sets the age outright instead of waiting. For 0 this matters as well, since the time that
    // polling took would otherwise count as time to read.
    ghost!.at = Date.now() - wait;
    await userEvent.keyboard('{Tab}');
    expect(page.tab.querySelector('td')!.textContent).toBe(left);
  }
  // The same rule holds for a table in a slide's box.
  const slide = openGhostSlide(
    '<div data-lumivex-box><table><tbody><tr><td>Rent^</td><td>5</td></tr></tbody></table></div>',
  );
  slide.suggest(' and heating');
  await expect.poll(slide.ghost).not.toBeNull();
  slide.partner.state.ghost!.at = Date.now();
  await userEvent.keyboard('{Tab}');
  expect(document.querySelector('td')!.textContent).toBe('Rent');
});

test('a line is rewritten in its place', async () => {
  const page = openGhostPage('<p>The rivver rise in spring^</p>');
  page.suggest('The river **rises** in spring.', { rewrite: true });
  // The drawing compares plain words, so the bold of the Markdown doesn't show in it. It arrives
  // when the line is taken.
  await expect.poll(page.ghost).toEqual(['The river rises in spring.']);
  await userEvent.keyboard('{Tab}');
  expect(page.shown()).toBe('<p>The river <strong>rises</strong> in spring.^</p>');
  performUndo();
  expect(page.tab.textContent).toBe('The rivver rise in spring');
});

// A mark lives on only with its words. When 'very' is dropped, its bold goes without leaving an
// empty element, and a line that shares no word with the old one loses its bold altogether. A line
// break counts as the gap between two words and stays where it was.
test.each([
  [
    '<b>Note:</b> see the <a href="/p">price list</a> for detials^',
    'Note: please see the price list for details',
    '<b>Note:</b> please see the <a href="/p">price list</a> for details^',
  ],
  ['Ask <a href="/a">Ann</a> <b>very</b> soon^', 'Ask Ann soon', 'Ask <a href="/a">Ann</a> soon^'],
  ['<b>Note:</b> we are late^', 'Hinweis: wir kommen', 'Hinweis: wir kommen^'],
  ['One<br>two is <b>late</b> now^', 'One two was late now', 'One two was <b>late</b> now^'],
])('a rewritten line keeps the links and marks of its words: %s', async (line, now, left) => {
  const page = openGhostPage(`<p>${line}</p>`);
  const before = page.shown();
  page.suggest(now, { rewrite: true });
  await expect.poll(page.ghost).toEqual([now]);
  await userEvent.keyboard('{Tab}');
  expect(page.shown()).toBe(`<p>${left}</p>`);
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(before.replaceAll('^', ''));
});

// No suggestion is open here; the caret alone decides. In an empty line the element goes in front,
// and the line stays below for going on. In the middle of a text the line isn't parted: the
// element follows the whole block, and the caret moves to that block's end.
test('an element takes the place of an empty line, and the person goes on below it', () => {
  const page = openGhostPage('<p>One</p><p>^<br></p><p>Two</p>');
  const picture = document.createElement('figure');
  picture.textContent = 'picture';
  expect(page.partner.ghost.placeElement(picture)).toBe(true);
  expect(page.shown()).toBe('<p>One</p><figure>picture</figure><p>^<br></p><p>Two</p>');
  const other = openGhostPage('<p>In the mid^dle</p><p>Two</p>');
  other.partner.ghost.placeElement(picture);
  expect(other.shown()).toBe('<p>In the middle^</p><figure>picture</figure><p>Two</p>');
});

test('an element that is offered has no job before it is taken', async () => {
  const page = openGhostPage('<p>The figures^</p><p>Two</p>');
  page.suggest('\n::: chart Grain per year {dataset="Harvest"}');
  await expect
    .poll(() => document.querySelector('.ac-card figcaption')?.textContent)
    .toContain('Grain per year');
  // The card belongs to the ghost, outside the tab. A placeholder in the page or an entry in
  // `opened` at this point would mean that work had begun on something nobody has taken.
  expect(page.tab.querySelector('[data-lx-pending]')).toBeNull();
  expect(opened).toEqual([]);
  await userEvent.keyboard('{Tab}');
  expect(page.tab.querySelector('p + [data-lx-pending="chart"]')?.textContent).toBe('Grain per year');
  expect(opened).toEqual(['Grain per year']);
});

/**
 * Boxes are placed in percent of the slide, so the heights that the tests read back are
 * percentages too. With border-box, a height includes any padding.
 */
const at = (place: string, inside: string) =>
  `<div data-lumivex-box style="position:absolute;box-sizing:border-box;${place}">${inside}</div>`;

test('a slide box grows with what lands in it, down to the next box, and one undo takes both back', async () => {
  const page = openGhostSlide(
    at('left:10%;top:10%;width:80%;height:8%', '<p style="margin:0">One^</p>') +
      at('left:10%;top:60%;width:80%;height:20%', '<p>Two</p>'),
  );
  const [box] = document.querySelectorAll<HTMLElement>('[data-lumivex-box]');
  page.suggest('\nA\nB\nC');
  await expect.poll(() => box!.offsetHeight).toBeGreaterThan(70);
  // While it is only offered, the box is taller on screen, yet its own height is untouched. The
  // new height is written only when the suggestion is taken.
  expect(box!.style.height).toBe('8%');
  await userEvent.keyboard('{Tab}');
  expect([...box!.children].map((line) => line.textContent)).toEqual(['One', 'A', 'B', 'C']);
  expect(Number.parseFloat(box!.style.height)).toBeGreaterThan(15);
  performUndo();
  // Looked up again, so that the check holds whether undo keeps the element or puts another in its
  // place.
  const [back] = document.querySelectorAll<HTMLElement>('[data-lumivex-box]');
  expect([back!.textContent, back!.style.height]).toEqual(['One', '8%']);

  // Here the next box begins at 25%, and this one at 10%. Five more lines want more than the 15%
  // between them, so the height stops at 13%: the box ends at 23%, a little above its neighbour.
  const tight = openGhostSlide(
    at('left:10%;top:10%;width:80%;height:8%', '<p style="margin:0">One^</p>') +
      at('left:10%;top:25%;width:80%;height:20%', '<p>Two</p>'),
  );
  tight.suggest('\nA\nB\nC\nD\nE');
  await expect.poll(tight.ghost).not.toBeNull();
  await userEvent.keyboard('{Tab}');
  expect(document.querySelector<HTMLElement>('[data-lumivex-box]')!.style.height).toBe('13%');
});

test('a slide box that is pressed has its own size again at once, so that it can get another one', async () => {
  const page = openGhostSlide(
    at('left:10%;top:10%;width:80%;height:8%', '<p style="margin:0">One^</p>') +
      at('left:10%;top:60%;width:80%;height:20%', '<p>Two</p>'),
  );
  const box = document.querySelector<HTMLElement>('[data-lumivex-box]')!;
  const before = box.offsetHeight;
  page.suggest('\nA\nB\nC');
  await expect.poll(() => box.offsetHeight).toBeGreaterThan(before);
  box.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // Read right after the event, without polling: whoever starts to drag the box measures it in the
  // same moment, and must not find the room of the suggestion in its size.
  expect([page.ghost(), box.offsetHeight]).toEqual([null, before]);
});

test('a suggestion goes with its slide', async () => {
  const page = openGhostSlide(at('left:10%;top:10%;width:80%;height:10%', '<p>One^</p>'));
  page.suggest(' and two');
  await expect.poll(page.ghost).not.toBeNull();
  // Nothing is typed or pressed. The caret stays in the hidden box, so it is the next drawing that
  // has to notice that the block can't be seen, and hide the ghost.
  document.querySelector<HTMLElement>('[data-lumivex-slide]')!.style.display = 'none';
  await expect.poll(page.ghost).toBeNull();
});

test('an element on a slide is offered as a box of its own', async () => {
  const page = openGhostSlide(at('left:10%;top:10%;width:80%;height:10%', '<p>One^</p>'));
  page.suggest('\n::: chart Grain per year');
  // On a slide the offered element isn't drawn as a card in the ghost but stands among the real
  // boxes, so it is counted with them. Escape therefore has to take it out again.
  await expect.poll(() => document.querySelectorAll('[data-lumivex-box]').length).toBe(2);
  await userEvent.keyboard('{Escape}');
  expect(document.querySelectorAll('[data-lumivex-box]')).toHaveLength(1);
  page.suggest('\n::: chart Grain per year');
  await userEvent.keyboard('{Tab}');
  const [, made] = document.querySelectorAll<HTMLElement>('[data-lumivex-box]');
  expect(made!.innerHTML).toContain('data-lx-pending="chart"');
  // What lands may keep nothing of the look of an offer.
  expect(made!.style.opacity).toBe('');
});

test('a line at the end of a page stays there, however long the suggestion is', async () => {
  const page = openGhostPage(
    `${'<p style="margin:0">One</p>'.repeat(4)}<p style="margin:0">Two^</p><p>Three</p><p>Four</p>`,
  );
  installPagination();
  page.tab.setAttribute(
    'style',
    'box-sizing:border-box;position:relative;width:400px;min-height:140px;padding:20px',
  );
  page.tab.parentElement!.setAttribute('data-lx-doc-mode', 'paged');
  // The sheets must be laid out before the line is measured, or its place would change for reasons
  // that have nothing to do with the suggestion.
  await expect.poll(() => page.tab.querySelector('[data-lxp-page-gap]')).not.toBeNull();
  const line = page.tab.querySelector<HTMLElement>('p:nth-of-type(5)')!;
  const top = line.offsetTop;
  // About 560 letters in a sheet that is 360 px wide inside its padding, far more than fits below
  // the line. Making room for all of it would push the line itself to the next sheet.
  page.suggest(` goes on ${'and on '.repeat(80)}`);
  await expect.poll(page.ghost).not.toBeNull();
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(line.offsetTop).toBe(top);
});

test('who suggests changes is offered a line, which lands as a suggestion of theirs', async () => {
  const page = openGhostPage('<p>One^</p>');
  applyToolbarAction({ command: 'docSuggesting', value: '{"on":true,"by":"Ann"}' });
  try {
    // Plus signs can be markup. Text that is written as Markdown and read back has to come out as
    // the same '++17'.
    page.suggest(restMarkdown([{ kind: 'text', runs: [{ text: '++17' }] }]));
    await expect.poll(page.ghost).toEqual(['++17']);
    page.suggest(' more\n- a\n- b');
    // Of three lines only the first is offered, since only words that go on in the caret's line
    // can land as a suggested change. An offer that begins with a new block is refused altogether,
    // as the last expectation shows.
    await expect.poll(page.ghost).toEqual([' more']);
    await userEvent.keyboard('{Tab}');
    expect(page.tab.querySelector('ins')?.textContent.trim()).toBe('more');
    expect(undoManager.undoStack).toHaveLength(1);
    page.partner.ghost.hide();
    expect(page.suggest('\n- a')).toBe(false);
  } finally {
    // The mode outlives the page it was set on, so it is turned off even when an expectation
    // fails.
    applyToolbarAction({ command: 'docSuggesting', value: '{"on":false}' });
  }
});

test('a press beside a suggestion lands on the line that was aimed at, and so does a second one', async () => {
  const page = openGhostPage('<p>We need:^</p><p id="next">Bring boots</p><p>The end of it</p>');
  const next = document.getElementById('next')!;
  const before = next.getBoundingClientRect().top;
  page.suggest('\n- rope\n- a tent');
  await expect.poll(() => next.getBoundingClientRect().top).toBeGreaterThan(before + 20);
  // Measured with the room open, since this is where the person sees the line and aims.
  const aimed = next.getBoundingClientRect().top;
  const pressed: number[] = [];
  // Notes the line's place at the moment of each click. If the room closed on the first press, the
  // line would slip up from under the pointer, and the click would land elsewhere.
  next.addEventListener('click', () => pressed.push(next.getBoundingClientRect().top));
  await userEvent.dblClick(next);
  expect(pressed).toEqual([aimed, aimed]);
  expect(page.ghost()).toBeNull();
  expect(next.contains(getSelection()!.anchorNode)).toBe(true);
  // The room does close in the end, once the presses are over.
  await expect.poll(() => next.getBoundingClientRect().top).toBe(before);
});

test('a line that is parted right after a press beside a suggestion leaves no room behind', async () => {
  const page = openGhostPage('<p id="line">We need:^</p><p>The end of it</p>');
  const rooms = () => document.querySelectorAll(`[${ROOM_ATTR}]`).length;
  page.suggest('\n- rope\n- a tent');
  await expect.poll(rooms).toBe(1);
  // Events made by hand move no caret, so it stays at the end of the line, where Enter will part
  // it. They do end the suggestion, whose room may still be open for a moment.
  for (const type of ['pointerdown', 'pointerup'])
    document.getElementById('line')!.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  expect(page.ghost()).toBeNull();
  await userEvent.keyboard('{Enter}');
  expect(page.tab.querySelectorAll('p')).toHaveLength(3);
  // The block that carries the room is parted while it may still be marked, and the mark could
  // pass on to the new half. Neither half may keep it.
  await expect.poll(rooms).toBe(0);
});
