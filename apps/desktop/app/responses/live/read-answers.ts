// Reads who has answered what out of the stored answers. Pages of every kind have written them, and anybody may have sent
// them: whatever doesn't fit counts as absent.
import type { AnswerOption } from '#shared/page/capture/assessment-entry.ts';
import { presentAnswers } from '#shared/responses/present-answers.ts';
import { NO_ANSWER } from '#shared/responses/reports.ts';
import type { FormSubmission } from '#shared/responses/submission.ts';

/** An answer as the responses routes list it; a class and a signed-in person have left their names beside it. */
export interface LiveRow extends Partial<FormSubmission> {
  id: string;
  respondent?: { displayName?: string | null } | null;
  studentName?: string | null;
  student?: { name?: string | null } | null;
}

export interface FeedItem {
  id: string;
  name: string | null;
  /** In milliseconds. */
  at: number | null;
  score: { got: number; max: number } | null;
}

const LONGEST_NAME = 60;
const MOST_ON_FEED = 60;

/** Fields in which people give their names, the surest first. */
const NAME_KEYS = [
  ...['userFullName', 'full_name', 'fullName', 'your_name', 'yourName', 'student_name', 'studentName'],
  ...['display_name', 'displayName', 'name', 'first_name', 'firstName', 'nickname'],
];

export function respondentName(row: LiveRow): string | null {
  const data = recordOf(row.data);
  const responses = recordOf(data.responses);
  const names = [
    ...[row.respondent?.displayName, row.studentName, row.student?.name, row.submitterUserDisplayName],
    ...NAME_KEYS.map((key) => own(data, key)),
    ...NAME_KEYS.map((key) => own(responses, key)),
  ];
  const name = names.find((one): one is string => typeof one === 'string' && one.trim() !== '');
  return name ? [...name.trim()].slice(0, LONGEST_NAME).join('') : null;
}

export function feedItem(row: LiveRow): FeedItem {
  const { score, maxScore } = recordOf(row.data);
  const at = row.submittedAt ? new Date(row.submittedAt).getTime() : Number.NaN;
  const isScored = isNumber(score) && isNumber(maxScore) && maxScore > 0;
  return {
    id: row.id,
    name: respondentName(row),
    at: Number.isNaN(at) ? null : at,
    score: isScored ? { got: score, max: maxScore } : null,
  };
}

/** The latest come first. */
export function feedFrom(rows: readonly LiveRow[]): FeedItem[] {
  return rows
    .map(feedItem)
    .sort((a, b) => (b.at ?? 0) - (a.at ?? 0))
    .slice(0, MOST_ON_FEED);
}

/** What has come since the feed was read last. Nothing is new in the first one. */
export function arrivedIds(before: readonly FeedItem[] | null, now: readonly FeedItem[]): string[] {
  const known = new Set(before?.map(({ id }) => id));
  return before ? now.flatMap(({ id }) => (known.has(id) ? [] : id)) : [];
}

/** What names an answer: its key, or the keys of all that was chosen. */
export function answerLabel(answer: unknown): string {
  return valuesOf(answer).join(', ') || NO_ANSWER;
}

/** By question. */
export type PresentOptions = ReadonlyMap<string, readonly AnswerOption[] | undefined>;

/** The same for an answer that may have been given before the question's options changed. */
export function presentLabel(
  answer: unknown,
  { questionId, answerOptions }: QuizEntry,
  present: PresentOptions,
): string {
  const own = Array.isArray(answerOptions) ? answerOptions.filter(isOption) : [];
  return answerLabel(presentAnswers(valuesOf(answer), own, present.get(questionId)));
}

/** The right answers of each question, as their labels. */
export function answerKeysByQuestion(
  rows: readonly LiveRow[],
  present: PresentOptions = new Map(),
): Map<string, Set<string>> {
  const keys = new Map<string, Set<string>>();
  for (const entry of rows.flatMap(quizEntries)) {
    const { questionId, answerKeys } = entry;
    const label = presentLabel(answerKeys, entry, present);
    if (label !== NO_ANSWER) keys.set(questionId, (keys.get(questionId) ?? new Set()).add(label));
  }
  return keys;
}

export interface QuizEntry {
  questionId: string;
  answerKeys?: unknown;
  userAnswers?: unknown;
  answerOptions?: unknown;
}

/** Of one answer to a quiz; none for a plain form's. */
export function quizEntries({ data }: LiveRow): QuizEntry[] {
  const { responses } = recordOf(data);
  if (!Array.isArray(responses)) return [];
  return responses.filter((entry): entry is QuizEntry => typeof recordOf(entry).questionId === 'string');
}

/** What a form's field was filled with, each choice of several for itself. */
export function fieldValues({ data }: LiveRow, field: string): string[] {
  const record = recordOf(data);
  return valuesOf(own(record, field) ?? own(recordOf(record.responses), field));
}

/** The values that the figures count, too: texts, numbers, and yes or no. */
function valuesOf(answer: unknown): string[] {
  return (Array.isArray(answer) ? answer : [answer]).flatMap((one) => {
    const text = /^(?:string|number|boolean)$/.test(typeof one) ? String(one).trim() : '';
    return text ? text.slice(0, 200) : [];
  });
}

function own(record: Record<string, unknown>, key: string): unknown {
  return Object.hasOwn(record, key) ? record[key] : undefined;
}

function recordOf(value: unknown): Record<string, unknown> {
  const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value);
  return isRecord ? (value as Record<string, unknown>) : {};
}

function isOption(value: unknown): value is AnswerOption {
  const { key, label } = recordOf(value);
  return typeof key === 'string' && typeof label === 'string';
}

function isNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}
