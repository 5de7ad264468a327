/*
 * Tests the parts of the sync one by one on plain strings and a fake clock, with no shared
 * document and no connection. The address, the cursor sender, the event numbers and the ready
 * timer come first, then the functions that compare or mend page markup. Those answer with splices
 * of index, deleteCount and insert, and where a test replays them it does so in the order given,
 * each index counting in the text that the splices before it have left. Changes from elsewhere are
 * written by hand as retain, delete and insert steps, which changedPlaces prepares for
 * leavingDeletions and afterMoves, so the lengths in the steps have to agree with the strings
 * before and after.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dropTwinAttributes, mendBlocks, unwrapTwins } from '#shared/page/mend-blocks.ts';
import { movesBetween } from '#shared/page/moved-elements.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { carriedSplices } from './carried-splices.ts';
import { changedPlaces } from './mending/changed-places.ts';
import { houseWords, leavingDeletions } from './mending/homeless-words.ts';
import { putIntoCells } from './mending/left-in-rows.ts';
import { afterMoves } from './mending/moved-words.ts';
import { AWARENESS_THROTTLE_MS, createCursorSender } from './presence-cursor.ts';
import { normalizeSyncUrl } from './sync-address.ts';
import { readyWatch, SeqTracker } from './teammate-events.ts';

// The body is voided because the runner takes a function returned from beforeEach for a clean-up.
// The fake clock also replaces Date, which the ready test relies on.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Blank input stays empty instead of becoming a bare "/sync". Otherwise the path is kept and
// "/sync" is put behind it: slashes at the end collapse, so "/live//" gives "/live/sync", and a
// path that already ends in "SYNC" is left in its own case and not doubled. The query survives,
// the part behind "#" does not.
test.each([
  ['', ''],
  ['  ', ''],
  ['https://a.example', 'https://a.example/sync'],
  ['https://a.example/live//', 'https://a.example/live/sync'],
  [' https://a.example/SYNC ', 'https://a.example/SYNC'],
  ['https://a.example/?room=1#x', 'https://a.example/sync?room=1#x'],
])('the sync address "%s" is read as "%s"', (raw, address) => {
  expect(normalizeSyncUrl(raw)).toBe(address);
});

test('of the cursors within one interval, the first and the last are sent; leaving is told at once', () => {
  const sent: (string | null)[] = [];
  const sender = createCursorSender((cursor) => sent.push(cursor?.elementId ?? null));
  // All three updates fall into one interval, as the clock does not move between them: "a" goes
  // out at once, "b" is replaced while it waits, and "c" is what the timer sends.
  for (const elementId of ['a', 'b', 'c']) sender.update({ elementId });
  expect(sent).toEqual(['a']);
  vi.advanceTimersByTime(AWARENESS_THROTTLE_MS);
  expect(sent).toEqual(['a', 'c']);
  sender.update({ elementId: 'd' });
  // The null takes the place of the waiting "d". Going on by one more interval shows that no timer
  // left over from "d" brings the cursor back after its owner has gone.
  sender.update(null);
  vi.advanceTimersByTime(AWARENESS_THROTTLE_MS);
  expect(sent).toEqual(['a', 'c', null]);
});

test('missing teammate events are noticed, epoch by epoch', () => {
  const seen = new SeqTracker();
  // The numbers are noted in order on one tracker. The second 6 is "old", 9 after 6 is a "gap",
  // and 10 is "next" again, so a gap is reported once and counting goes on from the number that
  // revealed it.
  expect([5, 6, 6, 9, 10].map((seq) => seen.note('e', seq))).toEqual(['first', 'next', 'old', 'gap', 'next']);
  // A baseline names the number expected next, not the last one seen, and it may go back: the
  // tracker stood at 10, yet 5 is now "next". Other epochs, the empty one included, keep their own
  // count and start with "first".
  seen.baseline('e', 5);
  expect([seen.note('e', 5), seen.note('other', 5), seen.note('', 6)]).toEqual(['next', 'first', 'first']);
  // A baseline that is no number changes nothing: 5 was the last one noted, so 6 is still "next".
  seen.baseline('e', Number.NaN);
  expect(seen.note('e', 6)).toBe('next');
});

test('a ready event that never comes is missed once, and never after the connection was lost', () => {
  const onMissed = vi.fn();
  const setTimer = (run: () => void, ms: number) => setTimeout(run, ms);
  // Date.now and clearTimeout are picked up here, inside the test, when the fakes are already in
  // place. Taken at module level they would be the real ones, and advancing the clock would not
  // reach them.
  const watch = readyWatch({ now: Date.now, setTimer, clearTimer: clearTimeout, onMissed });
  watch.connected();
  vi.advanceTimersByTime(2000);
  // The answer is the time since connected(), 2000 ms here. It also ends the wait, so the ten
  // seconds that follow report nothing.
  expect(watch.ready()).toBe(2000);
  vi.advanceTimersByTime(10_000);
  watch.connected();
  // Losing the connection cancels the wait begun one line above. Only the third connection, which
  // gets neither ready() nor disconnected(), is reported.
  watch.disconnected();
  vi.advanceTimersByTime(10_000);
  expect(onMissed).not.toHaveBeenCalled();
  watch.connected();
  vi.advanceTimersByTime(10_000);
  expect(onMissed).toHaveBeenCalledOnce();
});

/**
 * The positions in the tables below count this name's 19 characters: in the "<svg" case, 37 is the
 * place right behind "<p" only with a name of this length. A longer or shorter name shifts them.
 */
