/*
 * Checks the sheets that are made from report data, and what becomes of them as a workbook, a CSV
 * file and a PDF. The first tests compare plain rows in memory. The later ones write real files
 * and have other programs read or print them, and two of these are skipped where the spreadsheet
 * program or the browser isn't found. All files go to one temporary folder, which also holds the
 * browser's profile and is removed at the end.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, test } from 'vitest';
import type { AssessmentReport, RosterRow } from '#shared/responses/reports.ts';
import { findBrowser } from '../../../platform/find-browser.ts';
import { HiddenPages } from '../../../platform/windows/hidden-pages.ts';
import { loadWorkbookLibrary } from '../../sheets/workbook-library.ts';
import { csv, tableXlsx } from '../responses/table-export.ts';
import { sheetsToHtml } from './report-page.ts';
import { reportPdf } from './report-pdf.ts';
import { gradebookSheets, overviewSheets, questionLevelSheets, sectionSheets } from './section-sheets.ts';
import { sheetsWorkbook } from './workbook.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-reports-'));
const pages = new HiddenPages({
  program: findBrowser(),
  profile: join(folder, 'profile'),
  windowBrowser: () => null,
});
// The browser has to end first, as its profile lies in the folder. Files that are still held for a
// moment are why the removal is tried again.
afterAll(async () => {
  await pages.end();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
});

/**
 * Just the ids differ between questions, so that a mix-up of datasets shows in the marks and not
 * in the texts.
 */
const question = (questionId: string, datasetId: string) => ({
  questionId,
  datasetId,
  question: 'Where?',
  skills: ['Maps', 'Coasts'],
  timesAnswered: 3,
  pctCorrect: 50,
  difficulty: 'medium' as const,
  answers: [],
  topMisconception: 'B',
});
/**
 * "q1" stands here twice, under "coasts" and under "rivers": a question is told by its id and its
 * dataset together.
 */
const report: AssessmentReport = {
  overview: {
    responses: 3,
    avgScorePct: 66.7,
    medianScorePct: 70,
    passRate: 80,
    passedCount: 2,
    medianPoints: null,
    avgPoints: 7.5,
    maxPoints: 10,
    topScorer: { name: 'Ada', scorePct: 90 },
    scoreDistribution: [{ band: '90-100', count: 1 }],
  },
  questions: [question('q1', 'coasts'), question('q2', 'coasts'), question('q1', 'rivers')],
  skills: [],
};

describe('a section as sheets', () => {
  test('tells the figures as people read them', () => {
    const [overview, bands] = overviewSheets(report);
    expect(Object.fromEntries(overview!.rows)).toMatchObject({
      Average: '66.7%',
      'Pass rate': '80%',
      'Average points': '7.5 / 10',
      'Top scorer': 'Ada (90%)',
    });
    expect(bands!.rows).toEqual([['90-100', 1]]);
    // The same figures with three of them missing. An average of points without a maximum has to
    // stay the bare number 7.5, and not become "7.5 / null".
    const without = { ...report.overview, passRate: null, maxPoints: null, topScorer: null };
    // The first three rows, up to the median, are the same as before and are skipped.
    expect(overviewSheets({ ...report, overview: without })[0]!.rows.slice(3)).toEqual([
      ...[
        ['Pass rate', ''],
        ['Passed', 2],
        ['Average points', 7.5],
        ['Top scorer', ''],
      ],
    ]);
  });

  test('has an empty cell for a quiz that was not taken, and says who waits for whom', () => {
    const cell = { scorePct: null, needsReview: false, waitsOnAi: false };
    // Column "d" has no cell below, which is how a quiz that was not taken looks. Just "a" has a
    // group, so the other headings stay plain.
    const columns = ['a', 'b', 'c', 'd'].map((id) => ({ id, label: id, group: id === 'a' ? 'Term 1' : null }));
    const cells = {
      a: { ...cell, needsReview: true },
      b: { ...cell, waitsOnAi: true },
      c: { ...cell, scorePct: 66.666 },
    };
    const students = [{ key: '', name: 'Ada', cells, averagePct: 66.666, missing: 1 }];
    const [sheet] = gradebookSheets({ columns, students, total: 1, needsReviewTotal: 1 });
    expect(sheet!.header).toEqual(['Student', 'Term 1 — a', 'b', 'c', 'd', 'Average', 'Missing']);
    // In order: waits for a person, waits for the AI, 66.666 rounded to 66.7, not taken. The
    // average is rounded in the same way.
    expect(sheet!.rows).toEqual([['Ada', 'Needs review', 'Grading', 66.7, '', 66.7, 1]]);
  });

  test('marks each question of the quiz that was taken', () => {
    // One wrong answer, and one that has no mark yet: the first must give 0 and the second an
    // empty cell.
    const perQuestion = [
      { questionId: 'q1', correct: false },
      { questionId: 'q2', correct: null },
    ];
    const row = {
      name: 'Ada',
      datasetId: 'coasts',
      passed: false,
      durationMs: 61_500,
      perQuestion,
    } as unknown;
    const [roster, questions] = questionLevelSheets([row as RosterRow], report);
    // The first eight cells, up to "Score %", are skipped. 61,500 ms are 61.5 s and round to 62.
    // The marks are 0 for the wrong q1, nothing for the unmarked q2, and nothing for the q1 of
    // "rivers", which this row's dataset doesn't have.
    expect(roster!.rows[0]!.slice(8)).toEqual(['Fail', 62, 0, '', '']);
    expect(questions!.rows[0]).toEqual([1, 'Where?', 'Maps, Coasts', 3, 50, 'medium', 'B']);
  });

  test('is nothing without its data', () => {
    for (const section of ['gradebook', 'skills', 'overview']) expect(sectionSheets(section, {})).toEqual([]);
    // A report is there, but its list of skills is empty: that gives no sheet, rather than one
    // with headings alone.
    expect(sectionSheets('skills', { report })).toEqual([]);
  });
});

