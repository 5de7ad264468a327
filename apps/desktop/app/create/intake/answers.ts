// What a person has answered before something is built, as words: for the request, and for the summary that they confirm.
import type { IntakeAnswers, IntakeQuestion } from '#shared/service/intake.ts';

/** The option behind which the person types an answer of their own. */
export const OTHER_ID = '__other__';

type GivenAnswers = Partial<Omit<IntakeAnswers, 'features' | 'widgets'>>;

export interface SummaryRow {
  /** The question's id, or "__language__", "__forms__" or "__extras__". */
  id: string;
  label: string;
  question: string;
  multi: boolean;
  value: string;
  values: string[];
  /** How many options were not picked. */
  more: number;
}

export interface SummaryInput {
  questions: readonly IntakeQuestion[];
  /** Those that the person answers on the summary itself. */
  askedIds?: readonly string[];
  answers: GivenAnswers;
  otherId?: string;
  /** Rows that stay without an answer. */
  keep?: readonly string[];
  language?: string;
  languageLabel?: string;
  forms?: readonly string[];
  formsLabel?: string;
  extras?: readonly string[];
  extrasOffered?: number;
  extrasLabel?: string;
}

const NO_ANSWER = '—';
const BETWEEN = ' · ';

export function answerParts(question: IntakeQuestion, given: GivenAnswers, otherId = OTHER_ID): string[] {
  const { id, options } = question;
  const picks = picksOf(question, given);
  const labels = picks
    .filter((pick) => pick !== otherId)
    .flatMap((pick) => options.find((option) => option.id === pick)?.label ?? []);
  const typed = [picks.includes(otherId) ? given.otherAnswers?.[id] : '', given.freeAnswers?.[id]];
  return [...labels, ...typed.flatMap((text) => text?.trim() || [])];
}

/** Null without an answer. */
export function answerText(question: IntakeQuestion, given: GivenAnswers, otherId = OTHER_ID): string | null {
  return answerParts(question, given, otherId).join(', ') || null;
}

export function summaryRows(input: SummaryInput): SummaryRow[] {
  const { answers, otherId, askedIds = [], keep = [], extras = [], extrasOffered = 0 } = input;
  const rows = input.questions.flatMap((question): SummaryRow[] => {
    const { id, label, short, multiSelect = false, options } = question;
    const values = answerParts(question, answers, otherId);
    if (askedIds.includes(id) || (values.length === 0 && !keep.includes(id))) return [];
    const picked = options.filter((option) =>
      (multiSelect ? (answers.multiAnswers?.[id] ?? []) : [answers.answers?.[id]]).includes(option.id),
    );
    return [
      {
        id,
        label: (short || label).trim(),
        question: label.trim(),
        multi: multiSelect,
        value: answerText(question, answers, otherId) ?? NO_ANSWER,
        values: values.length > 0 ? values : [NO_ANSWER],
        more: options.length - picked.length,
      },
    ];
  });
  if (input.language) rows.push(extraRow('__language__', input.languageLabel, [input.language], false));
  if (input.forms?.length) rows.push(extraRow('__forms__', input.formsLabel, input.forms));
  if (extras.length > 0 || extrasOffered > 0 || keep.includes('__extras__')) {
    const more = Math.max(0, extrasOffered - extras.length);
    rows.push({ ...extraRow('__extras__', input.extrasLabel, extras), more });
  }
  return rows;
}

export interface ChosenAnswers extends GivenAnswers {
  /** By the extra's id, whether it is wanted. */
  extras?: Readonly<Record<string, boolean>>;
}

/** How many questions and extras are no longer as they were proposed. What nothing was proposed for doesn't count. */
export function changedFromDefaults({
  questions,
  defaults,
  now,
  otherId = OTHER_ID,
}: {
  questions: readonly IntakeQuestion[];
  defaults: ChosenAnswers;
  now: ChosenAnswers;
  otherId?: string;
}): { questions: number; extras: number } {
  const changed = questions.filter((question) => {
    const proposed = new Set(picksOf(question, defaults));
    if (proposed.size === 0) return false;
    const picks = new Set(picksOf(question, now));
    const isOwn = picks.has(otherId) && Boolean(now.otherAnswers?.[question.id]?.trim());
    return isOwn || picks.size !== proposed.size || [...proposed].some((pick) => !picks.has(pick));
  });
  const extras = Object.entries(defaults.extras ?? {}).filter(([id, on]) => (now.extras?.[id] ?? false) !== on);
  return { questions: changed.length, extras: extras.length };
}

/** In the language of the interface: "fr" is "French" there. Null for what is no language's code. */
export function languageName(code: string, locale = 'en'): string | null {
  const tag = code.trim();
  if (!/^[a-z]{2,3}(?:-[A-Za-z]{2,4})?$/.test(tag)) return null;
  try {
    const name = new Intl.DisplayNames([locale], { type: 'language', fallback: 'none' }).of(tag);
    return name ? name.replace(/^./u, (first) => first.toLocaleUpperCase(locale)) : null;
  } catch {
    return null;
  }
}

function picksOf({ id, multiSelect }: IntakeQuestion, given: GivenAnswers): string[] {
  const single = given.answers?.[id];
  return multiSelect ? (given.multiAnswers?.[id] ?? []) : single ? [single] : [];
}

function extraRow(id: string, label = '', chosen: readonly string[], multi = true): SummaryRow {
  const values = chosen.length > 0 ? [...chosen] : [NO_ANSWER];
  return { id, label, question: label, multi, value: values.join(BETWEEN), values, more: 0 };
}