const ID = 'data-lumivex-ele-id';

/** The last column: where, "-" what goes, "+" what comes, in the order in which it is done. */
test.each([
  ['hello', 'hallo', '1-e+a'],
  ['<p>a</p><p>b</p>', '<p>a</p><p>x</p><p>b</p>', '8+<p>x</p>'],
  ['<p>a</p><ul></ul>', '<p>a</p><p>x</p><ul></ul>', '8+<p>x</p>'],
  ['<p>a</p><p>b</p><p>c</p>', '<p>a</p><p>c</p>', '8-<p>b</p>'],
  ['<p>tea</p>', '<p>to be tea</p>', '3+to be '],
  // Others may be writing right in front of it.
  ['<p>cat</p>', '<p>dog</p>', '4-at+dog 3-c'],
  ['<p>𠮷𠮷</p>', '<p>𠀀</p>', '5-𠮷+𠀀 3-𠮷'],
  ['<p>anna</p>', '<p>aanna</p>', '3+a'],
  ['<p>x one </p><p>two</p>', '<p>onetwo</p>', '8- </p><p> 3-x '],
  ['<p>so base</p>', '<p>so&nbsp; bebase</p>', '6+be 5+&nbsp;'],
  // Somebody may be writing on behind "new".
  ['<p>&nbsp;newold </p><p>base</p>\n<i></i>', '<p> newbase</p><i></i>', '31-\n 12-old </p><p> 3-&nbsp;+ '],
  ['<p>a&nbsp;b</p>', '<p>a&nbsp;&lt;b</p>', '10+&lt;'],
  ['<p>a&nbsp;b&nbsp; c d</p>', '<p>ab&nbsp; d</p>', '17- c 4-&nbsp;'],
  ['<p>a&nbsp;b c</p>', '<p>a&lt;b d</p>', '12-c+d 4-&nbsp;+&lt;'],
  ['<p>a</p><p>sails</p>', '<p>ab</p><p>sails, s</p>', '16+, s 4+b'],
  ['<p>ben is base at bee</p>', '<p>base</p>', '14- at bee 3-ben is '],
  ['<p>x benclear </p><p>at </p><p>base</p>', '<p> benbase</p>', '8-clear </p><p>at </p><p> 3-x'],
  ['<p>a word</p>', '<p>a <b>word</b></p>', '9+</b> 5+<b>'],
  ['<p>one two</p>', '<p>one</p><p>two</p>', '6- +</p><p>'],
  ['<td>a</td></tr>', '<td>ab</td></tr><tr><td>c</td></tr>', '15+<tr><td>c</td></tr> 5+b'],
  // A new cell belongs to the row that was there.
  ['<td>a</td></tr>', '<td>a</td><td></td></tr><tr><td>c</td></tr>', '15+<tr><td>c</td></tr> 10+<td></td>'],
  ['<td>a</td><td></td></tr><tr><td>c</td></tr>', '<td>a</td></tr>', '24-<tr><td>c</td></tr> 10-<td></td>'],
  ['<td>ab</td><td>c</td>', '<td>a</td>', '11-<td>c</td> 5-b'],
  [
    '<td>a</td><td></td></tr>',
    '<td>ab</td><td></td></tr><tr><td>c</td><td></td></tr>',
    '24+<tr><td>c</td><td></td></tr> 5+b',
  ],
  [
    '<td></td><td>a</td><td></td></tr>',
    '<td>b</td><td>a</td><td></td></tr><tr><td>c</td><td></td><td></td></tr>',
    '33+<tr><td>c</td><td></td><td></td></tr> 4+b',
  ],
  [
    '<td x="1"></td><td x="2"></td></tr>',
    '<td x="1">a</td><td x="2"></td></tr><tr x="3"><td x="4"></td></tr>',
    '35+<tr x="3"><td x="4"></td></tr> 10+a',
  ],
  ['<p>a b</p><p>c</p><i></i>', '<p>a&nbsp;bc</p><i></i>', '6-</p><p> 4- +&nbsp;'],
  ['<p>a&nbsp;b c d</p>\n<i></i>', '<p>a</p>\n<p x> c d</p><i></i>', '19-\n 4-&nbsp;b+</p>\n<p x>'],
  ['<p>a</p>', '<h2>a</h2>', '5-/p>+</h2> 4-< 1-p>+<h2> 0-<'],
  ['<div a="1" b="2">x</div>', '<div a="1" b="3" c>x</div>', '10- b="2"+ b="3" c'],
  ['<p>a</p>', `<p ${ID}="1">a!</p>`, `4+! 2+ ${ID}="1"`],
  [
    `<svg ${ID}="1"></svg><p>b c</p><p>d</p>`,
    `<svg ${ID}="1"></svg><p ${ID}="2">c</p><p ${ID}="3">d</p>`,
    `38-b  45+ ${ID}="3" 37+ ${ID}="2"`,
  ],
  [`<body><p ${ID}="1">a</p></body>`, `<body ${ID}="b"><p ${ID}="1">a!</p></body>`, `34+! 5+ ${ID}="b"`],
])('%s → %s is shared as %s', (prev, next, shared) => {
  // Replays the splices as a receiver would. They mostly run from the back to the front, so that
  // earlier places stay valid, but not in every case: after "38-b " the next place is 45, which
  // was 47 before those two characters went.
  let text = prev;
  const steps = splicesBetween(prev, next).map(({ index, deleteCount, insert }) => {
    // Read before the text changes, since the index belongs to the text as it stands at this step.
    // For "hello" that is the "e" at 1, which gives "1-e+a".
    const gone = text.slice(index, index + deleteCount);
    text = text.slice(0, index) + insert + text.slice(index + deleteCount);
    return `${index}${gone && `-${gone}`}${insert && `+${insert}`}`;
  });
  // The resulting text alone would not do, as many splices lead to the same one: an "a" put into
  // "anna" at 3 or at 4 gives "aanna" both times. The list of steps fixes which of them is chosen,
  // and so whose words stay whole when others write there too.
  expect([text, steps.join(' ')]).toEqual([next, shared]);
});

