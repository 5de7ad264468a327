/*
 * Takes tables through the conversions in both directions: bytes of CSV, workbook and HTML files
 * become sheet pages, and pages become workbooks or CSV text again. Many cases build a workbook in
 * memory with the library, some then change its zipped markup, and the resulting page is read back
 * with readSheetTabs or by matching its attributes. Others call the helpers behind that path
 * directly, such as those for formats, dates, formulas and sheet names. A day is a serial number
 * throughout, so 45,657 is 31 December 2024.
 */
import type { WorkBook } from '@e965/xlsx';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { fillEquations } from '#shared/math/fill-equations.ts';
import { formulaCellHtml, sheetDocumentHtml, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { workedMs } from '../../../../scripts/worked-ms.ts';
import { momentFormat } from './export/moment-format.ts';
import { tabRows, workbookRows } from './export/plain-rows.ts';
import { sheetHtmlToCsv } from './export/to-csv.ts';
import { excelSheetName, sheetHtmlToXlsx } from './export/to-xlsx.ts';
import { convertSpreadsheet, type SpreadsheetSource } from './import/convert-spreadsheet.ts';
import { buildCsvIndex, readCsvRows } from './import/csv-index.ts';
import { canBeWorkedOut, withEmptyAsZero } from './import/own-formulas.ts';
import { resultFormat } from './import/result-format.ts';
import { readSheetTabs } from './read-sheet-tabs.ts';
import { ownMomentFormat } from './short-date.ts';
import { loadWorkbookLibrary, readWorkbook } from './workbook-library.ts';

/**
 * The end handed to read is inclusive, hence the + 1: read(0, 0) gives one byte. A range that goes
 * past the end comes back shorter, since subarray stops there.
 */
function bytesOf(text: string) {
  const bytes = new TextEncoder().encode(text);
  return { bytes, read: async (start: number, end: number) => bytes.subarray(start, end + 1) };
}

/**
 * Enough for a CSV file as it is. Cases with a workbook spread it and add the library as XLSX, and
 * some add a language or another size.
 */
function sourceOf(name: string, bytes: Uint8Array): SpreadsheetSource {
  return {
    name,
    size: bytes.length,
    readRange: async (start, end) => bytes.subarray(start, end + 1),
    readAll: async () => bytes,
  };
}

// The first row is the header and is not among the expected ones. The separator has to be found in
// the file: in the fourth case the comma stands within quotes, so ";" parts the cells. A quote
// inside an unquoted cell, as in 5", is a plain character, and a lone "\r" ends a row as well.
test.each([
  [
    'a,b\n1,2\n3,4',
    [
      ['1', '2'],
      ['3', '4'],
    ],
  ],
  ['\ufeffa;b\r\n\r\n1;"x;""y""\n z"\r\n', [['1', 'x;"y"\n z']]],
  ['a\tb\n1,5\t2', [['1,5', '2']]],
  ['"a,b";c\n1;2', [['1', '2']]],
  ['a\n,\n', [['', '']]],
  ['"a"",,,";b\n1;2', [['1', '2']]],
  [
    'Account in January\n\nDay;Amount\n02.01.;-850,50',
    [
      ['Day', 'Amount'],
      ['02.01.', '-850,50'],
    ],
  ],
  [
    'a;b\r1;2\r3;4\r',
    [
      ['1', '2'],
      ['3', '4'],
    ],
  ],
  [
    'Size 5";b\nPipe 5" black;1\n"6"" white";"""x"""\n="007"; "y;z"\n',
    [
      ['Pipe 5" black', '1'],
      ['6" white', '"x"'],
      ['="007"', ' y;z'],
    ],
  ],
])('the rows of %j, however the file is cut while it is scanned', async (text, rows) => {
  const { bytes, read } = bytesOf(text);
  // Chunks of one byte cut the byte order mark, "\r\n" and doubled quotes apart, so the scan has
  // to carry its state from one chunk to the next. A chunk of 1000 holds each of these files
  // whole.
  for (const chunkBytes of [1, 3, 1000]) {
    const index = await buildCsvIndex(bytes.length, read, { chunkBytes });
    expect(index.total).toBe(rows.length);
    expect(index.header[0]).not.toMatch(/^\ufeff/);
    // Ten rows are asked for and fewer exist; just those come back.
    expect(await readCsvRows(index, 0, 10, read)).toEqual(rows);
  }
});

test('rows far into a file are read from the nearest mark', async () => {
  // After the header n, row 0 holds 0, row 1 holds 1 and so on, so a row that is read from a wrong
  // place shows at once.
  const { bytes, read } = bytesOf(`n\n${Array.from({ length: 3500 }, (_, at) => at).join('\n')}`);
  const index = await buildCsvIndex(bytes.length, read);
  expect(await readCsvRows(index, 1999, 3, read)).toEqual([['1999'], ['2000'], ['2001']]);
  // Row 3499 is the last one; of the nine that are asked for, only it is left.
  expect(await readCsvRows(index, 3499, 9, read)).toEqual([['3499']]);
});

// Byte 80 is the euro sign in windows-1252, the second file is UTF-16 behind a byte order mark,
// and the line "sep=;" of the third names the separator and must not become a row.
test.each([
  ['Windows in Germany', Buffer.from('Gr\xf6\xdfe;Preis\r\nklein;5 \x80\r\n', 'latin1')],
  ['Excel, as "Unicode text"', Buffer.from('\ufeffGröße\tPreis\r\nklein\t5 €\r\n', 'utf16le')],
  ['Excel, with its delimiter', Buffer.from('\ufeffsep=;\r\nGröße;Preis\r\nklein;5 €\r\n')],
])('a table of %s keeps its letters and columns', async (_, bytes) => {
  const { html, totalRows } = await convertSpreadsheet(sourceOf('Preise.csv', bytes));
  expect(totalRows).toBe(1);
  expect([...html.matchAll(/<t[dh]\b[^>]*>([^<]+)</g)].map(([, text]) => text)).toEqual([
    ...['Größe', 'Preis', 'klein', '5 €'],
  ]);
});

// The lists hold the values that the page states beside the texts. In the first file 3,50 shows
// the comma to be the decimal sign, so 1.200 is 1200. In the fourth 3.5 shows the point to be one,
// and no value is stated.
test.each([
  ['a;b\n1.200;3,50\n1.234.567;7,25\n0.125;01.02.26', ['1200', '1234567']],
  ['a;b\n1,250;3,50\n0,125;7,25', ['1.25']],
  ['a;b\n1.200;850\n1.250.000;0,125', ['1200', '1250000']],
  ['a,b\n1.200,3.5\n1.201,2.25', []],
  ['a;b\n1,250;3.50', []],
])('a file’s points part thousands where a comma stands before its decimals: %j', async (text, values) => {
  const { html } = await convertSpreadsheet(sourceOf('a.csv', Buffer.from(text)));
  expect([...html.matchAll(/data-lx-grid-value="([^"]*)"/g)].map(([, value]) => value)).toEqual(values);
});

test('a name that begins with "=" is a name, and whatever could be a formula is one', async () => {
  const names = ['=Multitool 12= Pro', '= 5 for 4 ="'];
  const formulas = ['=SUM(A2:A3 A1:B9)', '=NOBODY (1; "two words")', '=A1 + B1', '=Tax'];
  // Each text is quoted with its own quotes doubled, so that no comma or quote inside it ends the
  // cell.
  const bytes = Buffer.from(
    `Name\n${[...names, ...formulas].map((text) => `"${text.replaceAll('"', '""')}"`).join('\n')}`,
  );
  const { html } = await convertSpreadsheet(sourceOf('a.csv', bytes));
  // The count leaves no room for the two names: only the four formulas may carry the attribute.
  expect(html.match(/data-lx-grid-formula=/g)).toHaveLength(formulas.length);
  for (const name of names) expect(html).toContain(`>${escapeHtml(name)}</td>`);
});

test('a German finds their workbook as Excel shows it there, and goes on writing so', async () => {
  const XLSX = await loadWorkbookLibrary();
  // The page is German: ";" parts the arguments, the comma begins decimals, and the attributes
  // hold plain numbers with a point.
  const cells = [
    '<td data-lx-grid-value="1200">1.200</td><td>850,50</td><td>1.200,50 €</td><td data-lx-grid-value="1.125">1,125</td>',
    '<td data-lx-grid-formula="=ROUND(SUM(A1;B1)*1,19;2)" data-lx-grid-value="2440.1">2440,1</td>',
    '<td data-lx-grid-value="46086">3/5/26</td>',
  ];
  const bytes = await sheetHtmlToXlsx(
    sheetDocumentHtml('A', [sheetTabHtml('A', `<tr>${cells.join('')}</tr>`)], 'de'),
  );
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX, lang: 'de' });
  expect(html).toContain('<html lang="de">');
  // These cells are in the first row, which the conversion makes a header, hence th. The pattern
  // takes whichever of the formula and the value comes first in the cell.
  const held = Array.from(html.matchAll(/<th([^>]*)>([^<]*)/g), ([, attrs, text]) => [
    text,
    /grid-(?:formula|value)="([^"]*)"/.exec(attrs!)?.[1],
  ]);
  // 850,50 had no value of its own and comes back with 850.5, so it went through the workbook as a
  // number. 46086 is 5 March 2026: written as 3/5/26 before, it now has the order and the full
  // year of a German date.
  expect(held).toEqual([
    ['1.200', '1200'],
    ['850,50', '850.5'],
    ['1.200,50\u00a0€', '1200.5'],
    ['1,125', '1.125'],
    ['2440,1', '=ROUND(SUM(A1;B1)*1,19;2)'],
    ['05.03.2026', '46086'],
  ]);
  // The pattern takes any blank before the sign, since the page may have a no-break space there.
  const again = XLSX.read(await sheetHtmlToXlsx(html), { cellNF: true }).Sheets.A!;
  expect(again.C1.z).toMatch(/^#,##0\.00"\s€"$/);
  // Nothing in this file settles what 1.200 is. With German it is 1200; without a language no
  // value is stated.
  const file = sourceOf('a.csv', Buffer.from('Miete;Strom\n1.200;95'));
  expect((await convertSpreadsheet({ ...file, lang: 'de' })).html).toContain('data-lx-grid-value="1200"');
  expect((await convertSpreadsheet(file)).html).not.toContain('data-lx-grid-value');
  // A German page does not make every point a thousands mark: beside 3.5 the point is a decimal
  // sign, and 1.250 is 1.25.
  const english = sourceOf('b.csv', Buffer.from('Weight,Price\n1.250,3.5'));
  expect((await convertSpreadsheet({ ...english, lang: 'de' })).html).toContain('data-lx-grid-value="1.25"');
  // This file and the next both part their cells with commas and have three digits behind a point,
  // yet they are read differently: 21.375 stays a fraction, while 1.200 in a column with 950 is
  // 1200.
  const measured = sourceOf('c.csv', Buffer.from('Hour,Degrees\n1,21.375\n2,21.438'));
  expect((await convertSpreadsheet({ ...measured, lang: 'de' })).html).toContain('data-lx-grid-value="21.375"');
  const rents = sourceOf('d.csv', Buffer.from('Miete,Strom\n1.200,95\n950,85'));
  expect((await convertSpreadsheet({ ...rents, lang: 'de' })).html).toContain('data-lx-grid-value="1200"');
});

