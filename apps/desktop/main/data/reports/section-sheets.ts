// What a section of the answers' screen says, as sheets: the same for a workbook and for a printed report.
import type {
  AssessmentReport,
  GradebookCell,
  GradebookView,
  RosterAnswer,
  RosterRow,
} from '#shared/responses/reports.ts';

/**
 * A cell belongs to the heading at the same position, so every row has to follow the header's
 * order, with an empty string where there is nothing to say. Numbers stay numbers, which lets the
 * printed page align them and a workbook calculate with them.
 */
export interface ReportSheet {
  name: string;
  header: string[];
  rows: (number | string)[][];
}

/**
 * What is needed depends on the section: the grade book uses `gradebook` alone, the question level
 * the roster and the report, the others just the report.
 */
export interface SectionData {
  gradebook?: GradebookView;
  rosterRows?: readonly RosterRow[];
  report?: AssessmentReport;
}

/**
 * The keys are the names that `sectionSheets` compares with, so the two have to change together.
 */
export const SECTION_TITLE: ReadonlyMap<string, string> = new Map([
  ['overview', 'Overview'],
  ['gradebook', 'Grade Book'],
  ['question-level', 'Question level'],
  ['skills', 'Skills'],
]);

/** None without the data that the section needs. */
export function sectionSheets(
  section: string,
  { gradebook, rosterRows = [], report }: SectionData,
): ReportSheet[] {
  if (section === 'gradebook') return gradebook ? gradebookSheets(gradebook) : [];
  // This stands before the check for a report because it can do without one: the roster then has
  // no question columns, and the second sheet has headings alone.
  if (section === 'question-level') return questionLevelSheets(rosterRows, report);
  if (!report) return [];
  // With a report, a name that none of the comparisons knows ends up as the overview.
  return section === 'skills' ? skillsSheets(report) : overviewSheets(report);
}

export function overviewSheets({ overview }: AssessmentReport): ReportSheet[] {
  const { avgPoints, maxPoints, topScorer } = overview;
  // Empty when there is no top scorer or no score for them. The brackets are then left out below:
  // "Ada (90%)" becomes "Ada".
  const share = pct(topScorer?.scorePct);
  return [
    {
      name: 'Overview',
      header: ['Measure', 'Value'],
      rows: [
        ['Responses', overview.responses],
        ['Average', pct(overview.avgScorePct)],
        ['Median', pct(overview.medianScorePct)],
        ['Pass rate', pct(overview.passRate)],
        ['Passed', overview.passedCount],
        [
          'Average points',
          isNone(avgPoints) ? '' : isNone(maxPoints) ? avgPoints : `${avgPoints} / ${maxPoints}`,
        ],
        ['Top scorer', topScorer ? topScorer.name + (share && ` (${share})`) : ''],
      ],
    },
    {
      name: 'Score distribution',
      header: ['Band', 'Students'],
      rows: overview.scoreDistribution.map(({ band, count }) => [band, count]),
    },
  ];
}

/**
 * Headings and cells both run through `columns` in the same order, and a student's cells are
 * looked up by column id. A student who lacks one thus gets an empty cell, and the later ones
 * don't shift.
 */
export function gradebookSheets({ columns, students }: GradebookView): ReportSheet[] {
  return [
    {
      name: 'Grade Book',
      header: [
        'Student',
        ...columns.map(({ label, group }) => (group ? `${group} — ${label}` : label)),
        ...['Average', 'Missing'],
      ],
      rows: students.map(({ name, cells, averagePct, missing }) => [
        name,
        ...columns.map(({ id }) => cellText(cells[id])),
        ...[oneDecimal(averagePct), missing],
      ]),
    },
  ];
}

/**
 * "Q3" in the roster is the question with "#" 3 in the second sheet, as both count positions in
 * the report. A row gets marks for its own dataset's questions; a question that names no dataset
 * counts as belonging to every row. Where nothing has been marked, the share and the difficulty
 * stay empty, as a 0 would look like a result.
 */