test('one’s own word goes into the row that is left, though a colleague’s lies beside it that never stood in its own here', () => {
  const sheet = (words: string, loose: string) => `<tr ${ID}="a"><td></td><td>${words}</td></tr>${loose}`;
  // Before, a second row with the same id held "mine" in its second cell. Now that row is gone and
  // both words lie loose behind the first one, so "mine" has to find the second cell of the row
  // that remains.
  const [before, now] = [sheet('', sheet('mine', 'theirs')), sheet('', 'minetheirs')];
  const left = ['mine', 'theirs'].map((word) => ({
    was: before.indexOf(word),
    is: now.indexOf(word),
    length: word.length,
  }));
  // The last argument says which places in now hold one's own words: those in front of "theirs".
  // Both words are listed in left, yet only "mine" may move into a cell.
  const splices = putIntoCells(now, { before, left }, (at) => at < now.indexOf('theirs'));
  expect(splices && withSplices(now, splices)).toBe(sheet('mine', 'theirs'));
});

// The columns are the page before, the page after the deletion with the words left loose, and the
// page with those words housed again. Only the home returns, not its old words: the row has its
// four cells back, but "a", "c" and "d" stay deleted. In the last two cases nothing has lost a
// home, so the text must stay as it is.
test.each([
  [
    'a paragraph',
    '<p>a</p><p id="2">b new</p><p>c</p>',
    '<p>a</p> new<p>c</p>',
    '<p>a</p> <p id="2">new</p><p>c</p>',
  ],
  [
    'a slide',
    '<main><section id="1"><div><p>b</p><p id="2">c new</p></div></section><section id="3">d</section></main>',
    '<main>new<section id="3">d</section></main>',
    '<main><section id="1"><div><p id="2">new</p></div></section><section id="3">d</section></main>',
  ],
  [
    'a row',
    '<tr><td>1</td></tr><tr id="2"><td>a</td><td id="3">b new</td><td>c</td><td>d</td></tr><tr></tr>',
    '<tr><td>1</td></tr> new<tr></tr>',
    '<tr><td>1</td></tr> <tr id="2"><td></td><td id="3">new</td><td></td><td></td></tr><tr></tr>',
  ],
  ['a bold word', '<p>a</p><p>b <b>new</b></p>', '<p>a</p><b>new', '<p>a</p><p>new</p>'],
  ['joined paragraphs', '<p>a</p><p>b</p>', '<p>ab</p>', '<p>ab</p>'],
  ['text without a paragraph', '<div>a</div>', '<div>ab</div>', '<div>ab</div>'],
])('words in a deleted home get it back: %s', (_what, before, now, after) => {
  let text = now;
  // Without a third argument houseWords has to find the homeless words by comparing the two texts.
  // The tests below hand it their places instead.
  for (const { index, deleteCount, insert } of houseWords(before, now)) {
    text = text.slice(0, index) + insert + text.slice(index + deleteCount);
  }
  expect(text).toBe(after);
});

