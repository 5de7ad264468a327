// An answer is saved again and again while somebody fills in a form. These make one answer of all that was saved.
import type { FormSubmission } from '#shared/responses/submission.ts';
import type { ReadResult, ResponseRow } from './pipeline.ts';

type Data = Record<string, unknown>;

/** Read as objects or lists, their members are merged one by one. */
export interface DeepMerge {
  /**
   * The field of an answer's data whose value is merged this way.
   */
  key: string;
  /** What names an item of a list. */
  itemKey: string;
}

/** What a generic entry holds beside the answers themselves. */
const GENERIC_ENVELOPE_KEYS: ReadonlySet<string> = new Set([
  ...['schemaContract', 'entryId', 'revision', 'completionStatus', 'startedAtUtc', 'submittedAtUtc'],
]);
const NEVER_SHOWN = ['_score', '_maxScore'];

/**
 * A revision that is missing or isn't a number counts as 0, so it stands before every positive
 * one.
 */
const revisionOf = ({ data }: ResponseRow) => (typeof data.revision === 'number' ? data.revision : 0);
const isRecord = (value: unknown): value is Data =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Keeps of each attempt what was saved last. */
export function assessmentReduceLatest(result: ReadResult): ReadResult {
  const latest = new Map<string, ResponseRow>();
  for (const row of result.rows) {
    // Rows without an attempt are dropped, though `reducedFrom` still counts them.
    if (!row.data.attemptId) continue;
    const attempt = bySubmitter(String(row.data.attemptId), row);
    const known = latest.get(attempt);
    // Only a higher revision replaces what is known. Of revisions 1, 2 and 2 the first 2 in the
    // list stays, and the attempt keeps the place where it was first met.
    if (!known || revisionOf(row) > revisionOf(known)) latest.set(attempt, row);
  }
  return reducedTo(result, [...latest.values()]);
}

/**
 * Drops rows without an id, puts the saves of each id and submitter in order, and lays the later
 * ones over the earlier. The rows given are left as they are, since the merged data is a new
 * object.
 */
export function mergeRevisionsByKey(
  result: ReadResult,
  idOf: (data: Data) => string | undefined,
  deep?: DeepMerge,
): ReadResult {
  const identified = result.rows.filter(({ data }) => idOf(data));
  const groups = Map.groupBy(identified, (row) => bySubmitter(idOf(row.data)!, row));
  const merged = [...groups.values()].map((group) => {
    // The revision decides before the time, so a save that arrived late doesn't win over a higher
    // revision. Time decides between equal revisions, or where there are none.
    const rows = group.toSorted(
      (a, b) => revisionOf(a) - revisionOf(b) || a.createdAt.getTime() - b.createdAt.getTime(),
    );
    // Everything but the data, such as the id and the time, is taken from the highest revision.
    const top = rows.at(-1)!;
    const data: Data = {};
    // A field that a later save leaves out stays: { a: 1, b: 2 } and then { b: 3 } give { a: 1, b:
    // 3 }. The deep field is held back here, because a plain assignment would lose its earlier
    // members.
    for (const row of rows) Object.assign(data, deep ? without(row.data, [deep.key]) : row.data);
    if (deep) mergeDeep(data, rows, deep);
    // Without a number on the top row, the number of saves stands in for the revision.
    data.revision = typeof top.data.revision === 'number' ? top.data.revision : rows.length;
    return { ...top, data };
  });
  return reducedTo(result, merged);
}

/** The newest answers come first, each with its fields at the top. */
export function collapseGenericRows(rows: readonly ResponseRow[]): ResponseRow[] {
  const deep = { key: 'responses', itemKey: 'fieldId' };
  const idOf = ({ entryId }: Data) => (entryId ? String(entryId) : undefined);
  // Merging needs `entryId` and `revision`, which unnesting takes away, so the fields are brought
  // to the top last.
  return mergeRevisionsByKey({ rows: [...rows], meta: {} }, idOf, deep)
    .rows.toSorted((a, b) => b.createdAt.getTime() - a.createdAt.getTime())
    .map((row) => ({ ...row, data: unnestGenericFormData(row.data) }));
}

