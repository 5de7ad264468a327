/*
 * People who don't know of each other's changes yet meet in one table: one takes out a row or a
 * column, another writes in it. The tests build pages as HTML strings, let the changes come
 * together, and read the cells back as short strings. Words the deleter hadn't seen come back in
 * cells, formulas count a row that came back once, and a row in which nobody wrote stays away.
 * Where the order of messages or letters is left to chance, a test repeats its story, with new
 * choices or a new meeting each time.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { randomFrom } from '../../../../../../scripts/seeded-random.ts';
import { meet } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

/** Rows are written as "1|2 / 3|4". Those of short sheets have ids. */
function sheet(rows: string, hasIds: boolean): string {
  const mark = (name: string) => (hasIds ? ` data-lumivex-ele-id="${name}"` : '');
  const written = rows.split(' / ').map((row) => {
    // The first character of a row names it: '4x|5|6x' keeps the id "4" of '4|5|6'. So the rows of
    // one sheet have to begin with different characters, and typing must leave the first one
    // alone.
    const [name] = row;
    const cells = row.split('|').map((cell, at) => `<td${mark(`${name}-${at}`)}>${cell}</td>`);
    return `<tr${mark(name!)}>${cells.join('')}</tr>`;
  });
  return `<table data-lumivex-ele-id="t"><tbody>${written.join('\n')}</tbody></table>`;
}

function rowsOf(html: string): string {
  // A dot doesn't match a line break, so each row has to stand in one line, as sheet() writes it.
  // An empty cell gives an empty string: three cells with words in the middle one read '|5x|'.
  const rows = Array.from(html.matchAll(/<tr[^>]*>(.*?)<\/tr>/g), ([, cells]) =>
    Array.from(cells!.matchAll(/<td[^>]*>(.*?)<\/td>/g), ([, cell]) => cell).join('|'),
  );
  return rows.join(' / ');
}

// Only the cells that were written in have words again: '4|5x|6' comes back as '|5x|', three
// cells, so that 5x is still in the second column. In the third story row 7 goes as well, and
// stays away because nobody has written in it.
test.each(
  [true, false].flatMap((hasIds) => [
    { hasIds, typed: '4|5x|6', left: '1|2|3 / 7|8|9', end: '1|2|3 / |5x| / 7|8|9' },
    { hasIds, typed: '4|5|6x', left: '1|2|3 / 7|8|9', end: '1|2|3 / ||6x / 7|8|9' },
    { hasIds, typed: '4|5x|6', left: '1|2|3', end: '1|2|3 / |5x|' },
    { hasIds, typed: '4x|5|6x', left: '7|8|9', end: '4x||6x / 7|8|9' },
  ]),
)('what is typed in a row that goes stays in its column: $typed beside $left, ids: $hasIds', (story) => {
  const { hasIds, typed, left, end } = story;
  const { people, shared, exchange } = twoWriters(sheet('1|2|3 / 4|5|6 / 7|8|9', hasIds));
  // Both changes start from the same three rows, and exchange() comes after the two of them, so
  // neither page takes the other into account.
  people[0].updateContent(sheet(`1|2|3 / ${typed} / 7|8|9`, hasIds));
  people[1].updateContent(sheet(left, hasIds));
  exchange();
  expect(rowsOf(shared())).toBe(end);
});

