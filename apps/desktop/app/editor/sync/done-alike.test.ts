/*
 * Checks that edits made in several windows at once end in one shared text, where what is brought
 * back stands only once. Pages are plain strings, and small functions turn one page into the next.
 * `together` hands these out step by step, passes the updates through a Yjs document that plays
 * the service, and compares everybody's page with the shared text. Tests that need a slow or
 * broken line, or a certain order of arrival, move the updates by hand instead.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';
import { meet, type Person } from './test-people.ts';

const PAGE = '<article><p>one</p><p>two</p><p>six</p></article>';

/** All windows number the elements of a page alike. */
function withIds(page: string): string {
  let id = 0;
  // Closing tags do not match, as a slash follows their bracket. `PAGE` gets 1 for the article and
  // 2, 3 and 4 for its paragraphs.
  return page.replace(/<\w+/g, (tag) => `${tag} data-lumivex-ele-id="${++id}"`);
}

const short = (page: string) => page.replace(/ data-lumivex-ele-id="(\w+)"/g, ' $1');
/**
 * The way back from `short`: the word right behind a tag's name becomes its id, so `<p a>` gets
 * the id a. A tag without such a word stays as it is.
 */
const long = (page: string) => page.replace(/<(\w+) (\w+)/g, '<$1 data-lumivex-ele-id="$2"');

function joined(service: Y.Doc, page: string) {
  // It has to exist before its RoomText, whose callbacks work on it. `isSending` is read anew at
  // each call, so a test can switch it on later.
  const person = { page, sent: [] as Uint8Array[], isSending: false, text: null as unknown as RoomText };
  person.text = new RoomText({
    send: (update) => person.sent.push(update),
    isSending: () => person.isSending,
    withIds,
    changed: (text) => {
      person.page = text;
    },
  });
  person.text.open();
  person.text.seedContent(page);
  person.text.applyRoomState(Y.encodeStateAsUpdate(service));
  return person;
}

/** Each makes a change of their own, `at` the same time or when what came before has arrived. Answers what all have in the end. */
function together(page: string, ...steps: ((page: string) => string)[][]): string {
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, page);
  const people = steps[0]!.map(() => joined(service, page));
  for (const step of steps) {
    // Nobody hears of anything until all have made their change of this step, which is what makes
    // the changes simultaneous. A step therefore needs one function for each person, `nothing` for
    // those who sit it out.
    for (const [at, person] of people.entries()) {
      const next = step[at]!(person.page);
      if (next === person.page) continue;
      person.page = next;
      person.text.updateContent(next);
    }
    while (people.some(({ sent }) => sent.length > 0)) {
      // All outboxes are emptied first, so what somebody sends in answer waits for the next round.
      // The service gets everything, a person only what the others have sent.
      const updates = people.map(({ sent }) => sent.splice(0));
      for (const update of updates.flat()) Y.applyUpdate(service, update);
      for (const [at, { text }] of people.entries()) {
        for (const [from, some] of updates.entries()) if (from !== at && some.length) text.applyUpdate(some);
      }
    }
  }
  const text = service.getText(SHARED_TEXT).toString();
  // It is not enough that the shared text is right: each window must show the same, or its next
  // edit would start from another page.
  for (const person of people) expect(short(person.page)).toBe(short(text));
  return short(text);
}

const nothing = (page: string) => page;

test.each([
  ['types', (page: string) => page.replace('two', 'two new'), '<p 3>two new</p><p 2>one</p><p 4>six</p>'],
  ['joins it', (page: string) => page.replace('</p><p 4>', ''), '<p 3>twosix</p><p 2>one</p>'],
  ['does nothing', nothing, '<p 3>two</p><p 2>one</p><p 4>six</p>'],
])('a page without ids begins with a moved paragraph, while another %s', (_, change, end) => {
  const named = withIds(PAGE);
  const [one, two] = named.match(/<p.*?<\/p>/g) as [string, string];
  const other = long(change(short(named)));
  // Both turn the page without ids into one with the same ids, the first with paragraphs 2 and 3
  // swapped. Where the second changes nothing, it returns the page it was given, so `together`
  // skips it and only one window writes the ids.
  const steps = [() => named.replace(one + two, two + one), (page: string) => (other === named ? page : other)];
  expect(together(PAGE, steps)).toBe(`<article 1>${end}</article>`);
});

test('a colleague’s cell that is shown ahead of its text stays theirs, also in a page without element ids', () => {
  const sheet = (...cells: number[]) =>
    `<table><tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr></table>`;
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, sheet(1, 1, 1, 1));
  const { text, sent } = joined(service, sheet(1, 1, 1, 1));
  // The second page already shows the colleague's 350, so only the 7 counts as typed here. The 350
  // must not go out under this window's name, and neither must the ids that both pages have.
  text.updateContent(withIds(sheet(1, 350, 7, 1)), withIds(sheet(1, 350, 1, 1)));
  for (const update of sent) Y.applyUpdate(service, update);
  expect(service.getText(SHARED_TEXT).toString()).toBe(sheet(1, 1, 7, 1));
});