test('a word that was being written in a deleted paragraph gets its first letters back', () => {
  const [before, now] = ['<p>a</p><p id="2">b hello<br>c</p>', '<p>a</p>llo<br>'];
  // Kept are the 8 characters of the first paragraph and the 7 of "llo<br>". The 14 deleted
  // between them are the paragraph's tag, "b " and "he", so the deletion cuts through "hello". The
  // "he" comes back because it belongs to a word of which a part is left, while "b " and "c" stay
  // deleted.
  const changes = changedPlaces(before, [{ retain: 8 }, { delete: 14 }, { retain: 7 }, { delete: 5 }]);
  const [deletion] = leavingDeletions(before, now, changes);
  const text = houseWords(deletion!.before, now, deletion!.left).reduce(
    (all, { index, deleteCount, insert }) => all.slice(0, index) + insert + all.slice(index + deleteCount),
    now,
  );
  expect(text).toBe('<p>a</p><p id="2">hello<br></p>');
});

test('words that two people were writing in two paragraphs of a deleted tab stay apart', () => {
  const before = '<main><section id="t"><p id="1">a one</p><p id="2">b two</p></section></main>';
  const now = '<main>onetwo</main>';
  // In now the words are one run, "onetwo" from 6 to 12, which does not show where one person's
  // ends. The places in was fall into two different paragraphs, and that keeps them apart.
  const left = [
    { was: before.indexOf('one'), is: 6, length: 3 },
    { was: before.indexOf('two'), is: 9, length: 3 },
  ];
  const text = houseWords(before, now, left).reduce(
    (all, { index, deleteCount, insert }) => all.slice(0, index) + insert + all.slice(index + deleteCount),
    now,
  );
  expect(text).toBe('<main><section id="t"><p id="1">one</p><p id="2">two</p></section></main>');
});

