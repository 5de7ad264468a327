/*
 * Merges small pages with `mergePages` and compares what comes out, mostly letter by letter, or
 * expects null where the two versions can't be put together. Most cases go the same way: a helper
 * turns a short notation into markup for base, mine and theirs, the merge gets the three in that
 * order, and the result is held against markup from the same helper or read back into the
 * notation. Tests with tables or sheets mostly wait for `loadSheetMerging` first, as `mergePages`
 * itself gives its answer at once. Two tests make their edits from seeded random numbers and check
 * which words are left rather than one fixed text.
 */
import { describe, expect, it } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { takeBack } from '../../text/markup-merge.ts';
import { loadSheetMerging, mergePages } from './merge-pages.ts';

/** "a|b" is a page with two paragraphs; "1:a" gives a paragraph the id 1. */
function page(blocks: string): string {
  // Empty pieces are dropped, so "" gives a page without paragraphs, while "1:" is kept and gives
  // an empty paragraph with the id 1. Only word characters in front of the first colon count as an
  // id: "Plan. We go now." has none, and "2:25" is the text 25 with the id 2.
  const body = blocks
    .split('|')
    .filter(Boolean)
    .map((block) => block.replace(/^(?:(\w+):)?(.*)$/, (_, id, text) => `<p${idOf(id)}>${text}</p>\n`));
  // A line break stands behind each paragraph and in front of the first, so a paragraph that is
  // put in or taken out brings or takes its own line break with it.
  return `<!DOCTYPE html><html><body>\n${body.join('')}</body></html>`;
}

/**
 * The attribute brings its own leading space, so it can be written right behind a tag's name.
 * Without an id, or with an empty one, nothing at all is written.
 */
const idOf = (id?: string) => (id ? ` data-lumivex-ele-id="${id}"` : '');

/**
 * Turns a merged page back into the notation of `page`, so that a failing case shows "1:one|2:two"
 * and not markup. Null is handed on as it is, which lets one column of a table expect either a
 * text or no result.
 */
function blocksOf(merged: string | null): string | null {
  if (merged === null) return null;
  // Finds only paragraphs that have no attribute but the id and no tag among their words. One that
  // the merge had broken, or given another attribute, would be missing from the list, and the
  // comparison would fail.
  const found = [...merged.matchAll(/<p(?: data-lumivex-ele-id="(\w+)")?>([^<]*)<\/p>/g)];
  return found.map(([, id, text]) => (id ? `${id}:${text}` : text)).join('|');
}