const TABS = long(
  '<main r><section t><p a>one</p><p b>two</p></section><section u><p c>six</p></section></main>',
);
/**
 * It ends at the first closing tag of the same name, so the element must not hold another of its
 * kind. The list m in `POINTS` may go this way, the list l around it may not.
 */
const without = (tag: string) => (page: string) =>
  page.replace(new RegExp(`<(\\w+) data-lumivex-ele-id="${tag}">.*?</\\1>`), '');
/**
 * Only the first place where the word stands is changed.
 */
const writes = (word: string, by: string) => (page: string) => page.replace(word, word + by);

// Only what is new comes back, with the elements around it: of `one new` in a deleted tab, ` new`
// is left in its paragraph, while `one` stays deleted. In the last case both pages bring the
// paragraph back whole, so `one` is there again, but once.
test.each<[what: string, steps: ((page: string) => string)[][], end: string]>([
  [
    'in one paragraph of a tab',
    [[without('t'), writes('one', ' new'), writes('one', ' more')]],
    '<section t><p a>( new more| more new)</p></section>',
  ],
  [
    'in two paragraphs of it',
    [[without('t'), writes('one', ' new'), writes('two', ' more')]],
    '<section t><p a> new</p><p b> more</p></section>',
  ],
  [
    'where one of them has just parted a paragraph',
    [[without('t'), writes('one', long(' new</p><p n>more')), nothing]],
    '<section t><p a> new</p><p n>more</p></section>',
  ],
  [
    'in a paragraph that both bring back whole, as their pages do',
    [
      [without('a'), nothing, nothing],
      [
        nothing,
        (page) => page.replace('<p data-lumivex-ele-id="b">', '<p data-lumivex-ele-id="a">one new</p>$&'),
        (page) => page.replace('<p data-lumivex-ele-id="b">', '<p data-lumivex-ele-id="a">more one</p>$&'),
      ],
    ],
    '<section t><p a>more one new</p><p b>two</p></section>',
  ],
])('one deletes what two others are writing in, %s: it comes back once', (_, steps, end) => {
  // `end` is part of a pattern, as two who write at the same place may come in either order: Yjs
  // decides it by their client numbers, which are random.
  expect(together(TABS, ...steps)).toMatch(
    new RegExp(`^<main r>${end}<section u><p c>six</p></section></main>$`),
  );
});

test('it comes back once, too, where only a space was left of it and one of them puts it behind the line break', () => {
  const page = (line: string) => long(`<main r>\n  ${line}\n  <p b>two</p></main>`);
  const { people, deliver, exchange, shared } = meet(['ada', 'ben', 'cleo'], page('<p a>one six</p>'));
  const [ada, ben, cleo] = people as [Person, Person, Person];
  cleo.write(page('<p a>one&nbsp; six</p>'));
  ben.write(page(''));
  for (const person of [cleo, ben]) deliver(person, true);
  // Cleo's space was unknown to Ben when he took the paragraph away, so it outlives the rest. Ada
  // must have heard of both before she writes.
  while (ada.in.length > 0) deliver(ada, false);
  expect(ada.page).toBe(page('&nbsp;'));
  ada.write(long('<main r>\n  \n  <p a>one&nbsp; six&nbsp;</p><p b>two</p></main>'));
  while (cleo.in.length > 0) deliver(cleo, false);
  cleo.write(cleo.page.replace('&nbsp;', '&nbsp;new '));
  exchange();
  const end = '<main r>\n  \n  <p a>one&nbsp; new six&nbsp;</p><p b>two</p></main>';
  // Four texts have to agree: the shared one and the pages of the three.
  expect([shared(), ...people.map((person) => person.page)].map(short)).toEqual(Array(4).fill(end));
});

test('whoever gives kept words other elements does so for everybody: the old ones stay away', () => {
  const designed = long(
    '<main r><section s class="cover"><h1 h title="">The fair</h1><ul l><li a>Bread</li><li b>Boats</li></ul></section></main>',
  );
  const plain =
    '<main><section><div><b>The fair</b></div><div><b>Bread</b></div><div><b>Boats</b></div></section></main>';
  // The new page has no ids at all. It has to come out exactly as written, so neither the heading
  // nor the list may return beside the new elements.
  expect(together(designed, [() => plain, nothing, nothing])).toBe(plain);
});

test('a paragraph that two bring back at once has its links and single letters once', () => {
  const wet = long('<p w>H<sub>2</sub>O is <a href="/w">wet</a> now</p>');
  const page = TABS.replace('<section data-lumivex-ele-id="u">', `$&${wet}`);
  // Puts the paragraph back where it stood, right before c, with `by` as its last words. Two such
  // pages differ only there.
  const back = (by: string) => (now: string) =>
    now.replace('<p data-lumivex-ele-id="c">', `${wet.replace('</p>', `${by}</p>`)}$&`);
  // Whose number comes first is chance.
  for (let time = 0; time < 10; time++) {
    expect(together(page, [without('w'), nothing, nothing], [nothing, back(''), back(' more')])).toContain(
      '<p w>H<sub>2</sub>O is <a href="/w">wet</a> now more</p>',
    );
    // One of them had just put a space into a word.
    const apart = (now: string) => back('')(now).replace('now<', 'no w<');
    expect(together(page, [without('w'), nothing, nothing], [nothing, back(''), apart])).toContain(
      '<p w>H<sub>2</sub>O is <a href="/w">wet</a> no w</p>',
    );
  }
});