test('what two people have put back, one into the other, is one', () => {
  const twins = `<section ${ID}="t"><section ${ID}="t"><p ${ID}="1">a</p></section><p ${ID}="2">b</p></section>`;
  const text = unwrapTwins(twins).reduce(
    (all, { index, deleteCount }) => all.slice(0, index) + all.slice(index + deleteCount),
    twins,
  );
  expect(text).toBe(`<section ${ID}="t"><p ${ID}="1">a</p><p ${ID}="2">b</p></section>`);
  // A second pass finds nothing to do, so windows that each mend the same page do not go on
  // changing it.
  expect(unwrapTwins(text)).toEqual([]);
});

test('a deletion that leaves words behind is told apart from what comes with it', () => {
  // Retain and delete use up characters of before, insert does not: 4 + 5 + 11 + 4 + 4 = 28 of 36.
  // The last 8, "<p>d</p>", are not mentioned and stay as they are.
  const steps = [{ retain: 4 }, { insert: ' ' }, { retain: 5 }, { delete: 11 }, { retain: 4 }, { delete: 4 }];
  const before = '<p>ab</p><p id="2">c new</p><p>d</p>';
  expect(leavingDeletions(before, '<p>a b</p> new<p>d</p>', changedPlaces(before, steps))).toEqual([
    {
      before: '<p>a b</p><p id="2">c new</p><p>d</p>',
      left: [{ was: 21, is: 10, length: 4 }],
      removed: '<p id="2">c</p>',
      isCorrection: false,
    },
  ]);
});

// Loose words are treated by what surrounds them. In "<p>a<p>b</p> c" a paragraph is still open,
// so the "</p>" before " c" goes and the words join "b"; behind a heading they get a "<p>" of
// their own; between whole paragraphs they are left alone. A page in order must come back
// unchanged.
test.each([
  [
    'two people have made one heading',
    `<h2 ${ID}="1"><h3 ${ID}="1">a</h2></h3><p>b</p>`,
    `<h3 ${ID}="1">a</h3><p>b</p>`,
  ],
  ['what was written in a deleted heading', `<h2 ${ID}="1">a<p>b</p>`, `<h2 ${ID}="1">a</h2><p>b</p>`],
  [
    'what was joined to a deleted paragraph below a heading',
    `<h2 ${ID}="1">a</h2> b c</p><p>d</p>`,
    `<h2 ${ID}="1">a</h2><p> b c</p><p>d</p>`,
  ],
  ['the same at the start of a part', ' b c</p><p>d</p>', '<p> b c</p><p>d</p>'],
  [
    'the first paragraph of a page, joined to one that was moved behind it',
    '<main>\n <b>a</b> b</p><p>c</p></main>',
    '<main>\n <p><b>a</b> b</p><p>c</p></main>',
  ],
  ['words joined to a paragraph behind which another was put', '<p>a<p>b</p> c<p>d</p>', '<p>a<p>b c<p>d</p>'],
  ['the same with a heading put there', '<p>a<h2>b</h2> c<p>d</p>', '<p>a<h2>b</h2><p> c<p>d</p>'],
  ['words between two whole paragraphs', '<p>a</p><p>b</p> c<p>d</p>', '<p>a</p><p>b</p> c<p>d</p>'],
  ['the tag of a deleted paragraph', `<p ${ID}="1"><p>b</p>`, '<p>b</p>'],
  ['the id of a deleted paragraph', `<p>a</p> ${ID}="1"<p>b</p>`, '<p>a</p><p>b</p>'],
  ['an id given twice', `<p ${ID}="1" ${ID}="1">a</p>`, `<p ${ID}="1">a</p>`],
  [
    'a heading in what is left of a paragraph',
    `<p ${ID}="1" ${ID}="1">\n<h2 ${ID}="1">a</h2></p><p>b</p>`,
    `\n<h2 ${ID}="1">a</h2><p>b</p>`,
  ],
  [
    'formatting that begins before a heading and ends in it',
    '<i> <h2>b</i></h2><a><h2>c</h2></a>',
    ' <h2>b</h2><a><h2>c</h2></a>',
  ],
  ['formatting without an end', '<p>a <b>b</p><p>c</p>', '<p>a b</p><p>c</p>'],
  [
    'a page in order',
    '<ul><li><p>a <b>b</b></p></li></ul><h2>c</h2>',
    '<ul><li><p>a <b>b</b></p></li></ul><h2>c</h2>',
  ],
  [
    'formatting around a paragraph put among its words, whose tags go once',
    '<ul><p><b>some words <p>new</p> more</b></p></ul>',
    '<ul><p>some words <p>new more</p></ul>',
  ],
])('%s: %s becomes %s', (_what, damaged, mended) => {
  let text = damaged;
  // mendBlocks is given the damaged text only, so it has to tell from the tags alone what was
  // meant.
  for (const { index, deleteCount, insert } of mendBlocks(damaged)) {
    text = text.slice(0, index) + insert + text.slice(index + deleteCount);
  }
  expect(text).toBe(mended);
});

