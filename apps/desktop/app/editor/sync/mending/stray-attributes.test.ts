/*
 * Checks that an attribute doesn't end up as words on the page when one person gives it to an
 * element while another takes that element's tag away. The page is shared as one run of letters,
 * so deleting a tag doesn't by itself delete letters that somebody else has put into it meanwhile.
 * Each test makes two such changes apart from each other, brings them together, and expects the
 * page as if the attribute had never been given. The variations are a missed connection, a page
 * opened anew and a very long deletion, with one test for words that only look like attributes.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { twoWriters } from '../test-two-writers.ts';

/**
 * The element under test stands between a wrapper and a paragraph that nobody changes, so letters
 * that stray over its borders would show as well.
 */
const page = (line: string) => `<main data-lumivex-ele-id="m">${line}<p data-lumivex-ele-id="1">x</p></main>`;
const COLOURED = '<p data-lumivex-ele-id="2"><span style="color: red">one</span> two</p>';

// `change` gives the attribute and `gone` takes the tag away; both start from the same `line`. The
// expected page is that of `gone` alone, so for "another colour" neither "blue" nor "red" remains,
// just the words "one two".
test.each<[what: string, line: string, change: (line: string) => string, gone: (line: string) => string]>([
  [
    'an id',
    '<p>one two</p>',
    (line) => line.replace('<p', '<p data-lumivex-ele-id="3"'),
    (line) => line.replace('<p', '<h2 data-lumivex-ele-id="4"').replace('</p', '</h2'),
  ],
  [
    'another colour',
    COLOURED,
    (line) => line.replace('red', 'blue'),
    (line) => line.replace(/<\/?span[^<>]*>/g, ''),
  ],
  [
    'another colour and a language',
    COLOURED,
    (line) => line.replace('red"', 'blue" lang="de"'),
    (line) => line.replace(/<\/?span[^<>]*>/g, ''),
  ],
  [
    'another look, for a point that goes as a whole,',
    '<ul data-lumivex-ele-id="2"><li data-lumivex-ele-id="3">one</li><li data-lumivex-ele-id="4">two</li></ul>',
    (line) => line.replace('<li', '<li style="color: red"'),
    (line) => line.replace(/<li.*?<\/li>/, ''),
  ],
])('%s for an element whose tag a colleague takes away stands nowhere in the text', (_, line, change, gone) => {
  // Each of the two plays both parts, so the outcome can't hang on which one takes the tag away.
  for (const changer of [0, 1] as const) {
    const { write, exchange, shared, shown } = twoWriters(page(line));
    write(changer, page(change(line)));
    write(changer ? 0 : 1, page(gone(line)));
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(page(gone(line))));
  }
});

test('words that read like an attribute stay where somebody writes them, also beside a tag that a colleague takes away', () => {
  const line = '<p data-lumivex-ele-id="2">one<b>two</b> three</p>';
  const { write, exchange, shared } = twoWriters(page(line));
  write(0, page(line.replace(/<\/?b>/g, '')));
  // These letters are put outside the tags, right before `<b>` and right behind `</b>`. They touch
  // what the colleague deletes but were never inside it, so they have to survive as text.
  write(1, page(line.replace('<b>', ' class="new"<b>').replace('</b>', '</b> lang="de"')));
  exchange();
  expect(shared()).toBe(page('<p data-lumivex-ele-id="2">one class="new"two lang="de" three</p>'));
});

test('nor does it when whoever gives it has been out of reach meanwhile', () => {
  const line = page(COLOURED);
  const gone = line.replace(/<\/?span[^<>]*>/g, '');
  const { doc, people, sent, shown, write } = twoWriters(line);
  people[0].drop();
  write(0, line.replace('red', 'blue'));
  write(1, gone);
  // The removal goes into the shared document only. The person who was cut off gets it with the
  // whole room state in the next step, not as a single update, and their own colour was written
  // before that.
  for (const update of sent[1]!) Y.applyUpdate(doc, update);
  people[0].applyRoomState(Y.encodeStateAsUpdate(doc));
  expect(shown[0]).toBe(gone);
});

test('nor does it when an earlier attribute of that tag was gone before the page was opened', () => {
  const line = page(COLOURED);
  const titled = line.replace('red"', 'red" title="x"');
  const gone = line.replace(/<\/?span[^<>]*>/g, '');
  const { doc, people, shared, shown, write, exchange } = twoWriters(titled);
  write(0, line);
  exchange();
  // Yjs keeps the place of deleted letters, so the removed title still takes up room inside the
  // tag. Both texts are opened again after its removal and have to cope with a gap whose letters
  // they have not seen since opening.
  for (const text of people) {
    text.open();
    text.seedContent(line);
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
  }
  write(0, line.replace('red', 'blue'));
  write(1, gone);
  exchange();
  expect([shared(), ...shown]).toEqual([gone, gone, gone]);
});

// One person colours all 200 rows while the other keeps just the first three. The 197 styles given
// to deleted rows must vanish with them.
test('so many rows that their letters are forgotten stay away when somebody has coloured them meanwhile', () => {
  const sheet = (ids: readonly number[], look = '') => {
    const rows = ids.map(
      (id) =>
        `<tr data-lumivex-ele-id="r${id}"><td data-lumivex-ele-id="${id}-0"${look}>a word or two of row ${id}</td></tr>`,
    );
    return `<section data-lx-sheet-tab=""><table data-lx-grid="" data-lumivex-ele-id="t"><tbody>${rows.join('\n')}</tbody></table></section>`;
  };
  const ids = Array.from({ length: 200 }, (_, at) => at);
  for (const first of [0, 1] as const) {
    const { write, exchange, shared, shown } = twoWriters(sheet(ids));
    write(first, sheet(ids, ' style="color: red"'));
    write(first ? 0 : 1, sheet(ids.slice(0, 3)));
    exchange();
    // Both changes hold where they can: three rows are left, as one person wanted, and they are
    // coloured, as the other did.
    const left = sheet(ids.slice(0, 3), ' style="color: red"');
    expect([shared(), ...shown]).toEqual([left, left, left]);
  }
});
