/*
 * Checks what two people find after one of them was cut off while both changed the same place. In
 * the tables, whoever is cut off writes on the old page, the change of the other reaches the
 * shared text, and the room state then brings both together. After that the shared text must be as
 * the table says, and both pages must be equal to it.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { twoWriters } from '../test-two-writers.ts';

const page = (words: string) => `<p data-lumivex-ele-id="a">${words}</p>`;

// What Ben writes while he is cut off, what Ada has written meanwhile, and what stands there when he is back.
test.each([
  ['put the same typing error right', 'a tow b', 'a two b', 'a two b', 'a two b'],
  ['add the same missing word', 'in house', 'in the house', 'in the house', 'in the house'],
  ['add the same letter', 'one cat', 'one cats', 'one cats', 'one cats'],
  ['write another word in place of one', 'on Monday.', 'on Friday.', 'on Sunday.', 'on Sunday Friday.'],
  ['change a price', 'now 12 €', 'now 14 €', 'now 15 €', 'now 15 14 €'],
  ['give a price its second digit', 'now 1 €', 'now 14 €', 'now 15 €', 'now 15 14 €'],
  ['move a meeting', 'at 10:00', 'at 11:00', 'at 10:30', 'at 10:30 11:00'],
  [
    'write a line anew',
    'Shut in May.',
    'We have no guests then.',
    'On holiday.',
    'On holiday. We have no guests then.',
  ],
  ['change other letters of a word', 'recieve it', 'receive it', 'recieves it', 'receives it'],
  ['delete and correct a sentence', 'The quik fox. He ran.', 'He ran.', 'The quick fox. He ran.', 'He ran.'],
  ['go on in the same place, one with more', 'one', 'one two', 'one two three', null],
])('two people %s while one of them is cut off', (_, before, mine, theirs, together) => {
  const { doc, people, sent, shown, shared, write, exchange } = twoWriters(page(before));
  people[1].drop();
  write(1, page(mine));
  // What Ben has sent while cut off is thrown away, so his words have to come in when he takes the
  // room state, and not as a late message.
  sent[1]!.splice(0);
  write(0, page(theirs));
  exchange();
  people[1].applyRoomState(Y.encodeStateAsUpdate(doc));
  exchange();
  // Whose number comes first depends on chance.
  const ends = [together, together?.replace(/([\d:]+) ([\d:]+)/, '$2 $1')].map((end) => page(end ?? ''));
  // Two numbers may stand either way round, as 15 14 or 14 15. Where the table has null, it is
  // enough that both pages show the shared text.
  if (together) expect(ends).toContain(shared());
  expect(shown).toEqual([shared(), shared()]);
});

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
/**
 * The lookbehind renames a p right behind the opening of a tag or its slash, so a p in the words
 * stays.
 */
const point = (id: string, words: string) => paragraph(id, words).replaceAll(/(?<=<\/?)p/g, 'li');
const list = (...points: string[]) => `<ul data-lumivex-ele-id="u">${points.join('')}</ul>`;
const figure = '<figure data-lumivex-ele-id="f"><img src="a.png" data-lumivex-ele-id="i"></figure>';
const [one, two] = [paragraph('1', 'one tale'), paragraph('2', 'two')];

// What stands there when both are back together, whoever of them was cut off.
test.each([
  ['corrects a word in what the other deletes', one + two, one + paragraph('2', 'twox'), one, one],
  [
    'writes another word in what the other deletes',
    one + two,
    paragraph('1', 'one tower') + two,
    two,
    paragraph('1', 'tower') + two,
  ],
  [
    'writes at the start of what becomes a list',
    one + two,
    paragraph('1', 'new one tale') + two,
    list(point('1', 'one tale'), point('2', 'two')),
    list(point('1', 'new one tale'), point('2', 'two')),
  ],
  [
    'puts a picture between two paragraphs that become one',
    one + two,
    one + figure + two,
    paragraph('1', 'one taletwo'),
    `${one.replace('</p>', '')}${figure}<p>two</p>`,
  ],
])('one %s', (_, before, ones, others, together) => {
  // Each case is played once with each of the two cut off, and must end alike: the outcome may not
  // depend on who was away.
  for (const cut of [0, 1] as const) {
    const { doc, people, sent, shown, shared, write, exchange } = twoWriters(before);
    people[cut].drop();
    write(0, ones);
    write(1, others);
    sent[cut]!.splice(0);
    exchange();
    people[cut].applyRoomState(Y.encodeStateAsUpdate(doc));
    exchange();
    expect(shared(), `${cut}`).toBe(together);
    expect(shown).toEqual([shared(), shared()]);
  }
});

test('a script that makes lists stays as it was written when its author has been cut off', () => {
  const { doc, people, shared, shown, write, exchange } = twoWriters(one);
  // To the pattern for words in front of a point this looks like a list, since bare text stands
  // between the ul and the li in the strings. Moving that text would break the script.
  const whole = `${one}<script>menu = '<ul>' + items + '<li>';</script>`;
  write(0, whole);
  exchange();
  people[0].drop();
  people[0].applyRoomState(Y.encodeStateAsUpdate(doc));
  exchange();
  expect([shared(), shown[0]]).toEqual([whole, whole]);
});
