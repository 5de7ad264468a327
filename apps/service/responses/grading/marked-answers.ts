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
  const questionOf = questionsIn(rows);
  const marked = rows.map((row) => markedRow(row, questionOf, marks, now));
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

interface Question {
  isOpen: boolean;
  rubric: unknown;
  maxScore: unknown;
}

/**
 * What a question asks for. Each answer says so of itself, as the quiz's page has it, and anybody may have changed that: what most have
 * sent counts, and in a class that has tickets nobody else's. A question with other words is another one, but not by the word of one
 * person alone. Nor is there a question that one person alone has had, unless the quiz asks everybody something else: what is said there
 * is for the panel.
 */
function questionsIn(rows: readonly DatasetRow[]): (response: Given) => Question {
  const ofClass = rows.filter(({ from }) => from?.identityMethod === 'ROSTER');
  const sent = (ofClass.length > 0 ? ofClass : rows).flatMap((row) => {
    const by = row.from?.displayName ?? row.from?.userId ?? row.id;
    return responsesIn(row).map((response) => ({ by, response }));
  });
  const wordsOf = ({ questionId, question }: Given) => JSON.stringify([questionId, question]);
  const byId = Map.groupBy(sent, ({ response }) => response.questionId);
  const byWords = Map.groupBy(sent, ({ response }) => wordsOf(response));
  const isSameForAll = asksAllTheSame(sent.map(({ by, response }) => [by, response.questionId]));
  const known = new Map<unknown, Question>();
  return (response) => {
    const words = wordsOf(response);
    const same = known.get(words);
    if (same) return same;
    const alike = byWords.get(words) ?? [];
    const isShared = new Set(alike.map(({ by }) => by)).size > 1;
    const all = isShared ? alike : (byId.get(response.questionId) ?? []);
    // Whoever answers often has one voice.
    const voices = [...new Map(all.map(({ by, response: one }) => [by, one] as const)).values()];
    const question = {
      isOpen: voices.length > 1 ? voices.filter(isOpen).length * 2 >= voices.length : isSameForAll,
      rubric: mostSent(voices.flatMap(({ rubricBasedGradingCriteria: rubric }) => (rubric ? [rubric] : []))),
      maxScore: mostSent(voices.map(({ maxScore }) => maxScore)),
    };
    known.set(words, question);
    return question;
  };
}

/** Whether most people have had nothing but what most have had. */
function asksAllTheSame(sent: readonly (readonly [by: string, question: unknown])[]): boolean {
  const people = Map.groupBy(sent, ([by]) => by);
  const isMost = (count: number) => count * 2 > people.size;
  const askedOf = Map.groupBy(sent, ([, question]) => question);
  const usual = new Set(
    [...askedOf].flatMap(([question, all]) => (isMost(new Set(all.map(([by]) => by)).size) ? [question] : [])),
  );
  const hadThese = [...people.values()].filter((all) => all.every(([, question]) => usual.has(question)));
  return people.size > 1 && isMost(hadThese.length);
}

function mostSent(values: readonly unknown[]): unknown {
  const alike = [...Map.groupBy(values, (value) => JSON.stringify(value)).values()];
  return alike.sort((a, b) => b.length - a.length)[0]?.[0];
}

function markedRow(
  row: DatasetRow,
  questionOf: (response: Given) => Question,
  marks: ReadonlyMap<string, KeptMark>,
  now: number,
): DatasetRow {
  const responses = responsesIn(row);
  const isForPanel = (response: Given) => isOpen(response) || questionOf(response).isOpen;
  if (!responses.some(isForPanel)) return row;
  const grades: [string, AnswerGrading][] = [];
  const marked = responses.map((response) => {
    if (!isForPanel(response)) return response;
    const questionId = String(response.questionId);
    const { correct, score, ...sent } = response;
    const answer = isOpen(response) ? sent : { ...sent, answerKeys: [], answerOptions: [] };
    const { rubric, maxScore } = questionOf(response);
    const kept = marks.get(markKey(row.id, questionId)) ?? {};
    const given = Number(maxScore);
    const most = given > 0 && Number.isFinite(given) ? given : 1;
    const criteria = criteriaOf(rubric, String(response.question ?? ''), most);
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
