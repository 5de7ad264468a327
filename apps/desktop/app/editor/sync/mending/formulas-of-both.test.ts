/*
 * People change the rows, columns and formulas of one sheet without knowing of each other, and
 * each formula must name the same cells as before, wherever these are now. Pages are written in a
 * short notation, sent through a simulated meeting with people cut off or messages in a chosen
 * order, and read back in nearly the same notation. One test calls formulasOfBoth() directly and
 * applies the splices it returns. The others also go through the exchange, and nearly all of them
 * compare each person's page with the shared text.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { meet } from '../test-people.ts';

/** Rows are written as "a:1,=A1*2": a name, and what is in the cells. Those of a new column say "new". */
function sheet(rows: string): string {
  const written = rows.split(' ').map((row) => {
    // The name becomes the id of the row, so a row keeps its identity when it moves. A comma at
    // the end makes an empty last cell.
    const [, name, words] = /^(\w+):(.*)/.exec(row)!;
    const cells = words!.split(',').map((word, at, all) => {
      const isNew = word === 'new';
      // Cells behind a new column keep the ids they had: in 'a:new,1' the 1 stands second, but its
      // id is still "a-0".
      const column = isNew ? 'new' : at - Number(all.slice(0, at).includes('new'));
      const formula = word.startsWith('=') ? ` data-lx-grid-formula="${word}"` : '';
      // A formula stands only in its attribute. Its cell is empty, as is that of a new column, so
      // no results have to be kept up to date here.
      return `<td data-lumivex-ele-id="${name}-${column}"${formula}>${formula || isNew ? '' : word}</td>`;
    });
    return `<tr data-lumivex-ele-id="${name}">${cells.join('')}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody data-lumivex-ele-id="tb">${written.join('\n')}\n</tbody></table></section>`;
}

function rowsOf(html: string): string {
  // Where a cell has a formula, that is read instead of its words. A new column therefore reads as
  // an empty string and not as "new".
  const cell = /<td[^>]*?(?:formula="([^"]*)"[^>]*)?>([^<]*)/g;
  return Array.from(html.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
    Array.from(row.matchAll(cell), ([, formula, word]) => formula ?? word).join(','),
  ).join(' ');
}

// What the sheet was like, what Ben makes of it while he is cut off, what Ada has made of it meanwhile, and what both see then.
test.each([
  [
    'a row comes above a new formula',
    'a:1, b:2, c:3,',
    'a:1, b:2, c:3,=A3*2',
    'a:1, n:, b:2, c:3,',
    '1, , 2, 3,=A4*2',
  ],
  [
    'a formula is written above which a row has come',
    'a:1, b:2,',
    'n:, a:1, b:2,',
    'a:1, b:2,=A2*2',
    ', 1, 2,=A3*2',
  ],
  ['a column comes before a new formula', 'a:1, b:2,', 'a:1, b:2,=A2*2', 'a:new,1, b:new,2,', ',1, ,2,=B2*2'],
  [
    'both put rows into what a formula adds up',
    'a:1 b:2 c:3 s:=SUM(A1:A3)',
    'a:1 m:7 b:2 c:3 s:=SUM(A1:A4)',
    'a:1 b:2 n:8 c:3 s:=SUM(A1:A4)',
    '1 7 2 8 3 =SUM(A1:A5)',
  ],
  [
    'what is added up is sorted and has a row less',
    'a:1 b:2 c:3 d:4 s:=SUM(A1:A4)',
    'c:3 b:2 a:1 d:4 s:=SUM(A1:A4)',
    'a:1 b:2 c:3 s:=SUM(A1:A3)',
    '3 2 1 =SUM(A1:A3)',
  ],
  [
    'a row is deleted in which another has written: it comes back, and counts',
    'a:1 b:2 c:3 s:=SUM(A1:A3)',
    'a:1 c:3 s:=SUM(A1:A2)',
    'a:1 b:20 c:3 s:=SUM(A1:A3)',
    '1 20 3 =SUM(A1:A3)',
  ],
  [
    'the same where only a note was written beside the numbers',
    'a:1, b:2, c:3, s:=SUM(A1:A3),',
    'a:1, c:3, s:=SUM(A1:A2),',
    'a:1, b:2,note c:3, s:=SUM(A1:A3),',
    '1, 2,note 3, =SUM(A1:A3),',
  ],
  [
    'a column comes while the rows are sorted',
    'a:1,=A1*2 b:2,=A2*2 c:3,=A3*2',
    'c:3,=A1*2 b:2,=A2*2 a:1,=A3*2',
    'a:new,1,=B1*2 b:new,2,=B2*2 c:new,3,=B3*2',
    ',3,=B1*2 ,2,=B2*2 ,1,=B3*2',
  ],
  [
    'a row comes to a price list whose columns are other ones by now',
    'a:fig,1 b:plum,2',
    'a:fig,1 b:plum,2 n:lime,3',
    'a:fig,new,1 b:plum,new,2',
    'fig,,1 plum,,2 lime,,3',
  ],
  [
    'a row with a formula is written while a column comes before what it names',
    'a:fig,1, b:plum,2,',
    'a:fig,1, b:plum,2, n:lime,3,=B3*2',
    'a:fig,new,1, b:plum,new,2,',
    'fig,,1, plum,,2, lime,,3,=C3*2',
  ],
  [
    'a column comes to a price list that has another row by now',
    'a:fig,1 b:plum,2',
    'a:fig,new,1 b:plum,new,2',
    'a:fig,1 n:lime,3 b:plum,2',
    'fig,,1 lime,,3 plum,,2',
  ],
])('%s', (_, was, bens, adas, both) => {
  // Ben is cut off before either writes, so both start from `was`. The first exchange() settles
  // what Ada wrote, and only after comeBack() do his changes meet hers.
  const { people, exchange, cutOff, comeBack, shared } = meet(['ada', 'ben'], sheet(was));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  cutOff(ben);
  ben.write(sheet(bens));
  ada.write(sheet(adas));
  exchange();
  comeBack(ben);
  exchange();
  // Two people who each put a row into A1:A3 both write A1:A4, and neither is right for five rows:
  // the sum must become A1:A5. In the first story Ben's =A3*2 means his own row c, which is the
  // fourth once Ada's row is in, hence =A4*2.
  expect(rowsOf(shared())).toBe(both);
  expect([ada.page, ben.page]).toEqual([shared(), shared()]);
});

test.each(['column', 'row'])(
  'a column comes, and a row goes in which somebody who is cut off writes: it comes back with that column, and counts; first the %s',
  (first) => {
    const { people, exchange, cutOff, comeBack, shared } = meet(
      ['ada', 'ben'],
      sheet('a:1, b:2, c:3, s:=SUM(A1:A3),'),
    );
    const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
    cutOff(ben);
    ben.write(sheet('a:1, b:2,note c:3, s:=SUM(A1:A3),'));
    // Both orders lead to the same second page. With the row first, the sum goes from A1:A3 to
    // A1:A2 and then B1:B2; with the column first, from B1:B3 to B1:B2.
    ada.write(
      sheet(first === 'row' ? 'a:1, c:3, s:=SUM(A1:A2),' : 'a:new,1, b:new,2, c:new,3, s:new,=SUM(B1:B3),'),
    );
    ada.write(sheet('a:new,1, c:new,3, s:new,=SUM(B1:B2),'));
    exchange();
    comeBack(ben);
    exchange();
    // Ben wrote his note in a row without the new column. It comes back with an empty cell in
    // front, so that 2 is in column B like the other numbers, and the sum reaches over three rows
    // again.
    expect(rowsOf(shared())).toBe(',1, ,2,note ,3, ,=SUM(B1:B3),');
    expect([ada.page, ben.page]).toEqual([shared(), shared()]);
  },
);

test.each([2, 3])(
  'a row is deleted in which another is writing: it comes back, and counts, for %s people',
  (count) => {
    const names = ['ada', 'ben', 'cem'].slice(0, count);
    const { people, exchange, shared } = meet(names, sheet('a:1, b:2, c:3, s:=SUM(A1:A3),'));
    // With three people the last one writes nothing, but their page has to end up the same.
    people[0]!.write(sheet('a:1, b:2,note c:3, s:=SUM(A1:A3),'));
    people[1]!.write(sheet('a:1, c:3, s:=SUM(A1:A2),'));
    exchange();
    expect(rowsOf(shared())).toBe('1, 2,note 3, =SUM(A1:A3),');
    expect(people.map(({ page }) => page)).toEqual(names.map(shared));
  },
);

test('the same in a long sheet, of which only the rows have ids', () => {
  // The lookbehind takes the ids from the cells alone. The formula then has to be mended by the
  // ids of the rows and the places of the cells in them.
  const long = (rows: string) => sheet(rows).replace(/(?<=<td) data-lumivex-ele-id="[^"]*"/g, '');
  const { people, exchange, cutOff, comeBack, shared } = meet(['ada', 'ben'], long('a:1, b:2, c:3,'));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  cutOff(ben);
  ben.write(long('a:1, b:2, c:3,=A3*2'));
  ada.write(long('a:1, n:, b:2, c:3,'));
  exchange();
  comeBack(ben);
  exchange();
  expect(rowsOf(shared())).toBe('1, , 2, 3,=A4*2');
});

test.each([
  ['that she doesn’t know yet', false],
  ['that she knows, which he hasn’t heard yet', true],
])('Ben adds a row while Ada puts a column into the table, %s', (_, isKnown) => {
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], sheet('a:fig,1 b:plum,2'));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  ben.write(sheet('a:fig,1 b:plum,2 c:lime,3'));
  if (isKnown) {
    // His row reaches her before she writes, so her page below has to contain it, with the new
    // column already in. Otherwise the row gets that cell only when the changes meet.
    deliver(ben, true);
    deliver(ada, false);
  }
  ada.write(sheet(`a:fig,new,1 b:plum,new,2${isKnown ? ' c:lime,new,3' : ''}`));
  deliver(ada, true);
  // That his row is stored, he hears last.
  ben.in.sort((one, other) => Number(one === 'stored') - Number(other === 'stored'));
  exchange();
  expect(rowsOf(shared())).toBe('fig,,1 plum,,2 lime,,3');
  expect([ada.page, ben.page]).toEqual([shared(), shared()]);
});

