/*
 * Plays windows that add rows to one sheet without knowing of each other, then lets their changes
 * meet through a room and compares what the table says. `sheet` writes the pages, and `rowsOf`
 * reads them back into the same short form. Since ids are made of places, rows that two people add
 * in the same place bear the same id, whatever is in them.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from '../room-text.ts';
import { meet, type Person } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

/** Rows are written as "fig|2|=B2*2". Their ids follow from their places, in every window alike. */
function sheet(...rows: string[]): string {
  const written = rows.map((words, r) => {
    const cells = words.split('|').map((word, c) => {
      // The cell of a formula stays empty, and the formula comes last in its tag: `rowsOf` finds
      // it only right before the closing bracket.
      const formula = word.startsWith('=') ? ` data-lx-grid-formula="${word}"` : '';
      return `<td data-lumivex-ele-id="t-${r}-${c}"${formula}>${formula ? '' : word}</td>`;
    });
    return `<tr data-lumivex-ele-id="t-${r}">${cells.join('')}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${written.join('\n')}\n</tbody></table></section>`;
}

/**
 * Each row has to be in one line, as `sheet` writes it, since the dot stops at a line break.
 */
function rowsOf(html: string): string[] {
  return Array.from(html.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
    Array.from(
      row.matchAll(/<td[^>]*?(?:formula="([^"]*)")?>([^<]*)/g),
      ([, formula, word]) => formula ?? word,
    ).join('|'),
  );
}

test.each([
  ['other rows', ['fig|2|=B2*2'], ['plum|3|=B2*2', 'lime|4|'], ['fig|2|=B2*2', 'plum|3|=B3*2', 'lime|4|']],
  ['the other half of a row', ['fig||'], ['|3|'], ['fig|3|']],
  ['the same row', ['fig|2|'], ['fig|2|'], ['fig|2|']],
])('who was cut off while others added rows to the same sheet has added %s', (_, theirs, mine, together) => {
  const before = ['name|1|'];
  const { doc, people, sent, shown, shared, write, exchange } = twoWriters(sheet(...before));
  people[1].drop();
  for (const at of mine.keys()) write(1, sheet(...before, ...mine.slice(0, at + 1)));
  // What this window has queued is thrown away, so its rows can reach the room only with what it
  // sends once it has taken in the room's state.
  sent[1]!.splice(0);
  write(0, sheet(...before, ...theirs));
  exchange();
  people[1].applyRoomState(Y.encodeStateAsUpdate(doc));
  exchange();
  // Whose come first depends on chance.
  const [first] = rowsOf(shared()).slice(1);
  // A formula follows its row: "plum" was written in row 2 with B2, and reads B3 once "fig" stands
  // above it. The other way round, "fig" ends up in row 4 and reads B4. In the cases with one
  // common row, a mismatch still fails here.
  const wanted = first === together[0] ? together : ['plum|3|=B2*2', 'lime|4|', 'fig|2|=B4*2'];
  expect(rowsOf(shared())).toEqual([...before, ...wanted]);
  expect(shown).toEqual([shared(), shared()]);
});

test('whoever adds rows and a column before the room has answered them, while others add rows, loses no word of either', () => {
  const { people, exchange, comeBack, shared } = meet(['ada', 'ben'], sheet('name|1|'));
  const [ada, ben] = people as [Person, Person];
  ben.text.open();
  ben.text.seedContent(ben.page);
  // The id t-2 is "plum" for Ben and "date" for Ada. Ben's rows have four cells, Ada's three, so
  // hers must gain an empty one: "fig|2|" becomes "fig|2||".
  ben.write(sheet('name|1||new', '|||', 'plum|3|red|', 'lime|4|green|', 'kiwi|5|brown|'));
  ada.write(sheet('name|1|', 'fig|2|', 'date|6|', '||', 'pear|77|'));
  exchange();
  comeBack(ben);
  exchange();
  const rows = [
    'date|6||',
    'fig|2||',
    'kiwi|5|brown|',
    'lime|4|green|',
    'name|1||new',
    'pear|77||',
    'plum|3|red|',
  ];
  // Neither the order of the rows nor the number of empty ones is checked.
  expect(
    rowsOf(shared())
      .filter((row) => !row.startsWith('|'))
      .sort(),
  ).toEqual(rows);
  expect(people.map(({ page }) => page)).toEqual([shared(), shared()]);
});

test('rows that could not be saved before the room was reached are not taken for deleted by whoever has added others', () => {
  const rows = ['kiln|5', 'loom|42', 'boats|29', 'honey|16'];
  const file = sheet(...rows).replace(/ data-lumivex-ele-id="[^"]*"/g, '');
  const mine = sheet(...rows, 'nets|3');
  const room = new Y.Doc();
  // The room has two rows that the file lacks. The empty one is t-4, just like "nets" in `mine`;
  // "tea" is t-5, and would be lost if its absence from `mine` were read as a deletion.
  room.getText(SHARED_TEXT).insert(0, sheet(...rows, '|', 'tea|40'));
  const text = new RoomText({
    send: (update) => Y.applyUpdate(room, update),
    isSending: () => false,
    changed: () => {},
    savedTexts: () => [file, mine],
    withIds: (page) => (page === file ? sheet(...rows) : page),
  });
  text.open();
  text.seedContent(file);
  text.updateContent(mine);
  text.applyRoomState(Y.encodeStateAsUpdate(room));
  const found = rowsOf(room.getText(SHARED_TEXT).toString()).filter((row) => row !== '|');
  expect(found.sort()).toEqual([...rows, 'nets|3', 'tea|40'].sort());
});
