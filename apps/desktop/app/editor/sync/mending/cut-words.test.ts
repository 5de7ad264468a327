/*
 * Checks what becomes of a word when one person writes in it while another deletes, joins or
 * corrects the text around it. The cases with three people run through a list of steps that says
 * who writes and who hears of whom, so that news can arrive in a chosen order. The others use two
 * writers who exchange what they have done. Both ways end by comparing the pages that people see,
 * as it isn't enough that the shared text is right.
 */
import { expect, test, vi } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from '../room-text.ts';
import { twoWriters } from '../test-two-writers.ts';

// Somebody takes away what stands around words that others are in the middle of. Each such word stays whole, once.
const PAGE = '<main><p data-lumivex-ele-id="1">one</p>\n<p data-lumivex-ele-id="2">two six</p></main>';

type Step =
  | [who: string, from: string, to: string]
  // What these people have done reaches another one, in one go.
  | [who: string, hears: string[]];

/**
 * Plays the steps, then lets everybody hear of the rest, and returns the page that they agree on,
 * with short ids. The service document only gives the page to start from; after that, updates go
 * straight from one person's list to another's.
 */
function tell(page: string, steps: readonly Step[]): string {
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, page);
  const people = ['ada', 'ben', 'cleo'].map((name) => {
    const sent: Uint8Array[] = [];
    const person = { name, sent, page, heard: new Map<string, number>(), text: null as unknown as RoomText };
    // The text is made after the person, because its callback writes the new page into that
    // object.
    person.text = new RoomText({
      send: (update) => sent.push(update),
      isSending: () => true,
      changed: (now) => {
        person.page = now;
      },
    });
    person.text.open();
    person.text.applyRoomState(Y.encodeStateAsUpdate(service));
    return person;
  });
  const hear = (person: (typeof people)[0], names: readonly string[]) => {
    const news = names.flatMap((name) => {
      // Each list of sent updates only grows, and a count says how much of it this person has had.
      // So nothing is told twice, and a person can be behind on one colleague but not on another.
      const { sent } = people.find((one) => one.name === name)!;
      return sent.slice(person.heard.get(name) ?? 0);
    });
    for (const name of names) person.heard.set(name, people.find((one) => one.name === name)!.sent.length);
    // News from several people goes in as one call, so what is mended there is mended with all of
    // it known.
    if (news.length > 0) person.text.applyUpdate(news);
    return news.length > 0;
  };
  const others = ({ name }: (typeof people)[0]) => people.map((one) => one.name).filter((one) => one !== name);
  for (const [who, from, to] of steps) {
    const person = people.find(({ name }) => name === who)!;
    if (typeof from !== 'string') hear(person, from);
    else {
      // Without this, a step whose text isn't on the page would change nothing, and the case would
      // test something else.
      expect(person.page).toContain(from);
      person.page = person.page.replace(from, to!);
      person.text.updateContent(person.page);
    }
  }
  // Hearing news can make somebody send more, so the rounds go on until nobody has any. The map
  // lets each person hear in each round, where some() would stop at the first with news.
  while (people.map((person) => hear(person, others(person))).includes(true));
  for (const person of people) expect(person.page).toBe(people[0]!.page);
  return people[0]!.page.replace(/ data-lumivex-ele-id="(\w+)"/g, ' $1');
}

const LINE = '\n<p data-lumivex-ele-id="2">two six</p>';

test('a third person has brought a deleted paragraph back before the author of its last word hears of it', () => {
  // Cleo has heard only of "a", so this is the paragraph that she deletes. Ben knows "anna" by the
  // time he hears of that, and Ada gets the deletion together with what Ben has made of it.
  const begun = LINE.replace('two six', 'two six a');
  const steps: Step[] = [
    ['ada', 'six', 'six a'],
    ['ben', ['ada']],
    ['cleo', ['ada']],
    ['ada', 'six a', 'six anna'],
    ['cleo', begun, ''],
    ['ben', ['ada']],
    ['ben', ['cleo']],
    ['ada', ['cleo', 'ben']],
  ];
  expect(tell(PAGE, steps)).toBe('<main><p 1>one</p><p 2>anna</p></main>');
});

