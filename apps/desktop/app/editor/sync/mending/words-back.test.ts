/*
 * Plays two pages that share one text through deletions that are taken back, and looks at where
 * the words of others end up among what returns. A test hands `write` the whole markup that a page
 * has now, so a deletion and its return are nothing but two states of a line. What is written
 * before the next `exchange` is written without knowledge of the other side, and most mistakes
 * would come from that order. At the end the shared text and the pages have to say the same, for a
 * word that stands twice or at another place in one of them would go on from there.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { twoWriters } from '../test-two-writers.ts';

/**
 * The id stays "1" whatever the words are, so that a later state counts as the same line and not
 * as a new one.
 */
const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;

// Ada deletes the line while Ben is at "qui", and takes that back when he has written on. Her page has his words behind hers.
test.each(['|Zebra walks', 'Zebra |walks', 'Zebra walks |'])(
  'what was deleted of "%s" while somebody was writing there comes back around their words, and each word stands once',
  (words) => {
    const { write, exchange, shared, shown } = twoWriters(line(words.replace('|', '')));
    // The bar is where the colleague types: "Zebra |walks" gives "Zebra " and "walks", and the
    // other page has seen "Zebra fox quiwalks".
    const [before, after] = words.split('|') as [string, string];
    const seen = `${before}fox qui${after}`;
    write(0, line(seen));
    exchange();
    write(0, line(`${before}fox quick ${after}`));
    // Written before the exchange, so this deletes "qui" without knowing of "ck ". The word has to
    // survive as "quick " and not as its end alone.
    write(1, line('<br>'));
    exchange();
    expect(shown[1]).toBe(line('quick '));
    // A space at the end of the line may stay or go, so it is left out of the comparison.
    const read = () => [shared(), ...shown].map((text) => text.replace(/ +(?=<)/, ''));
    // The second round deletes letters that have themselves been brought back once.
    for (let times = 0; times < 2; times++) {
      // The page has "qui" in its own words and "quick" behind them. `apart` leaves off such a
      // beginning: "Zebra fox qui" in front of "quick " becomes "Zebra fox ".
      write(1, line(`${seen} quick `));
      exchange();
      expect(read()).toEqual(Array(3).fill(line(`${before}fox quick ${after}`.trimEnd())));
      write(1, line('quick '));
      exchange();
    }
  },
);

test('a deletion that is taken back again and again leaves whole the word that somebody was writing there', () => {
  const { write, exchange, shared, shown } = twoWriters(line('Zebra walks'));
  for (const words of ['Zebra walks fox quic', 'Zebra walks fox quick']) {
    write(0, line(words));
    exchange();
  }
  // Her page hadn’t heard of his last letter. He brings back the beginning of his word as he goes on.
  write(1, line('k'));
  exchange();
  // Only the first "k" of the markup is replaced, and the tag has none, so "quick" becomes "quick
  // now".
  write(0, shown[0]!.replace('k', 'k now'));
  exchange();
  for (let times = 0; times < 3; times++) {
    expect(shown[1]).toBe(line('quick now'));
    // "quic" is the beginning that this page once saw, "quick now" is what stands there. Each
    // round must melt them into one word, or the letters would add up.
    write(1, line('Zebra walks fox quic quick now'));
    exchange();
    expect(shared()).toBe(line('Zebra walks fox quick now'));
    write(1, line('quick now'));
    exchange();
  }
});

// Each row has two lines and the one line that is left of them. In the fourth, "dle" and "thr" go
// and a space comes between: "mid ee".
test.each([
  ['one<br>two', 'three four', 'one<br> four'],
  ['one two', '<b>three</b>', '<br>'],
  ['one two', 'three four', 'one &nbsp;four'],
  ['middle', 'three', 'mid ee'],
  ['Ann &amp; Tom', 'three four', 'Ann &nbsp;four'],
])('what was deleted from the middle of "%s" to that of "%s" comes back as it was', (first, second, left) => {
  const { write, exchange, shared, shown } = twoWriters('');
  const page = `${line(first)}<p data-lumivex-ele-id="2">${second}</p>`;
  // A colleague has been there before.
  write(1, '<p>one</p>');
  exchange();
  for (const text of [page, line(left), page]) {
    write(0, text);
    exchange();
  }
  expect([shared(), ...shown]).toEqual(Array(3).fill(page));
});

/**
 * Ids are counted by place, from "1". A line that is to keep its id after one before it has gone
 * can't be made with this.
 */
const lines = (...words: string[]) => words.map((one, at) => line(one).replace('"1"', `"${at + 1}"`)).join('');

