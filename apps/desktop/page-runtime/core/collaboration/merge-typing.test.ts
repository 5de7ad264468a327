/*
 * Pins down what `mergeTyping` answers when two people change the same page. The tests build a
 * base, my version and theirs with one small helper, so that the three differ only in what
 * somebody did, and compare the result with markup built the same way. Every call passes true for
 * `exact`: the base is all that both sides started from. The caret travels as a mark inside my
 * version, and some tests also hand over which letters of the base are still in theirs. Beside the
 * single cases, a run over 500 seeds compares the words of the result with those of both sides.
 */
import { expect, test } from 'vitest';
import { randomFrom } from '../../../../../scripts/seeded-random.ts';
import { CARET_MARK } from '../operations/inner-markup.ts';
import { mergeTyping } from './merge-typing.ts';

/**
 * Lets a test write a short tag with just a word for its id. Call it once on a text: in a tag that
 * is long already it would take the word data for an id. A paragraph without any attribute is left
 * as it is.
 */
const long = (page: string) => page.replace(/<p (\w+)/g, '<p data-lumivex-ele-id="$1"');

/** Lines that read alike, as in a list of things to do, with other words for some. */
function lines(count: number, changed: Record<number, string> = {}): string {
  // The ids count from l0, and `changed` goes by the same numbers, so 3 is the fourth line.
  return long(Array.from({ length: count }, (_, at) => `<p l${at}>${changed[at] ?? 'to do'}</p>`).join(''));
}

test.each<[what: string, count: number, theirs: Record<number, string>]>([
  ['empties it', 6, { 3: '<br>' }],
  ['takes a word from it', 6, { 3: 'to' }],
  ['empties it in a long text', 40, { 3: '<br>', 30: 'done' }],
])('a word stays in its line when somebody %s, though the next line reads the same', (_, count, theirs) => {
  const merged = mergeTyping(lines(count), lines(count, { 3: 'to mine do' }), lines(count, theirs), true);
  // Two pieces mean that the word stands once. The last opening tag in the first piece is then the
  // line that holds it, which must be l3 and not its twin l4.
  const before = merged!.split('mine');
  expect(before).toHaveLength(2);
  expect(before[0]!.match(/<p [^>]*>/g)!.at(-1)).toBe(long('<p l3>'));
});

test('an empty line in which one writes stays one line, when somebody deletes the line above and writes the same here', () => {
  const [base, mine] = [lines(4, { 2: '<br>' }), lines(4, { 2: 'mine' })];
  // Theirs has three lines: l1 is gone, and l2 reads like the others where the base has a break. A
  // merge that took the two texts of l2 for two lines would give four.
  const theirs = lines(4).replace(long('<p l1>to do</p>'), '');
  const merged = mergeTyping(base, mine, theirs, true)!;
  expect(merged.match(/<p /g)).toHaveLength(3);
  expect(merged).toContain(long('<p l2>mine to do</p>'));
});

test.each([
  [0, 2, 's so^'],
  [1, 0, 'so^ s'],
])('of two who begin with the same letter, each goes on behind their own: theirs at %i', (_, is, merged) => {
  // The three texts are the same in both rows, so only `kept` can tell which s of theirs is the
  // old one. At 2 it is the last letter, and my o goes to the end; at 0 it is the first, and my o
  // goes in front of their space.
  const written = mergeTyping('s', `so${CARET_MARK}`, 's s', true, true, [{ was: 0, is, length: 1 }]);
  expect(written?.replace(CARET_MARK, '^')).toBe(merged);
});

test('the line with the caret keeps its height when others have taken away all of its words, and no other line gets any', () => {
  const page = (words: string) => long(`<p a>one</p><p b>${words}</p><p c></p>`);
  // My caret stood before a word, so its line wasn't empty here, and the merge has to put a break
  // behind the mark. Paragraph c is empty in all three versions and has no caret, so it must stay
  // without one.
  const merged = mergeTyping(page('two'), page(`${CARET_MARK}two`), page(''), true);
  expect(merged).toBe(page(`${CARET_MARK}<br>`));
});

test('a title that nobody has written yet gets no break when others write beside it', () => {
  const page = (title: string, words: string) => long(`<h1>${title}</h1><p b>${words}</p>`);
  // In my version the caret already stands in an empty title, and that is what keeps the break
  // out.
  const merged = mergeTyping(page('', 'two'), page(CARET_MARK, 'two'), page('', 'two three'), true);
  expect(merged).toBe(page(CARET_MARK, 'two three'));
});

