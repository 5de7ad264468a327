// Teachers mark answers in own words, and ask the panel about one once more.

import type { GradedMeanwhile, GradeRequest, RegradeAnswer, TeacherGrade } from '#shared/responses/grading.ts';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import type { GradingRoutes } from '#shared/responses/routes.ts';
import { listIn } from '#shared/values/given.ts';
import type { AskedKind } from '../../../desktop/main/data/responses/responses-service.ts';
import type { Person } from '../../accounts/people.ts';
import { decides } from '../../datasets/dataset-book.ts';
import { lastingId } from '../../datasets/dataset-people.ts';
import { type Area, type PersonsCall, type RoutesFor, signedIn } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { type AnalysedScope, inAllScopes, readSets, scopeOf } from '../analysis/analysed-answers.ts';
import { followedMarks, keepMark, markKey, marksOf } from './kept-marks.ts';
import { isOpen, responsesIn } from './marked-answers.ts';
import { PANEL_MS } from './panel.ts';

/**
 * Answers two requests about a single answer: one keeps the points a teacher gives, the other
 * notes that the panel was asked again. Both run only for somebody signed in whose scope could be
 * found. Each then looks for the row within that scope and checks the right to mark before it
 * writes. The rows themselves stay as they are: what changes is a mark kept beside them, found by
 * row and question.
 */
const LONGEST_NOTE = 5000;
const NOT_YOURS = 'You can’t mark these answers';

export function gradingArea(): Area {
  const routesOf = (type: AskedKind): RoutesFor<GradingRoutes> => {
    const inScope = <Answer>(answer: (scope: AnalysedScope, call: PersonsCall) => Answer | Promise<Answer>) =>
      signedIn(async (call) => {
        const scope = await scopeOf(type, call);
        return scope ? answer(scope, call) : refusal(403, NOT_YOURS);
      });
    return {
      'POST /grade': inScope(grade),
      'POST /assessment/regrade': inScope(regrade),
    };
  };
  return {
    routes: inAllScopes(routesOf),
    belongings: (workspace) => [followedMarks(workspace)],
  };
}

/**
 * Checks go from the answer to the person to the points to the grade already there, and nothing is
 * kept until all have passed.
 */
async function grade(
  scope: AnalysedScope,
  { json, person }: PersonsCall,
): Promise<{ success: boolean } | Response> {
  const { rowId, questionId, dims, note, was } = (await json()) as Partial<GradeRequest>;
  const found = await rowIn(scope, rowId);
  const criteria = found?.row.grades?.[String(questionId)]?.criteria;
  if (!found || !criteria) return refusal(404, 'There is no such answer');
  if (!mayMark(person, scope, found.dataset)) return refusal(403, NOT_YOURS);
  // Goes through the criteria of the answer, not the points sent. Unknown names are therefore
  // ignored, and a criterion left out becomes null and refuses the whole grade. With a top of 3, 4
  // is refused, and 2.5 passes only where no levels are listed.
  const given = criteria.map(({ name, of, levels }) => {
    const earned = (Array.isArray(dims) ? dims : []).find((one) => one?.name === name)?.earned;
    const isAllowed = typeof earned === 'number' && earned >= 0 && earned <= of;
    return isAllowed && (!levels || levels.includes(earned)) ? { name, earned } : null;
  });
  if (given.includes(null)) return refusal(400, 'These points can’t be given');
  const teacher: TeacherGrade = {
    dims: given.filter((one) => one !== null),
    note: String(note ?? '').slice(0, LONGEST_NOTE),
  };
  const key = markKey(String(rowId), String(questionId));
  // There is no `await` between this and `keepMark`, so no other request can change the grade
  // between comparing and writing.
  const now = marksOf(scope.workspace).marks.get(key)?.teacher ?? null;
  // Whoever saves the same grade again may not have heard that the first time went well.
  if (was !== undefined && !isSameGrade(now, was) && !isSameGrade(now, teacher)) {
    const answer: GradedMeanwhile = { teacher: now };
    return Response.json(
      { statusCode: 409, message: 'It has another grade by now', ...answer },
      { status: 409 },
    );
  }
  keepMark(scope.workspace, key, { teacher });
  return { success: true };
}

/**
 * The order of the points doesn't matter, and a missing note equals an empty one. Notes are cut as
 * they are when kept, or a longer one would never equal its stored self.
 */
function isSameGrade(one: TeacherGrade | null, other: TeacherGrade | null): boolean {
  const said = (grade: TeacherGrade | null) =>
    grade && [
      String(grade.note ?? '').slice(0, LONGEST_NOTE),
      ...listIn(grade.dims)
        .map((dim) => `${Object(dim).name} ${Object(dim).earned}`)
        .sort(),
    ];
  return JSON.stringify(said(one)) === JSON.stringify(said(other));
}

/**
 * An unknown row or question is an ordinary outcome here, not a refusal as in `grade`.
 */
async function regrade(scope: AnalysedScope, { json, person }: PersonsCall): Promise<RegradeAnswer | Response> {
  const { rowId, questionId } = (await json()) as Partial<GradeRequest>;
  const found = await rowIn(scope, rowId);
  const response = found && responsesIn(found.row).find((one) => one.questionId === questionId);
  if (!found || !response) return { outcome: 'no-row' };
  const { row, dataset } = found;
  if (!mayMark(person, scope, dataset)) return refusal(403, NOT_YOURS);
  if (!isOpen(response)) return { outcome: 'nothing-to-do' };
  const key = markKey(row.id, String(questionId));
  // The wait runs from handing in or from the last asking, whichever is later, so a fresh answer
  // counts as queued already.
  const since = Math.max(row.at, marksOf(scope.workspace).marks.get(key)?.askedAgainAt ?? 0);
  if (Date.now() - since < PANEL_MS) return { outcome: 'already-queued' };
  // Only the time is passed on. `keepMark` merges it into the mark, so a teacher's grade stays.
  keepMark(scope.workspace, key, { askedAgainAt: Date.now() });
  return { outcome: 'queued' };
}

/** Marks count for all who read the answers. */
function mayMark({ id }: Person, { workspace }: AnalysedScope, dataset: string): boolean {
  return decides(id, workspace, lastingId(workspace, dataset));
}

/**
 * Searches only the sets of this scope, so the id of a row elsewhere finds nothing.
 */
async function rowIn(
  scope: AnalysedScope,
  rowId: unknown,
): Promise<{ row: DatasetRow; dataset: string } | undefined> {
  for (const { id: dataset, rows } of await readSets(scope)) {
    const row = rows.find(({ id }) => id === rowId);
    if (row) return { row, dataset };
  }
  return undefined;
}