// Of an attribute given twice the first stays. Loose attributes between blocks are remains of a
// tag and go, but the same characters inside a paragraph are somebody's words and stay.
test.each([
  ['given twice', '<div a="1" b="2" a="1">x</div>', '<div a="1" b="2">x</div>'],
  ['of a deleted element', '<main><p>x</p> a="1" b="2"<p>y</p></main>', '<main><p>x</p><p>y</p></main>'],
  ['as words', '<p>a="1" is code</p><p> b="2" too</p>', '<p>a="1" is code</p><p> b="2" too</p>'],
])('attributes %s', (_what, text, mended) => {
  const result = dropTwinAttributes(text).reduce(
    (now, { index, deleteCount }) => now.slice(0, index) + now.slice(index + deleteCount),
    text,
  );
  expect(result).toBe(mended);
});

test.each([
  // What both started from, what they made of it, what I made of it, and where mine lands in theirs.
  ['<td>1</td><td>2</td>', '<td>18</td><td>2</td>', '<td>1</td><td>7</td>', '<td>18</td><td>7</td>'],
  ['<td>933</td><td>2</td>', '<td>381</td><td>2</td>', '<td>987</td><td>2</td>', '<td>987</td><td>2</td>'],
  ['<td>933</td><td>55</td>', '<td>381</td><td>1</td>', '<td>987</td><td>7</td>', '<td>987</td><td>7</td>'],
  ['<td>one of us</td>', '<td>12</td>', '<td>two of you</td>', '<td>two of you</td>'],
])('from %s they made %s, I made %s: together %s', (before, theirs, mine, together) => {
  // Both lists of splices start from the same before. In the first case my "2" stands at 14 there
  // and at 15 in theirs, since "1" has become "18". Where both changed one cell, mine replaces
  // theirs whole: 933, made 381 and 987, ends as 987 and not as a mixture of digits.
  const carried = carriedSplices(before, splicesBetween(before, mine), splicesBetween(before, theirs))!;
  const text = carried.reduce(
    (now, { index, deleteCount, insert }) => now.slice(0, index) + insert + now.slice(index + deleteCount),
    theirs,
  );
  expect(text).toBe(together);
});

test('what somebody was writing in a tab that is moved belongs where the tab stands now, new paragraphs too', () => {
  const tab = (id: string, words: string) => `<section ${ID}="${id}"><p ${ID}="${id}1">${words}</p></section>`;
  // Holds the border between two paragraphs, so what was written begins in one and ends in
  // another. It must still be reported as one run, tags included.
  const written = `new</p><p ${ID}="n">er`;
  const before = tab('a', `one ${written}`) + tab('b', 'two');
  const now = written + tab('b', 'two') + tab('a', 'one ');
  const [start, rest] = tab('a', `one ${written}`).split(written) as [string, string];
  const steps = [
    { delete: start.length },
    { retain: written.length },
    { delete: rest.length },
    { retain: tab('b', 'two').length },
    { insert: tab('a', 'one ') },
  ];
  // The words lie at the start of now, cut off from their tab. Their place is 4 characters behind
  // the start of "one ", right after the text they followed before the move.
  expect(afterMoves(before, now, changedPlaces(before, steps)).left).toMatchObject([
    { is: 0, length: written.length, belongsAt: now.indexOf('one ') + 4 },
  ]);
});