test('the caret at the end of a paragraph stays behind its words when somebody parts it and writes in front of them', () => {
  const base = long('<p 1>one two</p>\n<p 2>six</p>');
  const theirs = long('<p 1>one </p>\n<p 3>newtwo</p><p 2>six</p>');
  // Mine differs from the base by the mark alone, so the result has to be theirs, with the mark
  // behind the same word in its new paragraph.
  const merged = mergeTyping(base, base.replace('two', `two${CARET_MARK}`), theirs, true, true);
  expect(merged).toBe(theirs.replace('two', `two${CARET_MARK}`));
});

test.each([
  ['^three', '<p a>one</p>^'],
  ['n^three', '<p a>one</p><p b>two </p><p c>n^three</p>'],
])('a line that somebody takes back goes, also parted, unless I have written in it: %s', (behind, merged) => {
  const page = (html: string) => long(html).replace('^', CARET_MARK);
  const mine = page(`<p a>one</p><p b>two </p><p c>${behind}</p>`);
  expect(mergeTyping(page('<p a>one</p><p b>two three</p>'), mine, page('<p a>one</p>'), true, true)).toBe(
    page(merged),
  );
});

test('a word begun in front of one that begins alike stays in front of it, behind a space that doesn’t break', () => {
  const base = '&nbsp;base&nbsp; &nbsp;clear';
  const mine = base.replace('clear', `cle${CARET_MARK} clear`);
  // The entity takes six characters in the markup, so the first stretch ends right before the word
  // base. Their extra b goes in at 6 and moves all that follows from 6 to 7.
  const kept = [
    { was: 0, is: 0, length: 6 },
    { was: 6, is: 7, length: base.length - 6 },
  ];
  const merged = mergeTyping(base, mine, base.replace('base', 'bbase'), true, true, kept);
  expect(merged).toBe(mine.replace('base', 'bbase'));
});

test('what is typed in a word stays in it when others put one in front that begins alike', () => {
  const base = '<p 1>anna</p>';
  const theirs = '<p 1>anna21 and anna base</p>';
  // The opening tag takes places 0 to 4, so the old word begins at 5 in the base. In theirs it
  // begins at 16, behind another one that starts alike, and my 3 has to follow it there.
  const kept = [
    { was: 0, is: 0, length: 5 },
    { was: 5, is: theirs.indexOf('anna base'), length: 4 },
    { was: 9, is: theirs.length - 4, length: 4 },
  ];
  const merged = mergeTyping(base, `<p 1>anna3${CARET_MARK}</p>`, theirs, true, true, kept);
  expect(merged).toBe(`<p 1>anna21 and anna3${CARET_MARK} base</p>`);
});

test('a paragraph with the caret in it doesn’t stay for words that others have joined to another one', () => {
  const base = '<p 1>one </p><p 2>begunmore of it </p><p 3>six</p>';
  const theirs = '<p 1> begunsix</p>';
  // Of the second paragraph only its first five letters are left, from 6 to 10 in theirs, with the
  // end of the third right behind them at 11.
  const kept = [
    { was: 0, is: 0, length: 5 },
    { was: base.indexOf('begun'), is: 6, length: 5 },
    { was: base.indexOf('six'), is: 11, length: 7 },
  ];
  const mine = base.replace('of', `${CARET_MARK}of`);
  expect(mergeTyping(base, mine, theirs, true, true, kept)?.replace(CARET_MARK, '')).toBe(theirs);
});

test('a letter begun right in front of words that others take away stays what it is', () => {
  const [base, mine] = ['a&nbsp; cred and&nbsp; blue one', `a&nbsp; cl${CARET_MARK}red and&nbsp; blue one`];
  // No kept letters are given, so the merge has to find them by comparing. Of the words around my
  // l, theirs has left just the c in front of it, and the l must stay behind that c.
  const merged = mergeTyping(
    `${base}<p>x theirs</p>`,
    `${mine}<p>x theirs</p>`,
    'a&nbsp;c one<p>x </p>',
    true,
    true,
  );
  expect(merged).toBe(`a&nbsp;cl${CARET_MARK} one<p>x </p>`);
});