export function questionLevelSheets(
  rows: readonly RosterRow[],
  report: AssessmentReport | undefined,
): ReportSheet[] {
  const questions = report?.questions ?? [];
  return [
    {
      name: 'Student roster',
      header: [
        ...[
          'Student',
          'Assessment',
          'Subject',
          'Folder',
          'Page',
          'Score',
          'Max',
          'Score %',
          'Result',
          'Time (s)',
        ],
        ...questions.map((_, at) => `Q${at + 1}`),
      ],
      rows: rows.map((row) => [
        ...[row.name, row.assessmentName, row.subject, row.folderName, row.pageFileName],
        ...[row.score ?? '', row.maxScore ?? '', oneDecimal(row.scorePct)],
        isNone(row.passed) ? '' : row.passed ? 'Pass' : 'Fail',
        isNone(row.durationMs) ? '' : Math.round(row.durationMs / 1000),
        ...questions.map(({ questionId, datasetId = row.datasetId }) =>
          datasetId === row.datasetId ? markText(row.perQuestion, questionId) : '',
        ),
      ]),
    },
    {
      name: 'Per-question',
      header: ['#', 'Question', 'Skills', 'Answered', 'Correct %', 'Difficulty', 'Top wrong answer'],
      rows: questions.map((question, at) => [
        ...[at + 1, question.question, question.skills.join(', '), question.timesAnswered],
        ...(question.marked === 0 ? ['', ''] : [question.pctCorrect, question.difficulty]),
        question.topMisconception ?? '',
      ]),
    },
  ];
}

function skillsSheets({ skills }: AssessmentReport): ReportSheet[] {
  // No skills, no sheet: `sheetsToHtml` and `writeWorkbook` put "No data" in place of an empty
  // list.
  if (skills.length === 0) return [];
  const header = ['Skill', 'Questions', 'Answered', 'Correct %', 'Level'];
  const levels = { mastered: 'Mastered', developing: 'Developing', 'needs-work': 'Needs work' };
  // A skill with answers but no marks keeps its count and leaves "Correct %" and "Level" empty.
  const rows = skills.map(({ skill, questions, timesAnswered, marked, pctCorrect, band }) => {
    return [skill, questions, timesAnswered, ...(marked === 0 ? ['', ''] : [pctCorrect, levels[band]])];
  });
  return [{ name: 'Skills', header, rows }];
}

/** A quiz that wasn't taken is no quiz with nothing right. */
function cellText(cell: GradebookCell | undefined): number | string {
  // The order matters: a score wins over both flags, and a cell that waits for a person and for
  // the AI says "Needs review". A score of 0 is a score and is shown.
  if (!cell) return '';
  if (!isNone(cell.scorePct)) return oneDecimal(cell.scorePct);
  return cell.needsReview ? 'Needs review' : cell.waitsOnAi ? 'Grading' : '';
}

function markText(
  answers: readonly Pick<RosterAnswer, 'questionId' | 'correct'>[],
  id: string,
): number | string {
  // Right gives 1 and wrong 0, so that a column can be added up. A question that wasn't answered
  // or has no mark yet gives an empty cell, which is not the same as wrong.
  const correct = answers.find(({ questionId }) => questionId === id)?.correct;
  return isNone(correct) ? '' : Number(correct);
}

function oneDecimal(value: number | null | undefined): number | string {
  // 66.666 becomes 666.66, rounds to 667 and gives 66.7.
  return isNone(value) ? '' : Math.round(value * 10) / 10;
}

function pct(value: number | null | undefined): string {
  // The value isn't rounded here, it is shown as the report gives it. 0 becomes "0%", and just a
  // missing value is empty.
  return isNone(value) ? '' : `${value}%`;
}

function isNone(value: unknown): value is null | undefined {
  // Asks for null and undefined alone, since 0 and `false` are real results that a test for falsy
  // values would lose.
  return value === null || value === undefined;
}