test.each([0, 30])(
  'what somebody has deleted from one line to another comes back beside a colleague’s words, wherever the page has put these, also after %d seconds',
  (seconds) => {
    // `linesBackIn` compares `Date.now()` with the time of the deletion. Only the date is faked,
    // so real timers go on running.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const { write, exchange, shared, shown } = twoWriters(lines('calm this morning', 'Three shops'));
    write(0, lines('calm this shops'));
    write(1, lines('calm this fox morning', 'Three shops'));
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(lines('calm this fox shops')));
    vi.advanceTimersByTime(seconds * 1000);
    // The page has "fox" in the second line, though it was written in the first. `linesBackIn`
    // compares the sorted letters without tags and spaces, so it knows the words again wherever
    // "fox" stands.
    write(0, lines('calm this morning', 'Three fox shops'));
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(lines('calm this fox morning', 'Three shops')));
  },
);

test.each(['this morning Three shops', 'this Three morning shops'])(
  'whoever joins two lines and writes the same words there again has one line: %s',
  (again) => {
    const { write, exchange, shared, shown } = twoWriters(lines('this morning', 'Three'));
    write(1, lines('this morning', 'Three shops'));
    exchange();
    // The same letters come again, but the id "2" does not. By that `linesBackIn` tells one line
    // written anew from two lines taken back.
    for (const words of ['this shops', again]) write(0, lines(words));
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(lines(again)));
  },
);

test('whoever deletes from one line to another, writes there, and begins a new line gets back none of the old ones', () => {
  const page = lines('The morning', 'is', 'calm', 'Three');
  const { write, exchange, shared, shown } = twoWriters(page);
  write(1, page.replace('Three', 'Three shops'));
  exchange();
  const end = line('Three shops').replace('"1"', '"4"');
  // Only the first "m</p>" is replaced, that of "The m" and not that of "calm". So "orning"
  // becomes a line of its own with the id "5".
  const parted = lines('The m', 'is', 'calm').replace('m</p>', `m</p>${line('orning').replace('"1"', '"5"')}`);
  const written = [lines('Tm'), lines('T.m')];
  const last = `${lines('T.m')}${line('<br>').replace('"1"', '"6"')}`;
  for (const now of [parted, ...written, last]) {
    write(0, now + end);
    exchange();
  }
  expect([shared(), ...shown]).toEqual(Array(3).fill(last + end));
});

test('what ends in the middle of a word comes back with the space in front of it', () => {
  const page = line('walks home, and the shops open');
  const { write, exchange, shared, shown } = twoWriters(page);
  write(1, page.replace('open', 'open late'));
  exchange();
  // What goes is " and the s". `readings` looks for it trimmed, as "and the s", so the space in
  // front has to be fetched again by `allAround`.
  for (const words of ['walks home,hops open late', 'walks home, and the shops open late']) {
    write(0, line(words));
    exchange();
  }
  expect([shared(), ...shown]).toEqual(Array(3).fill(page.replace('open', 'open late')));
});

test('a line in which somebody writes stays one while all around it is deleted, and parts what was to become one line', () => {
  const page = (second: string) => lines('calm this morning', second, 'stays dry');
  const { write, exchange, shared, shown } = twoWriters(page('Three shops'));
  write(0, lines('calm this dry'));
  write(1, page('Three fox shops'));
  exchange();
  // The second line holds a word that the deletion didn't know of, so it stays a line and keeps
  // "calm this " and "dry" apart.
  expect([shared(), ...shown]).toEqual(Array(3).fill(lines('calm this ', 'fox ', 'dry')));
  write(0, lines('calm this morning', 'Three shops fox ', 'stays dry'));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(page('Three fox shops')));
});

// Each of these emoji takes two places in a string, and two alike stand side by side. An edit that
// began between the halves of one would spoil it.
test.each([
  ['with signs of two halves', line('Well done 😀 team 🚀🚀 go'), line('<br>')],
  ['behind other words', line('one two &amp; three'), line('one')],
  [
    'beside paragraphs that are new to the text',
    `${line('two walking home one')}\n<p data-lumivex-ele-id="2">the fish fish&nbsp;swims</p>\n<p data-lumivex-ele-id="3">one</p>`,
    line('two fish&nbsp;swims'),
  ],
])('what somebody has deleted %s comes back as it was', (_, page, left) => {
  const { write, exchange, shared, shown } = twoWriters('');
  for (const text of [page, left, page, left, page]) {
    write(0, text);
    exchange();
  }
  expect([shared(), ...shown]).toEqual(Array(3).fill(page));
});

