// For tests: two people change one sheet apart from each other. They write, sort, put in rows and columns, and take some away. Each value
// begins with the name of its column, and each row doubles its first value.

type Random = (below: number) => number;

/**
 * Values are kept by column name, and an empty cell has no entry. The column twice has none
 * either, as pageOf writes its formulas from where the rows stand.
 */
interface Sheet {
  columns: string[];
  rows: { id: string; values: Record<string, string> }[];
  deleted: Set<string>;
}

export interface SheetStory {
  base: string;
  mine: string;
  theirs: string;
  /** What is wrong with the page that has come of it. */
  problemsOf(both: string): string[];
}

export function sheetStory(random: Random): SheetStory {
  // One count runs through the base and both versions, so that no two new values are alike. Three
  // rows use up 0 to 5, and the first name that mine gives is m6.
  let count = 0;
  const base: Sheet = {
    columns: ['a', 'b', 'c', 'twice'],
    rows: Array.from({ length: 3 + random(4) }, (_, at) => ({
      id: `r${at}`,
      values: { a: `a${count++}q`, b: `b${count++}q` },
    })),
    deleted: new Set(),
  };
  const [mine, theirs] = ['m', 't'].map((who, at) =>
    changed(base, random, at, (what) => `${what || who}${count++}`),
  ) as [Sheet, Sheet];
  const written = [mine, theirs].flatMap(({ rows }) => rows.flatMap(({ values }) => Object.values(values)));
  // A value that one has deleted isn't wanted, even where the other still has it.
  const isGone = (word: string) => mine.deleted.has(word) || theirs.deleted.has(word);
  const wanted = new Set(written.filter((word) => !isGone(word)));
  return {
    base: pageOf(base),
    mine: pageOf(mine),
    theirs: pageOf(theirs),
    problemsOf: (both) => problemsOf(both, wanted),
  };
}

/** Nobody writes in the cell of the other: there, it depends on where they meet whether one of both values stays. */
function changed(base: Sheet, random: Random, who: number, newName: (what?: string) => string): Sheet {
  // A deep copy, since both versions start from the same base and rows are changed in place.
  const sheet = structuredClone(base);
  const { columns, rows } = sheet;
  for (let acts = 1 + random(2); acts > 0; acts--) {
    const row = rows[random(rows.length)]!;
    const at = rows.indexOf(row);
    const act = random(7);
    if (act < 2) {
      // The first empty cell of the row is filled, which is c in an untouched row of the base. In
      // a new column m6 the value may be m67q, which still begins with the column's name.
      const column = columns.find((name) => name !== 'twice' && !row.values[name]);
      // Rows of the base are shared out by their number: r0 and r2 are for mine, r1 and r3 for
      // theirs. A row that the person has put in has another first letter and is their own.
      const isOwn = !row.id.startsWith('r') || Number(row.id.slice(1)) % 2 === who;
      if (column && isOwn) row.values[column] = `${newName(column)}q`;
    } else if (act === 2) rows.splice(random(rows.length), 0, ...rows.splice(at, 1));
    else if (act === 3) rows.splice(at, 0, { id: newName(), values: { a: `${newName('a')}q` } });
    else if (act === 4) columns.splice(random(columns.length + 1), 0, newName());
    else if (act === 5)
      for (const word of Object.values(rows.splice(at, 1)[0]!.values)) sheet.deleted.add(word);
    else if (columns.includes('b')) {
      columns.splice(columns.indexOf('b'), 1);
      for (const { values } of rows) {
        // A row put in later may have no b. The empty string that it adds does no harm, as no
        // written value is empty.
        sheet.deleted.add(values.b ?? '');
        delete values.b;
      }
    }
    if (rows.length === 0) break;
  }
  return sheet;
}

/**
 * Formulas are made afresh from the present order, so sorting rows or putting in a column changes
 * what they name, as it would in a real sheet.
 */
function pageOf({ columns, rows }: Sheet): string {
  const idOf = (id: string) => ` data-lumivex-ele-id="${id}"`;
  const row = (id: string, cellOf: (column: string) => string) => {
    const cells = columns.map((column) => {
      const cell = cellOf(column);
      // The formula goes into the attribute and the cell stays empty, so problemsOf can tell the
      // two apart.
      const formula = cell.startsWith('=') ? ` data-lx-grid-formula="${cell}"` : '';
      return `<td${idOf(`${id}-${column}`)}${formula}>${formula ? '' : cell}</td>`;
    });
    return `<tr${idOf(id)}>${cells.join('')}</tr>`;
  };
  // With a new column in front, a is at 1 and the letter is B. The heading is row 1, so the first
  // row of values gets =B2*2.
  const first = letterOf(columns.indexOf('a'));
  const written = [
    row('head', (column) => `H${column}`),
    ...rows.map(({ id, values }, at) =>
      row(id, (column) => (column === 'twice' ? `=${first}${at + 2}*2` : (values[column] ?? ''))),
    ),
  ];
  return `<body${idOf('b')}><section data-lx-sheet-tab=""${idOf('s')}><table${idOf('t')} data-lx-grid=""><tbody${idOf('y')}>\n${written.join('\n')}\n</tbody></table></section></body>`;
}

/**
 * Good for columns 0 to 25, A to Z.
 */
function letterOf(column: number): string {
  return String.fromCharCode(65 + column);
}

/**
 * Reads the cells back from the markup, taking the formula where there is one and the words
 * otherwise. The checks then go by the merged page's own headings and row order.
 */
function problemsOf(both: string, wanted: ReadonlySet<string>): string[] {
  const rows = Array.from(both.matchAll(/<tr\b.*?<\/tr>/gs), ([row]) =>
    Array.from(
      row.matchAll(/<td[^<>]*?(?: data-lx-grid-formula="([^"]*)")?>([^<]*)/g),
      ([, formula, words]) => formula ?? words!,
    ),
  );
  const [heads, ...values] = rows.map((row) => row.map((cell) => cell.replace(/^H/, ''))) as [
    string[],
    ...string[][],
  ];
  // Formulas such as =A2*2 hold no q, so only values are counted.
  const words = values.flat().flatMap((cell) => cell.match(/\w+q/g) ?? []);
  // Both may have put columns in front of a, so its letter is worked out again: with two of them
  // it is C.
  const first = letterOf(heads.indexOf('a'));
  return [
    ...Array.from(wanted).flatMap((word) => (words.includes(word) ? [] : [`lost: ${word}`])),
    ...words.flatMap((word, at) => (words.indexOf(word) === at ? [] : [`twice: ${word}`])),
    ...values.flatMap((row) =>
      row.flatMap((cell, at) =>
        !cell || cell.startsWith('=') || cell.startsWith(heads[at] ?? '')
          ? []
          : [`under ${heads[at]}: ${cell}`],
      ),
    ),
    ...values.flatMap((row, at) => {
      const formula = row[heads.indexOf('twice')];
      return formula === `=${first}${at + 2}*2` ? [] : [`in row ${at + 2}: ${formula}`];
    }),
  ];
}
