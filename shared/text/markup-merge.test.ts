/*
 * Pins down by example how mergeMarkup joins two versions that grew from one base, and how
 * takeBack removes what one writer did while the words of others stay. Where "^" stands in a row
 * it marks a caret, which becomes a number on the way in and a mark again on the way out. Some
 * tests also pass a flag for a word that is being written at the caret, and a list of the letters
 * that are still there. One test makes random edits and checks that no word is lost or doubled.
 */
import { expect, test } from 'vitest';
import { randomFrom } from '../../scripts/seeded-random.ts';
import type { KeptLetters } from './kept-letters.ts';
import { mergeMarkup, takeBack } from './markup-merge.ts';

/** "^" is my caret. */
const merge = (base: string, mine: string, theirs: string) => {
  // The index is taken with the mark still in the text and fits the text without it, as only what
  // stands behind the mark moves up: in "say ben1^end" it is 8, right behind "ben1". A row without
  // "^" sends -1, which stands for no caret.
  const merged = mergeMarkup(base, mine.replace('^', ''), theirs, mine.indexOf('^'));
  // A result without a caret is given back as bare html. No result at all becomes null instead of
  // undefined, so that toBe can name it.
  if (!merged || merged.caret < 0) return merged?.html ?? null;
  return `${merged.html.slice(0, merged.caret)}^${merged.html.slice(merged.caret)}`;
};