test('a line comes back with the last letters that had come before it was deleted, though the page hadn’t heard of them', () => {
  const { write, exchange, shared, shown } = twoWriters(line('Zebras walk'));
  write(0, line('fox quick Zebras walk'));
  exchange();
  // Neither page has heard of the other here: the deletion takes "fox quick " and leaves "brown "
  // standing alone.
  write(0, line('fox quick brown Zebras walk'));
  write(1, line('<br>'));
  exchange();
  write(1, line('fox quickZebras walk brown '));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line('fox quick brown Zebras walk')));
});

test('what somebody goes on with in a line that was emptied under their hands stands behind their other words when it comes back', () => {
  const { write, exchange, shared, shown } = twoWriters(line('Zebras walk home'));
  write(0, line('Zebras fox walk home'));
  exchange();
  write(1, line('<br>'));
  exchange();
  write(0, line('quick '));
  exchange();
  // The page can only put "quick " at the end. It belongs behind "fox ", which its author wrote
  // before the line was emptied.
  write(1, line('Zebras fox walk home quick '));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line('Zebras fox quick walk home')));
});

test('two who have both deleted a line in which a third is writing, and both take that back, have its words once', () => {
  const { write, exchange, shared, shown, people, doc } = twoWriters(line('one two three'));
  const written: Uint8Array[] = [];
  // Catches the one update with "four ", so that it can be handed to both pages after they have
  // deleted the line. `insert` works at once, so `written` is filled before it is used.
  doc.once('update', (update: Uint8Array) => written.push(update));
  doc.getText(SHARED_TEXT).insert(shared().indexOf('three'), 'four ');
  for (const who of [0, 1] as const) write(who, line(''));
  for (const person of people) person.applyUpdate(written);
  exchange();
  expect(shown).toEqual(Array(2).fill(line('four ')));
  // Both bring back the same words without knowing of each other. Put in twice, they would stand
  // there twice.
  for (const who of [0, 1] as const) write(who, line('one two three four '));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line('one two four three')));
});

test('what is only written anew where it was once deleted stands where it was written', () => {
  const { write, exchange, shared } = twoWriters(line('one two three'));
  write(1, line('one three'));
  exchange();
  write(0, line('one new three'));
  exchange();
  // "two" has three letters, fewer than `SHORTEST`. Unless it was cut, it counts as typing and
  // doesn't go back between "one" and "three".
  write(1, line('one new three two '));
  exchange();
  expect(shared()).toBe(line('one new three two '));
});

test.each(['Hi Dear all, hello', 'Dear all, hello Hi'])(
  'whoever writes "Hi" in a line that they have emptied, and pastes there what it held, has "%s"',
  (wanted) => {
    const { write, exchange, shared, shown } = twoWriters(line('Dear all, hello'));
    for (const words of ['<br>', 'Hi', wanted]) {
      write(1, line(words));
      exchange();
    }
    // The page of the other writer, who does nothing here, is left out of the comparison.
    expect([shared(), ...shown.slice(1)]).toEqual([line(wanted), line(wanted)]);
  },
);

test('a line that was cut, pasted and shortened is pasted once more behind what is left of it', () => {
  const { write, exchange, shared, shown } = twoWriters(line('Hello brave world'));
  const wanted = 'brave world Hello brave world';
  // "Hello " was last deleted at the front. Put back there, it would make "Hello brave world brave
  // world" instead of what was pasted.
  for (const words of ['<br>', 'Hello brave world', 'brave world', 'brave world ', wanted]) {
    write(1, line(words));
    exchange();
  }
  expect([shared(), shown[1]]).toEqual([line(wanted), line(wanted)]);
});

test('what is pasted right behind the same words, which have been deleted and brought back, stands there whole', () => {
  const { write, exchange, shared } = twoWriters(`<p>one</p>${line('walking home')}`);
  for (const last of ['', line('walking home'), line('walking home walking home')]) {
    write(1, `<p>one</p>${last}`);
    exchange();
  }
  expect(shared()).toBe(`<p>one</p>${line('walking home walking home')}`);
});

test('whoever is alone in a page and takes back two deletions has the same spaces as before', () => {
  const { write, exchange, shared, shown } = twoWriters('');
  const page = ['one two three', 'one two', 'two three']
    .map((words, at) => `<p data-lumivex-ele-id="${at + 1}">${words}</p>`)
    .join('');
  // Two deletions and then the same states backwards. Three lines share their words, so a piece
  // could also be found in the wrong one.
  for (const text of [page, line('one two &nbsp;three'), line('one'), line('one two &nbsp;three'), page]) {
    write(0, text);
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(text));
  }
});