test('words that were on their way into a paragraph don’t come back when somebody joins others around them', () => {
  const page = (...parts: string[]) => long(parts.join('\n'));
  const base = page('<p a>one</p>', 'lost', '<p b>two of them all</p>', '<p c>six</p>');
  const mine = page('<p a>onetwo of them all</p>', 'lost', '<p c>six</p>');
  const theirs = page('<p a>one</p>', '<p b>two of them all</p>', '<p c>six lost</p>');
  // The word stands loose between two paragraphs in the base and in mine, and inside paragraph c
  // in theirs. Kept on both accounts it would stand twice.
  expect(mergeTyping(base, mine, theirs, true)!.match(/lost/g)).toHaveLength(1);
});

test.each([
  ['a line each', '\n'],
  ['blank lines between them', '\n\n'],
  ['lines that are set in', '\n    '],
])('words stand once when somebody joins or deletes the paragraph in which I write: %s', (_, gap) => {
  // An empty part still leaves the gaps on both sides of it, as the white space around a paragraph
  // stays in a page when the paragraph goes.
  const page = (...parts: string[]) => long(`${gap}${parts.join(gap)}${gap}`);
  const base = page('<p a>one two</p>', '<p b>three</p>');
  const mine = page('<p a>one two</p>', '<p b>my three</p>');
  const merged = mergeTyping(base, mine, page('<p a>one twothree</p>', ''), true, true)!;
  expect(merged.trim()).toBe(long('<p a>one twomy three</p>'));
  // They delete it, and type a space behind the one before.
  const deleted = mergeTyping(base, mine, page('<p a>one two&nbsp;</p>', ''), true, true);
  expect(deleted).toBe(page('<p a>one two&nbsp;</p>', '<p b>my three</p>'));
});

test.each([
  ['and I mine', '', '1'],
  ['where it had one that I never heard of', '3', ''],
])('a picture to which somebody else gives an id, %s, is one picture', (_, known, own) => {
  const figure = (id: string, words: string) =>
    long(`<p a>one</p><figure><img src="a.png"${id && ` data-lumivex-ele-id="${id}"`}>${words}</figure>`);
  // The new id in theirs wins in both rows. Whether mine has given the picture an id of its own or
  // has none must not count as a change, or the picture would stand there twice.
  const merged = mergeTyping(figure(known, 'words'), figure(own, 'my words'), figure('2', 'words'), true);
  expect(merged).toBe(figure('2', 'my words'));
});

test('only the paragraph goes that I delete while others write elsewhere', () => {
  const mine = lines(4).replace(long('<p l1>to do</p>'), '');
  // All four lines read alike, so their ids alone tell which one has gone.
  expect(mergeTyping(lines(4), mine, lines(4), true)).toBe(mine);
});

test('however two people write, part, join and move paragraphs, each word stands once', () => {
  // Failures are gathered, so that one run shows each failing seed with both versions and the
  // result.
  const wrong: string[] = [];
  for (let seed = 1; seed <= 500; seed++) {
    // All choices of a round are drawn from this one source, so adding or reordering a draw
    // changes what the seeds after it stand for in every round.
    const below = randomFrom(seed);
    const gap = ['\n', '\n    ', '\n\n    ', ''][below(4)]!;
    // Base, mine and theirs count on together, so no two new words or paragraphs get the same
    // number. The dot behind a word keeps word1 from being found in word12.
    let count = 0;
    const base = Array.from({ length: 2 + below(4) }, (_, at) => ({
      id: `l${at}`,
      words: Array.from({ length: 1 + below(3) }, () => `word${count++}.`),
    }));
    const page = (lines: typeof base) =>
      long(lines.map(({ id, words }) => `${gap}<p ${id}>${words.join(' ') || '<br>'}</p>`).join('') + gap);
    const changed = () => {
      // The acts below change the lists of words in place. Without a deep copy the second person
      // would start from what the first has done.
      const lines = structuredClone(base);
      for (let acts = 1 + below(2); acts > 0; acts--) {
        const at = below(lines.length);
        const { words } = lines[at]!;
        // 0 writes a word, 1 parts the paragraph, 2 joins it to the one above, and 3 moves it. The
        // first paragraph has none above, so a 2 moves it instead. Parting at either end leaves a
        // paragraph without words, which is shown with a break.
        const kind = below(4);
        if (kind === 0) words.splice(below(words.length + 1), 0, `word${count++}.`);
        else if (kind === 1)
          lines.splice(at + 1, 0, { id: `n${count++}`, words: words.splice(below(words.length + 1)) });
        else if (kind === 2 && at > 0) lines[at - 1]!.words.push(...lines.splice(at, 1)[0]!.words);
        else lines.splice(below(lines.length), 0, ...lines.splice(at, 1));
      }
      return page(lines);
    };
    const [mine, theirs] = [changed(), changed()];
    // Null counts as a text without words and so as a failure, since the base has at least two.
    const merged = mergeTyping(page(base), mine, theirs, true) ?? '';
    const found = merged.match(/word\d+\./g) ?? [];
    // No act deletes a word, so what the two versions hold together is what the result has to
    // hold.
    const all = new Set(`${mine}${theirs}`.match(/word\d+\./g));
    if (found.length !== all.size || found.some((word) => !all.has(word)))
      wrong.push(`seed ${seed}\n${mine}\n${theirs}\n${merged}`);
  }
  expect(wrong).toEqual([]);
});