test.each(['n:3 m:4', 'm:4 n:3'])('each puts a row in above the total, which counts both: %s', (rows) => {
  // `was` sums up A1:A2. The other three pages say A1:A3, even `now`, which has both new rows:
  // that is the formula to be corrected.
  const [was, mine, theirs, now] = ['', 'n:3', 'm:4', rows].map((added) =>
    sheet(`a:1 b:2 ${added && `${added} `}s:=SUM(A1:A${added ? 3 : 2})`),
  ) as [string, string, string, string];
  // The first page is what both started from, the last what their changes have led to. Two rows
  // and one from each make A1:A4, in whichever order the new ones stand.
  expect(rowsOf(withSplices(now, formulasOfBoth(was, mine, theirs, now)))).toMatch(/=SUM\(A1:A4\)$/);
});

// What the sheet was like, what each makes of it before knowing of the other, and what both see then.
test.each([
  [
    'a:1 b:2 c:3 s:=SUM(A1:A3)',
    'a:1 m:7 b:2 c:3 s:=SUM(A1:A4)',
    'a:1 b:2 n:8 c:3 s:=SUM(A1:A4)',
    '1 7 2 8 3 =SUM(A1:A5)',
  ],
  [
    'a:1 b:2 c:3 d:4 s:=SUM(A1:A4)',
    'a:1 c:3 d:4 s:=SUM(A1:A3)',
    'a:1 b:2 d:4 s:=SUM(A1:A3)',
    '1 4 =SUM(A1:A2)',
  ],
  ['a:1 b:2 c:3 s:=SUM(A1:A3)', 'a:1 c:3 s:=SUM(A1:A2)', 'a:1 b:2 n:8 c:3 s:=SUM(A1:A4)', '1 8 3 =SUM(A1:A3)'],
  [
    'a:1 b:2 s:=SUM(A1:A2)',
    'a:1 m:7 b:2 s:=SUM(A1:A3)',
    'a:1 b:2 s:=SUM(A1:A2) z:=A3*2',
    '1 7 2 =SUM(A1:A3) =A4*2',
  ],
])('%s becomes %s and %s at the same moment', (was, one, other, both) => {
  // Who writes which page is swapped in the second round, since the outcome must not depend on it.
  // The third person only looks on.
  for (const isTurned of [false, true]) {
    const { people, exchange, shared } = meet(['ada', 'ben', 'cem'], sheet(was));
    people[Number(isTurned)]!.write(sheet(one));
    people[Number(!isTurned)]!.write(sheet(other));
    exchange();
    expect(rowsOf(shared())).toBe(both);
    expect(people.map(({ page }) => page)).toEqual([shared(), shared(), shared()]);
  }
});

