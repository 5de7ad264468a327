// What the table knows of its columns, from the answers on its page: whether a few values come again and again, so that one can choose
// among them, and what each column is called.
import { humanizeKey, toText } from '#shared/responses/answer-values.ts';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import type { FormSubmission } from '#shared/responses/submission.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface ResponseColumnMeta {
  filterKind: 'enum' | 'text';
  /** Of an "enum". */
  options: string[];
  label: string;
  renderType: string;
  numeric: boolean;
}

type Field = Pick<ResponseColumn, 'name' | 'label' | 'renderType'>;

const LONGEST_OPTION = 40;
const MOST_OPTIONS = 8;
const NUMERIC: readonly string[] = ['number', 'rating', 'range', 'scale'];
/** Those that the program itself adds to answers. */
const NAMED = ['userFullName', 'score', 'maxScore', 'scaledScore', 'startedAtUtc', 'submittedAtUtc'];

export function columnFacts(field: Field, rows: readonly FormSubmission[], t: Translate): ResponseColumnMeta {
  const options = field.renderType === 'multi' ? null : fewValues(rows.map((row) => answerIn(row, field)));
  return {
    filterKind: options?.length ? 'enum' : 'text',
    options: options ?? [],
    label: columnLabel(field, t),
    renderType: field.renderType,
    numeric: isNumeric(field),
  };
}

export function isNumeric({ renderType }: Pick<Field, 'renderType'>): boolean {
  return NUMERIC.includes(renderType);
}

export function columnLabel({ name, label }: Pick<Field, 'name' | 'label'>, t: Translate): string {
  return NAMED.includes(name) ? t(`answers.column.${name}`) : label || humanizeKey(name) || name;
}

/** Old pages have sent answers under the words beside the field. */
export function answerIn(
  { data }: Pick<FormSubmission, 'data'>,
  { name, label }: Pick<Field, 'name' | 'label'>,
): unknown {
  if (Object.hasOwn(data, name)) return data[name];
  return label && Object.hasOwn(data, label) ? data[label] : undefined;
}

/** The dragged column takes the other's place. Null when nothing moves. */
export function moveColumn(order: readonly string[], dragged: string, drop: string): string[] | null {
  const [from, to] = [order.indexOf(dragged), order.indexOf(drop)];
  if (from === -1 || to === -1 || from === to) return null;
  const next = order.toSpliced(from, 1);
  return next.toSpliced(to, 0, dragged);
}

/** Null when there are many, or long ones. */
function fewValues(values: readonly unknown[]): string[] | null {
  const found = new Set<string>();
  for (const value of values) {
    if (value === undefined || value === null || value === '') continue;
    const text = toText(value);
    found.add(text);
    if (text.length > LONGEST_OPTION || found.size > MOST_OPTIONS) return null;
  }
  return [...found].sort((a, b) => a.localeCompare(b, undefined, { numeric: true }));
}
