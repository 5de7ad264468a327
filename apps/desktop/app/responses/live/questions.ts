// The questions of a quiz or form, with how often each answer was given.
import { NO_ANSWER } from '#shared/responses/reports.ts';
import type { FieldFigures, ResponsesAnalytics } from '#shared/responses/routes.ts';
import {
  answerKeysByQuestion,
  fieldValues,
  type LiveRow,
  presentLabel,
  quizEntries,
  respondentName,
} from './read-answers.ts';

export interface LiveQuestion {
  id: string;
  text: string;
  /** "choice" for a plain form's. */
  kind: 'quiz' | 'choice';
  /** How many have answered it. */
  answered: number;
  /** Of a quiz whose answers are marked. */
  pctCorrect?: number;
  bars: LiveBar[];
  /** What a quiz's question offers now. */
  options?: readonly Option[];
}

export interface LiveBar {
  /** Names the answer: "B", "A, C", or the words themselves. */
  label: string;
  count: number;
  /** Of all answers, in percent. */
  pct: number;
  correct: boolean;
  /** What the option says, where that isn't the label. */
  text?: string;
}

interface Option {
  key: string;
  label: string;
}

/** A field of a form as its figures tell of it. */
export type LiveField = Pick<FieldFigures, 'name'> & Partial<FieldFigures> & { archived?: boolean };

const LONGEST_OPTION = 200;
const MOST_CHOICES = 8;
const LONGEST_CHOICE = 60;
const CHOICE_TYPES = new Set([
  ...['radio', 'select', 'select-one', 'select-multiple', 'checkbox', 'choice', 'multiple-choice', 'multi'],
  ...['multiselect', 'dropdown', 'boolean', 'bool', 'yesno', 'rating', 'scale'],
]);
const NUMBER_TYPES = new Set(['number', 'integer', 'range']);
/** What tells who somebody is, and isn't there to be counted. */
const IDENTITY =
  /^(?:your|user|full|first|last|family|given|student|pupil|nick|display|[_\s-])*name$|e-?mail|^mail$|phone|^tel$|address|birth/i;

export function optionText(label: string, options: readonly Option[] | undefined): string | undefined {
  if (!options?.length || label === NO_ANSWER) return undefined;
  const words = new Map(options.map((option) => [String(option.key), String(option.label)]));
  const keys = words.has(label) ? [label] : label.split(', ');
  if (!keys.every((key) => words.has(key))) return undefined;
  const text = keys
    .map((key) => words.get(key))
    .join(', ')
    .trim()
    .slice(0, LONGEST_OPTION);
  return text && text !== label ? text : undefined;
}

/** `total` counts the answers to the whole form. */
export function isChoiceField(field: LiveField, total: number): boolean {
  const { name, archived, distribution } = field;
  if (archived || IDENTITY.test(name) || !distribution?.length) return false;
  const type = String(field.type ?? '').toLowerCase();
  if (CHOICE_TYPES.has(type)) return true;
  if (NUMBER_TYPES.has(type) || distribution.length > MOST_CHOICES) return false;
  if (distribution.some(({ value }) => String(value).length > LONGEST_CHOICE)) return false;
  return total >= 2 && distribution.length < total;
}

export function questionsFrom(analytics: ResponsesAnalytics | null, rows: readonly LiveRow[]): LiveQuestion[] {
  const asked = analytics?.assessment?.questions ?? [];
  if (asked.length > 0) {
    const keys = answerKeysByQuestion(
      rows,
      new Map(asked.map(({ questionId, options }) => [questionId, options])),
    );
    return asked.map(({ questionId: id, question, answers, options, timesAnswered, pctCorrect, marked }) => {
      const given = (answers ?? []).map(({ answer, count, pct, correct }) => ({
        label: String(answer),
        count: whole(count),
        pct: share(pct),
        correct: correct === true,
      }));
      // The right answer shows, too, when nobody has chosen it.
      const missing = [...(keys.get(id) ?? [])].filter((label) => !given.some((bar) => bar.label === label));
      const bars = [...given, ...missing.map((label) => ({ label, count: 0, pct: 0, correct: true }))]
        .map((bar) => ({ ...bar, text: optionText(bar.label, options) }))
        .sort((a, b) => b.count - a.count || Number(b.correct) - Number(a.correct));
      const answered = whole(timesAnswered);
      return {
        id,
        text: question || id,
        kind: 'quiz',
        answered,
        ...(marked !== 0 && { pctCorrect: share(pctCorrect) }),
        bars,
        options,
      };
    });
  }
  const total = whole(analytics?.submissions?.total);
  return (analytics?.fields ?? [])
    .filter((field) => isChoiceField(field, total))
    .map(({ name, label, distribution }) => {
      const bars = distribution
        .map(({ value, count, percent }) => ({
          label: String(value),
          count: whole(count),
          pct: share(percent),
          correct: false,
        }))
        .sort((a, b) => b.count - a.count);
      const answered = bars.reduce((sum, { count }) => sum + count, 0);
      return { id: name, text: label || name, kind: 'choice', answered, bars };
    });
}

/** Who has given which answer: by question and label, each person once, in the order of the rows. */
export type NamesByAnswer = Map<string, Map<string, string[]>>;

export function namesByAnswer(rows: readonly LiveRow[], questions: readonly LiveQuestion[]): NamesByAnswer {
  const names: NamesByAnswer = new Map();
  const add = (question: string, label: string, name: string): void => {
    const answers = names.get(question) ?? new Map<string, string[]>();
    const given = answers.get(label) ?? [];
    if (!given.includes(name)) given.push(name);
    names.set(question, answers.set(label, given));
  };
  const present = new Map(questions.map(({ id, options }) => [id, options]));
  const choices = questions.filter(({ kind }) => kind === 'choice');
  for (const row of rows) {
    const name = respondentName(row);
    if (!name) continue;
    if (Array.isArray(row.data?.responses)) {
      for (const entry of quizEntries(row))
        add(entry.questionId, presentLabel(entry.userAnswers, entry, present), name);
    } else {
      for (const { id } of choices) for (const value of fieldValues(row, id)) add(id, value, name);
    }
  }
  return names;
}

function whole(count: unknown): number {
  return typeof count === 'number' && count > 0 ? Math.trunc(count) : 0;
}

function share(pct: unknown): number {
  return typeof pct === 'number' && pct > 0 ? Math.min(100, Math.round(pct)) : 0;
}
