// The attempts at a quiz, as its page has saved them. Pages of every age write them, so each value is made sure of: what doesn't fit
// counts as absent, and no attempt is left out for it.

import type { AnswerOption, QuestionResponse } from '#shared/page/capture/assessment-entry.ts';
import { presentAnswers } from '#shared/responses/present-answers.ts';
import { NO_ANSWER } from '#shared/responses/reports.ts';
import { isRecord } from '#shared/values/is-record.ts';
import type { AttemptRow } from './people.ts';
import type { ReadResult, ResponseRow } from './pipeline.ts';
import { coerceJsonStringArray } from './string-lists.ts';
import { type QuestionCounts, scorePctOf } from './teacher-report.ts';

export interface AssessmentAttempt extends AttemptRow {
  datasetId: string;
  assessmentId: string;
  /** When it was stored. */
  at: Date;
  /** The service knows who answered, by a class's list or their address; otherwise the name is what somebody typed. */
  isVerified: boolean;
  /** In seconds; absent when the page didn't tell. */
  seconds?: number;
  score?: number;
  maxScore?: number;
  scorePct?: number;
  /** Somebody has to mark an answer. */
  needsReview: boolean;
  /** An AI is marking one. */
  gradingPending: boolean;
  grades: NonNullable<ResponseRow['grades']>;
  responses: QuestionResponse[];
}

export function assessmentAttemptsOf(read: ReadResult | null): AssessmentAttempt[] {
  return (read?.rows ?? []).map(attemptOf);
}

/** Of each question, in the order in which the attempts first tell of it. Two quizzes may each have a "q1". */
export function questionCountsOf(attempts: readonly AssessmentAttempt[]): QuestionCounts[] {
  const questions = new Map<string, QuestionCounts>();
  const present = presentOptionsOf(attempts);
  for (const { datasetId, responses } of attempts) {
    for (const { questionId, question, skills = [], correct, answerOptions = [], userAnswers } of responses) {
      const id = JSON.stringify([datasetId, questionId]);
      const counts = questions.get(id) ?? {
        datasetId,
        questionId,
        question,
        skills,
        timesAnswered: 0,
        graded: 0,
        correct: 0,
        answers: new Map(),
        options: new Map(present.get(id)?.options.map(({ key, label }) => [key, label])),
      };
      questions.set(id, counts);
      counts.timesAnswered++;
      if (correct !== undefined) counts.graded++;
      if (correct) counts.correct++;
      const answer = answerText(presentAnswers(userAnswers, answerOptions, present.get(id)?.options));
      const given = counts.answers.get(answer) ?? { count: 0, correct: 0, wrong: 0 };
      given.count++;
      if (correct) given.correct++;
      if (correct === false) given.wrong++;
      counts.answers.set(answer, given);
    }
  }
  return [...questions.values()];
}

/** What each question offered in its latest attempt that tells of it. */
function presentOptionsOf(attempts: readonly AssessmentAttempt[]) {
  const present = new Map<string, { at: number; options: readonly AnswerOption[] }>();
  for (const { datasetId, at, responses } of attempts) {
    for (const { questionId, answerOptions } of responses) {
      if (!answerOptions?.length) continue;
      const id = JSON.stringify([datasetId, questionId]);
      const known = present.get(id);
      if (!known || at.getTime() > known.at) present.set(id, { at: at.getTime(), options: answerOptions });
    }
  }
  return present;
}

/** "A, C" for several keys. */
export function answerText(answers: readonly string[]): string {
  return answers.join(', ') || NO_ANSWER;
}

