/*
 * Checks what becomes of a word when one person parts or joins paragraphs while another is writing
 * at the same spot. Each test lets both change the page before either has heard of the other,
 * swaps their updates, and compares the pages they end up with, in some tests the shared text too.
 * The first test wires up two `RoomText`s by hand, because it needs an update delivered halfway
 * through the typing; the others use the shared helpers.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from '../room-text.ts';
import { meet as meetIn, type Person } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

const P = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

/**
 * Both start from the same room state. The other hears of `writing` but not of `written` when they
 * part the paragraph, so those last two changes cross. The result is each person's page once
 * nothing is left to send.
 */
function meet(before: string, writing: string, written: string, parted: string): string[] {
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, before);
  const people = [0, 1].map(() => {
    const sent: Uint8Array[] = [];
    const person = {
      sent,
      page: parted,
      text: new RoomText({
        send: (update) => sent.push(update),
        isSending: () => sent.length > 0,
        changed: (now) => {
          person.page = now;
        },
      }),
    };
    person.text.open();
    person.text.applyRoomState(Y.encodeStateAsUpdate(service));
    return person;
  });
  const [writer, other] = people as [(typeof people)[0], (typeof people)[0]];
  const pass = () => {
    // Both queues are emptied before anything is applied. Whatever an update makes the receiver
    // send waits for the next pass, so neither answers a change before the other has sent theirs.
    const [one, two] = [writer.sent.splice(0), other.sent.splice(0)];
    for (const update of one) other.text.applyUpdate([update]);
    for (const update of two) writer.text.applyUpdate([update]);
    return one.length + two.length > 0;
  };
  writer.text.updateContent(writing);
  pass();
  writer.text.updateContent(written);
  other.text.updateContent(parted);
  // Applying an update can itself cause a correction to be sent, so one pass may not be enough;
  // this ends when both queues were empty.
  while (pass());
  return people.map(({ page }) => page);
}

test('a paragraph is parted behind a word that somebody is still writing: the word stays whole', () => {
  const written = P('1', 'one newest') + P('2', 'two');
  // Whose change comes first where two meet depends on the numbers of their authors, which are drawn.
  for (let tries = 0; tries < 20; tries++) {
    // "new" is known to both, "est" only to its author. The border goes in right behind "new", and
    // without mending "est" could begin the second paragraph as "esttwo". The expected pages have
    // "newest" and "two".
    const pages = meet(
      P('1', 'one two'),
      P('1', 'one newtwo'),
      P('1', 'one newesttwo'),
      P('1', 'one new') + P('2', 'two'),
    );
    expect(pages).toEqual([written, written]);
  }
});

test.each([
  ['the beginning of the second', P('1', 'one') + P('2', 'newest'), 'onenewest'],
  ['the end of the first', P('1', 'onenew') + P('2', 'est'), 'onenewest'],
])(
  'whoever parts two paragraphs again that they had joined leaves %s where its author has put it',
  (what, apart, joined) => {
    const { write, shown, exchange } = twoWriters(P('1', 'one') + P('2', 'est'));
    write(1, P('1', 'oneest'));
    write(0, apart);
    exchange();
    expect(shown).toEqual([P('1', joined), P('1', joined)]);
    // The page knows the second by the letters with which it began then.
    write(1, P('1', 'onenew') + P('2', 'est'));
    exchange();
    // Both rows part "onenewest" in the same way, as "onenew" and "est". In the first row "new"
    // has to move over the border to give "one" and "newest"; in the second it has to stay.
    expect(shown, what).toEqual([apart, apart]);
  },
);

test('lines that end and begin with the digits of the number behind them come back as they were', () => {
  const { write, shared, shown, exchange } = twoWriters('');
  const page = P('1', 'Day 1') + P('2', '1 km run') + P('3', 'Day 11');
  // Only one person writes, so nothing may be moved. "Day 11" is both the third line and "Day 1"
  // with the first digit of "1 km run" behind it, which could pass for a word that goes on.
  for (const text of [page, P('1', 'Day 11'), page]) {
    write(0, text);
    exchange();
  }
  expect([shared(), ...shown]).toEqual(Array(3).fill(page));
});

test.each([
  ['fox', 'fox'],
  ['fox <b>red</b> dog', 'fox red dog'],
])(
  'whoever parts a line and writes %s keeps a paragraph for that, when somebody takes the line away before they hear of either',
  (written, kept) => {
    const [above, below] = [P('1', 'one'), P('3', 'three')];
    const { people, deliver, exchange, shared } = meetIn(['ada', 'ben'], above + P('2', 'two words') + below);
    const [ada, ben] = people as [Person, Person];
    ben.write(above + P('2', 'two ') + P('new', 'words') + below);
    // Ben's parting goes through both directions while nothing is delivered to Ada, so she takes
    // away a line that is still whole on her page.
    for (const isOutwards of [true, false]) deliver(ben, isOutwards);
    ada.write(above + below);
    deliver(ada, true);
    deliver(ben, false);
    // This needs the new paragraph to be still on Ben's page after Ada's change has reached him:
    // without `"new">` the replacement would alter nothing. The words he adds then keep the
    // paragraph, though in the second row the bold tags are not kept.
    ben.write(ben.page.replace('"new">', `"new">${written}`));
    exchange();
    expect([shared(), ada.page, ben.page]).toEqual(Array(3).fill(above + P('new', kept) + below));
  },
);
