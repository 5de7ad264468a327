// The answers to quizzes as they are marked: what was written in own words has the panel's verdict, or the teacher's, which is the
// last word. What an answer says about its own marks there counts for nothing.
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { AnswerGrading, CriterionMark } from '#shared/responses/grading.ts';
import type { DatasetRow, PageDataset } from '#shared/responses/page-forms.ts';
import { PASS_PCT } from '#shared/responses/reports.ts';
import { listIn } from '#shared/values/given.ts';
import type { LocalDatasets } from '../../../desktop/main/data/local-datasets.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';
import { type KeptMark, markKey, marksOf } from './kept-marks.ts';
import { criteriaOf, PANEL_MS, panelMarks } from './panel.ts';

type Given = Record<string, unknown>;

interface Marked {
  rows: readonly DatasetRow[];
  /** What it was made of. */
  count: number;
  version: number;
  isPending: boolean;
}

const made = new WeakMap<readonly DatasetRow[], Marked>();

/** The same list again as long as nothing has changed. */
export function markedSet<Set extends PageDataset>(workspace: Workspace, set: Set, now = Date.now()): Set {
  if (set.contract !== ASSESSMENT_ENTRY_CONTRACT) return set;
  const { marks, version } = marksOf(workspace);
  const { rows } = set;
  const known = made.get(rows);
  if (known && !known.isPending && known.count === rows.length && known.version === version) {
    return { ...set, rows: known.rows };
  }
  const rubrics = rubricsIn(rows);
  const marked = rows.map((row) => markedRow(row, rubrics, marks, now));
  const isPending = marked.some(({ grades = {} }) =>
    Object.values(grades).some(({ gradingStatus }) => gradingStatus === 'pending'),
  );
  made.set(rows, { rows: marked, count: rows.length, version, isPending });
  return { ...set, rows: marked };
}

/** These answers with the marks that count, for whoever reports on them. */
export function markedAnswers<Answers extends Pick<LocalDatasets, 'forPage'>>(
  workspace: Workspace,
  answers: Answers,
): Answers {
  const forPage = async (page: string) => (await answers.forPage(page)).map((set) => markedSet(workspace, set));
  return { ...answers, forPage };
}

export function isOpen({ answerKeys, answerOptions }: Given): boolean {
  return listIn(answerKeys).length === 0 && listIn(answerOptions).length === 0;
}

export function responsesIn({ data }: DatasetRow): Given[] {
  return listIn(data?.responses).filter((one): one is Given => typeof one === 'object' && one !== null);
}

/** By question. The quiz's page sends its rubric along, and the first one stays: nobody hands in another with their answer. */
function rubricsIn(rows: readonly DatasetRow[]): Map<unknown, unknown> {
  const rubrics = new Map<unknown, unknown>();
  for (const { questionId, rubricBasedGradingCriteria: rubric } of rows.flatMap(responsesIn)) {
    if (rubric && !rubrics.has(questionId)) rubrics.set(questionId, rubric);
  }
  return rubrics;
}

function markedRow(
  row: DatasetRow,
  rubrics: Map<unknown, unknown>,
  marks: ReadonlyMap<string, KeptMark>,
  now: number,
): DatasetRow {
  const responses = responsesIn(row);
  if (!responses.some(isOpen)) return row;
  const grades: [string, AnswerGrading][] = [];
  const marked = responses.map((response) => {
    if (!isOpen(response)) return response;
    const questionId = String(response.questionId);
    const { correct, score, ...answer } = response;
    const kept = marks.get(markKey(row.id, questionId)) ?? {};
    const given = Number(response.maxScore);
    const most = given > 0 && Number.isFinite(given) ? given : 1;
    const criteria = criteriaOf(rubrics.get(response.questionId), String(response.question ?? ''), most);
    const text = listIn(response.userAnswers).join(' ');
    const isPending = now - Math.max(row.at, kept.askedAgainAt ?? 0) < PANEL_MS;
    const panel: AnswerGrading = isPending
      ? { gradingStatus: 'pending', criteria, seats: [], failedSeats: [], partial: false }
      : panelMarks({ rowId: row.id, text, criteria, isAgain: kept.askedAgainAt !== undefined });
    grades.push([questionId, { ...panel, ...(kept.teacher && { teacher: kept.teacher }) }]);
    return { ...answer, ...verdictOf(kept.teacher?.dims ?? panel.criteria, criteria) };
  });
  const points = (name: 'score' | 'maxScore') =>
    marked.reduce((sum, response: Given) => sum + (Number(response[name]) || 0), 0);
  const [score, maxScore] = [points('score'), points('maxScore')];
  const data = {
    ...row.data,
    responses: marked,
    score,
    maxScore,
    scaledScore: maxScore > 0 ? score / maxScore : 0,
  };
  return { ...row, data, grades: Object.fromEntries(grades) };
}

/** Right from the pass mark on; nothing is said while a criterion has no points. */
function verdictOf(
  given: readonly (CriterionMark | AnswerGrading['criteria'][number])[],
  criteria: AnswerGrading['criteria'],
): Given {
  const maxScore = criteria.reduce((sum, { of }) => sum + of, 0);
  if (given.some(({ earned }) => earned === null)) return { maxScore };
  const score = given.reduce((sum, { earned }) => sum + earned!, 0);
  return { score, maxScore, correct: score * 100 >= PASS_PCT * maxScore };
}
