// Reads the answers to quizzes in steps: of each attempt what was saved last, then what a teacher is told of the questions.
import { matchesQuery, type ResponsesQuery } from '#shared/responses/query-conditions.ts';
import { PASS_PCT, type QuestionSummary, type SkillSummary } from '#shared/responses/reports.ts';
import { keepAskedQuestions } from './asked-questions.ts';
import { type AssessmentAttempt, assessmentAttemptsOf, isOpinion, questionCountsOf } from './attempts.ts';
import { assessmentPersonKey } from './people.ts';
import {
  type PipelineContext,
  ProcessorPipeline,
  type ReadResult,
  type ResponseProcessor,
  type ResponseRow,
} from './pipeline.ts';
import { assessmentReduceLatest } from './revisions.ts';
import { percent, questionSummary } from './teacher-report.ts';

/** From here on, a skill counts as mastered, or as on its way. */
const MASTERED_PCT = 80;
const DEVELOPING_PCT = 50;

/**
 * The added fields are optional because the steps fill them one after the other: `attempts` comes
 * with the third, `questions` and `skills` with the last.
 */
export interface AssessmentRead extends ReadResult {
  attempts?: MarkedAttempt[];
  questions?: QuestionSummary[];
  skills?: SkillSummary[];
}

export interface ReadOptions {
  /** Only attempts that pass are read. */
  query?: ResponsesQuery | null;
  /** The texts of the quizzes' pages, by dataset. */
  pages?: ReadonlyMap<string, string>;
  log?: (line: string) => void;
}

export interface MarkedAttempt extends AssessmentAttempt {
  personKey: string;
  /** As it was stored. */
  data: Record<string, unknown>;
  /** None as long as somebody has to look at it: half of the marks say nothing. */
  markPct: number | null;
  passed: boolean | null;
}

/**
 * The order of the steps matters. The query is matched against what is left once each attempt is
 * reduced to its latest state, so an attempt whose earlier state matched but whose latest doesn't
 * is left out. Marking comes after both, and the teacher's report counts only the attempts that
 * got through.
 */
export function readDataset(
  dataset: PipelineContext['dataset'],
  rows: ResponseRow[],
  { query, pages = new Map(), log = () => {} }: ReadOptions = {},
): Promise<AssessmentRead> {
  const steps = [
    step('assessmentReduceLatest', 10, assessmentReduceLatest),
    step('matchingAttempts', 20, (result) => ({
      ...result,
      rows: result.rows.filter(({ data }) => matchesQuery(data, query)),
    })),
    step('assessmentAttempts', 30, (result) => {
      const attempts = markedAttempts(result);
      // This changes the attempts in place, and has to come after the marking: whether an attempt
      // is a poll or needs review is then decided by all its answers, and only the later counts
      // miss the dropped questions.
      keepAskedQuestions(attempts, pages);
      return { ...result, attempts };
    }),
    step('assessmentTeacherReport', 40, assessmentTeacherReport),
  ];
  const logger = { debug: log, warn: log, error: log, isLevelEnabled: () => false };
  return new ProcessorPipeline(steps, logger, 'assessment').run({ dataset }, { rows, meta: {} });
}

export function markedAttemptsOf(read: AssessmentRead | null): MarkedAttempt[] {
  return read?.attempts ?? [];
}

/**
 * Attempts and rows are paired by position, which holds because `assessmentAttemptsOf` maps each
 * row to one attempt and drops none.
 */
function markedAttempts(read: ReadResult): MarkedAttempt[] {
  return assessmentAttemptsOf(read).map((attempt, at) => {
    const { scorePct } = attempt;
    const { gradingPending } = attempt;
    // `every` is true for an empty list, so without the check of the length an attempt with no
    // answers would pass as a poll and never ask for review.
    const isPoll = attempt.responses.length > 0 && attempt.responses.every(isOpinion);
    const needsReview = attempt.needsReview || (scorePct === undefined && !gradingPending && !isPoll);
    // A score of 0 stays 0, as `??` replaces only an absent one. With 60 percent and an essay
    // still unmarked, the mark is null, and so is `passed`: neither a pass nor a fail.
    const markPct = needsReview || gradingPending ? null : (scorePct ?? null);
    return Object.assign(attempt, {
      personKey: assessmentPersonKey(attempt),
      data: read.rows[at]!.data,
      needsReview,
      markPct,
      passed: markPct === null ? null : markPct >= PASS_PCT,
    });
  });
}

function assessmentTeacherReport(result: AssessmentRead): AssessmentRead {
  const attempts = markedAttemptsOf(result);
  const questions = questionCountsOf(attempts).map(questionSummary);
  return { ...result, questions, skills: skillSummaries(attempts) };
}

/**
 * An answer counts once under each skill that it lists. The question's key holds the quiz too, so
 * that "q1" of two quizzes makes two questions.
 */
function skillSummaries(attempts: readonly AssessmentAttempt[]): SkillSummary[] {
  const answers = attempts.flatMap(({ datasetId, responses }) =>
    responses.flatMap(({ questionId, correct, skills = [] }) =>
      skills.map((skill) => ({ skill, correct, question: JSON.stringify([datasetId, questionId]) })),
    ),
  );
  return [...Map.groupBy(answers, ({ skill }) => skill)].map(([skill, given]) => {
    // Unmarked answers count as given but not towards the share: of 5 answers with 4 marked and 3
    // of them right, the share is 3 of 4, and 75 lies in the "developing" band.
    const marked = given.filter(({ correct }) => correct !== undefined);
    const pctCorrect = percent(marked.filter(({ correct }) => correct).length, marked.length);
    return {
      skill,
      timesAnswered: given.length,
      marked: marked.length,
      pctCorrect,
      questions: new Set(given.map(({ question }) => question)).size,
      band:
        pctCorrect >= MASTERED_PCT ? 'mastered' : pctCorrect >= DEVELOPING_PCT ? 'developing' : 'needs-work',
    };
  });
}

function step(name: string, order: number, process: (result: ReadResult) => ReadResult): ResponseProcessor {
  return { name, order, appliesTo: () => true, process: (_context, result) => process(result) };
}