const POINTS = long('<ul l><li a>one<ul m><li b>two</li><li c>six ten</li></ul></li><li d>end</li></ul>');

// The deleted list comes back only as far as it is needed: with ` new` written in c, the point b
// stays away. In the third case ` za` was known to the one who deleted it, yet `zack` must not
// come back as `ck`. In the last one the words ` ten` were moved up to `one`, so ` new` follows
// them there and no list returns.
test.each<[what: string, steps: ((page: string) => string)[][], end: string]>([
  [
    'what one writes in a nested list that somebody deletes stays a point of its own',
    [[without('m'), writes('ten', ' new'), nothing]],
    '<li a>one<ul m><li c> new</li></ul></li>',
  ],
  [
    'so it does when it was the only point there',
    [
      [without('b'), nothing, nothing],
      [without('c'), writes('ten', ' new'), nothing],
    ],
    '<li a>one<ul m><li c> new</li></ul></li>',
  ],
  [
    'a word there, of which only the first letters had been seen, stays whole',
    [
      [nothing, writes('ten', ' za'), nothing],
      [without('m'), writes('za', 'c'), nothing],
      [nothing, writes('zac', 'k'), nothing],
    ],
    '<li a>one<ul m><li c>zack</li></ul></li>',
  ],
  [
    'what is kept of a nested list stays joined to the point above, though another writes there',
    [
      [
        (page) => page.replace(/<ul data-lumivex-ele-id="m">.*six(.*?)<\/li><\/ul>/, '$1'),
        writes('ten', ' new'),
        nothing,
      ],
    ],
    '<li a>one ten new</li>',
  ],
])('%s', (_, steps, end) => {
  expect(together(POINTS, ...steps)).toBe(`<ul l>${end}<li d>end</li></ul>`);
});

test('so it does when their line is slow, and the list is gone before its last words have left', () => {
  // Only the clock is faked, so that three seconds can pass after each edit without waiting.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, POINTS);
  const writer = joined(service, POINTS);
  const other = joined(service, POINTS);
  writer.isSending = true;
  for (const by of [' new', ' newer']) {
    // Both edits start from `POINTS`, so the second page has ` newer` in place of ` new`, not
    // behind it.
    writer.text.updateContent(writes('ten', by)(POINTS));
    vi.advanceTimersByTime(3000);
  }
  other.text.updateContent(without('m')(POINTS));
  // Taken out before the writer hears of the deletion, so that `sent` holds only its answer
  // afterwards. The service gets these words first, then the deletion, then the answer.
  const words = writer.sent.splice(0);
  for (const update of words) Y.applyUpdate(service, update);
  for (const update of other.sent) Y.applyUpdate(service, update);
  writer.text.applyUpdate(other.sent);
  for (const update of writer.sent) Y.applyUpdate(service, update);
  const end = '<ul l><li a>one<ul m><li c> newer</li></ul></li><li d>end</li></ul>';
  expect([short(writer.page), short(service.getText(SHARED_TEXT).toString())]).toEqual([end, end]);
});

test.each([
  ['', nothing],
  [', also while somebody writes there', writes('fair', ' new')],
])('whoever takes away only the tags around words does so for everybody%s', (_, change) => {
  const page = long('<main r><section s><h1 h>The fair</h1></section><section t><p a>one</p></section></main>');
  const bare = page.replace(/<\/?h1[^>]*>/g, '');
  // The other's change is made on the page without the heading's tags: `The fair new` has to stand
  // bare in its section, and the h1 must not return for the sake of the new word.
  const end = short(change(bare));
  expect(together(page, [() => bare, change, nothing])).toBe(end);
});

test('so it does when whoever writes there is cut off meanwhile', () => {
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, POINTS);
  const writer = joined(service, POINTS);
  const other = joined(service, POINTS);
  writer.text.drop();
  writer.text.updateContent(writes('ten', ' new')(POINTS));
  // Whatever was sent while cut off is lost. The words are then known to this window alone, and
  // the service can get them only from what it sends after the room's state, with the deletion in
  // it, has arrived.
  writer.sent.length = 0;
  other.text.updateContent(without('m')(POINTS));
  for (const update of other.sent) Y.applyUpdate(service, update);
  writer.text.applyRoomState(Y.encodeStateAsUpdate(service));
  for (const update of writer.sent) Y.applyUpdate(service, update);
  const end = '<ul l><li a>one<ul m><li c> new</li></ul></li><li d>end</li></ul>';
  expect([short(writer.page), short(service.getText(SHARED_TEXT).toString())]).toEqual([end, end]);
});