function attemptOf({ id, data, datasetId, createdAt, grades = {}, ...row }: ResponseRow): AssessmentAttempt {
  const responses = listOf(data.responses).flatMap((one, at) => (isRecord(one) ? [responseOf(one, at)] : []));
  const unmarked = responses.filter(({ correct }) => correct === undefined);
  const isPending = ({ questionId }: QuestionResponse) =>
    Object.hasOwn(grades, questionId) && grades[questionId]!.gradingStatus === 'pending';
  const points = withoutOpinions(data, responses);
  const seconds = (Date.parse(text(data.submittedAtUtc)) - Date.parse(text(data.startedAtUtc))) / 1000;
  return {
    rowId: id,
    datasetId,
    at: createdAt,
    isVerified: Boolean(row.identityMethod),
    responses,
    name: text(data.userFullName) || (row.submitterUserDisplayName ?? ''),
    submitter: row.submitterUserId ?? row.submitterCookieId ?? '',
    attemptId: text(data.attemptId),
    assessmentId: text(data.assessmentId),
    ...(seconds >= 0 && { seconds }),
    ...pick({ score: points.score, maxScore: points.maxScore, scorePct: scorePctOf(points) }, isNumber),
    grades,
    gradingPending: unmarked.some(isPending),
    needsReview: unmarked.some((response) => !isPending(response) && !isOpinion(response)),
  };
}

/** "Was this hard for you?": where no option is the right one, there is nothing to mark. */
export function isOpinion({ correct, answerKeys = [], answerOptions = [] }: QuestionResponse): boolean {
  return correct === undefined && answerKeys.length === 0 && answerOptions.length > 0;
}

/** Many a page counts a point for each of them that nobody can get. */
function withoutOpinions(
  data: ResponseRow['data'],
  responses: readonly QuestionResponse[],
): ResponseRow['data'] {
  const opinions = responses.filter(isOpinion);
  const most = (some: readonly QuestionResponse[]) => some.reduce((sum, { maxScore = 0 }) => sum + maxScore, 0);
  if (opinions.length === 0 || data.maxScore !== most(responses)) return data;
  return { score: data.score, maxScore: most(responses) - most(opinions) };
}

function responseOf(given: Record<string, unknown>, at: number): QuestionResponse {
  if (isWellFormed(given)) return given;
  const questionId = text(given.questionId) || `q${at + 1}`;
  const { correct } = given;
  return {
    questionId,
    question: text(given.question) || questionId,
    userAnswers: texts(given.userAnswers),
    answerKeys: texts(given.answerKeys),
    answerOptions: listOf(given.answerOptions).flatMap((option): AnswerOption[] => {
      if (!isRecord(option) || !text(option.key)) return [];
      return [{ key: text(option.key), label: text(option.label) || text(option.key) }];
    }),
    skills: texts(given.skills),
    ...(typeof correct === 'boolean' && { correct }),
    ...pick({ score: given.score, maxScore: given.maxScore }, isNumber),
  };
}

/** Nearly all are, and of many thousands none is copied. */
function isWellFormed(given: Record<string, unknown>): given is Record<string, unknown> & QuestionResponse {
  const { questionId, question, userAnswers, answerKeys, answerOptions, skills, correct, score, maxScore } =
    given;
  return (
    isTidy(questionId) &&
    isTidy(question) &&
    areTidy(userAnswers) &&
    areTidy(answerKeys) &&
    (skills === undefined || areTidy(skills)) &&
    (answerOptions === undefined || (Array.isArray(answerOptions) && answerOptions.every(isOption))) &&
    (correct === undefined || typeof correct === 'boolean') &&
    (score === undefined || isNumber(score)) &&
    (maxScore === undefined || isNumber(maxScore))
  );
}

function isTidy(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.trim() === value;
}

function areTidy(value: unknown): value is string[] {
  return Array.isArray(value) && value.every(isTidy);
}

function isOption(option: unknown): option is AnswerOption {
  return isRecord(option) && isTidy(option.key) && isTidy(option.label);
}

function pick<Key extends string, Kept>(
  values: Record<Key, unknown>,
  isKept: (value: unknown) => value is Kept,
): Partial<Record<Key, Kept>> {
  return Object.fromEntries(Object.entries(values).filter(([, value]) => isKept(value))) as Partial<
    Record<Key, Kept>
  >;
}

function isNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

function text(value: unknown): string {
  return typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : '';
}

/** One value stands for a list of one, and a list may have been saved as text. */
function listOf(value: unknown): unknown[] {
  const list = coerceJsonStringArray(value);
  return Array.isArray(list) ? list : list === undefined || list === null ? [] : [list];
}

function texts(value: unknown): string[] {
  return listOf(value).map(text).filter(Boolean);
}