test.each([
  ['letters in one word', 'say bend', 'say ben1^end', 'say b aend', 'say ben1^ aend'],
  // "w new alk" is no word of either.
  ['the first letter of a word before which they write', 'we talk', 'we w^alk', 'we all talk', 'we all w^alk'],
  ['a word in front of which they write', 'foxwalk home', 'foxRUN^ home', 'fox qwalk home', 'fox qRUN^ home'],
  ['in front of a word that they replace', 'foxwalk home', 'fox q^walk home', 'foxRUN home', 'fox q^RUN home'],
  ['a word that is begun before one like it', 'a base', 'a  b^base', 'a! base', 'a!  b^base'],
  ['a word cut in two, beside what they write', 'noone is', 'no ^one is', 'noone is here', 'no ^one is here'],
  [
    'a line break that stands elsewhere',
    '<p>x</p>\n<p>ab9base5q b</p>',
    '<p>x</p><p>ab9q ^base5q b</p>\n',
    '<p>x</p>\n<p>ab9base5q b be</p>',
    '<p>x</p><p>ab9q ^base5q b be</p>\n',
  ],
  [
    'they join the paragraph in which I write, of one word',
    '<p id="1">one</p><p id="2">two</p>',
    '<p id="1">one</p><p id="2">two big^</p>',
    '<p id="1">onetwo</p>',
    '<p id="1">onetwo big^</p>',
  ],
  [
    'they join the lines around the one in which I write',
    '<p id="1">one two</p><p id="2">base</p><h2 id="3">six</h2><p id="4">three four</p>',
    '<p id="1">one two</p><p id="2">base x^</p><h2 id="3">six</h2><p id="4">three four</p>',
    '<p id="1">one four</p>',
    '<p id="1">one </p><p id="2">base x^</p><p id="4">four</p>',
  ],
  [
    'I leave an empty line in the place of the one in which they write',
    '<p data-lumivex-ele-id="1">one two</p>',
    '<p data-lumivex-ele-id="2">^<br></p>',
    '<p data-lumivex-ele-id="1">one two three</p>',
    '<p data-lumivex-ele-id="2">^<br></p><p data-lumivex-ele-id="1">one two three</p>',
  ],
  ['two words in one gap', 'a b', 'a mine^ b', 'a theirs b', 'a mine^ theirs b'],
  ['two begin in one empty line', '<p><br></p>', '<p>W^</p>', '<p>Hel</p>', '<p>W^ Hel</p>'],
  ['two begin with the same letter', '<p>a </p>', '<p>a h^</p>', '<p>a h</p>', '<p>a h^ h</p>'],
  [
    'of three who begin alike, one goes on',
    '<p>so so</p>',
    '<p>so^ so so</p>',
    '<p>som so</p>',
    '<p>so^ som so</p>',
  ],
  ['two begin with the same word', '<p>a&nbsp;</p>', '<p>a so^</p>', '<p>a so</p>', '<p>a so^ so</p>'],
  [
    'they go on in a word behind which I part the paragraph',
    '<p id="1">sail b</p>',
    '<p id="1">sail</p><p id="2"> b</p>',
    '<p id="1">sails b</p>',
    '<p id="1">sails</p><p id="2"> b</p>',
  ],
  ['they empty the line in which I write', '<p>a sobend</p>', '<p>a som^bend</p>', '<p><br></p>', '<p>m^</p>'],
  [
    'I empty the line in which they write',
    '<p>a sobend</p>',
    '<p><br>^</p>',
    '<p>a som bend</p>',
    '<p>^m </p>',
  ],
  [
    'I empty the line in front of which they write',
    '<p>a sobend</p>',
    '<p><br>^</p>',
    '<p>fo a sobend</p>',
    '<p>fo ^</p>',
  ],
  [
    'they put in an empty line, and others have breaks in them',
    '<p>a<br>b</p><p>one</p>',
    '<p>a<br>b</p><p>one two^</p>',
    '<p>a<br>b</p><p>one</p><p><br></p>',
    '<p>a<br>b</p><p>one two^</p><p><br></p>',
  ],
  [
    'I empty the line in which they begin another one',
    '<p>one</p>',
    '<p><br>^</p>',
    '<p>x<br>y one</p>',
    '<p>x<br>y <br>^</p>',
  ],
  [
    'I write over the words in which they go on',
    '<p>Nothing at al</p>',
    '<p>No^</p>',
    '<p>Nothing at all now</p>',
    '<p>No^ all now</p>',
  ],
  [
    'they write over the words in which I go on',
    '<p>Nothing at al</p>',
    '<p>Nothing at all^</p>',
    '<p>Gone</p>',
    '<p>Gone all^</p>',
  ],
  [
    'they go on in the word behind which I begin',
    '<p>ko</p>',
    '<p>ko big^</p>',
    '<p>kora</p>',
    '<p>kora big^</p>',
  ],
  [
    'they end the word behind which I begin',
    '<p>ko</p>',
    '<p>ko big ^</p>',
    '<p>ko, so</p>',
    '<p>ko, so big ^</p>',
  ],
  [
    'they go on in the word behind which my caret rests',
    '<p>ko</p>',
    '<p>ko^</p>',
    '<p>kora</p>',
    '<p>kora^</p>',
  ],
  ['two go on in one word', 'a sail', 'a sails^', 'a sailor', 'a sails^or'],
  ['both take the same away', 'one two three', 'one^ three', 'one three', 'one^ three'],
  [
    'they join the paragraph in which I write to the one before',
    '<p id="1">one</p>\n<p id="2">two three</p>',
    '<p id="1">one</p>\n<p id="2">two big^ three</p>',
    '<p id="1">onetwo three</p>',
    '<p id="1">onetwo big^ three</p>',
  ],
  [
    'I join, they write',
    '<p id="1">one</p><p id="2">two</p><p id="3">three</p>',
    '<p id="1">one^two</p><p id="3">three</p>',
    '<p id="1">one</p><p id="2">two more</p><p id="3">three</p>',
    '<p id="1">one^two more</p><p id="3">three</p>',
  ],
  [
    'they split the paragraph, I write behind',
    '<p id="1">one two</p>',
    '<p id="1">one two big^</p>',
    '<p id="1">one</p><p id="9">two</p>',
    '<p id="1">one</p><p id="9">two big^</p>',
  ],
  [
    'they delete the paragraph in which I write',
    '<p id="1">one</p><p id="2">two</p><p id="3">three</p>',
    '<p id="1">one</p><p id="2">two big^</p><p id="3">three</p>',
    '<p id="1">one</p><p id="3">three</p>',
    '<p id="1">one</p><p id="2">two big^</p><p id="3">three</p>',
  ],
  [
    'they delete the paragraph in which my caret rests',
    '<p id="1">one</p><p id="2">two</p><p id="3">three</p>',
    '<p id="1">one</p><p id="2">two^</p><p id="3">three</p>',
    '<p id="1">one</p><p id="3">three</p>',
    '<p id="1">one^</p><p id="3">three</p>',
  ],
  [
    'they delete the slide on which I write, and I have moved a box beside that',
    '<section id="1"><div id="a"><p>one</p></div><div id="b"><p>two</p></div></section>',
    '<section id="1"><div id="a" style="left:1%"><p>one</p></div><div id="b"><p>two big^</p></div></section>',
    '',
    '<section id="1"><div id="b"><p>two big^</p></div></section>',
  ],
  [
    'they delete the slide on which I have only moved a box',
    '<p></p><section id="1"><div id="a"><p>one</p></div></section>',
    '<p>^</p><section id="1"><div id="a" style="left:1%"><p>one</p></div></section>',
    '<p></p>',
    '<p>^</p>',
  ],
  [
    'I delete the paragraph in which they write',
    '<p id="1">one</p><p id="2">two</p><p id="3">three</p>',
    '<p id="1">one^</p><p id="3">three</p>',
    '<p id="1">one</p><p id="2">two big</p><p id="3">three</p>',
    '<p id="1">one^</p><p id="2">two big</p><p id="3">three</p>',
  ],
  [
    'both write a new paragraph in one place',
    '<p id="1">one</p><p id="3">three</p>',
    '<p id="1">one</p><p id="m">mine^</p><p id="3">three</p>',
    '<p id="1">one</p><p id="t">theirs</p><p id="3">three</p>',
    '<p id="1">one</p><p id="m">mine^</p><p id="t">theirs</p><p id="3">three</p>',
  ],
  [
    'they add a paragraph where I press Enter',
    '<p id="1">one two</p>',
    '<p id="1">one</p><p id="m">^two</p>',
    '<p id="1">one two</p><p id="t">theirs</p>',
    '<p id="1">one</p><p id="m">^two</p><p id="t">theirs</p>',
  ],
  [
    'a word of mine becomes bold for them',
    '<p>one two</p>',
    '<p>one twos^</p>',
    '<p>one <b>two</b></p>',
    '<p>one <b>twos^</b></p>',
  ],
  ['character references stay whole', 'a&nbsp;b', 'a&nbsp;&nbsp;b', 'a&nbsp;&lt;b', 'a&nbsp;&nbsp;&lt;b'],
])('%s', (_, base, mine, theirs, both) => {
  // Text and caret are compared in one string, so a right text with its caret one letter off
  // fails, too.
  expect(merge(base, mine, theirs)).toBe(both);
});