test('what is written over an amount of a workbook is shown as that was, and 25 over 19% is a quarter', async () => {
  const XLSX = await loadWorkbookLibrary();
  // Only the percentage and the two amounts with a "$" take a format along to the page. The
  // negative in brackets, the General number and the code of five zeros bring their text alone.
  const codes = [
    ['0%', 0.19],
    ['"$"#,##0.00', 1200],
    ['_($* #,##0.00_)', 1200],
    ['#,##0;(#,##0)', -5],
    ['General', 7],
    ['00000', 12345],
  ] as const;
  const row = codes.map(([z, v]) => ({ t: 'n', v, z }));
  // The position picks the column letter, so the six cells become A1 to F1, which is the range
  // stated below.
  const sheet = Object.fromEntries(row.map((cell, at) => [`${'ABCDEF'[at]}1`, cell]));
  const workbook = { SheetNames: ['A'], Sheets: { A: { ...sheet, '!ref': 'A1:F1' } } };
  const bytes = XLSX.write(workbook, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  const cells = Array.from(html.matchAll(/<th([^>]*)>([^<]*)/g), ([, attrs, text]) => [
    text,
    /grid-format="(\w+)"/.exec(attrs!)?.[1],
  ]);
  expect(cells).toEqual([
    ['19%', 'percent'],
    ['$1,200.00', 'currency'],
    ['$1,200.00', 'currency'],
    ['(5)', undefined],
    ['7', undefined],
    ['12345', undefined],
  ]);
});

test('a workbook of many sheets makes no page that is too long to work in', async () => {
  const XLSX = await loadWorkbookLibrary();
  const rows = Array.from({ length: 2500 }, (_, at) =>
    ['A', 'B', 'C'].map((col) => [`${col}${at + 1}`, at + 0.5]),
  );
  const cells = rows.flat().map(([place, v]) => [place, { t: 'n', v, z: '"$"#,##0.00' }]);
  // Every name gets the same sheet of 2500 rows and three columns, so only the number of sheets
  // differs between the two calls.
  const lengthOf = async (...names: string[]) => {
    const sheet = { ...Object.fromEntries(cells), '!ref': 'A1:C2500' };
    const workbook = { SheetNames: names, Sheets: Object.fromEntries(names.map((name) => [name, sheet])) };
    const bytes = XLSX.write(workbook, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
    return (await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX })).html.length;
  };
  // Three such sheets hold 22,500 cells against 7,500, and the page must still be the shorter one:
  // its length may not simply grow with the sheets.
  expect(await lengthOf('A', 'B', 'C')).toBeLessThan(await lengthOf('A'));
});

test('a formula that has nothing to work with yet comes back from a workbook as one', async () => {
  const XLSX = await loadWorkbookLibrary();
  const cells =
    '<td data-lx-grid-formula="=AVERAGE(B1:B9)">#DIV/0!</td><td></td><td>#N/A</td><td data-lx-grid-formula="=1+1">2</td>';
  const page = sheetDocumentHtml('A', [sheetTabHtml('A', `<tr>${cells}</tr>`)]);
  const bytes = await sheetHtmlToXlsx(page);
  // The error that a formula shows becomes an error cell, while #N/A without a formula is a text
  // that somebody typed and stays a string.
  expect(XLSX.read(bytes).Sheets.A).toMatchObject({ A1: { t: 'e', w: '#DIV/0!' }, C1: { t: 's', v: '#N/A' } });
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  expect(html).toContain('data-lx-grid-formula="=AVERAGE(B1:B9)"');
});

// Excel finds a file damaged whose formula it can't parse, so such texts must go out as strings.
// The form alone decides: =NOBODY(1) names an unknown function and is still a formula, while curly
// quotes or the longer minus sign in =B1−B2 make a text.
test.each([
  ['=SUM(A2:A3', false],
  ['=====', false],
  ['=> next page', false],
  ['=B1+', false],
  ['=B1*/2', false],
  ['="a', false],
  ['=IF(B1=1,“a”,2)', false],
  ['=B1−B2', false],
  ['=Multitool 12= Pro', false],
  ['=SUM(A1:B9 B2:C3)', true],
  ['=Größe&"–"', true],
  ['=IF(B1<>"(",-B2%,)', true],
  ['=B1>=-2', true],
  ['=+B1&"*"', true],
  ['=PI()*2', true],
  ['=NOBODY(1)', true],
])('Excel is given %s as a formula: %s', async (formula, isFormula) => {
  const XLSX = await loadWorkbookLibrary();
  const cell = `<td data-lx-grid-formula="${escapeHtml(formula)}">#VALUE!</td>`;
  const bytes = await sheetHtmlToXlsx(sheetDocumentHtml('A', [sheetTabHtml('A', `<tr>${cell}</tr>`)]));
  const { t, v, f } = XLSX.read(bytes).Sheets.A!.A1;
  // A formula is stored without its "=", and its shown #VALUE! makes the result an error cell. A
  // text keeps the "=" and has no formula beside it.
  expect(isFormula ? [t, f] : [t, v, f]).toEqual(
    isFormula ? ['e', formula.slice(1)] : ['s', formula, undefined],
  );
});