// What the sheet was like, what Ada makes of it, and what Ben, who sees that already, makes of hers.
test.each([
  ['a:1 b:2 c:3 s:=SUM(A1:A3)', 'a:1 m:7 b:2 c:3 s:=SUM(A1:A4)', 'a:1 m:7 b:2 n:8 c:3 s:=SUM(A1:A5)'],
  ['a:1 b:2 c:3 d:4 s:=SUM(A1:A4)', 'a:1 c:3 d:4 s:=SUM(A1:A3)', 'a:1 d:4 s:=SUM(A1:A2)'],
])('%s becomes %s and then %s, before she hears that hers is stored', (was, adas, bens) => {
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], sheet(was));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  ada.write(sheet(adas));
  // Ada's change gets to Ben before he writes, so his formula counts her row already: from A1:A4
  // he goes on to A1:A5.
  deliver(ada, true);
  deliver(ben, false);
  ben.write(sheet(bens));
  deliver(ben, true);
  // She hears of Ben's change before she knows that hers is stored. The sort keeps the order of
  // the other messages.
  ada.in.sort((one, other) => Number(one === 'stored') - Number(other === 'stored'));
  exchange();
  // Ben's page is the right one as it stands. Taking Ada's row m for one he didn't know of would
  // count it twice and give A1:A6.
  expect(rowsOf(shared())).toBe(rowsOf(sheet(bens)));
  expect([ada.page, ben.page]).toEqual([shared(), shared()]);
});

