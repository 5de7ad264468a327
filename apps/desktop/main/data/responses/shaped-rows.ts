// The answers of a dataset as rows, which are made once and kept for as long as the answers are. Only what has come since the last
// time is made anew, so that a list of many thousands is at hand for each page, order and filter.
import type { DatasetRow, PageDataset } from '#shared/responses/page-forms.ts';
import { entryKey } from '../answer-times.ts';
import type { ResponseRow } from './pipeline.ts';
import { collapseGenericRows, unnestGenericFormData } from './revisions.ts';

/** Which answers are wanted. Times are milliseconds; both ends belong to them. */
export interface DateRange {
  from?: number;
  to?: number;
  /** Without those that were sent to try the form. */
  realOnly?: boolean;
}

/** What was saved of one entry, the first save first. */
interface Entry {
  saves: ResponseRow[];
  merged: ResponseRow;
}

export class ShapedRows {
  readonly #dataset: string;
  readonly #source: readonly DatasetRow[];
  #done = 0;
  #hasTests = false;
  readonly #rows: ResponseRow[] = [];
  readonly #entries = new Map<string, Entry>();
  #entered = 0;
  #newestRows: ResponseRow[] = [];
  #newestEntries: ResponseRow[] = [];

  constructor({ id, rows }: PageDataset) {
    this.#dataset = id;
    this.#source = rows;
  }

  /** Every stored answer, the newest first. */
  rows(range: DateRange): readonly ResponseRow[] {
    this.#catchUp();
    if (this.#newestRows.length !== this.#rows.length) this.#newestRows = this.#rows.toSorted(newestFirst);
    return this.#isAll(range) ? this.#newestRows : this.#newestRows.filter((row) => isWanted(row, range));
  }

  /** One row for each entry, of all that was saved of it in that time; its fields lie at the top. The newest first. */
  entries(range: DateRange): readonly ResponseRow[] {
    this.#catchUp();
    if (this.#entered !== this.#rows.length) {
      this.#enter();
      this.#newestEntries = [...this.#entries.values()].map(({ merged }) => merged).sort(newestFirst);
    }
    if (this.#isAll(range)) return this.#newestEntries;
    const found: ResponseRow[] = [];
    for (const { saves, merged } of this.#entries.values()) {
      const wanted = saves.filter((save) => isWanted(save, range));
      if (wanted.length > 0) found.push(wanted.length === saves.length ? merged : mergedOf(wanted));
    }
    return found.sort(newestFirst);
  }

  #catchUp(): void {
    for (; this.#done < this.#source.length; this.#done++) {
      const row = rowOf(this.#source[this.#done]!, this.#dataset);
      this.#hasTests ||= row.isTest;
      this.#rows.push(row);
    }
  }

  #enter(): void {
    const changed = new Map<string, Entry>();
    for (; this.#entered < this.#rows.length; this.#entered++) {
      const row = this.#rows[this.#entered]!;
      const key = entryOf(row) ?? `row ${this.#entered}`;
      const known = this.#entries.get(key);
      if (known) {
        known.saves.push(row);
        // An entry stands where its last save does.
        this.#entries.delete(key);
        this.#entries.set(key, known);
        changed.set(key, known);
      } else this.#entries.set(key, { saves: [row], merged: mergedOf([row]) });
    }
    for (const entry of changed.values()) entry.merged = mergedOf(entry.saves);
  }

  #isAll({ from = Number.NEGATIVE_INFINITY, to = Number.POSITIVE_INFINITY, realOnly }: DateRange): boolean {
    if (realOnly && this.#hasTests) return false;
    return from === Number.NEGATIVE_INFINITY && to === Number.POSITIVE_INFINITY;
  }
}

const shaped = new WeakMap<readonly DatasetRow[], ShapedRows>();

export function shapedRowsOf(set: PageDataset): ShapedRows {
  const known = shaped.get(set.rows) ?? new ShapedRows(set);
  shaped.set(set.rows, known);
  return known;
}

export function newestFirst(a: ResponseRow, b: ResponseRow): number {
  return b.createdAt.getTime() - a.createdAt.getTime();
}

const MOST_REMEMBERED = 6;
const remembered = new WeakMap<readonly ResponseRow[], Map<string, unknown>>();

/** What `make` has given for the same list and the same question before, if that wasn't long ago. */
export function rememberedFor<Made>(rows: readonly ResponseRow[], question: string, make: () => Made): Made {
  const known = remembered.get(rows) ?? new Map<string, unknown>();
  remembered.set(rows, known);
  const made = known.has(question) ? (known.get(question) as Made) : make();
  known.delete(question);
  known.set(question, made);
  if (known.size > MOST_REMEMBERED) known.delete(known.keys().next().value!);
  return made;
}

/** The service knows who was signed in; the answer may say anything. There are very many: all are of one shape, made in one go. */
function rowOf({ id, at, data, from, grades }: DatasetRow, datasetId: string): ResponseRow {
  const row: ResponseRow = {
    id,
    data: from?.displayName ? { ...data, userFullName: from.displayName } : (data ?? {}),
    isTest: from?.isTest === true,
    submitterUserId: from?.userId ?? null,
    submitterUserDisplayName: from?.displayName ?? null,
    submitterCookieId: from?.cookieId ?? null,
    createdAt: new Date(Number(at) || 0),
    datasetId,
  };
  if (grades) row.grades = grades;
  if (from?.identityMethod) {
    row.identityMethod = from.identityMethod;
    row.verifiedEmail = from.verifiedEmail ?? null;
  }
  return row;
}

function isWanted(row: ResponseRow, range: DateRange): boolean {
  const { from = Number.NEGATIVE_INFINITY, to = Number.POSITIVE_INFINITY, realOnly } = range;
  const at = row.createdAt.getTime();
  return at >= from && at <= to && !(realOnly && row.isTest);
}

function entryOf({ data, submitterUserId, submitterCookieId }: ResponseRow): string | null {
  return entryKey(data, submitterUserId ?? submitterCookieId);
}

function mergedOf(saves: readonly ResponseRow[]): ResponseRow {
  const [first] = saves as [ResponseRow];
  const isMerged = saves.length > 1 || (entryOf(first) !== null && Array.isArray(first.data.responses));
  return isMerged ? collapseGenericRows(saves)[0]! : { ...first, data: unnestGenericFormData(first.data) };
}