test('what somebody has just begun in a tab that is moved goes along, though the tab holds the same letters elsewhere', () => {
  const tab = (words: string) => `<section ${ID}="a"><p ${ID}="1">${words}</p></section>`;
  const before = `${tab('anna one')}<p>x</p>`;
  const mine = before.replace('one', 'anone');
  const now = `an<p>x</p>${tab('anna one, theirs')}`;
  // Everything up to the typed "an" is deleted with the tab, and "an" itself is retained. The
  // inserted tab contains these letters only in "anna", so finding them there does not mean that
  // the typed ones have arrived.
  const [start] = mine.split('anone') as [string];
  const steps = [
    { delete: start.length },
    { retain: 2 },
    { delete: 'one</p></section>'.length },
    { retain: '<p>x</p>'.length },
    { insert: tab('anna one, theirs') },
  ];
  expect(afterMoves(mine, now, changedPlaces(mine, steps)).left).toEqual([
    expect.objectContaining({ is: 0, length: 2 }),
  ]);
});

test('what somebody had joined in a tab that is moved stays joined', () => {
  const border = `</p><p ${ID}="2">`;
  const [start, end] = [`<section ${ID}="a"><p ${ID}="1">one `, 'two</p></section>'];
  const other = `<section ${ID}="b"></section>`;
  // The middle run is the border that this person had already deleted, which is why before lacks
  // it.
  const runs = [start, border, end + other].map((text) => ({ text, isGone: text === border }));
  const moved = start + border + end;
  const steps = [{ delete: (start + end).length }, { retain: other.length }, { insert: moved }];
  const before = start + end + other;
  // The moved tab brings the border along, as its sender did not know of the joining. It is
  // reported at its place in the new text, behind the other tab and "one ", so that it can be
  // taken out again.
  expect(afterMoves(before, other + moved, changedPlaces(before, steps), runs).back).toEqual([
    { is: (other + start).length, length: border.length },
  ]);
});

test.each([
  // Each letter is an element, capitals hold what stands in the brackets.
  ['A(a b) C(c) D()', 'C(c) A(a b) D()', 'C(c)'],
  ['A(a b c) B(d) C(e)', 'B(d) C(e) A(a b c)', 'A(a b c)'],
  ['A(a b c) B(d)', 'A(a c) B(b d)', 'b'],
  ['A(a b) B(c)', 'A(b x a) B(c)', 'b'],
  ['A(a b)', 'A(a x b)', ''],
  ['A(a b) B(c)', 'A(a c) B()', 'c'],
])('from %s to %s, %s moves as it is', (before, after, moved) => {
  const [prev, next, element] = [`Z(${before})`, `Z(${after})`, moved].map((text) =>
    text
      .replace(/(\w)(?=[ )]|$)/g, `<p ${ID}="$1">$1</p>`)
      .replace(/([A-Z])\(/g, `<div ${ID}="$1">`)
      .replaceAll(')', '</div>'),
  ) as [string, string, string];
  const splices = movesBetween(prev, next);
  // Exactly one insertion is expected, with the element's whole markup. Splices that only delete
  // have an empty insert and are filtered out here.
  expect(splices.map(({ insert }) => insert).filter(Boolean)).toEqual(element ? [element] : []);
  const gone = splices.filter(({ insert }) => !insert);
  // The index is looked up in prev itself, so it has to count in the text from before the move. An
  // empty last column expects no deletion either: a new "x" between "a" and "b" moves nothing.
  expect(gone.map(({ index, deleteCount }) => prev.slice(index, index + deleteCount))).toEqual(
    element ? [element] : [],
  );
});