/**
 * The order decides between equal names, as the answers are written last: { entryId: 'e', mail:
 * 'a', responses: { mail: 'b' } } becomes { mail: 'b' }. Anything but an object gives no fields.
 */
export function unnestGenericFormData(value: unknown): Data {
  const data = isRecord(value) ? value : {};
  const { userFullName, responses } = data;
  const fields: Data = {};
  const keep = (key: string, field: unknown): void => {
    // Set like the others, this one would replace what every object has.
    if (key !== '__proto__') fields[key] = field;
  };
  if (typeof userFullName === 'string' && userFullName.trim() !== '') fields.userFullName = userFullName;
  for (const key of Object.keys(data)) {
    if (key !== 'responses' && !GENERIC_ENVELOPE_KEYS.has(key)) keep(key, data[key]);
  }
  // Members become fields of their own, whereas a list stays together under `responses`. An empty
  // list leaves no field.
  if (isRecord(responses)) for (const key of Object.keys(responses)) keep(key, responses[key]);
  else if (Array.isArray(responses) && responses.length > 0) fields.responses = responses;
  return fields;
}

export function submissionFromRow(pageId: string | null | undefined, row: ResponseRow): FormSubmission {
  return {
    id: row.id,
    pageId: pageId ?? null,
    data: without(isRecord(row.data) ? row.data : {}, NEVER_SHOWN),
    isTest: Boolean(row.isTest),
    submitterUserId: row.submitterUserId ?? null,
    submitterUserDisplayName: row.submitterUserDisplayName ?? null,
    submittedAt: row.createdAt,
    metadata: {},
    identityVerified: Boolean(row.identityMethod),
    identityMethod: row.identityMethod ?? null,
    verifiedEmail: row.verifiedEmail ?? null,
  };
}

/**
 * Expects the rows in the order of their revisions and writes the result into `data`.
 */
function mergeDeep(data: Data, rows: readonly ResponseRow[], { key, itemKey }: DeepMerge): void {
  const members: Data = {};
  const items = new Map<string, unknown>();
  // Saves may differ in kind. The last object or list decides which collection is used, and the
  // other is dropped; a plain value stays only if there was neither.
  let last: 'members' | 'items' | undefined;
  for (const row of rows) {
    const value = row.data[key];
    if (Array.isArray(value)) {
      last = 'items';
      for (const [at, item] of value.entries()) {
        // An item without a name goes by its position, so the second unnamed item of a later save
        // replaces the second of an earlier one.
        const name = isRecord(item) && item[itemKey] !== undefined ? String(item[itemKey]) : `__pos_${at}`;
        // The item is replaced whole but keeps the place where its name first came up.
        items.set(name, item);
      }
    } else if (isRecord(value)) {
      last = 'members';
      Object.assign(members, value);
    } else if (value !== undefined && value !== null) data[key] = value;
  }
  if (last) data[key] = last === 'members' ? members : [...items.values()];
}

/** Two forms may have given out the same id. */
function bySubmitter(id: string, { datasetId, submitterUserId, submitterCookieId }: ResponseRow): string {
  // As JSON the parts can't run into each other, as 'a' and 'bc' would with 'ab' and 'c'. The
  // cookie counts only where there is no user id.
  return JSON.stringify([id, datasetId, submitterUserId ?? submitterCookieId]);
}

function reducedTo(result: ReadResult, rows: ResponseRow[]): ReadResult {
  return { ...result, rows, meta: { ...result.meta, reducedFrom: result.rows.length, reducedTo: rows.length } };
}

function without(data: Data, keys: readonly string[]): Data {
  return Object.fromEntries(Object.entries(data).filter(([key]) => !keys.includes(key)));
}