test('Excel knows the newer functions of a file by their mark, also those that are not worked out here', async () => {
  const XLSX = await loadWorkbookLibrary();
  const formulas = [
    'XLOOKUP(A1,B:B,C:C)',
    'switch(A1,1,"XOR(2)")',
    'SUM(IFNA(VAR.S(A1:A9),1),_xlfn.XMATCH(1,B:B))',
    'VAR(A1:A9)',
  ];
  const cells = formulas.map((formula) => `<td data-lx-grid-formula="${escapeHtml(`=${formula}`)}">1</td>`);
  const bytes = await sheetHtmlToXlsx(
    sheetDocumentHtml('A', [sheetTabHtml('A', `<tr>${cells.join('')}</tr>`)]),
  );
  // The markup of the sheet is looked at directly, so that the names are seen just as they stand
  // in the file.
  const file = XLSX.CFB.find(XLSX.CFB.read(bytes, { type: 'buffer' }), '/xl/worksheets/sheet1.xml');
  const written = new TextDecoder().decode(file!.content as Uint8Array).matchAll(/<f>(.*?)<\/f>/g);
  // XMATCH has its mark already and gets no second one. XOR(2) is within quotes and stays
  // untouched, "switch" is known in small letters too, and VAR is an old function although VAR.S
  // is a newer one.
  expect([...written].map(([, formula]) => formula!.replaceAll('&quot;', '"'))).toEqual([
    '_xlfn.XLOOKUP(A1,B:B,C:C)',
    '_xlfn.switch(A1,1,"XOR(2)")',
    'SUM(_xlfn.IFNA(_xlfn.VAR.S(A1:A9),1),_xlfn.XMATCH(1,B:B))',
    'VAR(A1:A9)',
  ]);
});

test('thousands of a German file have their separators in a workbook, too', async () => {
  const XLSX = await loadWorkbookLibrary();
  // 3,50 beside it shows that the point in 12.500 parts thousands. The number 12500 must then
  // carry a format with it, or the workbook would show it without a separator.
  const { html } = await convertSpreadsheet(sourceOf('a.csv', Buffer.from('a;b\n12.500;3,50')));
  const [sheet] = Object.values(XLSX.read(await sheetHtmlToXlsx(html), { cellNF: true }).Sheets);
  expect([sheet?.A2.v, sheet?.A2.w]).toEqual([12_500, '12,500']);
});

test('a workbook that is brought in and written out again keeps its numbers and formulas', async () => {
  const XLSX = await loadWorkbookLibrary();
  // The cells begin at B2, and SUM(B3:B4) fits only if each keeps its address. B3 shows 1.3 for
  // 1.256, so the full number has to travel beside the text; the total is 1.256 - 5 = -3.744.
  const sheet: Record<string, unknown> = {
    '!ref': 'B2:C5',
    B2: { t: 's', v: 'Price' },
    C2: { t: 's', v: 'Day' },
    B3: { t: 'n', v: 1.256, z: '0.0' },
    B4: { t: 'n', v: -5, z: '#,##0;(#,##0)' },
    C3: { t: 'n', v: 45_000.25, z: 'yyyy-mm-dd' },
    B5: { t: 'n', v: -3.744, f: 'SUM(B3:B4)' },
  };
  const workbook = { SheetNames: ['Prices'], Sheets: { Prices: sheet } };
  const bytes = XLSX.write(workbook, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;

  const page = await convertSpreadsheet({ ...sourceOf('Q1/Prices.xlsx', bytes), XLSX });
  // The folder and the ending of the name are left out of the title. The first row is not counted,
  // as with a CSV file: rows 1 to 5 make 4.
  expect(page).toMatchObject({
    title: 'Prices',
    outputBase: 'Prices',
    sheets: 1,
    keptRows: 4,
    totalRows: 4,
    hasFixedResults: false,
  });
  const again = XLSX.read(await sheetHtmlToXlsx(page.html), { cellFormula: true }).Sheets.Prices!;
  // The full numbers are compared and not the shown texts, which would hide a rounding to 1.3 or a
  // day that has lost its hours.
  for (const address of ['B3', 'B4', 'C3', 'B5']) {
    expect(again[address], address).toMatchObject({ t: 'n', v: (sheet[address] as { v: number }).v });
  }
  expect(again.B5.f).toBe('SUM(B3:B4)');
});

// The formula is judged as it is written. Other sheets, whole columns or rows, columns of tables
// and names such as Total are out. SUM(A:A) is refused here, whereas a later case has a whole
// column come in once its range has been given an end.
test.each([
  ['SUM(B2:B9)*2', true],
  ['IF(A1="a & b!",ROUND(-$B$2%,0),IFERROR(A1/0,#N/A))', true],
  ["'Last year'!B2", false],
  ['Data!B2+1', false],
  ['A1&" "&B1', false],
  ['XLOOKUP(A1,B1:B9,C1:C9)', false],
  ['SUMPRODUCT((A1:A9="x")*(B1:B9))', true],
  ['SUM(A:A)', false],
  ['SUM($1:$3)', false],
  ['SUM(Table1[Price])', false],
  ['Total*2', false],
])('the formula %s of a workbook can be worked out here: %s', (formula, isOurs) => {
  expect(canBeWorkedOut(formula)).toBe(isOurs);
});

// In a workbook an empty cell equals 0 as well as "", so "=0" gets an OR with the empty text and
// "<>0" an AND. Only a single cell compared with exactly 0 is changed: the sum A1+B2=0, B2=0.5,
// B2>0 and the quoted "B2=0" stay as they are.
test.each([
  ['IF(B2=0,"",C2/B2)', 'IF(OR(B2=0,B2=""),"",C2/B2)'],
  ['IF(AND(A1="x", $B$2<>0),1,2)', 'IF(AND(A1="x", AND($B$2<>0,$B$2<>"")),1,2)'],
  ['IF(A1+B2=0,1,B2>0)', 'IF(A1+B2=0,1,B2>0)'],
  ['IF(B2=0.5,"B2=0",1)', 'IF(B2=0.5,"B2=0",1)'],
])('%s of a workbook takes an empty cell for 0', (formula, here) => {
  expect(withEmptyAsZero(formula)).toBe(here);
});

test('the totals of an ODS file go on calculating, also where their range has a "$"', async () => {
  const XLSX = await loadWorkbookLibrary();
  // 300 is what 100 + 200 gives, so the stored result agrees with each of the three formulas.
  const total = (f: string) => ({ t: 'n', v: 300, f });
  const Sheet = {
    '!ref': 'A1:D2',
    A1: { t: 'n', v: 100 },
    A2: { t: 'n', v: 200 },
    B1: total('SUM(A$1:A$2)'),
    C1: total('SUM(A1:$A$2)'),
    D1: total('$A$1+$A2'),
  };
  const workbook = { SheetNames: ['Sheet'], Sheets: { Sheet } };
  const bytes = XLSX.write(workbook, { type: 'buffer', bookType: 'ods' }) as Uint8Array;
  // No result may have been fixed, so all three totals must have come in as formulas.
  const { html, hasFixedResults } = await convertSpreadsheet({ ...sourceOf('a.ods', bytes), XLSX });
  expect(hasFixedResults).toBe(false);
  const [row] = readSheetTabs(html)[0]!.rows;
  // The library drops the "$" at the beginning of a range.
  expect(row!.cells.map(({ formula }) => formula)).toEqual([
    undefined,
    '=SUM(A1:A$2)',
    '=SUM(A1:$A$2)',
    '=$A$1+$A2',
  ]);
});

test('a result that can’t be worked out here stays as the workbook showed it', async () => {
  const XLSX = await loadWorkbookLibrary();
  // A1 and C1 ask for a cell of another sheet, which can't be worked out here. B1 needs only A1,
  // so it can go on as a formula if A1 is there as a number.
  const first = {
    '!ref': 'A1:C1',
    A1: { t: 'n', v: 1250, f: 'Data!A1', z: '#,##0' },
    B1: { t: 'n', v: 2500, f: 'A1*2' },
    C1: { t: 's', v: '', f: 'IF(D1="","",Data!A1)' },
  };
  const workbook = {
    SheetNames: ['Sum', 'Data'],
    Sheets: { Sum: first, Data: { '!ref': 'A1', A1: { t: 'n', v: 1250 } } },
  };
  const bytes = XLSX.write(workbook, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html, hasFixedResults } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  expect(hasFixedResults).toBe(true);
  const cells = readSheetTabs(html)[0]!.rows[0]!.cells.map(({ text, formula }) => [text, formula]);
  // A1 keeps the text of its format, 1,250, and C1 its empty text. B1 goes on calculating from the
  // fixed A1: 1250 * 2 = 2500.
  expect(cells).toEqual([
    ['1,250', undefined],
    ['2500', '=A1*2'],
    ['', undefined],
  ]);

  // Such a file holds no results.
  const zip = XLSX.CFB.read(bytes, { type: 'buffer' });
  const part = XLSX.CFB.find(zip, '/xl/workbook.xml')!;
  part.content = Buffer.from(
    Buffer.from(part.content).toString().replace('</workbook>', '<calcPr fullCalcOnLoad="1"/></workbook>'),
  );
  part.size = part.content.length;
  const unread = XLSX.CFB.write(zip, { fileType: 'zip', type: 'buffer' }) as Uint8Array;
  const again = await convertSpreadsheet({ ...sourceOf('a.xlsx', unread), XLSX });
  // With the stored results disregarded there is no text to keep, so even a formula that can't be
  // worked out here comes in as it is.
  expect(readSheetTabs(again.html)[0]!.rows[0]!.cells[0]!.formula).toBe('=Data!A1');
});

/** The same workbook with another text in the place of one in its first sheet. */
function rewritten(
  { CFB }: Awaited<ReturnType<typeof loadWorkbookLibrary>>,
  bytes: Uint8Array,
  texts: Record<string, string>,
): Uint8Array {
  const zip = CFB.read(bytes, { type: 'buffer' });
  const part = CFB.find(zip, '/xl/worksheets/sheet1.xml')!;
  let markup = Buffer.from(part.content).toString();
  // Each text must be there, so that a library which writes its markup differently fails here and
  // not in some later comparison. Only its first place is replaced, and a "$" in the new text
  // could be taken for a replacement pattern.
  for (const [text, other] of Object.entries(texts)) {
    expect(markup).toContain(text);
    markup = markup.replace(text, other);
  }
  part.content = Buffer.from(markup);
  part.size = part.content.length;
  return CFB.write(zip, { fileType: 'zip', type: 'buffer' }) as Uint8Array;
}

test('a formula that was filled down asks for the same texts in every row', async () => {
  const XLSX = await loadWorkbookLibrary();
  const cells = {
    A1: { t: 's', v: 'Quarter' },
    A2: { t: 's', v: 'Q1' },
    A3: { t: 's', v: 'Q1' },
    B2: { t: 'n', v: 1, f: `IF(A2="Q1",1,'Q2'!B2)` },
    B3: { t: 'n', v: 1, f: 'B2+0' },
  };
  const book = { SheetNames: ['A'], Sheets: { A: { '!ref': 'A1:B3', ...cells } } };
  // This makes B2 the holder of a shared formula for B2:B3. B3 then has only the number of that
  // formula, and its own text has to be worked out by moving the addresses down one row.
  const bytes = rewritten(XLSX, XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }), {
    '<f>IF(': '<f t="shared" ref="B2:B3" si="0">IF(',
    '<f>B2+0</f>': '<f t="shared" si="0"/>',
  });
  const formulas = readWorkbook(XLSX, bytes).Sheets.A!['!data']!.map((row: { f?: string }[]) => row[1]?.f);
  // A2 becomes A3 and B2 becomes B3, while "Q1" in quotes and the sheet name 'Q2' only look like
  // addresses. Moving them would ask for another text or another sheet.
  expect(formulas).toEqual([undefined, `IF(A2="Q1",1,'Q2'!B2)`, `IF(A3="Q1",1,'Q2'!B3)`]);
});

