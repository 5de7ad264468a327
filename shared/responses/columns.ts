// The columns in which the answers of a page are listed. They are found in the answers themselves; the contract that the answers
// keep says which of them people see first, and which they don't see.
import { ASSESSMENT_ENTRY_CONTRACT } from '../page/capture/entry-contracts.ts';
import { type CoarseType, coarseType, detectColumnRenderType, type RenderType } from './render-types.ts';

export interface ResponseColumn {
  name: string;
  label: string;
  type: CoarseType | (string & {});
  renderType: RenderType;
  order: number;
  hidden: boolean;
  /** "data" for one that was found in the answers. */
  source?: 'data';
  /** Of a declared column. */
  inputType?: string;
  accept?: string;
}

export type BaseColumn = Omit<ResponseColumn, 'renderType'>;

export const MAX_UNION_COLUMNS = 200;
const HIDDEN_FROM = 1000;
/** What the program itself writes into an answer, and who answers isn't to see. */
const SENSITIVE_NAMES: ReadonlySet<string> = new Set(['_score', '_maxScore', '__proto__']);
const NO_SENSITIVE_NAMES: ReadonlySet<string> = new Set();
const CONTRACT_KEYS = [
  ...['schemaContract', 'assessmentId', 'attemptId', 'entryId', 'revision', 'responses', 'completionStatus'],
];
const MARK_KEYS = ['userFullName', 'score', 'maxScore', 'scaledScore', 'startedAtUtc', 'submittedAtUtc'];

type Presentation = { visible: readonly string[] } | { hidden: readonly string[] };

const PRESENTATIONS = new Map<string, Presentation>([
  [ASSESSMENT_ENTRY_CONTRACT, { visible: MARK_KEYS }],
  ['genericResponseEntry@v1', { hidden: CONTRACT_KEYS }],
]);

export function columnPresentationForContract(contract: string | null | undefined): Presentation | undefined {
  return PRESENTATIONS.get(contract ?? '');
}

/** Whether an attempt at a quiz holds this as the answer to a field that somebody has added to it. */
export function isAddedToQuiz(name: string): boolean {
  return !CONTRACT_KEYS.includes(name) && !MARK_KEYS.includes(name) && !isSensitiveFieldName(name);
}

export function isSensitiveFieldName(name: string, more: ReadonlySet<string> = NO_SENSITIVE_NAMES): boolean {
  return SENSITIVE_NAMES.has(name) || more.has(name);
}

/** "first_name" and "firstName" become "First name". */
export function humanize(key: string): string {
  const words = key
    .replace(/(\p{Ll}|\d)(\p{Lu})/gu, (_, before: string, after: string) => `${before} ${after.toLowerCase()}`)
    .replace(/[_\-.\s]+/g, ' ')
    .trim();
  return words ? words[0]!.toUpperCase() + words.slice(1) : key;
}

/** `first`: what is found under these names has a column, however much else the answers hold. */
export function enrichColumnsWithRenderType(
  base: readonly BaseColumn[],
  samples: readonly unknown[],
  sensitive?: ReadonlySet<string>,
  first: readonly string[] = [],
): ResponseColumn[] {
  const records = samples.filter(
    (sample): sample is Record<string, unknown> => typeof sample === 'object' && sample !== null,
  );
  const columns: ResponseColumn[] = base.map((column) => {
    const { name, label, type, inputType, accept } = column;
    const values = records.map((record) => own(record, name) ?? own(record, label));
    return { ...column, renderType: detectColumnRenderType(values, { type: inputType || type, accept }) };
  });
  const covered = new Set(base.flatMap(({ name, label }) => [name, label]));
  const found = new Map<string, unknown[]>();
  for (const record of records) {
    if (Array.isArray(record)) continue;
    for (const [key, value] of Object.entries(record)) {
      if (covered.has(key) || isSensitiveFieldName(key, sensitive)) continue;
      const values = found.get(key) ?? [];
      if (value !== undefined && value !== null && value !== '') values.push(value);
      found.set(key, values);
    }
  }
  const awaited = new Set(first);
  const isAwaited = ([name]: [string, unknown]) => awaited.has(name);
  for (const [name, values] of [...found].sort((a, b) => Number(isAwaited(b)) - Number(isAwaited(a)))) {
    if (columns.length >= MAX_UNION_COLUMNS) break;
    const renderType = detectColumnRenderType(values);
    columns.push({
      name,
      label: humanize(name),
      type: coarseType(renderType),
      renderType,
      order: columns.length,
      hidden: false,
      source: 'data',
    });
  }
  return columns;
}

/** `declared` are the form's own fields: one may be called "Revision", too. */
export function applyColumnPresentation(
  columns: readonly ResponseColumn[],
  contract: string | null | undefined,
  declared: readonly string[] = [],
): ResponseColumn[] {
  const presentation = columnPresentationForContract(contract);
  if (!presentation) return [...columns];
  if ('visible' in presentation) {
    const visible = [...presentation.visible, ...declared.filter(isAddedToQuiz)];
    return columns
      .map((column, at) => {
        const place = visible.indexOf(column.name);
        return place === -1
          ? { ...column, order: HIDDEN_FROM + at, hidden: true }
          : { ...column, order: place, hidden: false };
      })
      .sort((a, b) => a.order - b.order);
  }
  const isHidden = ({ name }: ResponseColumn) => presentation.hidden.includes(name) && !declared.includes(name);
  return [
    ...columns
      .filter((column) => !isHidden(column))
      .map((column, order) => ({ ...column, order, hidden: false })),
    ...columns.filter(isHidden).map((column, at) => ({ ...column, order: HIDDEN_FROM + at, hidden: true })),
  ];
}

/** Null when the answers hold nothing. `recorded`: the fields in the order in which the page has them. */
export function responsesSchemaFrom(
  samples: readonly unknown[],
  recorded: readonly string[],
  contract?: string | null,
  sensitive?: ReadonlySet<string>,
): ResponseColumn[] | null {
  const known = ['userFullName', ...recorded];
  const shown = columnPresentationForContract(contract);
  const first = shown && 'visible' in shown ? [...known, ...shown.visible] : known;
  const columns = enrichColumnsWithRenderType([], samples, sensitive, first);
  if (columns.length === 0) return null;
  return applyColumnPresentation(orderByRecorded(columns, known), contract, recorded);
}

/** Columns that weren't recorded keep their order behind the others. */
function orderByRecorded(columns: readonly ResponseColumn[], recorded: readonly string[]): ResponseColumn[] {
  const placeOf = ({ name }: ResponseColumn) => {
    const place = recorded.indexOf(name);
    return place === -1 ? recorded.length : place;
  };
  return columns.toSorted((a, b) => placeOf(a) - placeOf(b)).map((column, order) => ({ ...column, order }));
}

function own(record: Record<string, unknown>, key: string): unknown {
  return Object.hasOwn(record, key) ? record[key] : undefined;
}