test('what others delete stays while I am writing in it, and a resting caret leaves it', () => {
  const [base, theirs] = ['<p>one</p><p>two</p>', '<p>one</p>'];
  // Base and mine are the same text here, so nothing but isWriting can tell a word in progress
  // from a finished one. The caret is at 14 + 2 = 16, right behind "two".
  const after = (isWriting: boolean) => mergeMarkup(base, base, theirs, base.indexOf('wo') + 2, isWriting);
  expect(after(true)).toEqual({ html: base, caret: base.indexOf('wo') + 2 });
  // Without the flag their deletion wins. The paragraph of the caret is gone, so it moves to 6,
  // the end of the text in front of it.
  expect(after(false)).toEqual({ html: theirs, caret: '<p>one'.length });
  // A third was just writing a space there, which is no word that has moved elsewhere.
  const line = '<p>big&nbsp; tree</p>';
  // The typed "&nbsp;" is 6 letters long, hence the + 6: the caret stands right behind it. Only
  // the tags around the result are checked. Their version has no paragraph at all, and the result
  // must still have a whole one.
  expect(
    mergeMarkup(line, line.replace('e<', 'e&nbsp;<'), '&nbsp;', line.indexOf('</') + 6, true)?.html,
  ).toMatch(/^<p>.*<\/p>$/);
  // They have deleted "two ha", which was on its way to be "half".
  expect(mergeMarkup('<p>two hal</p>', '<p>two half</p>', '<p>l</p>', 11, true)?.html).toBe('<p>half</p>');
  // They have deleted everything else, also a word that begins like mine.
  const [alike, then] = ['<p>then the one</p>', '<p>then them one</p>'];
  // Caret 12 is right behind "them". The "the" that they have left reads like the beginning of
  // "then" as well as like my word before its "m". It has to be taken for the word at the caret,
  // or the "m" would have nothing to stand behind.
  expect(mergeMarkup(alike, then, '<p>the</p>', 12, true)?.html).toBe('<p>them</p>');
  // The space that I have typed last reads like the one that they have deleted.
  expect(mergeMarkup('<p>two&nbsp;</p>', '<p>two by&nbsp;</p>', '<p>two</p>', 15, true)?.html).toBe(
    '<p>two by&nbsp;</p>',
  );
  // They have deleted the word before which mine was begun.
  expect(mergeMarkup('<p>x ahers</p>', '<p>x anhers</p>', '<p>x a</p>', 7, true)?.html).toBe('<p>x an</p>');
  // They have deleted all but the word. The line break behind it has become a space.
  expect(mergeMarkup('<p>x an\nbase y</p>', '<p>x anna base y</p>', '<p>an</p>', 9, true)?.html).toBe(
    '<p>anna </p>',
  );
  // They have split the paragraph in the middle of the word.
  const [word, more, split] = ['<p>onetwo</p>', '<p>my onetwo</p>', '<p>one</p><p>two</p>'];
  expect(mergeMarkup(word, more, split, 6, true)?.html).toBe('<p>my one</p><p>two</p>');
  expect(mergeMarkup(word, '<p>myonetwo</p>', split, 5, true)?.html).toBe('<p>myone</p><p>two</p>');
});