describe('bringing two versions of a page together', () => {
  // Null in the last column says that the merge gives no result. Where both put something in at
  // the same place, mine stands first: "one|two|mine|theirs". Where one parts a paragraph in which
  // the other writes, the new words go to the part where their place is now: " and" was written
  // between "two" and "three", and so begins the paragraph 2.
  it.each([
    // base, mine, theirs, together
    ['one|two|three', 'ONE|two|three', 'one|two|THREE', 'ONE|two|THREE'],
    ['one|two|three', 'ONE|two|THREE', 'one|TWO|three', 'ONE|TWO|THREE'],
    ['one|two', 'one|two|mine', 'one|two|theirs', 'one|two|mine|theirs'],
    ['one|two|three', 'one|three', 'one|two|three|four', 'one|three|four'],
    ['one|two', 'one|two|same', 'one|two|same', 'one|two|same'],
    [
      'the cat sat on the old mat',
      'the cat sat down on the old mat',
      'a cat sat on the old mat',
      'a cat sat down on the old mat',
    ],
    ['one', 'one mine', 'one theirs', 'one mine theirs'],
    ['one', 'one two mine', 'one two', 'one two mine'],
    ['one', 'one two four', 'one two three four five', 'one two three four five'],
    ['one', 'one mine two', 'one theirs two', 'one mine theirs two'],
    ['one', 'one|two|mine', 'one|two|theirs', 'one|two|mine|theirs'],
    // What both have written in one place isn't mixed, whatever words or empty lines are in both.
    ['Plan.', 'Plan. Bring chairs.', 'Plan. Order tents.', 'Plan. Bring chairs. Order tents.'],
    ['Plan.', 'Get the new key. Plan.', 'Call the bank. Plan.', 'Get the new key. Call the bank. Plan.'],
    // Nor do whole sentences lose how they happen to begin or end.
    [
      'Plan.',
      'Plan. Bring the chairs now.',
      'Plan. Order the tents now.',
      'Plan. Bring the chairs now. Order the tents now.',
    ],
    ['Plan.', 'Bring chairs now. Plan.', 'Order tents now. Plan.', 'Bring chairs now. Order tents now. Plan.'],
    ['Plan.', 'Plan. We need chairs.', 'Plan. We need tents!', 'Plan. We need chairs. We need tents!'],
    ['Plan.', 'Plan. Hi. Go now. Bye.', 'Plan. Hi. Come now. Bye.', 'Plan. Hi. Go now. Come now. Bye.'],
    // Also where one has gone on in a new paragraph, and stays with what they have written there.
    [
      'Plan.',
      'Plan. We need chairs.|Call Ann now.',
      'Plan. We go now.',
      'Plan. We need chairs. We go now.|Call Ann now.',
    ],
    // What came from one edit, and was changed by both since, isn't there twice.
    ['Plan.', 'Plan. Bring big chairs now.', 'Plan. Bring red chairs now.', 'Plan. Bring big red chairs now.'],
    ['one', 'one|my|-|plan', 'one|your|-|idea', 'one|my|-|plan|your|-|idea'],
    // The file holds a part of what was typed, up to the middle of a word.
    ['one two', 'one Then it rained.two', 'one Then it rtwo', 'one Then it rained.two'],
    // A file without ids keeps those of the open page, and a new paragraph brings none.
    ['one|two|three', '1:one|2:TWO|3:three', 'zero|one|two|three', 'zero|1:one|2:TWO|3:three'],
    ['1:one|2:two', '1:one|2:two!', '1:ONE|2:two', '1:ONE|2:two!'],
    // One presses Enter where the other writes.
    ['1:one two three', '1:one two|2:three', '1:one two and three', '1:one two|2: and three'],
    ['1:one', '1:|2:one', '1:the one', '1:|2:the one'],
    // One parts a line, and the other puts one below it, or moves it.
    ['1:one two|2:three', '1:one two|4:new|2:three', '1:one|5:two|2:three', '1:one|5:two|4:new|2:three'],
    ['1:one two|2:three', '1:one two|4:new|2:three', '1:one|two|2:three', '1:one|two|4:new|2:three'],
    [
      '1:one two|2:three|3:four',
      '2:three|3:four|1:one two',
      '1:one|5:two|2:three|3:four',
      '5:two|2:three|3:four|1:one',
    ],
    // One puts a line in front of another, or behind it, that the other throws away.
    ['1:one|2:two|3:three', '1:one|4:new|2:two|3:three', '1:one|3:three', '1:one|4:new|3:three'],
    ['one|two', 'one|two|new', 'one', 'one|new'],
    // One moves what the other goes on writing.
    ['1:one|2:two|3:three', '2:two|3:three|1:one', '1:one more|2:two|3:three', '2:two|3:three|1:one more'],
    [
      '1:tide|2:harbour|3:north wall|4:idle tide|5:sea',
      '4:idle tide|2:harbour|5:sea|3:north wall|1:tide',
      '1:tade|2:harbour|3:north wall|4:idle tide|5:sea|6:idle',
      '4:idle tide|2:harbour|5:sea|3:north wall|1:tade|6:idle',
    ],
    // What one takes away also stands in a line beside it that has no id.
    [
      'one two|1:one two|2:six two',
      'one two|2:six|1:one two',
      'one two|2:six two|1:two',
      'one two|2:six|1:two',
    ],
    // Both move lines, and one of these past the other.
    [
      '1:one|2:two|3:three|4:four',
      '3:three mine|1:one|2:two|4:four',
      '1:one|3:three|2:two theirs|4:four',
      '3:three mine|1:one|2:two theirs|4:four',
    ],
    // Another program has copied a line with its id.
    ['1:one|1:two', '1:one|1:two mine', '1:one|1:two|3:theirs', '1:one|1:two mine|3:theirs'],
    // One turns a list around, and both fill in what was empty.
    ['1:|2:two|3:', '1:|2:two|3:mine', '3:|2:two|1:theirs', '3:mine|2:two|1:theirs'],
    // Both changed the same words, or one threw away what the other went on writing.
    ['one|two', 'one|mine', 'one|theirs', null],
    ['one|two|three', 'one|two and more|three', 'one|three', null],
  ])('%s → %s + %s = %s', (base, mine, theirs, together) => {
    expect(blocksOf(mergePages(page(base), page(mine), page(theirs)))).toBe(together);
  });

  // Both additions begin with " We ". Were that taken for one common beginning, a single "We"
  // would be left and the two sentences would run into each other. So mine is expected whole, and
  // theirs whole behind it, with its bold words.
  it('keeps two sentences that begin alike whole, also beside words that have a look', () => {
    const more = ' We need <b>six</b> chairs. <b>Now.</b>';
    expect(mergePages('<p>Plan.</p>', '<p>Plan. We go.</p>', `<p>Plan.${more}</p>`)).toBe(
      `<p>Plan. We go.${more}</p>`,
    );
  });

  it.each([
    ['a heading', '<h2>Old plan</h2>'],
    ['a point', '<ul><li>Old plan</li></ul>'],
  ])('makes %s of a paragraph, with what somebody has written at its end', (_, made) => {
    // What is expected has the tags from one side and the longer words from the other. It must be
    // the same whichever of the two is mine, hence both calls.
    const both = made.replace('plan', 'plan for May');
    expect(mergePages('<p>Old plan</p>', made, '<p>Old plan for May</p>')).toBe(both);
    expect(mergePages('<p>Old plan</p>', '<p>Old plan for May</p>', made)).toBe(both);
  });

  // One paragraph has become two on one side and a heading on the other, so the new tag has two
  // places where it could go. It goes to the first part alone, in either order, and the second
  // part stays a paragraph.
  it('makes a heading of the first part only when somebody has parted the paragraph', () => {
    const [heading, parted] = ['<h2>Old plan</h2>', '<p>Old</p><p>plan</p>'];
    expect(mergePages('<p>Old plan</p>', heading, parted)).toBe('<h2>Old</h2><p>plan</p>');
    expect(mergePages('<p>Old plan</p>', parted, heading)).toBe('<h2>Old</h2><p>plan</p>');
  });

  it.each([
    [
      'a picture with its caption',
      (name: string) => `<figure><img src="${name}"><figcaption>${name}</figcaption></figure>`,
    ],
    ['a card', (name: string) => `<div class="card"><h3>${name}</h3><p>Of ${name}</p></div>`],
    ['a row', (name: string) => `<tr><td>${name}</td><td>1</td></tr>\n`],
    ['a point', (name: string) => `<li>${name}</li>`],
  ])('keeps %s whole that each of them has put into the same place', (_, made) => {
    // Builds all three versions and the expected one from the same pieces. What mine and theirs
    // put in is alike but for the name, so a merge that went by common letters alone could weave
    // the two pieces into each other. Expected are two complete pieces, mine first.
    const whole = (...names: string[]) => `<main>${names.map(made).join('')}</main>`;
    expect(mergePages(whole('old'), whole('old', 'mine'), whole('old', 'theirs'))).toBe(
      whole('old', 'mine', 'theirs'),
    );
  });

  it.each([
    [
      'a slide',
      (name: string) => `<section${idOf(name)}><p${idOf(`${name}1`)}>${name}</p><img src="${name}"></section>`,
    ],
    [
      'a point',
      (name: string) => `<li${idOf(name)}>${name}<ul><li${idOf(`${name}1`)}>Of ${name}</li></ul></li>`,
    ],
  ])('keeps %s whole, and once, that both have moved with all that is in it', (_, made) => {
    const whole = (...names: string[]) => `<main>${names.map(made).join('')}</main>`;
    const mine = whole('c', 'a', 'b', 'd');
    // Both have moved c forward: mine in front of a, theirs between a and b. Mine decides the
    // place. What is inside has ids of its own, and must neither stay behind nor come along a
    // second time.
    expect(mergePages(whole('a', 'b', 'c', 'd'), mine, whole('a', 'c', 'b', 'd'))).toBe(mine);
  });

  // The first letter of a look is the id, and the whole look is the class. So "c dark" is the
  // slide c with another class, and its words and its picture are the same as before.
  const slides = (...looks: string[]) => {
    const written = looks.map((look) => {
      const id = look[0]!;
      const [words, picture] = [`<p${idOf(`${id}1`)}>Of ${id}</p>`, `<img${idOf(`${id}2`)} src="${id}.png">`];
      return `<section${idOf(id)} class="${look}">${words}${picture}</section>`;
    });
    return `<main>${written.join('\n')}</main>`;
  };

  it.each([
    ['a slide that one of them has given another look', slides, ['a', 'b', 'd', 'e', 'c'], 'c'],
    [
      'a picture',
      (...names: string[]) =>
        `<main>${names.map((name) => `<img${idOf(name[0])} src="${name}.png">`).join('\n')}</main>`,
      ['a', 'b', 'd', 'e', 'c'],
      'c',
    ],
  ])('keeps %s once, and whole, that both have moved', (_, made, mine, moved) => {
    const theirs = ['a', 'b', 'd', `${moved} dark`, 'e'];
    const merged = mergePages(made('a', 'b', 'c', 'd', 'e'), made(...mine), made(...theirs));
    // Mine has c at the end and theirs has it in front of e, with the new look. Both places are
    // accepted, but the look must be there in either. `with(4, ...)` puts "c dark" where mine has
    // its c. Line breaks are taken out first, as the ones between the slides may end up elsewhere
    // when something moves.
    const [here, there, both] = [made(...mine.with(4, `${moved} dark`)), made(...theirs), merged!].map((text) =>
      text.replace(/\n/g, ''),
    );
    expect([here, there]).toContain(both);
  });

  it('keeps a paragraph whole that one puts in front of a picture, which the other moves to another slide', () => {
    const page = (...inner: string[]) =>
      `<main>${inner.map((one, at) => `<div${idOf(`${at}`)}>${one}</div>`).join('')}</main>`;
    const [words, picture, added] = [
      `<p${idOf('a')}>a</p>`,
      `<img${idOf('b')} src="b.png">`,
      `<p${idOf('c')}>c</p>`,
    ];
    // Mine puts the paragraph c between the paragraph a and the picture, and theirs takes that
    // picture to the start of the second part.
    const mine = page(words + added + picture, words.replace(/a/g, 'd'));
    const theirs = page(words, picture + words.replace(/a/g, 'd'));
    const merged = mergePages(page(words + picture, words.replace(/a/g, 'd')), mine, theirs);
    // The new paragraph stays behind a in the first part although the picture that stood behind it
    // has left, and the picture stands once, in the second.
    expect(merged).toBe(page(words + added, picture + words.replace(/a/g, 'd')));
  });

  it.each([
    ['row', '<table><tbody>', (name: string) => `<tr><td>${name}</td></tr>`, '</tbody></table>'],
    ['cell', '<table><tbody><tr>', (name: string) => `<td>${name}</td>`, '</tr></tbody></table>'],
    ['point', '<ul>', (name: string) => `<li>${name}</li>`, '</ul>'],
  ])('leaves no new %s without what stood around it, which the other has deleted', (_, start, made, end) => {
    // Without names the whole container is left out, not just its rows, cells or points. So
    // `page()` is the version in which somebody has deleted the table or the list.
    const page = (...names: string[]) =>
      `<main><p>Above</p>${names.length > 0 ? start + names.map(made).join('') + end : ''}<p>Below</p></main>`;
    // A new row, cell or point can't stand alone between two paragraphs, and dropping it would
    // lose what somebody has written. So there is no result, whichever side did the deleting.
    expect(mergePages(page('one', 'two'), page('one', 'new', 'two'), page())).toBeNull();
    expect(mergePages(page('one', 'two'), page(), page('one', 'new', 'two'))).toBeNull();
  });

  it('keeps all slides whole when both have moved several and one has given some another look', () => {
    const mine = slides('a', 'b', 'd', 'c dark', 'e dark');
    const merged = mergePages(slides('a', 'b', 'c', 'd', 'e'), mine, slides('a', 'c', 'd', 'b', 'e'));
    // The order is neither that of mine (a, b, d, c, e) nor that of theirs (a, c, d, b, e), and
    // both new looks come from mine. Whoever changes how moves are put together will see it here
    // first.
    expect(merged).toBe(slides('a', 'c dark', 'b', 'd', 'e dark'));
  });

  // One side parts the paragraph and the other makes a word bold. Bold may cover just the word
  // that was marked, even where the new end of the paragraph falls right beside it. In the last
  // row " for May" is added behind the bold "plan" and has to stay plain.
  it.each([
    ['<p>Our old</p><p>plan</p>', '<p>Our <b>old</b> plan</p>', '<p>Our <b>old</b> </p><p>plan</p>'],
    ['<p>Our old </p><p>plan</p>', '<p>Our old <b>plan</b></p>', '<p>Our old </p><p><b>plan</b></p>'],
    [
      '<p>Our old plan for May</p><p>It rains</p>',
      '<p>Our old <b>plan</b></p>',
      '<p>Our old <b>plan</b> for May</p><p>It rains</p>',
    ],
  ])('makes no other words bold where one ends a paragraph beside bold ones: %s', (parted, bold, both) => {
    expect(mergePages('<p>Our old plan</p>', parted, bold)).toBe(both);
    expect(mergePages('<p>Our old plan</p>', bold, parted)).toBe(both);
  });

  it('keeps a paragraph with a link in it once, with what one of them has written there, that both have moved', () => {
    const page = (...blocks: string[]) => `<main>${blocks.join('')}</main>`;
    const [a, c, d, e] = ['a', 'c', 'd', 'e'].map((name) => `<p${idOf(name)}>Of ${name}</p>`) as [
      string,
      string,
      string,
      string,
    ];
    const linked = (words: string) => `<p${idOf('b')}>See <a${idOf('b1')} href="#e">below</a> ${words}</p>`;
    // Mine takes the linked paragraph to the front. Theirs takes it behind c, writes "more" in it
    // and deletes d.
    const [mine, theirs] = [page(linked('for'), a, c, d, e), page(a, c, linked('for more'), e)];
    const merged = mergePages(page(a, linked('for'), c, d, e), mine, theirs);
    // Both moves can be seen in the result: the paragraph stands in front of a, as in mine, and
    // behind c, as in theirs. It is there once, with its link and the added word, and d is gone.
    expect(merged).toBe(page(c, linked('for more'), a, e));
  });

  // Quotes, spaces around "=" and values without quotes have to come out just as they were
  // written, so a merge that wrote the tag anew in its own style would fail here. In the first row
  // what theirs has added comes before what mine has added.
  it.each([
    // base, mine, theirs, together
    [
      `data-x='{"a": 1}'`,
      `data-x='{"a": 1}' hidden`,
      `data-x='{"a": 1}' dir="ltr"`,
      `data-x='{"a": 1}' dir="ltr" hidden`,
    ],
    [
      'width=100 dir = "ltr"',
      'width=100 dir = "ltr" hidden',
      'width=90 dir = "ltr"',
      'width=90 dir = "ltr" hidden',
    ],
    // There, the tag can't be told from what stands in it.
    ['onclick="a>b"', 'hidden onclick="a>b"', 'dir="ltr" onclick="a>b"', 'hidden dir="ltr" onclick="a>b"'],
  ])('keeps what its author has written in a tag %s to which both have added something', (...tags) => {
    const [base, mine, theirs, together] = tags.map(
      (attributes) => `<body>\n<div${idOf('a')} ${attributes}>one</div>\n<p${idOf('b')}>two</p>\n</body>`,
    );
    expect(mergePages(base!, mine!, theirs!)).toBe(together);
  });

  it('has a whole heading where one has made it of a paragraph that the other has turned to the right', () => {
    const page = (tag: string, turned: string, words: string) =>
      `<${tag}${idOf('a')}${turned}>${words}</${tag}>\n`;
    const versions = [
      page('p', '', 'one'),
      page('h2', '', 'one more'),
      page('p', ' dir="rtl"', 'only one'),
    ] as const;
    const [base, mine, theirs] = versions;
    // Four changes meet in one element: mine has the new tag and " more" at the end, theirs the
    // direction and "only " at the start. The closing tag must change along with the opening one,
    // which comparing the whole text makes sure of.
    const heading = page('h2', ' dir="rtl"', 'only one more');
    expect(mergePages(base, mine, theirs)).toBe(heading);
    expect(mergePages(base, theirs, mine)).toBe(heading);
  });

  it('is done at once with what another program has copied thousands of times', () => {
    // Two elements with ids, repeated 4,000 times, are 8,000 elements that share two ids.
    // Comparing each with each would be 64 million pairs, so the time limit below fails if the
    // work grows with the square of the copies. The copies themselves must all be kept.
    const block = `<div${idOf('a')}><p${idOf('b')}>x</p></div>`;
    const page = (blocks: string, end: string) => `<main>${blocks}<p${idOf('c')}>${end}</p></main>`;
    const begun = performance.now();
    const merged = mergePages(page(block, 'End'), page(block, 'The end'), page(block.repeat(4000), 'End'));
    expect(merged).toBe(page(block.repeat(4000), 'The end'));
    expect(performance.now() - begun).toBeLessThan(2000);
  });

  it('keeps all rows that both have added at the end of a sheet, with what their formulas name', async () => {
    // Ids go by position: the second row is "t-1" in whatever version it was added. So rows that
    // mine and theirs have both put at the end carry the same ids though their words differ, and
    // the merge has to tell them apart by more than the id. A word that begins with "=" becomes
    // the cell's formula, and the cell itself stays empty.
    const sheet = (...rows: string[]) => {
      const written = rows.map((words, r) => {
        const cells = words.split('|').map((word, c) => {
          const formula = word.startsWith('=') ? ` data-lx-grid-formula="${word}"` : '';
          return `<td data-lumivex-ele-id="t-${r}-${c}"${formula}>${formula ? '' : word}</td>`;
        });
        return `<tr data-lumivex-ele-id="t-${r}">${cells.join('')}</tr>`;
      });
      return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${written.join('\n')}</tbody></table></section>`;
    };
    await loadSheetMerging(sheet());
    // Reads a formula in place of the cell's words where there is one. It relies on each row
    // standing on one line and on the formula being the last attribute in its tag. A merge that
    // gave null would throw here and so fail the test.
    const rowsOf = (merged: string | null) =>
      Array.from(merged!.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
        Array.from(
          row.matchAll(/<td[^>]*?(?:formula="([^"]*)")?>([^<]*)/g),
          ([, formula, word]) => formula ?? word,
        ).join('|'),
      );
    const merged = mergePages(
      sheet('name|1|'),
      sheet('name|1|', 'fig|2|=B2*2'),
      sheet('name|1|', 'plum|3|=B2*2', 'lime|4|'),
    );
    // Plum was the second row in theirs and is the third now, as mine's fig comes first. Its
    // "=B2*2" meant its own row, and so it must read "=B3*2". Fig hasn't moved and keeps its
    // formula.
    expect(rowsOf(merged)).toEqual(['name|1|', 'fig|2|=B2*2', 'plum|3|=B3*2', 'lime|4|']);
    // Each has filled in a part of it.
    expect(rowsOf(mergePages(sheet('a|1'), sheet('a|1', 'b|'), sheet('a|1', '|2')))).toEqual(['a|1', 'b|2']);
    // So are columns that both have added.
    const beside = (mine: string[], theirs: string[]) =>
      rowsOf(mergePages(sheet('a', 'b'), sheet(...mine), sheet(...theirs)));
    // Theirs has left the second column empty and written in the third, so nothing clashes and
    // mine's 1 goes into the second: "a|1|2".
    expect(beside(['a|1', 'b|'], ['a||2', 'b||'])).toEqual(['a|1|2', 'b||']);
    // Here both have written in the second column of the first row, 1 and 3. Neither may push out
    // the other, so theirs becomes a column of its own behind mine, empty in the row where it had
    // nothing.
    expect(beside(['a|1', 'b|2'], ['a|3', 'b|'])).toEqual(['a|1|3', 'b|2|']);
    const [mine, theirs] = [sheet('a|b|1', 'c||', '|d|e'), sheet('a|b|', '|f|g')];
    // The second row is "c||" in mine and "|f|g" in theirs. No cell is filled in by both, so the
    // two are taken for one row, "c|f|g". Mine's third row has no partner and follows as it is.
    expect(rowsOf(mergePages(sheet('a|b'), mine, theirs))).toEqual(['a|b|1', 'c|f|g', '|d|e']);
    // What stands in the last row doesn't get into a new one below it.
    expect(beside(['a|', 'b|1', 'c|'], ['a|', 'b|2'])).toEqual(['a||', 'b|1|2', 'c|']);
    expect(beside(['a|', 'b|1'], ['a|', 'b|2', 'c|'])).toEqual(['a||', 'b|1|2', 'c||']);
  });

  it('keeps the cells of a sheet that has grown so long elsewhere that they have no ids', async () => {
    const sheet = (first: string, more = '') =>
      `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody><tr data-lumivex-ele-id="r"><td data-lumivex-ele-id="a">${first}</td><td data-lumivex-ele-id="b">2</td></tr>${more}</tbody></table></section>`;
    const added = '<tr data-lumivex-ele-id="s"><td>3</td><td>4</td></tr>';
    // Takes the ids from the cells only. The rows and the table keep theirs, so the cells have to
    // be found by their place in a row that is still known.
    const theirs = sheet('1', added).replace(/(?<=<td) data-lumivex-ele-id="[^"]*"/g, '');
    await loadSheetMerging(sheet('1'));
    // The 5 that mine has typed is there, and so are the ids of the old cells, although theirs
    // came without them. The row that theirs has added stays without ids in its cells.
    expect(mergePages(sheet('1'), sheet('5'), theirs)).toBe(sheet('5', added));
  });

  it('moves a row of a table past which the other has put in a new one, and in which they have written', async () => {
    const table = (...rows: string[]) => {
      const written = rows.map((row) => `<tr${idOf(row[0])}><td${idOf(`${row[0]}1`)}>${row}</td></tr>`);
      return `<table${idOf('t')}><tbody>${written.join('\n')}</tbody></table>`;
    };
    await loadSheetMerging(table());
    const [mine, theirs] = [table('a', 'b', 'c', 'n', 'd more', 'e'), table('a', 'd', 'b', 'c', 'e')];
    // The row d goes up behind a, as theirs wants, and takes mine's "more" with it. The new row n
    // keeps its place between c and e, though d stood right behind it.
    const both = table('a', 'd more', 'b', 'c', 'n', 'e');
    expect(mergePages(table('a', 'b', 'c', 'd', 'e'), mine, theirs)).toBe(both);
    expect(mergePages(table('a', 'b', 'c', 'd', 'e'), theirs, mine)).toBe(both);
    // Both have moved it, and one has taken another one out.
    const [moved, other] = [table('a', 'c', 'e', 'd more', 'f'), table('a', 'd', 'b', 'n', 'c', 'e', 'f')];
    const merged = mergePages(table('a', 'b', 'c', 'd', 'e', 'f'), moved, other);
    // Only which rows are left is fixed here, not their order, hence the sorting. Mine has deleted
    // b, so it must be gone, while the n that theirs put in behind b must survive, and d must be
    // there once with its added word.
    expect(merged?.match(/(?<=>)[^<>\n]+/g)?.sort()).toEqual(['a', 'c', 'd more', 'e', 'f', 'n']);
  });

  it('keeps a row that both have changed, above which one of them has put in another', async () => {
    const table = (...rows: string[]) => {
      const written = rows.map((row) => {
        const [id, words] = row.split(':');
        return `<tr data-lumivex-ele-id="${id}"><td data-lumivex-ele-id="${id}-1">${words}</td></tr>`;
      });
      return `<table data-lumivex-ele-id="t"><tbody>${written.join('\n')}</tbody></table>`;
    };
    await loadSheetMerging(table());
    const [mine, theirs] = [table('a:Milk', 'b:Bread white'), table('a:Milk', 'c:Eggs', 'b:fresh Bread')];
    // The row b has slipped down by one in theirs, so it must be matched by its id and not by its
    // place. Its cell then gets the words of both: "fresh" in front and "white" behind.
    const both = table('a:Milk', 'c:Eggs', 'b:fresh Bread white');
    expect(mergePages(table('a:Milk', 'b:Bread'), mine, theirs)).toBe(both);
  });

  it('gives a row that one has added to a table of a document the column that the other has put in', async () => {
    const table = (...rows: string[]) => {
      const written = rows.map((row) => {
        const [id, ...cells] = row.split(' ');
        const marked = cells.map((cell) => `<td data-lumivex-ele-id="${id}-${cell}">${cell}</td>`);
        return `<tr data-lumivex-ele-id="${id}">${marked.join('')}</tr>`;
      });
      return `<h1>Prices</h1><table data-lumivex-ele-id="t"><tbody>${written.join('\n')}</tbody></table>`;
    };
    await loadSheetMerging(table('a Fig 2'));
    const merged = mergePages(
      table('a Fig 2', 'b Plum 3'),
      table('a Fig 2', 'n Lime 4', 'b Plum 3'),
      table('a Fig kg 2', 'b Plum kg 3'),
    );
    // Tags become spaces, and runs of spaces part the words. An empty cell therefore leaves no
    // trace in these lists, and the row of Lime looks as if it had two cells.
    const rows = Array.from(merged!.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
      row.replace(/<[^<>]*>/g, ' ').split(/\s{2,}/),
    );
    expect(rows).toEqual([
      ['', 'Fig', 'kg', '2', ''],
      ['', 'Lime', '4', ''],
      ['', 'Plum', 'kg', '3', ''],
    ]);
    // Proves what the lists can't show: the empty cell stands between Lime and 4, under the new
    // heading "kg". At the end of the row, the 4 would have slipped into the wrong column.
    expect(merged).toContain('>Lime</td><td></td>');
  });

  it('gives a row the columns of others beside those that its writer has put in', async () => {
    const table = (...rows: string[]) => {
      const written = rows.map((row) => {
        // The first letter of a row is its id, and the first letter of a cell, together with that
        // of the row, is the cell's. "aFig kkg p2" is the row a with the cells aa, ak and ap,
        // which hold Fig, kg and 2. A lone "k" is an empty cell.
        const cells = row.split(' ').map((cell) => `<td${idOf(`${row[0]}${cell[0]}`)}>${cell.slice(1)}</td>`);
        return `<tr${idOf(row[0])}>${cells.join('')}</tr>`;
      });
      return `<table${idOf('t')}><tbody>${written.join('\n')}</tbody></table>`;
    };
    await loadSheetMerging(table());
    // Both put a column between the name and the price, and mine adds the row b as well. That row
    // has its "t" in mine's column and knows nothing of theirs, so it has to get an empty cell
    // there, in front of the 4.
    const [mine, theirs] = [table('aFig kkg p2', 'bLime kt p4'), table('aFig nno p2')];
    const rows = mergePages(table('aFig p2'), mine, theirs)!.matchAll(/<tr.*?<\/tr>/g);
    expect(Array.from(rows, ([row]) => row.match(/(?<=>)[^<]*(?=<\/td)/g))).toEqual([
      ['Fig', 'kg', 'no', '2'],
      ['Lime', 't', '', '4'],
    ]);
    // Both have put one into the same place, and left it empty in one row.
    const beside = mergePages(
      table('aFig p2', 'bLime p4'),
      table('aFig kkg p2', 'bLime k p4'),
      table('aFig nno p2', 'bLime n p4'),
    );
    expect(beside?.match(/<tr.*?<\/tr>/g)?.map((row) => row.match(/(?<=>)[^<]*(?=<\/td)/g))).toEqual([
      ['Fig', 'kg', 'no', '2'],
      ['Lime', '', '', '4'],
    ]);
    // Also at its end, where nothing of the table would follow.
    const wider = mergePages(table('aFig'), table('aFig', 'bLime'), table('aFig kkg'));
    expect(wider).toContain('>Lime</td><td></td></tr>');
    // What somebody has written beside a row isn't said of another one that has taken its place.
    expect(
      mergePages(table('aFig', 'bLime'), table('nPlum', 'bLime'), table('aFig kg', 'bLime kt')),
    ).toBeNull();
    // Mine has replaced the row a with another one, n, while theirs has written a 2 in a. The 2
    // must not end up beside Plum, and it can't be dropped either, so there is no result.
    expect(mergePages(table('aFig p'), table('nPlum p'), table('aFig p2'))).toBeNull();
  });

  it('moves nothing into another column when one deletes a column beside which the other adds one', async () => {
    const table = (...rows: string[]) => {
      const written = rows.map((row, at) => {
        // An id is the letter of the column and the number of the row, so a cell can be followed
        // even when those beside it go. "aFig n b2" is Fig, an empty new cell, and 2.
        const cells = row.split(' ').map((cell) => `<td${idOf(`${cell[0]}${at}`)}>${cell.slice(1)}</td>`);
        return `<tr${idOf(`r${at}`)}>${cells.join('')}</tr>`;
      });
      return `<table${idOf('t')}><tbody>${written.join('\n')}</tbody></table>`;
    };
    await loadSheetMerging(table());
    const [mine, theirs] = [table('b2', 'b3'), table('aFig n b2', 'a n b3')];
    // Deleting the column a must take only a, and the new empty column n must stay in front of b.
    // If the two were mixed up, Fig could come back in the new column or the 2 could leave its
    // own.
    expect(mergePages(table('aFig b2', 'a b3'), mine, theirs)).toBe(table('n b2', 'n b3'));
    expect(mergePages(table('aFig b2', 'a b3'), theirs, mine)).toBe(table('n b2', 'n b3'));
  });

  it('keeps the rows of a table that Vyr has copied with their ids', async () => {
    const page = (title: string, ...rows: string[]) => {
      // The same id is given to every row on purpose. Were rows looked up by id alone, the four
      // rows of theirs would shrink to one, or one would be put in the place of another.
      const written = rows.map((row) => `<tr${idOf('a')}><td>${row}</td></tr>`);
      return `<h1>${title}</h1><table>${written.join('')}</table>`;
    };
    await loadSheetMerging(page(''));
    const merged = mergePages(page('a', 'Fig'), page('b', 'Fig'), page('a', 'Date', 'Fig', 'Lime', 'Plum'));
    expect(merged?.match(/\w+(?=<\/)/g)).toEqual(['b', 'Date', 'Fig', 'Lime', 'Plum']);
  });

  it('takes the others’ words where both changed the same ones, and all else of both, when that is asked', () => {
    const versions = ['one|two|three', 'one|mine|three more', 'ONE|theirs|three'].map(page);
    const [base, mine, theirs] = versions as [string, string, string];
    expect(mergePages(base, mine, theirs)).toBeNull();
    // The fourth argument only decides what would otherwise give null: the second paragraph, which
    // both have rewritten, is theirs. "ONE" from theirs and "three more" from mine don't touch
    // each other and are both kept.
    expect(blocksOf(mergePages(base, mine, theirs, 'theirs'))).toBe('ONE|theirs|three more');
  });

  it.each([
    // What Vyr has made of the page, what others have made of that, and the page before.
    ['1:one|2:by Vyr', '1:one|2:by Vyr, says Ben', '1:one', '1:one|2:, says Ben'],
    ['1:by Vyr', '1:by Vyr, says Ben', '1:old', '1:old, says Ben'],
    [
      '1:New|2:By Vyr|3:End',
      '1:New|2:By Vyr, says Ben|3:End',
      '4:Old|5:Words|6:Out',
      '4:Old|5:Words, says Ben|6:Out',
    ],
    // Where they have rewritten the very words, theirs stay, and all else goes.
    ['1:ten by Vyr', '1:six by Vyr', '1:old', '1:six by Vyr'],
    ['1:New|2:By Vyr|3:End', '1:New|2:says Ben|3:End', '4:Old|5:Words|6:Out', '4:Old|2:says Ben|6:Out'],
    ['1:New|2:By Vyr|3:End', '1:New|2:says Ben|3:End', '4:Old', '4:Old|2:says Ben'],
    ['1:New one|2:New two', '1:New one', '1:Old one|2:Old two', '1:Old one|2:Old two'],
    ['1:New one|2:New two', '1:New one|3:says Ben', '1:Old one|2:Old two', '1:Old one|2:Old two|3:says Ben'],
    ['1:New|2:2', '1:New|2:25', '1:Old|2:9', '1:Old|2:25'],
  ])('takes %s back from %s and leaves what others have written there', (base, mine, theirs, left) => {
    // Taking back is a merge with other roles. The base is the page as it was made, mine is what
    // others have made of that since, and theirs is the page before it. What differs between base
    // and theirs is undone, and what others wrote stays. For 2, 25 and 9 the result is 25: the
    // typed 5 isn't hung on the old 9 as 95.
    expect(blocksOf(mergePages(page(base), page(mine), page(theirs), takeBack))).toBe(left);
  });

  it('loses no word that others have written in a page by Vyr, and keeps none of the paragraphs that they left alone', () => {
    for (let seed = 1; seed <= 300; seed++) {
      const random = randomFrom(seed);
      // Gives two to five words, as a broken length is cut down to a whole one. Each has its
      // writer, its number and random digits, so a word found in the result can be traced to the
      // one place where it was written.
      const words = (who: string) =>
        Array.from({ length: 2 + random() * 4 }, (_, i) => `${who}${i}${String(random()).slice(2, 8)}`).join(
          ' ',
        );
      const some = (who: string) => Array.from({ length: 1 + random() * 5 }, () => words(who));
      // The old page is told with the id "a". So in about half of the runs the new page shares ids
      // with it, and in the others no paragraph can be matched by its id.
      const ids = random() < 0.5 ? 'a' : 'b';
      const told = (blocks: string[], id: string) =>
        page(blocks.map((block, i) => `${id}${i}:${block}`).join('|'));
      const byVyr = some('vyr');
      // About half of the paragraphs are left alone, a quarter are rewritten and a quarter get new
      // words in front.
      const theirs = byVyr.map((block) =>
        random() < 0.5 ? block : random() < 0.5 ? words('ben') : `${words('ben')} ${block}`,
      );
      const left = mergePages(told(byVyr, ids), told(theirs, ids), told(some('old'), 'a'), takeBack)!;
      // Collects the words of the paragraphs that nobody has touched. None of them may be left
      // once the page is taken back. Paragraphs to which somebody has added words aren't judged
      // here.
      const gone =
        byVyr
          .filter((block, i) => theirs[i] === block)
          .join(' ')
          .match(/\S+/g) ?? [];
      expect(wordsOf(left, /ben\d+/g), `seed ${seed}`).toEqual(wordsOf(theirs.join('|'), /ben\d+/g));
      expect(
        gone.filter((word) => left.includes(word)),
        `seed ${seed}`,
      ).toEqual([]);
    }
  });

  it('has a paragraph once that one has moved and the other has changed, whoever is to win elsewhere', () => {
    const versions = ['1:tide|2:two|3:three', '2:two|3:three|1:tide', '1:tade|2:two|3:three|4:idle'].map(page);
    const [base, moved, changed] = versions as [string, string, string];
    // Asking for theirs must not bring back the old place or the old word. A move and a change of
    // the same paragraph don't clash, so both orders give the same page, with "tade" at its new
    // place.
    expect(blocksOf(mergePages(base, moved, changed, 'theirs'))).toBe('2:two|3:three|1:tade|4:idle');
    expect(blocksOf(mergePages(base, changed, moved, 'theirs'))).toBe('2:two|3:three|1:tade|4:idle');
  });

  // Base is "a b =SUM(B1:B2)". A range that has changed only because rows came or went isn't an
  // edit of the formula. With n and o from mine and m from theirs there are five rows, so B1:B4
  // and B1:B3 become B1:B5. In the third case only mine has chosen another total, and MAX is
  // stretched to B1:B3 for the new row. Two different new totals do clash.
  it.each([
    ['both have put in rows', 'a n o b =SUM(B1:B4)', 'a b m =SUM(B1:B3)', 'a n o b m =SUM(B1:B5)'],
    ['one has taken a row out', 'b =SUM(B1:B1)', 'a b m =SUM(B1:B3)', 'b m =SUM(B1:B2)'],
    ['one wants another total', 'a b =MAX(B1:B2)', 'a m b =SUM(B1:B3)', 'a m b =MAX(B1:B3)'],
    ['both want another total', 'a b =MAX(B1:B2)', 'a b =MIN(B1:B2)', null],
  ])('counts all rows in a total when %s', async (_, mine, theirs, both) => {
    const sheet = (rows: string) => {
      const written = rows.split(' ').map((row) => {
        const [id, formula] = row.startsWith('=') ? ['sum', ` data-lx-grid-formula="${row}"`] : [row, ''];
        return `<tr data-lumivex-ele-id="${id}"><td data-lumivex-ele-id="${id}-1">${id}</td><td data-lumivex-ele-id="${id}-2"${formula}>1</td></tr>`;
      });
      return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${written.join('')}</tbody></table></section>`;
    };
    await loadSheetMerging(sheet(mine));
    expect(mergePages(sheet('a b =SUM(B1:B2)'), sheet(mine), sheet(theirs))).toBe(both && sheet(both));
  });

  it('carries a condition with the rows where older browsers have written its ">" as it is', async () => {
    const sheet = (rows: string, formula = '') => {
      const cells = [...rows].map((row) => `<tr${idOf(row)}><td${idOf(`${row}1`)}>1</td></tr>`).join('');
      const attr = formula && ` data-lx-grid-formula="${formula}"`;
      return `<section data-lx-sheet-tab=""><table${idOf('t')} data-lx-grid=""><tbody>${cells}<tr${idOf('s')}><td${idOf('s1')}${attr}></td></tr></tbody></table></section>`;
    };
    const written = sheet('ab', '=COUNTIF(A1:A2,&quot;>2&quot;)');
    await loadSheetMerging(written);
    // The new row n moves the two counted rows down, so A1:A2 becomes A2:A3. The ">" inside the
    // quoted condition must not be taken for the end of the tag, and it is expected as an entity
    // in the merged formula.
    const both = sheet('nab', '=COUNTIF(A2:A3,&quot;&gt;2&quot;)');
    expect(mergePages(sheet('ab'), written, sheet('nab'))).toBe(both);
  });

  // The last value may be left out, and then theirs has the formulas of the base and differs only
  // by the row above. In the second case the formulas of theirs have moved along with that row,
  // from A1 to A2.
  it.each([
    ['a new formula', '|=A2*3|', '||'],
    ['another formula', '=A1|=A2*3|=A1', '=A1|=A1|=A1', '=A2|=A2|=A2'],
  ])('has %s go on with its own row when somebody puts one in above', async (_, mine, base, theirs = base) => {
    const sheet = (formulas: string, above = '') => {
      const written = formulas.split('|').map((formula, row) => {
        const attr = formula && ` data-lx-grid-formula="${formula}"`;
        return `<tr${idOf(`r${row}`)}><td${idOf(`a${row}`)}>${row}</td><td${idOf(`b${row}`)}${attr}></td></tr>`;
      });
      return `<section data-lx-sheet-tab=""><table${idOf('t')} data-lx-grid=""><tbody>${above}${written.join('\n')}</tbody></table></section>`;
    };
    const above = `<tr${idOf('n')}><td${idOf('n1')}>9</td><td${idOf('n2')}></td></tr>\n`;
    await loadSheetMerging(sheet(mine));
    // Replaces only the second formula. Mine's "=A2*3" stood in row 2 and meant its own row, which
    // is row 3 now, hence "=A3*3". The others are expected as theirs has them.
    const both = sheet(theirs.replace(/^([^|]*\|)[^|]*/, '$1=A3*3'), above);
    expect(mergePages(sheet(base), sheet(mine), sheet(theirs, above))).toBe(both);
    expect(mergePages(sheet(base), sheet(theirs, above), sheet(mine))).toBe(both);
  });

  it('lets a row go that one has deleted, though its formula has changed with the rows that the other has put in', async () => {
    const sheet = (...rows: string[]) => {
      const written = rows.map((id, at) => {
        // Each formula names its own row, so every row that is put in or taken out above changes
        // the text of those below. In theirs b goes from "=A2*2" to "=A3*2" without anybody having
        // edited it, and that must not count as a reason to keep b or to refuse the merge.
        const formula = ` data-lx-grid-formula="=A${at + 1}*2"`;
        return `<tr${idOf(id)}><td${idOf(`${id}1`)}>${id}</td><td${idOf(`${id}2`)}${formula}></td></tr>`;
      });
      return `<section data-lx-sheet-tab=""><table${idOf('t')} data-lx-grid=""><tbody>${written.join('\n')}</tbody></table></section>`;
    };
    await loadSheetMerging(sheet());
    const [base, mine, theirs] = [sheet('a', 'b', 'c'), sheet('a', 'c'), sheet('n', 'a', 'b', 'c')];
    expect(mergePages(base, mine, theirs)).toBe(sheet('n', 'a', 'c'));
    expect(mergePages(base, theirs, mine)).toBe(sheet('n', 'a', 'c'));
  });

  it('counts no total among what people have written', () => {
    const sheet = (one: number, two: number, formula = '=SUM(A1:A2)') =>
      `<table><tbody><tr><td>${one}</td></tr><tr><td>${two}</td></tr><tr><td data-lx-grid-formula="${formula}" data-lx-grid-num="">${one + two}</td></tr></tbody></table>`;
    // The total was 3, and the two sides show 7 and 8 for it. Both have changed the same cell, but
    // only through its formula, so that is no clash. The result shows mine's 7 and not the 12 that
    // would be right for 5 and 7: the merge doesn't calculate.
    expect(mergePages(sheet(1, 2), sheet(5, 2), sheet(1, 7))).toBe(sheet(5, 7).replace('>12<', '>7<'));
    // Another formula is somebody's.
    const theirs = sheet(1, 7, '=A1');
    expect(mergePages(sheet(1, 2), sheet(5, 2), theirs)).toContain('"=A1"');
  });

  it('never loses a word and never repeats one, whatever both sides change', () => {
    let together = 0;
    for (let seed = 1; seed <= 400; seed++) {
      const random = randomFrom(seed);
      const base = Array.from({ length: 12 }, (_, i) => `block${i} stays`);
      const mine = changed(base, 'mine', random).join('|');
      const theirs = changed(base, 'theirs', random).join('|');
      const merged = mergePages(page(base.join('|')), page(mine), page(theirs));
      // A clash is a fair answer to random edits and is passed over. The count at the end makes
      // sure that enough runs were really merged, as otherwise a merge that always gave null would
      // pass.
      if (merged === null) continue;
      together++;
      const typed = [...wordsOf(mine, /mine\d+/g), ...wordsOf(theirs, /theirs\d+/g)];
      // A block counts as left only if neither side has deleted it. One that is gone from mine or
      // from theirs must be gone from the result too.
      const left = wordsOf(mine, /block\d+/g).filter((block) => wordsOf(theirs, /block\d+/g).includes(block));
      // Both lists are sorted, so order isn't checked, only that each word is there as often as it
      // should be. A lost word makes the list shorter, and a repeated one makes it longer.
      expect(wordsOf(merged, /(?:mine|theirs|block)\d+/g), `seed ${seed}`).toEqual([...typed, ...left].sort());
    }
    expect(together).toBeGreaterThan(100);
  });

  it.each(['3', ''])('keeps a cell with “%s” whose id alone is left out by another program', async (words) => {
    const page = (title: string, name: string, id?: string) =>
      `<h1>${title}</h1><table><tr${idOf('r')}><td${idOf('a')}>${name}</td><td${idOf(id)}>${words}</td></tr></table>`;
    await loadSheetMerging(page('', ''));
    const merged = mergePages(page('a', 'Plum', 'b'), page('b', 'Plum', 'b'), page('a', 'Plums'));
    // Theirs lacks only the id of the second cell and has changed the name in the first. The cell
    // must be recognised all the same: it stands once, with its id, and isn't taken for one
    // deleted and another put in, even if it is empty.
    expect(merged).toBe(page('b', 'Plums', 'b'));
  });

  it('takes a moment for a page of 10,000 paragraphs', () => {
    // The mark goes into 11 paragraphs, from number 5 to number 9975, so the changes are spread
    // over nearly the whole page, and cutting off what is the same at both ends saves next to
    // nothing.
    const long = (mark: string) =>
      page(Array.from({ length: 10_000 }, (_, i) => `${i}:${i % 997 === 5 ? mark : ''} paragraph`).join('|'));
    const started = workedMs();
    expect(mergePages(long(''), long('mine'), long(''))).toBe(long('mine'));
    expect(mergePages(long(''), long(''), long('theirs'))).toBe(long('theirs'));
    // Comparing each paragraph with each would take minutes.
    expect(workedMs() - started).toBeLessThan(10_000);
  });
});