test('what a workbook shows is what its sheet shows, also where formulas count otherwise here', async () => {
  const XLSX = await loadWorkbookLibrary();
  // A3 and A4 are texts made of digits. A workbook passes over them in a range, so SUM(A2:A4) is
  // 40 there, and B3 adds B1 and B2 to 80.
  const cells = {
    A1: { t: 's', v: 'Paid' },
    A2: { t: 'n', v: 40 },
    A3: { t: 's', v: '7' },
    A4: { t: 's', v: '007' },
    // Excel takes no notice of capitals, adds no texts up, and has a million rows.
    B1: { t: 'n', v: 40, f: 'IF(A1="paid",A2,0)' },
    B2: { t: 'n', v: 40, f: 'SUM(A2:A4)' },
    B3: { t: 'n', v: 80, f: 'SUM(B1:B2,A5:A5000)' },
    B4: { t: 's', v: '007', f: 'A4' },
    // These go on when somebody has filled the cells, or on another day.
    C1: { t: 'b', v: true, f: 'C5=C6+0' },
    C2: { t: 'n', v: 45_000, f: 'TODAY()+0' },
    C3: { t: 'n', v: 1, f: 'COUNTIF(A:A,"Paid")' },
  };
  const book = { SheetNames: ['A'], Sheets: { A: { '!ref': 'A1:C4', ...cells } } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const page = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  const [tab] = readSheetTabs(page.html);
  // The page may have more rows than the workbook filled, so only the first four are looked at. Of
  // their cells, columns B and C count, each with its formula if it has one and its text
  // otherwise.
  const rows = tab!.rows
    .slice(0, 4)
    .map((row) => row.cells.slice(1, 3).map((cell) => cell.formula ?? cell.text));
  // "paid" is compared through UPPER to match Paid as it does in the workbook. The sum over texts
  // of digits keeps its result, 40. Ranges that reach past the page, A5000 and the whole column A,
  // end at its last row.
  expect(rows).toEqual([
    ['=IF(UPPER(A1)="PAID",A2,0)', '=C5=C6+0'],
    ['40', '=TODAY()+0'],
    [`=SUM(B1:B2,A5:A${tab!.rows.length})`, `=COUNTIF(A$1:A$${tab!.rows.length},"Paid")`],
    ['=A4', ''],
  ]);
  expect(page.hasFixedResults).toBe(true);
});

test('the total of a file that is too long for a sheet stays what it was', async () => {
  const XLSX = await loadWorkbookLibrary();
  // One header and 100,002 rows of 1 end at row 100,003, so the total over A2:A100003 is 100,002.
  const sheet = XLSX.utils.aoa_to_sheet([['Amount', 0], ...Array.from({ length: 100_002 }, () => [1])]);
  Object.assign(sheet, {
    B1: { t: 'n', v: 100_002, f: 'SUM(A2:A100003)' },
    C1: { t: 'n', v: 3, f: 'SUM(A2:A4)' },
  });
  sheet['!ref'] = 'A1:C100003';
  const book = { SheetNames: ['A'], Sheets: { A: sheet } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  const head = html.slice(html.indexOf('<tr>'), html.indexOf('</tr>'));
  expect(head).toContain('>100002</th>');
  // The total asks for rows past those the page takes in and would come out too small, so it is
  // plain text. The sum of three cells near the top goes on as the only formula of its row.
  expect(head.match(/formula="[^"]*/g)).toEqual(['formula="=SUM(A2:A4)']);
});

test('formulas without results come in, and cells that were only formatted stay out', async () => {
  const XLSX = await loadWorkbookLibrary();
  const written = XLSX.write(
    {
      SheetNames: ['A'],
      Sheets: { A: { '!ref': 'A1:B2', A1: { t: 'n', v: 2 }, B1: { t: 'n', v: 0, f: 'A1*2' } } },
    },
    { type: 'buffer', bookType: 'xlsx' },
  );
  const zip = XLSX.CFB.read(written, { type: 'buffer' });
  const part = XLSX.CFB.find(zip, '/xl/worksheets/sheet1.xml')!;
  // Three changes: the result of B1 is taken out, the stated range grows to IV65536, and the last
  // cell of that range gets a style but no content.
  const markup = Buffer.from(part.content)
    .toString()
    .replace('</f><v>0</v>', '</f>')
    .replace('A1:B2', 'A1:IV65536')
    .replace('</sheetData>', '<row r="65536"><c r="IV65536" s="0"/></row></sheetData>');
  part.content = Buffer.from(markup);
  part.size = part.content.length;
  const bytes = XLSX.CFB.write(zip, { fileType: 'zip', type: 'buffer' }) as Uint8Array;
  const { html, keptRows, totalRows } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  // What is filled counts, not the stated range. Only row 1 holds something, and as the header it
  // is not counted, which leaves 0.
  expect([keptRows, totalRows]).toEqual([0, 0]);
  const [tab] = readSheetTabs(html);
  expect(tab!.rows.map(({ cells }) => cells.map(({ text, formula }) => [text, formula]))).toEqual([
    [
      ['2', undefined],
      ['', '=A1*2'],
    ],
  ]);
  // Plain rows work nothing out, so a formula without a result is given as its own text.
  expect(workbookRows(XLSX, bytes).rows[0]).toEqual(['2', '=A1*2']);
});

// The text and the number settle the code together: the number tells which digits are the day and
// which the month. A text that doesn't fit it gets null, as 2024-12-30 does for the 31st, or May
// for a day in March.
test.each([
  ['2024-12-31', 45_657, 'yyyy-mm-dd'],
  ['31.12.24', 45_657, 'dd\\.mm\\.yy'],
  ['Tuesday, December 31, 2024', 45_657, 'dddd, mmmm dd, yyyy'],
  ['12/31/24 1:05 PM', 45_657.545_139, 'mm/dd/yy h:mm AM/PM'],
  ['12:00', 0.5, 'hh:mm'],
  ['30:00', 1.25, '[h]:mm'],
  ['3-Mar-97', 35_492, 'd-mmm-yy'],
  ['March 3, 1997', 35_492, 'mmmm d, yyyy'],
  ['Mon 03.03.1997', 35_492, 'ddd dd\\.mm\\.yyyy'],
  ['1997.03.03', 35_492, 'yyyy\\.mm\\.dd'],
  ['3/14/97', 35_503, 'm/d/yy'],
  ['1月14日', 45_671, 'm"月"d"日"'],
  ['2025年1月14日', 45_671, 'yyyy"年"m"月"d"日"'],
  ['13時20分', 0.555_556, 'hh"時"mm"分"'],
  ['13時20分00秒', 0.555_556, 'hh"時"mm"分"ss"秒"'],
  ['13시 20분', 0.555_556, 'hh"시 "mm"분"'],
  ['13h20', 0.555_556, 'hh"h"mm'],
  ['3 de March de 1997', 35_492, 'd "de" mmmm "de" yyyy'],
  ['3.3.97 13:20 Uhr', 35_492.555_556, 'd\\.m\\.yy hh:mm" Uhr"'],
  ['May', 45_413, 'mmmm'],
  ['3 de May', 35_492, null],
  ['5日', 5, null],
  ['(5)', 5, null],
  ['2024-12-30', 45_657, null],
  ['Room 12:00', 0.5, null],
])('the text %s of the number %d has the format %s', async (text, serial, format) => {
  expect(momentFormat(text, serial)).toBe(format);
  const { SSF } = await loadWorkbookLibrary();
  // The library has to make the very same text from the number and the found code, which checks
  // the code by its effect and not only by its spelling.
  if (format) expect(SSF.format(format, serial)).toBe(text);
});

test.each([
  ['5. März 2026', 'd. mmmm yyyy'],
  ['Donnerstag, 5. März 2026', 'dddd, d. mmmm yyyy'],
  ['5 de marzo de 2026', 'd "de" mmmm "de" yyyy'],
  ['5 марта 2026', 'd mmmm yyyy'],
  ['6. März 2026', null],
])('a workbook has its own name for the month in %s', (text, format) => {
  // The cases have their points bare to be readable, while a found code has each one escaped: "d.
  // mmmm yyyy" is "d\. mmmm yyyy" there. 46,086 is the 5th of March, so a text with the 6th gets
  // null.
  expect(momentFormat(text, 46_086)).toBe(format?.replaceAll('.', '\\.') ?? null);
});

test('dates of a workbook stay dates when the sheet is written out or asked about', async () => {
  // 45658 is 1 January 2025, and 0.3 of a day is 7 hours and 12 minutes. The first cell is exactly
  // midnight and must still show its time.
  const rows =
    '<tr><th>Day</th></tr><tr><td data-lx-grid-value="45658">2025-01-01 00:00</td></tr>' +
    '<tr><td data-lx-grid-value="45658.3">2025-01-01 07:12</td></tr>';
  const page = sheetDocumentHtml('', [sheetTabHtml('A', rows)]);
  const bytes = await sheetHtmlToXlsx(page);
  const XLSX = await loadWorkbookLibrary();
  expect(XLSX.read(bytes).Sheets.A!.A3).toMatchObject({ v: 45_658.3, w: '2025-01-01 07:12' });
  // Both ways to plain rows, from the page and from the workbook, add the seconds that the shown
  // texts leave out.
  const plain = [['Day'], ['2025-01-01 00:00:00'], ['2025-01-01 07:12:00']];
  expect(tabRows(page, 0)).toEqual(plain);
  expect(workbookRows(XLSX, bytes).rows).toEqual(plain);
});

// The points here are not escaped in the code, although a point can also begin decimals. 0.375 of
// a day is 9 hours, so "h.mm" has to read 9.00; the number itself goes along unchanged as raw.
test.each([
  ['dd.mm.yyyy', 45_657, '31.12.2024', 'en'],
  ['h.mm', 0.375, '9.00', 'en'],
  ['yyyy年m月d日', 45_657, '2024年12月31日', 'en'],
  ['#,##0.00 "Ft"', 1250, '1,250.00 Ft', 'en'],
  ['dd.mm.', 46_086, '05.03.', 'de'],
])('a number shown as %s reads so in the sheet', async (z, v, text, lang) => {
  const XLSX = await loadWorkbookLibrary();
  const book = { SheetNames: ['A'], Sheets: { A: { '!ref': 'A1', A1: { t: 'n', v, z } } } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX, lang });
  expect(readSheetTabs(html)[0]!.rows[0]!.cells[0]).toMatchObject({ text, raw: String(v) });
});