test.each([false, true])(
  'what is typed in a column of a sheet that goes stands behind its row, and the others in theirs; cut off: %s',
  (isCutOff) => {
    const grid = (rows: string) =>
      `<section data-lx-sheet-tab="">${sheet(rows, true).replace('<table', '<table data-lx-grid=""')}</section>`;
    const before = grid('1|2|3 / 4|5|6');
    const { doc, people, sent, shown, shared, write, exchange } = twoWriters(before);
    if (isCutOff) people[1].drop();
    write(1, before.replace('>5<', '>50<'));
    // What the second person has sent is thrown away, so the 50 has to get to the others after
    // they have taken in the state of the room.
    if (isCutOff) sent[1]!.splice(0);
    // Ids that end in -1 are those of the second column. The pattern wants a single digit, which
    // holds because it is applied to `before`, where the cell still says 5 and not 50.
    write(0, before.replace(/<td [^<>]*-1">\d<\/td>/g, ''));
    exchange();
    if (isCutOff) people[1].applyRoomState(Y.encodeStateAsUpdate(doc));
    exchange();
    // Between 4 and 6 there is no column left for the 50, so it becomes the last cell of its row.
    // Row 1, in which nobody wrote, gets no third cell.
    expect(rowsOf(shared())).toBe('1|3 / 4|6|50');
    expect(shown).toEqual([shared(), shared()]);
  },
);

const whole = sheet('1|2|3 / 4|5|6 / 7|8|9', true);

// The third value is the id of the cell typed in: "1-1" is the second cell of the first row. There
// 'typed ' comes before the 2, and the row is expected as '|typed |', without the 2 that the
// deleter knew.
test.each([
  ['the first row', sheet('4|5|6 / 7|8|9', true), '1-1', '|typed | / 4|5|6 / 7|8|9'],
  ['a row', sheet('1|2|3 / 7|8|9', true), '4-1', '1|2|3 / |typed | / 7|8|9'],
  ['the last row', sheet('1|2|3 / 4|5|6', true), '7-1', '1|2|3 / 4|5|6 / |typed |'],
  ['a column', whole.replace(/<td [^<>]*-1">\d<\/td>/g, ''), '4-1', '1|3 / 4|6 / 7|9'],
])('whoever deletes %s sees what is being typed there in its cell, or not at all', (_, left, cell, seen) => {
  const { people, sent, shown, write } = twoWriters(whole);
  write(0, whole.replace(`"${cell}">`, '$&typed '));
  write(1, left);
  // Only the writer's update is handed over, without an exchange(), so this looks at the deleter's
  // page straight after it has arrived.
  people[1].applyUpdate(sent[0]!);
  expect(rowsOf(shown[1]!)).toBe(seen);
  // rowsOf() reads nothing but cells. Words that landed between the rows would escape it, so the
  // whole page is searched too.
  expect(shown[1]!.includes('typed')).toBe(seen.includes('typed'));
});

test.each([
  ['the same row', '2'],
  ['rows beside each other', '3'],
])('two write in %s of a sheet that somebody deletes: the total counts what comes back, once', (_, other) => {
  // The row '=|' is the total: its '=' is a mark that gives way to the formula attribute, which
  // leaves the cell itself empty.
  const total = (rows: string, cells: string) =>
    `<section data-lx-sheet-tab="">${sheet(`${rows} / =|`, true)
      .replace('<table', '<table data-lx-grid=""')
      .replace('>=<', ` data-lx-grid-formula="=SUM(${cells})"><`)}</section>`;
  const before = total('1| / 2| / 3| / 4|', 'A1:A4');
  // Whose letters come first is another one each time.
  for (let time = 0; time < 10; time++) {
    const { people, exchange, shared } = meet(['ada', 'ben', 'cem'], before);
    people[0]!.write(before.replace('"2-1">', '$&note'));
    people[1]!.write(before.replace(`"${other}-1">`, '$&more'));
    // Whoever deletes also shortens the sum, as a sheet would: four rows less one give A1:A3, less
    // two A1:A2.
    people[2]!.write(other === '2' ? total('1| / 3| / 4|', 'A1:A3') : total('1| / 4|', 'A1:A2'));
    exchange();
    // Back at four rows, the sum has to be A1:A4 again. In the story of the same row, counting it
    // once for each of its two writers would give A1:A5.
    expect(/formula="([^"]*)"/.exec(shared())![1]).toBe('=SUM(A1:A4)');
    expect(people.map(({ page }) => page)).toEqual([shared(), shared(), shared()]);
  }
});

test('somebody deletes two rows, one after the other, in which another is typing: their formulas come back, and the total counts all rows once', () => {
  const written = (ids: readonly number[], prices: readonly string[]) => {
    // The id 0 stands for the total, the last row. Other formulas go by the place and not by the
    // id: without row 1, row 2 comes first and has =B1*2.
    const rows = [...ids, 0].map((id, at) => {
      const formula = id ? `=B${at + 1}*2` : `=SUM(C1:C${at})`;
      const cells = [`n${id}`, id ? prices[id]! : '', ''].map(
        (words, c) =>
          `<td data-lumivex-ele-id="${id}-${c}"${c === 2 ? ` data-lx-grid-formula="${formula}"` : ''}>${words}</td>`,
      );
      return `<tr data-lumivex-ele-id="${id}">${cells.join('')}</tr>`;
    });
    return `<section data-lx-sheet-tab=""><table data-lx-grid="" data-lumivex-ele-id="t"><tbody>${rows.join('\n')}</tbody></table></section>`;
  };
  const prices = ['', '1', '2', '3', '4', '5'];
  // Whose letters come first is another one each time.
  for (let time = 0; time < 10; time++) {
    const { people, exchange, shared } = meet(['ada', 'ben'], written([1, 2, 3, 4, 5], prices));
    // with() returns a copy, so `prices` still holds the old numbers for the pages of the one who
    // deletes.
    people[1]!.write(written([1, 2, 3, 4, 5], prices.with(1, '70')));
    people[1]!.write(written([1, 2, 3, 4, 5], prices.with(1, '70').with(4, '80')));
    people[0]!.write(written([2, 3, 4, 5], prices));
    people[0]!.write(written([2, 3, 5], prices));
    exchange();
    const formulas = Array.from(shared().matchAll(/formula="=([^"]*)"/g), ([, formula]) => formula);
    // Five rows and the total make six formulas. A row that came back without its own would leave
    // fewer.
    expect(formulas.length).toBe(6);
    expect(formulas.at(-1)).toBe('SUM(C1:C5)');
    expect(people.map(({ page }) => page)).toEqual([shared(), shared()]);
  }
});

test('a total in dollars counts a row that comes back, and keeps the number behind what it shows', () => {
  const total = (rows: string, cells: string, sum: number) => {
    // The sum stands in three places that must fit together: the formula, the bare number, and the
    // words in dollars.
    const attributes = `data-lx-grid-format="currency" data-lx-grid-formula="=SUM(${cells})" data-lx-grid-value="${sum}"`;
    return `<section data-lx-sheet-tab="">${sheet(`${rows} / =|`, true)
      .replace('<table', '<table data-lx-grid=""')
      .replace('>=<', () => ` ${attributes}>$${sum}.00<`)}</section>`;
  };
  const before = total('1| / 2| / 3| / 4|', 'A1:A4', 10);
  const { people, exchange, shared } = meet(['ada', 'ben'], before);
  const shown = () => /formula="([^"]*)" data-lx-grid-value="([^"]*)">([^<]*)/.exec(shared())?.slice(1);
  people[0]!.write(before.replace('"2-1">', '$&note'));
  people[1]!.write(total('1| / 3| / 4|', 'A1:A3', 8));
  exchange();
  // Bringing the row back widens the range but calculates nothing: 8 is still 1 + 3 + 4, as the
  // deleter's page had it. The 10 comes only when a page writes it, in the next step.
  expect(shown()).toEqual(['=SUM(A1:A4)', '8', '$8.00']);
  // The replacement is a function because a dollar sign in a replacement string can have a meaning
  // of its own.
  people[0]!.write(people[0]!.page.replace('value="8">$8', () => 'value="10">$10'));
  exchange();
  expect(shown()).toEqual(['=SUM(A1:A4)', '10', '$10.00']);
  expect(people.map(({ page }) => page)).toEqual([shared(), shared()]);
});

test.each([true, false])(
  'a row that a third deletes while two write in it has their words in their columns, in a sheet: %s',
  (isSheet) => {
    const table = sheet('1|2|3 / 4|5|6 / 7|8|9', true);
    const page = isSheet
      ? `<section data-lx-sheet-tab="">${table.replace('<table', '<table data-lx-grid=""')}</section>`
      : table;
    // In a sheet, the cells in which nobody writes say again what they said.
    const rest = isSheet ? '4|5|6' : '||';
    // Failures are collected over all seeds, so that one run shows every seed that goes wrong.
    const wrong: string[] = [];
    for (let seed = 1; seed <= 100; seed++) {
      const random = randomFrom(seed);
      const { people, deliver, exchange, shared } = meet(['ada', 'ben', 'cem'], page);
      const first = random(3);
      // Adding 1 or 2 and taking the rest by 3 gives a column other than the first: from 2, it is
      // 0 or 1.
      const columns = [first, (first + 1 + random(2)) % 3];
      const typed = ['', ''];
      for (let step = 0; step < 14; step++) {
        if (step === 5) people[2]!.write(people[2]!.page.replace(/<tr[^>]*"4">.*?<\/tr>\n/, ''));
        const who = random(2);
        // The group takes in all the text of the cell, so a letter is added at its end. If the row
        // has gone from that person's page, nothing matches and they write nothing in this step.
        const cell = new RegExp(`(<td[^>]*"4-${columns[who]}">[^<]*)`);
        if (random(2) && cell.test(people[who]!.page)) {
          // The two alphabets share no letter, and each step has one of its own, so a letter in
          // the wrong column shows whose it is.
          const letter = ['abcdefghijklmn', 'opqrstuvwxyz.,'][who]![step]!;
          typed[who] += letter;
          people[who]!.write(people[who]!.page.replace(cell, `$1${letter}`));
        }
        for (let messages = random(5); messages > 0; messages--) deliver(people[random(3)]!, random(2) === 0);
      }
      exchange(() => random(2) === 0);
      // The row is found as the one that begins with neither 1 nor 7, since its own first cell may
      // be empty. If it stayed away, `rest` takes its place and passes.
      const row =
        rowsOf(shared())
          .split(' / ')
          .find((one) => !/^[17]/.test(one)) ?? rest;
      const cells = row.split('|');
      // What the third had seen of their words is gone.
      const areApart = typed.every((letters, who) =>
        Array.from(cells[columns[who]!]!.replace(/\d/g, '')).every((letter) => letters.includes(letter)),
      );
      // True if the column in which neither of the two writes differs from `rest`: with columns 0
      // and 1 it has to say 6 in a sheet and nothing in a plain table.
      const isRest = cells.some((cell, at) => cell !== rest.split('|')[at] && !columns.includes(at));
      if (cells.length !== 3 || !areApart || isRest)
        wrong.push(`seed ${seed}: ${row} of ${typed} in ${columns}`);
      if (people.some((person) => person.page !== shared())) wrong.push(`seed ${seed}: pages differ`);
    }
    expect(wrong).toEqual([]);
  },
);

test.each([false, true])(
  'a row that somebody deletes stays away while others put one in above it, or delete one, and all formulas name their own rows; cut off: %s',
  (isCutOff) => {
    const written = (...ids: string[]) => {
      const rows = ids.map((id, at) => {
        const formula = ` data-lx-grid-formula="=A${at + 1}*2"`;
        return `<tr data-lumivex-ele-id="${id}"><td data-lumivex-ele-id="${id}-0">${id}</td><td data-lumivex-ele-id="${id}-1"${formula}>0</td></tr>`;
      });
      return `<section data-lx-sheet-tab=""><table data-lx-grid="" data-lumivex-ele-id="t"><tbody>${rows.join('\n')}</tbody></table></section>`;
    };
    const wrong: string[] = [];
    for (let seed = 1; seed <= 60; seed++) {
      const random = randomFrom(seed);
      const ids = ['a', 'b', 'c', 'd', 'e'];
      const { people, exchangeAtRandom, shared, cutOff, comeBack } = meet(['ada', 'ben'], written(...ids));
      const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
      // Both numbers can be the same: then the two delete the same row, or the new one comes right
      // above the one that goes.
      const [gone, at] = [random(5), random(5)];
      const isNew = random(2) === 0;
      if (isCutOff) cutOff(ben);
      ben.write(written(...ids.toSpliced(gone, 1)));
      ada.write(written(...(isNew ? ids.toSpliced(at, 0, 'new') : ids.toSpliced(at, 1))));
      if (isCutOff) comeBack(ben);
      exchangeAtRandom(random);
      const left = isNew ? ids.toSpliced(at, 0, 'new') : ids.toSpliced(at, 1);
      // written() numbers the formulas anew. If b goes and a row comes above d, the rows are a, c,
      // new, d, e with =A1*2 to =A5*2.
      const expected = written(...left.filter((id) => id !== ids[gone]));
      // Line breaks between the rows may end up elsewhere, so white space doesn't count.
      if (shared().replace(/\s/g, '') !== expected.replace(/\s/g, '')) wrong.push(`seed ${seed}: ${shared()}`);
    }
    expect(wrong).toEqual([]);
  },
);