test('whoever takes away the words around one that was begun leaves that where it is', () => {
  const steps: Step[] = [
    ['ada', 'two six', 'two asix'],
    ['ben', ['ada']],
    ['ada', 'asix', 'annasix'],
    ['ben', 'one</p>\n<p data-lumivex-ele-id="2">two asix', 'onea'],
  ];
  // Ben has kept the "a" and moved it up to "one". The letters "nna" belong behind it, while "two"
  // and "six" are gone as he wanted.
  expect(tell(PAGE, steps)).toBe('<main><p 1>oneanna</p></main>');
});

test('a word that somebody takes away while a colleague goes on in it stays, and is whole, whoever began it', () => {
  // The letters "pal" are Cleo's and only "my" is Ada's, so it isn't enough to bring back what Ada
  // has written herself.
  const steps: Step[] = [
    ['cleo', 'two', 'pal'],
    ['ada', ['cleo']],
    ['ben', ['cleo']],
    ['ada', 'pal', 'palmy'],
    ['ben', 'pal six', 'six'],
  ];
  expect(tell(PAGE, steps)).toBe('<main><p 1>one</p>\n<p 2>palmy six</p></main>');
});

test('of three who begin alike in one empty line, each goes on in their own word', () => {
  // Cleo adds her word before she hears that Ben has made "sofa" of his. The end has to have three
  // words, with "fa" in one of them only.
  const steps: Step[] = [
    ['ada', '></p>', '>so</p>'],
    ['ben', ['ada']],
    ['ben', 'so<', 'so so<'],
    ['cleo', ['ada']],
    ['cleo', ['ben']],
    ['cleo', 'so so<', 'so so so<'],
    ['ben', 'so so<', 'sofa so<'],
  ];
  // What stands first where two meet depends on the numbers of their authors, which are drawn.
  for (let tries = 0; tries < 20; tries++)
    expect(tell('<p data-lumivex-ele-id="1"></p>', steps)).toBe('<p 1>so sofa so</p>');
});

test.each([
  ['the colour and the colour', 'the color and the color'],
  ['organise and organised', 'organize and organized'],
  ['unhappy and unhappy cats', 'happy and happy cats'],
  ['alpha beta gamma delta omega', 'beta delta alpha gamma omega'],
])('whoever corrects "%s", which a colleague has written, has "%s"', (written, corrected) => {
  // Only the date is faked, so that the words are five seconds old when they are corrected,
  // without any waiting.
  vi.useFakeTimers({ toFake: ['Date'] });
  const page = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  const { write, exchange, shared, shown } = twoWriters(page(''));
  write(0, page(written));
  exchange();
  vi.advanceTimersByTime(5000);
  write(1, page(corrected));
  exchange();
  // This comes before the comparison, so that one that fails doesn't leave the faked date to later
  // tests.
  vi.useRealTimers();
  expect([shared(), ...shown]).toEqual(Array(3).fill(page(corrected)));
});

test.each([
  ['he going out', 'he gone out'],
  ['he cat out', 'he cot out'],
  ['he go out', 'he went out'],
  ['he really out', 'he truly out'],
  // Each of these letters is two units long.
  ['he 𠮷𠮷 out', 'he 𠀀𠀀𠀀 out'],
])(
  'a word that is corrected, "%s" to "%s", stands behind what a colleague writes in front of it',
  (old, now) => {
    const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
    // Who comes first where both write depends on their numbers, which are drawn.
    for (let tries = 0; tries < 10; tries++) {
      const { write, exchange, shared, shown } = twoWriters(line(old));
      write(0, line(now));
      // There is no space after "soon" yet, so it touches the old word: "he soongoing out". The
      // space comes after the exchange, and then "he soon gone out" is expected.
      write(1, line(old.replace('he ', 'he soon')));
      exchange();
      write(1, shown[1]!.replace('soon', 'soon '));
      exchange();
      expect([shared(), ...shown]).toEqual(Array(3).fill(line(now.replace('he ', 'he soon '))));
    }
  },
);