// The last two columns are the text in the workbook that is written out and the text in plain
// rows. A day that shows only its 20 is read in full as 2026-03-20, and 1.625 days are 39 hours.
// The trailing comma of "#,##0," would show 57,400 as 57, which must not pass for the amount.
test.each([
  ['dd\\.mm', 46_101, '20.03', '2026-03-20'],
  ['d', 46_101, '20', '2026-03-20'],
  ['yyyy', 46_101, '2026', '2026-03-20'],
  ['[h]:mm', 1.625, '39:00', '39:00:00'],
  ['#,##0,', 57_400, '57400', '57400'],
])('what a workbook shows as %s leaves the sheet so, and is the same for Vyr', async (z, v, shown, read) => {
  const XLSX = await loadWorkbookLibrary();
  const book = { SheetNames: ['A'], Sheets: { A: { '!ref': 'A1', A1: { t: 'n', v, z } } } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  expect(XLSX.read(await sheetHtmlToXlsx(html)).Sheets.A!.A1).toMatchObject({ v, w: shown });
  // The page and the workbook are read by different functions, and both have to give the same full
  // text.
  expect([tabRows(html, 0), workbookRows(XLSX, bytes).rows]).toEqual([[[read]], [[read]]]);
});

test.each([
  ['en-US', '4/3/2025'],
  ['en-GB', '03/04/2025'],
  ['de-DE', '03.04.2025'],
  ['sv-SE', '2025-04-03'],
  ['bg-BG', '03.04.2025'],
])('a short date is written as in its country: %s', async (country, text) => {
  // "m/d/yy" stands for the short date of whoever looks at it, so it is exchanged for the form of
  // the country. 45,750 is 3 April 2025, which tells day and month apart.
  const { SSF } = await loadWorkbookLibrary();
  expect(SSF.format(ownMomentFormat('m/d/yy', country), 45_750)).toBe(text);
  // The local text has to be recognised as a day in its turn, or it would not be one when the
  // sheet is written out.
  expect(momentFormat(text, 45_750)).not.toBeNull();
  // A code that fixes its own order is not the short date, so there is nothing to exchange.
  expect(ownMomentFormat('dd/mm/yy', country)).toBeUndefined();
});

test('a table that a web system calls a workbook has its letters and signs', async () => {
  const page =
    '<meta charset="windows-1250"><table><tr><td>M&uuml;ller &amp; \x8aik &lt;b&gt;</td><td>5 &euro;</td></tr></table>';
  const XLSX = await loadWorkbookLibrary();
  // Latin-1 writes the character as the single byte 8A, which is Š in the windows-1250 that the
  // page declares. The name says .xls, but the content is an HTML table and has to be recognised
  // as one.
  const source = sourceOf('a.xls', Buffer.from(page, 'latin1'));
  const [tab] = readSheetTabs((await convertSpreadsheet({ ...source, XLSX })).html);
  expect(tab!.rows[0]!.cells.map(({ text }) => text)).toEqual(['Müller & Šik <b>', '5 €']);
});

test('the short dates of a workbook have their whole year', async () => {
  const XLSX = await loadWorkbookLibrary();
  const cells = { A1: { t: 'n', v: 45_750, z: 'm/d/yy' }, B1: { t: 'n', v: 45_750.5, z: 'm/d/yy h:mm' } };
  const book = { SheetNames: ['A'], Sheets: { A: { '!ref': 'A1:B1', ...cells } } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  const [day, noon] = readSheetTabs(html)[0]!.rows[0]!.cells;
  // Only the year is asked for, since the order of day and month is not settled here. The second
  // cell must then show the same day with 12:00 for its half day.
  expect(day).toMatchObject({ text: expect.stringContaining('2025'), raw: '45750' });
  expect(noon).toMatchObject({ text: `${day!.text} 12:00`, raw: '45750.5' });
});

test('the days of a workbook that counts from 1904 are the same days here', async () => {
  const XLSX = await loadWorkbookLibrary();
  // The count from 1904 begins 1,462 days later, so 44,195 becomes 45,657, which is 31 December
  // 2024. A time without a day, such as 0.375, belongs to neither count and must not be moved.
  const sheet = {
    '!ref': 'A1:A3',
    A1: { t: 's', v: 'Day' },
    A2: { t: 'n', v: 44_195, z: 'yyyy-mm-dd' },
    A3: { t: 'n', v: 0.375, z: 'h:mm' },
  };
  const book = { SheetNames: ['A'], Sheets: { A: sheet }, Workbook: { WBProps: { date1904: true } } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  const [, day, time] = readSheetTabs(html)[0]!.rows;
  expect(day!.cells[0]).toMatchObject({ text: '2024-12-31', raw: '45657' });
  expect(time!.cells[0]).toMatchObject({ text: '9:00', raw: '0.375' });
});

// The last case hides the third column of a sheet that fills two. Nothing is kept from the reader
// there, so nothing is told.
test.each<[string, object, WorkBook['Workbook']]>([
  ['a sheet', {}, { Sheets: [{}, { Hidden: 1 }] }],
  ['a column', { '!cols': [{}, { hidden: true }] }, {}],
  ['a row', { '!rows': [{}, { hidden: true }] }, {}],
  ['empty columns', { '!cols': [{}, {}, { hidden: true }] }, {}],
])('that a workbook hides %s is told, as the page shows it', async (what, hidden, Workbook) => {
  const XLSX = await loadWorkbookLibrary();
  const rows = [
    ['Name', 'Pay'],
    ['Ann', 10],
  ];
  // Hidden rows and columns are set on sheet A alone; sheet B is there so that the first case has
  // a second sheet to hide.
  const sheets = { A: { ...XLSX.utils.aoa_to_sheet(rows), ...hidden }, B: XLSX.utils.aoa_to_sheet(rows) };
  // The library writes no hidden rows into older files.
  for (const bookType of what === 'a row' ? (['xlsx'] as const) : (['xlsx', 'biff8'] as const)) {
    const workbook = { SheetNames: ['A', 'B'], Sheets: sheets, Workbook };
    const bytes = XLSX.write(workbook, { type: 'buffer', bookType }) as Uint8Array;
    const name = bookType === 'xlsx' ? 'a.xlsx' : 'a.xls';
    const { showsHidden } = await convertSpreadsheet({ ...sourceOf(name, bytes), XLSX });
    expect(showsHidden, bookType).toBe(what !== 'empty columns');
  }
});

// A sheet is hidden by its style, a column by "collapse" and a row by "filter". In the last case
// the first entry stands for two columns, so the hidden one is the third, past the two cells that
// are filled.
test.each([
  ['<table:table table:style-name="ta2">', '<table:table-column/>', '<table:table-row>', true],
  [
    '<table:table>',
    '<table:table-column/><table:table-column table:visibility="collapse"/>',
    '<table:table-row>',
    true,
  ],
  ['<table:table>', '<table:table-column/>', '<table:table-row table:visibility="filter">', true],
  [
    '<table:table>',
    '<table:table-column table:number-columns-repeated="2"/><table:table-column table:visibility="collapse"/>',
    '<table:table-row>',
    false,
  ],
])('so is what an ODS file hides: %s%s%s', async (table, columns, row, isTold) => {
  const XLSX = await loadWorkbookLibrary();
  const workbook = { SheetNames: ['A'], Sheets: { A: XLSX.utils.aoa_to_sheet([['Ann', 10]]) } };
  const zip = XLSX.CFB.read(XLSX.write(workbook, { type: 'buffer', bookType: 'ods' }), { type: 'buffer' });
  const part = XLSX.CFB.find(zip, '/content.xml')!;
  const cells = '<table:table-cell office:value-type="float" office:value="1"/>'.repeat(2);
  const style = '<style:style style:name="ta2"><style:table-properties table:display="false"/></style:style>';
  // The whole table is exchanged for the markup of the case. The second replacement puts the style
  // before the closing tag of the automatic styles and sets the tag again with "$&", so the style
  // lies inside them.
  const content = Buffer.from(part.content as Uint8Array)
    .toString()
    .replace(
      /<table:table [\s\S]*<\/table:table>/,
      `${table}${columns}${row}${cells}</table:table-row></table:table>`,
    )
    .replace(/<\/office:automatic-styles>/, `${style}$&`);
  part.content = Buffer.from(content);
  const bytes = XLSX.CFB.write(zip, { type: 'buffer', fileType: 'zip' }) as Uint8Array;
  expect((await convertSpreadsheet({ ...sourceOf('a.ods', bytes), XLSX })).showsHidden).toBe(isTold);
});

test('a file that is no spreadsheet, or too large, is refused in words', async () => {
  await expect(convertSpreadsheet(sourceOf('a.txt', new Uint8Array()))).rejects.toThrow('Only CSV and Excel');
  // The source states 1 GiB while it holds no bytes at all, so the refusal rests on the stated
  // size.
  await expect(convertSpreadsheet({ ...sourceOf('a.csv', new Uint8Array()), size: 2 ** 30 })).rejects.toThrow(
    'too large to convert (1073741824 bytes)',
  );
});

test('the names of sheets are valid, and each stands once', () => {
  // The calls share this set, and each name given out has to be in it for the next one to differ.
  const taken = new Set<string>();
  const titles = [
    'Data',
    'Data',
    'data',
    'Q1/Q2: [plan]',
    "'Notes'",
    '',
    'x'.repeat(40),
    'x'.repeat(40),
    'History',
  ];
  // Excel allows 31 characters, makes no difference between capitals and small letters, and keeps
  // History for itself. "data" gets (3) because (2) is already taken, and a long name is cut to
  // make room for its number: 27 + 4 = 31.
  expect(titles.map((title) => excelSheetName(title, taken))).toEqual([
    ...['Data', 'Data (2)', 'data (3)', 'Q1 Q2 plan', 'Notes', 'Sheet'],
    ...['x'.repeat(31), `${'x'.repeat(27)} (2)`, 'History (2)'],
  ]);
});

test('a CSV file shows what the open tab shows, and runs nothing', () => {
  const rows =
    '<tr><th colspan="2">Head</th><th></th></tr>' +
    '<tr><td data-lx-grid-value="-5">-$5,000</td><td>=cmd()</td><td>a<br>b</td></tr><tr><td></td></tr>';
  // With the first tab hidden, the second is the open one, and its title is what comes back.
  const page = sheetDocumentHtml('Sums', [
    sheetTabHtml('One', '<tr><td>1</td></tr>').replace('<section', '<section hidden'),
    sheetTabHtml('Two', rows),
  ]);
  // The header that spans two columns leaves an empty cell behind it, so the row still has three.
  // Commas and line breaks put a cell in quotes. =cmd() gets an apostrophe before it while the
  // negative amount does not, and the empty last row is left out.
  expect(sheetHtmlToCsv(page)).toEqual({
    csv: '\ufeffHead,,\r\n"-$5,000",\'=cmd(),"a\nb"\r\n',
    tabTitle: 'Two',
  });
  expect(() => sheetHtmlToCsv('<p>')).toThrow('not a sheet');
});

test('a formula of a CSV file may name rows that are still to come', async () => {
  // The range reaches to row 9000, but the file has two lines. The page gets empty rows up to 1002
  // for what is still to come, and the range is cut to end there.
  const { html } = await convertSpreadsheet(sourceOf('a.csv', Buffer.from('Cost,=SUM(A2:A9000)\n5,')));
  const [{ rows } = { rows: [] }] = readSheetTabs(html);
  expect([rows.length, rows[0]!.cells[1]!.formula]).toEqual([1002, '=SUM(A2:A1002)']);
});

test('what a CSV file keeps from running is the same text when it comes back', async () => {
  const texts = ['List', '- 2 kg', '=cmd()', '@home', '-'];
  const page = sheetDocumentHtml('', [
    sheetTabHtml('A', texts.map((text) => `<tr><td>${text}</td></tr>`).join('')),
  ]);
  const { csv } = sheetHtmlToCsv(page);
  // Other programs would show the sign before it.
  expect(csv).toContain('\r\n-\r\n');
  // The apostrophe that writing put before =cmd() has to be taken off again in reading, and the
  // text must not become a formula by that.
  const back = await convertSpreadsheet(sourceOf('a.csv', Buffer.from(csv)));
  const cells = readSheetTabs(back.html)[0]!.rows.map((row) => row.cells[0]);
  expect(cells).toMatchObject(texts.map((text) => ({ text })));
  expect(cells.some((cell) => cell!.formula)).toBe(false);
});

test('the backslashes of a file begin no equation, and come back', async () => {
  // String.raw keeps the backslashes as typed, while the line break in the template is a real one
  // and parts the header from the row.
  const text = String.raw`Pattern,Share
^\(\d+\)$,\\\\server\[1\]`;
  const { html } = await convertSpreadsheet(sourceOf('a.csv', Buffer.from(text)));
  // "\(" and "\[" could begin an equation in a page, so none may be filled from the text of this
  // cell.
  expect(fillEquations(html).filled).toBe(0);
  expect(sheetHtmlToCsv(html).csv).toContain(text.split('\n')[1]);
});

test('a cell is read with its line breaks, and without what the editor draws', () => {
  // One cell holds several oddities: a span of 0 that becomes 1, one of 9000 that ends at 5000,
  // blanks around the formula, a no-break space at the end of a paragraph and a control of the
  // editor that is no content.
  const cell =
    '<td colspan="0" rowspan="9000" data-lx-grid-formula=" =A1 "><p>a</p><p>b&nbsp;</p><i data-lx-grid-chrome>x</i></td>';
  const [tab] = readSheetTabs(sheetDocumentHtml('', [sheetTabHtml('', `<tr>${cell}</tr>`)]));
  expect(tab).toMatchObject({ title: 'Sheet1', staged: true });
  expect(tab!.rows[0]!.cells[0]).toMatchObject({ text: 'a\nb', formula: '=A1', colspan: 1, rowspan: 5000 });
});

test('a cell with very many blanks is read at once', () => {
  const started = workedMs();
  // A pattern that began anew at every blank would need some 20 billion steps for a run of this
  // length, far beyond the time allowed below.
  const blanks = ' '.repeat(200_000);
  const [tab] = readSheetTabs(sheetDocumentHtml('', [sheetTabHtml('', `<tr><td>a${blanks}b</td></tr>`)]));
  // The blanks stand before no line break, so all 200,000 stay, with the a and the b around them.
  expect(tab!.rows[0]!.cells[0]!.text).toHaveLength(blanks.length + 2);
  expect(workedMs() - started).toBeLessThan(2000);
});

// "_€" only leaves room as wide as the sign, so that code has no currency. "[$-407]" names a
// language alone, "[$CHF-807]" a currency as well. A 0 behind "time" stands for hours that count
// on past 24.
test.each([
  ['General', null],
  ['0%', 'percent 0'],
  ['0.00', 'decimal 2'],
  ['#,##0;[Red]-#,##0', 'thousands 0'],
  ['#,##0.00\\ "€";[Red]\\-#,##0.00\\ "€"', 'currency EUR 2'],
  ['_-* #,##0.00 [$CHF-807]_-', 'currency CHF 2'],
  ['_-* #,##0.00 _€_-', 'thousands 2'],
  ['"$"#,##0', 'currency USD 0'],
  ['[$-407]#,##0.00', 'thousands 2'],
  ['dd\\.mm\\.yyyy', 'date'],
  ['m/d/yy h:mm', 'datetime'],
  ['h:mm AM/PM', 'time'],
  ['[h]:mm;@', 'time 0'],
  ['[h]:mm:ss', null],
  ['[mm]:ss', null],
  ['0.0E+00', null],
])('a result shown as %s has the format %s', async (code, format) => {
  const { SSF } = await loadWorkbookLibrary();
  const found = resultFormat(code, SSF.is_date(code));
  // Only undefined parts are dropped; a test for truth would also lose the 0 of "percent 0".
  const told = found && [found.kind, found.currency, found.decimals].filter((part) => part !== undefined);
  expect(told?.join(' ') ?? null).toBe(format);
});

test.each([
  ['en', 'date', '46103', 'Mar 22, 2026', '2026-03-22'],
  ['de', 'date', '46103', '22.03.2026', '2026-03-22'],
  ['en', 'datetime', '46103.5', 'Mar 22, 2026 12:00', '2026-03-22 12:00:00'],
  ['en', 'time', '0.395833333', '09:30', '09:30:00'],
])(
  'a day of a sheet is one for Vyr, and shown alike in a workbook: in "%s", as a %s',
  async (lang, kind, number, text, read) => {
    // 46103 is 22 March 2026, and 0.395833333 of a day is 9.5 hours. The text depends on the
    // language of the page, the number does not.
    const cell = `<td data-lx-grid-format="${kind}" data-lx-grid-value="${number}">${text}</td>`;
    const page = sheetDocumentHtml('', [sheetTabHtml('A', `<tr><th>Day</th></tr><tr>${cell}</tr>`)], lang);
    // Plain rows give the same form of a day in every language here, unlike the workbook below,
    // which has to show the text of the page.
    expect(tabRows(page, 0)).toEqual([['Day'], [read]]);
    const { Sheets } = (await loadWorkbookLibrary()).read(await sheetHtmlToXlsx(page));
    expect(Sheets.A!.A2!.w).toBe(text);
  },
);

test('the hours of a week are 38:45 in the workbook, too', async () => {
  const cell = (attrs: string, text: string) => `<td data-lx-grid-format="time" ${attrs}>${text}</td>`;
  // Decimals of 0 mark a time that counts its hours past a day: 1.614583 * 24 is about 38.75, so
  // 38:45. Without the mark only the time of day shows, and 46086.395833 is 09:30.
  const added = 'data-lx-grid-decimals="0"';
  const cells = [
    cell('data-lx-grid-value="0.395833"', '09:30'),
    cell(`${added} data-lx-grid-formula="=A1*4.078947" data-lx-grid-value="1.614583"`, '38:45'),
    cell('data-lx-grid-value="46086.395833"', '09:30'),
  ];
  const page = sheetDocumentHtml('', [sheetTabHtml('A', `<tr>${cells.join('')}</tr>`)]);
  const XLSX = await loadWorkbookLibrary();
  const { A1, B1, C1 } = XLSX.read(await sheetHtmlToXlsx(page)).Sheets.A!;
  expect([A1, B1, C1].map(({ w }) => w)).toEqual(['09:30', '38:45', '09:30']);
});

test('what a workbook counts by its days goes on counting here', async () => {
  const XLSX = await loadWorkbookLibrary();
  // The days are 1 March, 3 January and 20 March 2026. With the day first, the criterion means 1
  // February and counts two. As 2 January it would count all three, so the result tells the two
  // readings apart.
  const days = [46_082, 46_025, 46_101].map((v, at) => [`A${at + 1}`, { t: 'n', v, z: 'dd/mm/yyyy' }]);
  // Since 1 February, and not since 2 January.
  const since = { t: 'n', v: 2, f: 'COUNTIF(A1:A3,">=01/02/2026")' };
  const sheet = { '!ref': 'A1:B3', ...Object.fromEntries(days), B1: since };
  const bytes = XLSX.write({ SheetNames: ['A'], Sheets: { A: sheet } }, { type: 'buffer', bookType: 'xlsx' });
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  expect(readSheetTabs(html)[0]!.rows[0]!.cells[1]).toMatchObject({ text: '2', formula: `=${since.f}` });
});

test('what a workbook works out still reads as a day, a share or so many hours once it is here', async () => {
  const XLSX = await loadWorkbookLibrary();
  // D1 and E1 both work out 0.5 * 42.5 / 12 = 42.5 / 24 of a day, which is 42:30 hours. They
  // differ only in the seconds of their format.
  const sheet = {
    '!ref': 'A1:E1',
    A1: { t: 'n', v: 46_023, z: 'dd\\.mm\\.yyyy' },
    B1: { t: 'n', v: 46_053, f: 'A1+30', z: 'dd\\.mm\\.yyyy' },
    C1: { t: 'n', v: 0.5, f: '1/2', z: '0%' },
    D1: { t: 'n', v: 42.5 / 24, f: 'C1*42.5/12', z: '[h]:mm' },
    E1: { t: 'n', v: 42.5 / 24, f: 'C1*42.5/12', z: '[h]:mm:ss' },
  };
  const bytes = XLSX.write({ SheetNames: ['A'], Sheets: { A: sheet } }, { type: 'buffer', bookType: 'xlsx' });
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', bytes), XLSX });
  const { cells } = readSheetTabs(html)[0]!.rows[0]!;
  // Only cells with a formula carry a format here, since a plain day brings its text along. A
  // formula will show new results and needs to know how.
  expect(cells.map(({ text, formula, format }) => [text, formula, format?.kind])).toEqual([
    ['01.01.2026', undefined, undefined],
    ['31.01.2026', '=A1+30', 'date'],
    ['50%', '=1/2', 'percent'],
    ['42:30', '=C1*42.5/12', 'time'],
    // Nothing here would show it worked out anew.
    ['42:30:00', undefined, undefined],
  ]);
  // The text ends at full seconds, so the exact number has to be kept beside it.
  expect(Number(cells[4]!.raw)).toBe(42.5 / 24);
});

test('a formula that a script has written without its result reads as a day or a share, too', async () => {
  const XLSX = await loadWorkbookLibrary();
  const sheet = {
    '!ref': 'A1:B1',
    A1: { t: 'n', v: 46_053, f: '46023+30', z: 'dd\\.mm\\.yyyy' },
    B1: { t: 'n', v: 0.5, f: '1/2', z: '0%' },
  };
  const parts = unzipSync(
    XLSX.write({ SheetNames: ['A'], Sheets: { A: sheet } }, { type: 'buffer', bookType: 'xlsx' }),
  );
  const path = 'xl/worksheets/sheet1.xml';
  // Every result is emptied while its element stays, so neither a number nor a shown text is left
  // to tell the kind. The format code alone has to.
  parts[path] = strToU8(strFromU8(parts[path]!).replace(/<v>[^<]*<\/v>/g, '<v></v>'));
  const { html } = await convertSpreadsheet({ ...sourceOf('a.xlsx', Buffer.from(zipSync(parts))), XLSX });
  const { cells } = readSheetTabs(html)[0]!.rows[0]!;
  expect(cells.map(({ formula, format }) => [formula, format?.kind])).toEqual([
    ['=46023+30', 'date'],
    ['=1/2', 'percent'],
  ]);
});

test('the first days of a month stay days in a workbook, and codes of digits stay codes', async () => {
  const XLSX = await loadWorkbookLibrary();
  // 08/02/26 could be August or February. Its number, 46061, is 8 February 2026 and settles it.
  // 007 has no number beside it and would lose its zeros as one.
  const row =
    '<td data-lx-grid-value="46023">01.01.2026</td><td data-lx-grid-value="46061">08/02/26</td><td>007</td>';
  const html = sheetDocumentHtml('A', [sheetTabHtml('A', `<tr>${row}</tr>`)]);
  const sheet = XLSX.read(await sheetHtmlToXlsx(html), { cellNF: true }).Sheets.A!;
  expect(['A1', 'B1', 'C1'].map((at) => [sheet[at].v, sheet[at].w])).toEqual([
    [46_023, '01.01.2026'],
    [46_061, '08/02/26'],
    ['007', '007'],
  ]);
});

// The refused texts would lose something as numbers: 00123 its zeros, 17 digits their last places,
// and 12E3 would become 12000. "+49 301 234 567" even has groups of three and stays a text, unlike
// "12 500 €".
test.each([
  ['+49 30 76498', false],
  ['4111 1111 1111 1111', false],
  ['12345678901234567', false],
  ['00123', false],
  ['+49 301 234 567', false],
  ['+491712345678', false],
  ['12E3', false],
  ['0.3333333333333333', true],
  ['+12.5', true],
  ['1 234 567,50', true],
  ['12 500 €', true],
  ['$ 12.50', true],
])('in a workbook, %s is a number: %s', async (text, isNumber) => {
  const XLSX = await loadWorkbookLibrary();
  const html = sheetDocumentHtml('A', [sheetTabHtml('A', `<tr><td>${text}</td></tr>`)]);
  const cell = XLSX.read(await sheetHtmlToXlsx(html)).Sheets.A!.A1;
  // For a number only the type is compared, since isNumber then stands in for the value. For a
  // text the value has to be the typed one, too.
  expect([cell.t, isNumber || cell.v]).toEqual(isNumber ? ['n', true] : ['s', text]);
  expect(sheetHtmlToCsv(html).csv).toContain(text);
});

// The format is taken from the typed text: 3.10 keeps its last zero, and 2026 gets no separator
// because none was typed. The marks themselves follow the English reader, so 1.234,50 € shows as
// 1,234.50 €.
test.each([
  ['19 %', 0.19, '19%'],
  ['7.5%', 0.075, '7.5%'],
  ['1.234,50 €', 1234.5, '1,234.50 €'],
  ['-$89.90', -89.9, '-$89.90'],
  ['4.518,15', 4518.15, '4,518.15'],
  ['12 500', 12_500, '12,500'],
  ['3.10', 3.1, '3.10'],
  ['351.75', 351.75, '351.75'],
  ['1234.567', 1234.567, '1234.567'],
  ['2026', 2026, '2026'],
  ['4006381333931', 4_006_381_333_931, '4006381333931'],
])('%s looks the same in a workbook', async (text, number, shown) => {
  const XLSX = await loadWorkbookLibrary();
  const html = sheetDocumentHtml('A', [sheetTabHtml('A', `<tr><td>${text}</td></tr>`)]);
  const { v, w } = XLSX.read(await sheetHtmlToXlsx(html), { cellNF: true }).Sheets.A!.A1;
  expect([v, w]).toEqual([number, shown]);
});

describe('a sheet in Excel', async () => {
  const XLSX = await loadWorkbookLibrary();
  // A text with "=" at its start becomes a formula cell. Any other goes into the cell as markup,
  // unescaped, which is what lets a case put a line break element in it.
  const inExcel = async (rows: string[][], lang = 'en') => {
    const cells = (row: string[]) =>
      row.map((text) => (text.startsWith('=') ? formulaCellHtml('td', text) : `<td>${text}</td>`)).join('');
    const table = rows.map((row) => `<tr>${cells(row)}</tr>`).join('');
    return sheetHtmlToXlsx(sheetDocumentHtml('A', [sheetTabHtml('A', table)], lang));
  };

  test('has its typed days and hours as numbers that look as they were typed', async () => {
    // D2 adds up C1:C3. As numbers, the days in C2 and C3 would raise its total of 12, so they
    // have to go out as texts. The days in A and the hours in B are in no such sum.
    const rows = [
      ['3.1.27', '8:30', '12', '=B1*24'],
      ['24.1.27', '38:45', '1.2.10', '=SUM(C1:C3)'],
      ['offen', '', '5.2.2027', ''],
    ];
    const { A } = XLSX.read(await inExcel(rows, 'de'), { cellNF: true }).Sheets;
    expect([A!.A1, A!.A2, A!.B1, A!.B2].map((cell) => [cell.t, cell.w])).toEqual([
      ['n', '3.1.27'],
      ['n', '24.1.27'],
      ['n', '8:30'],
      ['n', '38:45'],
    ]);
    // A sum passes over days here, and wouldn't there.
    expect([A!.A3, A!.C2, A!.C3].map(({ t }) => t)).toEqual(['s', 's', 's']);
    // Both texts fit with the month first and with the day first, and nothing else in the sheet
    // decides, so no number is made of them.
    const unsure = XLSX.read(await inExcel([['1/2/2027'], ['3/4/2027']])).Sheets.A!;
    expect(unsure.A1.t).toBe('s');
  });

  test('shows each line of a cell', async () => {
    const parts = unzipSync(await inExcel([['Ann Lee<br>Main Street 5<br>20095 Hamburg', 'x']]));
    const sheet = strFromU8(parts['xl/worksheets/sheet1.xml']!);
    expect(strFromU8(parts['xl/styles.xml']!)).toContain('wrapText="1"');
    // The cell has three lines, and at 15 points for each the row has to be 45 high.
    expect(sheet).toMatch(/<row r="1"[^>]* ht="45"/);
  });

  // These either mean something else in Excel or are no formula there. The page is English, where
  // the comma parts arguments, so 1,5 is no number.
  test.each(['=17:00-8:30', '=1,5*A1', '=@A1', '=A1#', '=SUM(A1)B1'])('has %s as a text', async (formula) => {
    const { A } = XLSX.read(await inExcel([['1', formula]]), { cellFormula: true }).Sheets;
    // The whole text is there with its "=", and no formula stands beside it.
    expect([A!.B1.f, A!.B1.v]).toEqual([undefined, formula]);
  });

  test('has no merged cells that cover each other', async () => {
    // The b covers B1 to B3, and the c below it would stretch over A2 and B2. B2 would then belong
    // to two merged ranges, so only one of them may be written.
    const html = sheetTabHtml(
      'A',
      '<tr><td>a</td><td rowspan="3">b</td></tr><tr><td colspan="2">c</td></tr><tr><td>d</td></tr>',
    );
    const { A } = XLSX.read(await sheetHtmlToXlsx(sheetDocumentHtml('A', [html]))).Sheets;
    expect(A!['!merges']).toHaveLength(1);
  });
});

test('a figure that is raised behind others is no digit of theirs in a file, either', () => {
  // The 6 follows a digit and becomes ⁶, as 106 would be another number. The 5 has nothing before
  // it and the 2 follows an m, so both stay plain.
  const row = '<tr><td>10<sup>6</sup></td><td><sup>5</sup></td><td>m<sup>2</sup></td></tr>';
  const html = sheetDocumentHtml('A', [sheetTabHtml('A', row)]);
  expect(sheetHtmlToCsv(html).csv).toContain('10⁶,5,m2');
});