test('a new row of a sheet gets along with a column that has gone, also where both sides have just marked the numbers', () => {
  const row = (r: number, cells: string[], mark = '') =>
    `<tr data-lumivex-ele-id="${r}">${cells.map((cell) => `<td${mark}>${cell}</td>`).join('')}</tr>`;
  // Any further argument, even an empty one, marks the cells of the three rows as numbers. That is
  // how theirs gets the marks without a new row.
  const sheet = (cells: string[], ...more: string[]) =>
    `<tbody>${[1, 2, 3].map((r) => row(r, cells, more.length ? ' data-lx-grid-num=""' : '')).join('\n')}${more.join('')}</tbody>`;
  const cells = Array.from({ length: 25 }, () => '1');
  const merged = mergeTyping(
    sheet(cells),
    sheet(cells, row(4, ['', '', 'new', ...cells.slice(3).fill('')])),
    sheet(cells.slice(1), ''),
    true,
  );
  // My row was made with 25 cells and has to fit the 24 columns that are left: it loses its first
  // empty cell, and the word moves from the third to the second.
  expect(merged).toBe(sheet(cells.slice(1), row(4, ['', 'new', ...cells.slice(3).fill('')])));
});

test.each([
  ['stays deleted', ['one', '', 'two'], []],
  ['comes back with what was typed in it', ['one', '', 'one'], ['one', '', 'one']],
])('a row that somebody deletes while another puts in a column %s', (_, typed, left) => {
  const sheet = (...rows: string[][]) => {
    const cells = (row: string[]) => row.map((cell) => `<td>${cell}</td>`).join('');
    // A row without cells is left out but still uses up its number, so the last row is r2 in every
    // version.
    return `<tbody>${rows.map((row, r) => (row.length ? `<tr data-lumivex-ele-id="r${r}">${cells(row)}</tr>` : '')).join('')}</tbody>`;
  };
  const before = sheet(['a', 'b'], ['one', 'two'], ['c', 'd']);
  const narrower = sheet(['a', 'b'], [], ['c', 'd']);
  const wider = sheet(['a', '', 'b'], typed, ['c', '', 'd']);
  const merged = sheet(['a', '', 'b'], left, ['c', '', 'd']);
  expect(mergeTyping(before, wider, narrower, true)).toBe(merged);
  // The same two changes with the sides swapped: who deletes the row and who widens the table must
  // make no difference.
  expect(mergeTyping(before, narrower, wider, true)).toBe(merged);
});

test.each([
  ['takes away its filter', ' filter="x"', '', ' filter="x" sort="up"', ' sort="up"'],
  ['filters it', '', ' filter="x"', ' sort="up"', ' sort="up" filter="x"'],
  ['filters it otherwise', '', ' filter="x"', ' filter="y" sort="up"', ' filter="y" sort="up"'],
])('a table that one sorts while the other %s stays one table', (_, was, mine, theirs, both) => {
  const rows = ['b', 'a'].map((id) => `<tr data-lumivex-ele-id="${id}"><td>${id}</td></tr>`);
  const table = (attributes: string, order = rows) =>
    `<table data-lumivex-ele-id="t"${attributes}><tbody data-lumivex-ele-id="rows">${order.join('')}</tbody></table>`;
  // A reversed copy, as `rows` itself stays the order that the base and mine are built with.
  const sorted = rows.toReversed();
  // Theirs changes both the table's tag and the order of its rows, while mine changes the tag
  // alone. Where both have set the filter, as in the last case, theirs stands: y and not x.
  expect(mergeTyping(table(was), table(mine), table(theirs, sorted), true)).toBe(table(both, sorted));
});