test('the empty line in which I begin to write stays when others delete it and empty the one before', () => {
  const [one, two] = ['<p data-lumivex-ele-id="1">', '<p data-lumivex-ele-id="2">'];
  // The base is made from this text by turning the "m" back into "<br>", so in the base the second
  // line is still empty.
  const mine = `${one}one</p>${two}m</p><p>more</p>`;
  const merged = mergeMarkup(
    mine.replace('m<', '<br><'),
    mine,
    `${one}<br></p><p>more</p>`,
    mine.indexOf('m<') + 1,
    true,
  );
  // Their first line, now empty, reads just like my second one in the base, and only the ids tell
  // them apart. Taken for each other, one of the two lines would be lost. The result has both: the
  // first emptied, the second with its "m".
  expect(merged?.html).toBe(mine.replace('one', '<br>'));
});

// The columns are mine, theirs and the result, and mine is the base as well: nothing has been
// typed since. Of all that they deleted only the word at the caret comes back, with a space to
// part it from what is left. From "one two three four" they left "one four", so "three" returns
// without "two", and the caret stays behind its "th".
test.each([
  ['in May or in June^', 'in May', 'in May June^'],
  ['in May,&nbsp;or^ so', 'in May,', 'in May,&nbsp;or^'],
  ['one two th^ree four', 'one four', 'one th^ree four'],
])('the word that is kept of "%s" stands as a word', (mine, theirs, both) => {
  const merged = mergeMarkup(mine.replace('^', ''), mine.replace('^', ''), theirs, mine.indexOf('^'), true)!;
  // A caret of -1 would put the mark in front of the last letter, where none of these rows has it,
  // so a lost caret fails as well.
  expect(`${merged.html.slice(0, merged.caret)}^${merged.html.slice(merged.caret)}`).toBe(both);
});