/**
 * Keeps words that occur more than once, so a repetition shows in a comparison. No match gives an
 * empty list and not null.
 */
function wordsOf(text: string, which: RegExp): string[] {
  return (text.match(which) ?? []).sort();
}

/** Types into some blocks, adds some and takes some away. */
function changed(blocks: string[], who: string, random: () => number): string[] {
  // One number is drawn for each block and decides alone what happens to it: below 0.07 it goes,
  // then in steps of 0.07 a new block follows it, a word is added at its end, or a word is put in
  // front of "stays". From 0.28 on it is left as it is. The writer and the block's number make
  // each added word unique, as in "mine3".
  return blocks.flatMap((block, i) => {
    const dice = random();
    if (dice < 0.07) return [];
    if (dice < 0.14) return [block, `new ${who}${i} here`];
    if (dice < 0.21) return [`${block} ${who}${i}`];
    return [dice < 0.28 ? block.replace('stays', `${who}${i} stays`) : block];
  });
}

/**
 * Gives the same numbers for the same seed, so a run that fails can be repeated from the seed in
 * its message. Mine and theirs draw from one generator, one after the other, and so get different
 * edits.
 */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // `Math.imul` keeps the product within 32 bits, where a plain product would lose its lowest
    // digits. The shift makes the sum an unsigned number, so dividing it by 2 ** 32 gives at least
    // 0 and less than 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}