test.each([0, 30_000])(
  'a total counts the rows of both when the line was cut on the way of one, %i ms ago',
  (away) => {
    // Only the date is faked, so the test can let time pass without waiting, while real timers go
    // on working.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const { people, exchange, cutOff, comeBack, shared } = meet(
      ['ada', 'ben'],
      sheet('a:1 b:2 c:3 s:=SUM(A1:A3)'),
    );
    const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
    // Unlike in the other stories, Ben writes before he is cut off, so his change is under way
    // when the line goes.
    ben.write(sheet('a:1 m:7 b:2 c:3 s:=SUM(A1:A4)'));
    cutOff(ben);
    ada.write(sheet('a:1 b:2 n:8 c:3 s:=SUM(A1:A4)'));
    exchange();
    vi.advanceTimersByTime(away);
    // Her formula still says A1:A4, as she hasn't heard of Ben's row m. Only the number in her own
    // row changes, from 8 to 9.
    ada.write(sheet('a:1 b:2 n:9 c:3 s:=SUM(A1:A4)'));
    exchange();
    comeBack(ben);
    exchange();
    expect(rowsOf(shared())).toBe('1 7 2 9 3 =SUM(A1:A5)');
    expect([ada.page, ben.page]).toEqual([shared(), shared()]);
  },
);

test('a formula that a colleague has corrected stays so when somebody else adds a row then', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { people, exchange, shared } = meet(['ada', 'ben', 'cem'], sheet('a:1, b:2,'));
  const write = (who: number, rows: string) => {
    people[who]!.write(sheet(rows));
    exchange();
  };
  write(0, 'a:1,=A1*2 b:2,');
  // Half a minute lies between Ada's formula and Ben's correction, but none, by the faked clock,
  // between his and the new row.
  vi.advanceTimersByTime(30_000);
  write(1, 'a:1,=A2*2 b:2,');
  write(2, 'a:1,=A2*2 b:2, c:3,');
  // The new row comes below everything that is named, so =A2*2 must neither shift nor go back to
  // Ada's =A1*2.
  expect(rowsOf(shared())).toBe('1,=A2*2 2, 3,');
});