test.each([
  // What stands in brackets is still there. The caret was there when the others deleted the line, and letters have been typed since.
  ['[<p>]Zebras fox[ q]^walk home[</p>]', '', '<p> q^</p>'],
  ['[<p>]Zebras fox[ q]^walk home[</p>]', 'uick', '<p> quick^</p>'],
  ['[<p>]fo[x]^Zebras walk home[</p>]', '', '<p>fox^</p>'],
  ['[<p>]fox qui[c]^Zebras walk home[</p>]', 'k', '<p>quick^</p>'],
])('of the deleted "%s" only the word stays that is being written', (line, typed, both) => {
  const kept: KeptLetters[] = [];
  let [base, theirs] = ['', ''];
  // Takes the line apart into bracketed parts, which go into both texts and into the kept runs,
  // and parts without brackets, which go into the base alone. The first row gives the base
  // "<p>Zebras fox qwalk home</p>", their text "<p> q</p>" and the runs 0 to 0 with 3 letters, 13
  // to 3 with 2, and 24 to 5 with 4.
  for (const [part, stays] of line.replace('^', '').matchAll(/\[(.*?)\]|[^[]+/g)) {
    if (stays) kept.push({ was: base.length, is: theirs.length, length: stays.length });
    base += stays ?? part;
    theirs += stays ?? '';
  }
  // Only the brackets are taken out before the search, so this is the place in the base: 15 in the
  // first row. What was typed goes in there, and the caret that is handed over stands behind it,
  // at 19 for "uick".
  const caret = line.replace(/[[\]]/g, '').indexOf('^');
  const mine = base.slice(0, caret) + typed + base.slice(caret);
  const merged = mergeMarkup(base, mine, theirs, caret + typed.length, true, kept)!;
  expect(`${merged.html.slice(0, merged.caret)}^${merged.html.slice(merged.caret)}`).toBe(both);
});

// The columns are the text right after my step, the text before it, the text as it is now, and
// what is left once my step is undone. The step may have been a deletion or a replacement, and
// then my old words return: in "brorun" my "run" becomes "walk" again, and their "ro" stays, which
// gives "browalk". An empty string means that nothing is left of the text, null that nothing of my
// step was there to take back.
test.each([
  ['<p>a</p><p>w</p>', '<p>a</p>', '<p>a</p><p>w and more</p>', '<p>a</p><p> and more</p>'],
  ['<p>a</p><p>w</p>', '<p>a</p>', '<p>ab</p><p>w</p>', '<p>ab</p>'],
  ['<p>w <b>x</b></p>', '', '<p>w <b>xy</b></p>', '<p><b>y</b></p>'],
  ['<p>w</p>', '', '<p>w</p>', ''],
  ['to benbase', 'to base', 'to ben anna base', 'to  anna base'],
  ['a mine b', 'a b', 'a mine&nbsp;b', 'a &nbsp;b'],
  // They have gone on right behind my word: the space that follows is theirs.
  ['We meet Monday at nine', 'We meet at nine', 'We meet Monday, May 3, at nine', 'We meet, May 3, at nine'],
  ['<p>Today we meet</p>', '<p>we meet</p>', '<p>Today, at nine, we meet</p>', '<p>, at nine, we meet</p>'],
  // They have made it bold, along with a word that they wrote in front of it.
  ['We meet on May 3', 'We meet May 3', 'We meet <b>not on</b> May 3', 'We meet <b>not </b>May 3'],
  ['<p>Today we meet</p>', '<p>we meet</p>', '<p><b>Today</b> we meet</p>', '<p><b></b>we meet</p>'],
  ['We meet on Monday', 'We meet on', 'We meet on <b>next Monday</b>', 'We meet on <b>next </b>'],
  ['We meet on Monday', 'We meet', 'We meet on <b>next </b>Monday', 'We meet <b>next </b>'],
  [
    'We meet on Monday at nine',
    'We meet at nine',
    'We meet <b>on next</b> Monday at nine',
    'We meet <b> next</b> at nine',
  ],
  // They are writing right in front of the word that I have replaced or taken away.
  ['quick brun home', 'quick bwalk home', 'quick brorun home', 'quick browalk home'],
  ['My xwalk home', 'My walk home', 'My x foxwalk home', 'My  foxwalk home'],
  ['quick b home', 'quick bwalk home', 'quick bro home', 'quick browalk home'],
  // They have taken the same word away, or the one beside it, each with another of the spaces around it.
  ['Rent of the big house', 'Rent of the house', 'The rent of the house', 'The rent of the house'],
  ['We meet at nine', 'We meet on Monday at nine', 'We meet', 'We meet on Monday '],
  // They have taken away all that I wrote, and what is there now is theirs, though it ends like mine.
  ['<p>cbase ben17q</p>', '<p>cbase ben17</p>', '<p>cleo18q</p>', null],
  ['<p>base ben17q</p>', '<p>base ben17</p>', '<p> </p><p id="2">cleo18q</p>', null],
  // They have taken their words away and begun another one in front of mine.
  ['nine ben13 four annbase', 'nine be four annbase', 'five annben13 base', 'five annbe base'],
  // Each text tells only two of the three words apart.
  [
    '<p id="1">ninefourfive b c</p>',
    '<p id="1">ninefour</p><p id="2">five b c</p>',
    '<p id="1">nines fourfive more</p><p id="7">b c</p>',
    '<p id="1">nines four</p><p id="2">five more</p><p id="7">b c</p>',
  ],
  // They have parted the paragraph once more, at the break that goes, and write behind it.
  [
    '<p id="1">a </p><p id="2">b</p>',
    '<p id="1">a b</p>',
    '<p id="1">a </p><p id="3">theirs</p><p id="2">nowb</p>',
    '<p id="1">a </p><p id="3">theirsnowb</p>',
  ],
])('of %s, made of %s, others’ words stay: %s', (written, before, now, left) => {
  // The order matters: `written` comes first, where mergeMarkup has its base. Seen from there,
  // `before` is my step undone and `now` is what the others did, and the expected text has both.
  expect(takeBack(written, before, now)).toBe(left);
});

test('every word of both stands once, and the caret behind the word that I wrote last', () => {
  // A round depends on its seed alone, and the messages below name it, so a failing round can be
  // run again by itself.
  for (let seed = 1; seed <= 3000; seed++) {
    const below = randomFrom(seed);
    // One counter numbers the words and the paragraphs of both writers. No word is therefore
    // written twice in a round, and one that appears twice in the result has been doubled by the
    // merge.
    let words = 0;
    const line = () =>
      `<p id="${++words}">${Array.from({ length: below(4) }, () => `base${++words}.`).join(' ')}</p>`;
    const base = Array.from({ length: 1 + below(4) }, line).join(below(2) ? '\n' : '');
    const write = (text: string, who: string, removes: boolean): [text: string, end: number] => {
      // A word may go in behind an opening tag, behind a space or full stop, or in front of
      // "</p>". The space in <p id="3"> doesn't count, as a ">" follows it before any "<". Even an
      // empty paragraph has the place in front of its end, so the list is never empty.
      const gaps = [...text.matchAll(/(?<=<p[^>]*>|[ .](?![^<]*>))(?!\n)|(?=<\/p>)/g)].map(
        ({ index }) => index,
      );
      const at = gaps[below(gaps.length)]!;
      // 0 joins the first two paragraphs, if that is allowed and there are two. 1 parts a
      // paragraph, and the new word begins the second half. The others, and a 0 that can't join,
      // just put a word in. None of them removes a word, which the comparison below relies on.
      const kind = below(6);
      const word = `${who}${++words}.`;
      if (kind === 0 && removes) {
        const joined = text.replace(/<\/p>\n?<p[^>]*>/, '');
        if (joined !== text) return [joined, -1];
      }
      const added = kind === 1 ? `</p><p id="${++words}">${word}` : `${word} `;
      // The end is the place behind the full stop of the new word, not behind the space that may
      // follow.
      return [text.slice(0, at) + added + text.slice(at), at + added.indexOf(word) + word.length];
    };
    let mine = base;
    let theirs = base;
    let caret = -1;
    for (let edits = below(4); edits > 0; edits--) [theirs] = write(theirs, 'theirs', true);
    // My last edit, at edits === 1, may not join paragraphs. It thus writes a word, and the caret
    // ends up right behind that word and never at the -1 of a join.
    for (let edits = 1 + below(3); edits > 0; edits--) [mine, caret] = write(mine, 'mine', edits > 1);
    const merged = mergeMarkup(base, mine, theirs, caret);
    if (!merged) throw new Error(`seed ${seed}: nothing fits\n${base}\n${mine}\n${theirs}`);
    // Tags become spaces, and the full stop ends a word. Words that were put together without a
    // space, such as "base2.mine5.", are still counted as two.
    const wordsIn = (text: string) => text.replace(/<[^>]*>/g, ' ').match(/[a-z]+\d+\./g) ?? [];
    // The words of both, once each. The words of the result are not made unique, so a doubled one
    // makes that list longer and fails just as a lost one does.
    const all = [...new Set([mine, theirs].flatMap(wordsIn))].sort();
    expect(wordsIn(merged.html).sort(), `seed ${seed}\n${base}\n${mine}\n${theirs}\n${merged.html}`).toEqual(
      all,
    );
    // The word that ends at the caret in my own text must also end at the caret in the merged one,
    // wherever their edits have moved it.
    const last = mine.slice(0, caret).match(/[a-z]+\d+\.$/)![0];
    expect(merged.html.slice(0, merged.caret), `seed ${seed}\n${base}\n${mine}\n${theirs}`).toMatch(
      new RegExp(`${last}$`),
    );
  }
});

test('lines to fill in, however long, are put together at once', () => {
  // That is 250 times the same sign, which a careless pattern or comparison could match in a vast
  // number of ways. No time is measured here: slowness would show only in the time limit of the
  // test runner.
  const lines = [2, 4, 121, 123].map((length) => '_'.repeat(length)).join(' ');
  expect(merge('<p>a</p>', `<p>a</p><p>${lines}^</p>`, '<p>a b</p>')).toBe(`<p>a b</p><p>${lines}^</p>`);
});

test('whoever writes in front of a word gets no space when another word takes its place', () => {
  const [base, theirs] = ['<p>Other words</p>', '<p>We land</p>'];
  // Only the tags are kept, "<p>" and "</p>". Both lines have a space between two words, but by
  // this list it is not the same one, so all of "We land" counts as new.
  const kept: KeptLetters[] = [
    { was: 0, is: 0, length: 3 },
    { was: 14, is: 10, length: 4 },
  ];
  // "New" was written without a space in front of "Other" and stays like that in front of "We",
  // which has taken its place.
  expect(mergeMarkup(base, '<p>NewOther words</p>', theirs, 6, true, kept)?.html).toBe('<p>NewWe land</p>');
});

test('the word that I go on behind is known by the letters that are left of it, though another one reads alike', () => {
  const base = 'for the fair by the';
  // They had seen only "th" of the last word, and its beginning is back.
  const kept = [
    { was: 0, is: 0, length: 3 },
    { was: base.length - 1, is: 6, length: 1 },
  ];
  // "the" stands at 4 and at 16 of the base, and what is left in "for the" reads like either. The
  // second run ties the "e" at 6 to the one at 18, the end of the last word, so my " s" still has
  // its neighbour and goes behind it.
  expect(mergeMarkup(base, `${base} s`, 'for the', base.length + 2, true, kept)?.html).toBe('for the s');
});

test('who ends a word and parts the line behind it leaves me in mine, where I have begun the next word', () => {
  // Their "k" and my " f" both go in at 9, right behind "wal". The "k" has to come first, as it
  // ends the word: otherwise "wal fk" would come out. It also moves my caret from 11 to 12.
  const [mine, theirs] = ['<p>we wal f</p>', '<p>we walk</p><p id="2"><br></p>'];
  expect(mergeMarkup('<p>we wal</p>', mine, theirs, 11, true)).toEqual({
    html: '<p>we walk f</p><p id="2"><br></p>',
    caret: 12,
  });
});

test('what others bring back around all that was left of a line leaves the next word behind the last', () => {
  // They have put "walk" right behind "quick", where my " b" goes in as well. The space between
  // "b" and "walk" is in neither version: without it the two would become one word.
  const merged = mergeMarkup('<p> quick</p>', '<p> quick b</p>', '<p>Zebras fox quickwalk home</p>', 11, true);
  expect(merged?.html).toBe('<p>Zebras fox quick b walk home</p>');
  expect(mergeMarkup('<p>quick</p>', '<p>quick b</p>', '<p>fox quickwalk home</p>', 10, true)?.html).toBe(
    '<p>fox quick b walk home</p>',
  );
  // It was written right in front of the last word.
  const inFront = mergeMarkup('<p>fox</p>', '<p>fox&nbsp;</p>', '<p>Zebras walk foxhome</p>', 12, true);
  expect(inFront?.html).toBe('<p>Zebras walk fox&nbsp;home</p>');
  // One who goes on in the word itself has all of it together.
  expect(mergeMarkup('<p>quick</p>', '<p>quick b</p>', '<p>quicker</p>', 10, true)?.html).toBe(
    '<p>quicker b</p>',
  );
  // They have changed the line on both sides of "dog run", much as in the first case, yet the "s"
  // belongs to the word "run". My "a" goes behind it and doesn't part it from its word.
  expect(mergeMarkup('<p>the dog run</p>', '<p>the dog run a</p>', '<p>The dog runs</p>', 16, true)?.html).toBe(
    '<p>The dog runs a</p>',
  );
});

test('whoever types in front of a word goes on behind their own letters while others change its beginning', () => {
  // My space and their "h" both go in at 12, behind "quick". Mine comes first here, so that the
  // "h" joins "ome"; the other way round it would read "quickh ome".
  const merged = mergeMarkup('<p>fox quickome</p>', '<p>fox quick ome</p>', '<p>fox quickhome</p>', 13, true);
  expect(merged?.html).toBe('<p>fox quick home</p>');
});
