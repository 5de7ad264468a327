// What the auto-loop reads of a page's responses: how far the marking is, how the class has done, and how an analysis stands.
import type { AnalysisStatus } from '#shared/responses/analysis-runs.ts';
import type { RosterAnswer, RosterRow } from '#shared/responses/reports.ts';
import type { Translate } from '../../core/words/translate.ts';
import { askAnswers } from './ask-answers.ts';

/**
 * The two methods that read the roster reject when the request fails; a caller has to be ready for
 * that.
 */
export interface AutoLoopBridge {
  /** Never fails. */
  analysisStatus(runId: string): Promise<{ status: AnalysisStatus | 'unknown'; markdown?: string }>;
  /**
   * `total` counts the rows that have to do with grading, not all rows of the roster.
   */
  gradingProgress(): Promise<{ graded: number; total: number }>;
  /**
   * Figures that can't be told are left out, so that no average isn't taken for an average of 0.
   */
  readReceiptFigures(): Promise<{ submitted: number; avgPercent?: number; weakest?: string }>;
}

/** The service tells these where an AI marks answers, or where a row has no score of its own. */
type Row = Partial<Omit<RosterRow, 'perQuestion'>> & {
  percent?: number;
  perQuestion?: Partial<RosterAnswer & { gradingStatus: string }>[];
};

/**
 * `as const` keeps `include` a literal type where this is spread into the requests.
 */
const QUIETLY = { credentials: 'include', silent: true } as const;
/**
 * Typed as unknown values so that `includes` takes whatever the service sent, while `satisfies`
 * still checks the entries against `AnalysisStatus`.
 */
const STATUSES: readonly unknown[] = ['done', 'failed', 'running', 'queued'] satisfies AnalysisStatus[];

/** `base` is that of the page's responses. */
export function autoLoopBridge(base: string, t: Translate): AutoLoopBridge {
  // Asks anew at each call, test answers included and with a limit of 200. An answer without
  // `rows` counts as an empty roster.
  const roster = async (): Promise<Row[]> => {
    const given = { query: 'includeTest=true&limit=200', ...QUIETLY };
    const { rows } = await askAnswers(base, 'GET /assessment/roster', {}, given);
    return rows ?? [];
  };
  return {
    async analysisStatus(runId) {
      try {
        const run = await askAnswers(base, 'GET /analysis/runs/:run', { run: runId }, QUIETLY);
        // A status outside the list, such as `cancelled`, becomes `unknown`.
        const status = STATUSES.includes(run.status) ? run.status : 'unknown';
        // Spreading false adds nothing, so a markdown that isn't a text leaves no key behind.
        return { status, ...(typeof run.markdown === 'string' && { markdown: run.markdown }) };
      } catch {
        // A failed request is told like an unfamiliar status, which keeps the promise from
        // rejecting.
        return { status: 'unknown' };
      }
    },
    gradingProgress: async () => gradingOf(await roster()),
    async readReceiptFigures() {
      const rows = await roster();
      // A single NaN would make the whole sum NaN, so rows without a score go before adding up.
      const percents = rows.map(percentOf).filter((one) => Number.isFinite(one));
      const sum = percents.reduce((total, one) => total + one, 0);
      // When nobody missed a question both names are undefined, and `weakest` is left out below.
      const [q, count] = mostMissed(rows) ?? [];
      return {
        submitted: rows.length,
        ...(percents.length > 0 && { avgPercent: sum / percents.length }),
        ...(q && { weakest: t('autoLoop.stage3.result', { count, total: rows.length, q }) }),
      };
    },
  };
}

/**
 * A row counts in `total` if it is pending or any of its questions has a grading status. Pending
 * rows are thus part of the total, and what remains after taking them off is graded: 5 - 3 = 2.
 */
function gradingOf(rows: readonly Row[]): { graded: number; total: number } {
  const pending = rows.filter(({ gradingPending }) => gradingPending === true);
  const total = rows.filter(
    ({ gradingPending, perQuestion = [] }) =>
      gradingPending === true || perQuestion.some(({ gradingStatus }) => gradingStatus),
  ).length;
  return { graded: Math.max(0, total - pending.length), total };
}

/**
 * A scaled score is a share of 1, so 0.8 gives 80, and it goes before `percent`. NaN stands for no
 * score and must be filtered out by the caller.
 */
function percentOf({ scaledScore, percent }: Row): number {
  if (typeof scaledScore === 'number') return scaledScore * 100;
  return typeof percent === 'number' ? percent : Number.NaN;
}

/**
 * Only an explicit false is a miss; an answer without a verdict or without a question id is passed
 * over. The map keeps the order in which questions were first missed, and `>=` lets the earlier
 * one win a tie.
 */
function mostMissed(rows: readonly Row[]): [questionId: string, misses: number] | undefined {
  const misses = new Map<string, number>();
  for (const { questionId, correct } of rows.flatMap(({ perQuestion = [] }) => perQuestion)) {
    if (correct === false && questionId) misses.set(questionId, (misses.get(questionId) ?? 0) + 1);
  }
  return [...misses].reduce<[string, number] | undefined>(
    (most, one) => (most && most[1] >= one[1] ? most : one),
    undefined,
  );
}