// An ending stays on a word that is only corrected, as in "cars". Where another word has taken its
// place, the ending stands alone behind it, as in "ran ing".
test.each([
  ['teh', 's', 'the', 'thes'],
  ['cat', 's', 'car', 'cars'],
  ['walk', 'ing', 'ran', 'ran ing'],
  ['in', 's', 'dropped', 'dropped s'],
])('of "%s", where a colleague adds "%s", somebody makes "%s": it is "%s"', (old, more, now, both) => {
  const line = (word: string) => `<p data-lumivex-ele-id="1">one ${word} two</p>`;
  for (let tries = 0; tries < 10; tries++) {
    const { write, exchange, shared, shown } = twoWriters(line(old));
    write(0, line(now));
    write(1, line(old + more));
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(line(both)));
  }
});

// The bar shows where the colleague writes. The other person cuts off the end of the same run of
// letters, which has no space in it.
test.each([
  ['我|们今天去北京玩', '我们', '我和们'],
  ['彼|は今日とても忙しいです', '彼は', '彼らは'],
  ['ฉัน|รักแมวตัวใหญ่', 'ฉันมี', 'ฉันก็มี'],
  ['in|formation', 'info', 'inxfo'],
])('in "%s", a colleague’s letters stay where they are when its end goes', (old, now, both) => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  // What the colleague adds is worked out from the result: for "in|formation", "xfo" without "fo"
  // is "x".
  const more = both.slice(old.indexOf('|')).replace(now.slice(old.indexOf('|')), '');
  const { write, exchange, shared, shown } = twoWriters(line(old.replace('|', '')));
  write(0, line(now));
  write(1, line(old.replace('|', more)));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line(both)));
});

test('a word that replaces the one in which a colleague corrects a letter is whole', () => {
  const line = (word: string) => `<p data-lumivex-ele-id="1">in ${word} two</p>`;
  for (let tries = 0; tries < 10; tries++) {
    const { write, exchange, shared } = twoWriters(line('march'));
    write(0, line('maerch'));
    write(1, line('repot'));
    exchange();
    // Where the colleague's "e" ends up is left open. It just must not stand inside the new word.
    expect(shared()).toContain('repot');
  }
});

test.each(['|one two', 'one |two', 'one two |'])(
  'whoever empties the line "%s" while a colleague is in the middle of a word there leaves that word, whole, in the first line',
  (words) => {
    // The word can touch its neighbour: with the bar in front, the line is "quione two", and still
    // only "quick" may be left of it.
    const line = (typed: string) => `<p data-lumivex-ele-id="1">${words.replace('|', typed)}</p>`;
    const { write, exchange, shared, shown } = twoWriters(line(''));
    write(0, line('qui'));
    exchange();
    write(0, line('quick'));
    write(1, '<p data-lumivex-ele-id="1"><br></p>');
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill('<p data-lumivex-ele-id="1">quick</p>'));
  },
);

test('whoever empties a line without having seen a colleague’s last letters leaves these, and so their word', () => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  const { write, exchange, shared, shown } = twoWriters(line('one walks'));
  write(0, line('one Quiwalks'));
  exchange();
  write(0, line('one Quick Brwalks'));
  exchange();
  // This writer knows the line only up to "Br". They take out "one Qui" and "walks" but leave "ck
  // Br", so "Qui" has to come back, and the line break has to go.
  write(1, line('<br>ck Br'));
  write(0, line('one Quick Brownwalks'));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line('Quick Brown')));
});

test('a picture that is put in as data doesn’t hold up the page', () => {
  const { write, exchange, shared } = twoWriters('<p data-lumivex-ele-id="1">one</p>');
  const data = 'iVBOR'.repeat(100_000);
  const page = `<p data-lumivex-ele-id="1">one<img src="data:image/png;base64,${data}"></p>`;
  write(0, page);
  exchange();
  // Comparing first means that a failure reports false, and doesn't print half a million letters.
  expect(shared() === page).toBe(true);
});

test('an empty line that somebody has put in front of their words stays, whoever else is there', () => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  const { write, exchange, shared, shown } = twoWriters(line('<br>'));
  // The second break goes when the words come, and the first one has to stay in front of them.
  for (const words of ['<br><br>', '<br>words']) {
    write(0, line(words));
    exchange();
  }
  expect([shared(), shown[0]]).toEqual([line('<br>words'), line('<br>words')]);
});