test('sheets of one name are told apart, and none at all says so', async () => {
  const { read, utils } = await loadWorkbookLibrary();
  const names = async (...given: string[]) => {
    const sheets = given.map((name) => ({ name, header: ['a'], rows: [] }));
    return read(await sheetsWorkbook(sheets, 'Skills'), { type: 'buffer' }).SheetNames;
  };
  // Names that differ only in case count as the same. Of "[?]" nothing usable is left, so the
  // label takes its place.
  expect(await names('Results', 'results', '[?]')).toEqual(['Results', 'results 2', 'Skills']);
  const long = 'A sheet with a very long name indeed';
  // A sheet's name holds 31 characters. The second one is cut to 29, so that " 2" still fits.
  expect(await names(long, long)).toEqual([long.slice(0, 31), `${long.slice(0, 29)} 2`]);
  const { SheetNames, Sheets } = read(await sheetsWorkbook([], 'Skills'), { type: 'buffer' });
  expect([SheetNames, utils.sheet_to_json(Sheets.Skills!, { header: 1 })]).toEqual([['Skills'], [['No data']]]);
});

/**
 * Where the program is missing, the status is null and the test is skipped.
 */
const hasOffice = spawnSync('soffice', ['--version']).status === 0;

test.runIf(hasOffice)(
  'a spreadsheet program runs nothing of what people have answered',
  async () => {
    // Formulas by their various first signs, and some behind a tab, a quote, a line break, a
    // semicolon or a control character, which a program might drop or split at.
    const HOSTILE = [
      '=1+1',
      '+1+1',
      '-1+1',
      '@SUM(1)',
      '\t=1+1',
      '"=1+1',
      '=HYPERLINK("http://x";"y")',
      'a\n=1+1',
      ';=1+1',
      '\u0001=1+1',
    ];
    const column = (name: string) => ({
      name,
      label: name,
      type: 'string',
      renderType: 'text' as const,
      order: 0,
      hidden: false,
    });
    // The second column's name looks like a formula too, since headings are also written into the
    // files.
    const columns = [column('answer'), column('=2+2')];
    // Beside the hostile texts stand one that is longer than a cell can hold, a real negative
    // number, and digits with leading zeros.
    const rows = [...HOSTILE, 'x'.repeat(40_000), -3.5, '007'].map((answer, at) => ({
      id: `r${at}`,
      data: { answer, '=2+2': 'b' },
      isTest: false,
      submitterUserId: null,
      datasetId: 'd',
      submitterUserDisplayName: null,
      submitterCookieId: null,
      createdAt: new Date(0),
    }));
    writeFileSync(join(folder, 'table.csv'), String(csv(columns, rows, '').body));
    const workbook = (await tableXlsx(columns, rows, '')).body as Uint8Array;
    writeFileSync(join(folder, 'book.xlsx'), workbook);
    const { read } = await loadWorkbookLibrary();
    for (const file of ['table.csv', 'book.xlsx']) {
      // Converting makes the program open the file and decide for itself what each cell is. Its
      // own profile folder keeps it apart from an installation that is already in use.
      execFileSync('soffice', [
        ...[
          `-env:UserInstallation=file://${folder}/office`,
          '--headless',
          '--convert-to',
          'ods',
          '--outdir',
          folder,
        ],
        join(folder, file),
      ]);
      const opened = read(readFileSync(join(folder, file.replace(/\w+$/, 'ods'))), {
        type: 'buffer',
        cellFormula: true,
      });
      // The sheet object also has entries that are no cells, such as its range. These have no type
      // and fall out.
      const cells = Object.values(Object.values(opened.Sheets)[0]!).filter((cell) => cell?.t);
      // With 13 rows there must be more than 26 cells. An empty conversion would otherwise pass
      // the check for formulas.
      expect(cells.length).toBeGreaterThan(rows.length * 2);
      expect(cells.filter((cell) => cell.f !== undefined)).toEqual([]);
      // 2 is what "=1+1" would give and 0 what "-1+1" would. The CSV file may have no such value,
      // and the workbook exactly one cell with one.
      expect(cells.filter(({ v }) => v === 2 || v === 0)).toEqual(
        file === 'book.xlsx' ? [expect.anything()] : [],
      );
      // Keeping texts from running must not turn a real number into text.
      expect(cells.some(({ v }) => v === -3.5)).toBe(true);
      // The text itself has to survive as well, with or without an apostrophe before it.
      expect(cells.some(({ v }) => /^'?=1\+1$/.test(String(v)))).toBe(true);
    }
  },
  120_000,
);

test.runIf(findBrowser())(
  'a report is printed with all of its words, and reaches nothing',
  async () => {
    const asked: string[] = [];
    // Notes each address that is asked for, so that an empty list at the end shows that the page
    // has fetched nothing from here.
    const server = createServer(({ url }, answer) => {
      asked.push(url!);
      answer.end();
    }).listen(0, '127.0.0.1');
    // Port 0 lets the system choose, and the number is known once the server listens.
    await once(server, 'listening');
    const { port } = server.address() as AddressInfo;
    // With the student's name this makes 25 columns, far more than the eight that fit an upright
    // page.
    const wide = Array.from({ length: 24 }, (_, at) => `Q${at + 1}`);
    const html = sheetsToHtml('Coasts & <b>rivers</b>', 'Mar 5, 2025', [
      {
        name: 'Students',
        header: ['Student', 'Score'],
        rows: Array.from({ length: 90 }, (_, at) => [`Pupil ${at}`, at]),
      },
      { name: 'Questions', header: ['Student', ...wide], rows: [['Ada Lindqvist', ...wide.map(() => 1)]] },
    ]);
    // The image and the script are put in behind the escaping, as real markup. What holds them
    // back must therefore be the way the page is opened, not the text.
    const hostile = html.replace(
      '</h1>',
      `</h1><img src="http://127.0.0.1:${port}/seen"><script>document.title='run'</script>`,
    );
    const pdf = await reportPdf((options) => pages.open(options), hostile);
    server.close();
    expect(asked).toEqual([]);
    writeFileSync(join(folder, 'report.pdf'), pdf);
    if (process.env.LX_KEEP_EXPORTS) writeFileSync(join(process.env.LX_KEEP_EXPORTS, 'report.pdf'), pdf);
    // Reads the words back out of the PDF. Where the tool is missing there is no output, and just
    // the size is checked.
    const text = spawnSync('pdftotext', ['-layout', join(folder, 'report.pdf'), '-'], {
      encoding: 'utf8',
    }).stdout;
    // Without the tool the PDF is at least there.
    if (!text) return expect(pdf.length).toBeGreaterThan(1000);
    // The markup in the title was escaped, so it is printed as it was typed. The last pupil and
    // the last column show that nothing was cut off below or at the side.
    expect(text).toContain('Coasts & <b>rivers</b>');
    expect(text).toMatch(/Pupil 89 +89/);
    expect(text).toContain('Q24');
  },
  120_000,
);

test('a large workbook is written beside the program, and what people wrote stays text in it', async () => {
  // 3000 rows of 8 cells are 24,000, above the 20,000 from which the workbook is written in a
  // worker.
  const rows = Array.from({ length: 3000 }, (_, at) => [at, '=1+1', ...Array(6).fill('x')]);
  const header = [...'abcdefgh'];
  const { read } = await loadWorkbookLibrary();
  const { Sheets } = read(await sheetsWorkbook([{ name: 'All', header, rows }], 'All'), { type: 'buffer' });
  // The headings take row 1, so the last of the 3000 rows is 3001. Type "s" is text: a formula
  // would have been something else.
  expect(Sheets.All!.B3001).toMatchObject({ t: 's', v: '=1+1' });
});
