// All tables of a workspace that can be asked about: those of its files, and the answers of its forms. A question names one of
// them; what it names is looked up in this list and never opened as a path. Answers are short, since models read them.
import type { DatasetQuery, DatasetResult } from '#shared/responses/dataset-query.ts';
import { matching } from '../../chat/tools/search.ts';
import type { DatasetBrief } from '../../page-writing/writer/dataset-facts.ts';
import type { WorkspaceData } from '../data-service.ts';
import type { DataEngine } from '../engine/data-engine.ts';
import { DataEngineMissing } from '../engine/database.ts';
import type { ProfiledColumn, TableProfile } from '../engine/profile.ts';
import { dataEngineSelfCheck } from '../engine/self-check.ts';
import { ExprError } from '../engine/sql-text.ts';
import { UnknownColumn } from '../engine/statement.ts';
import type { LocalDatasets } from '../local-datasets.ts';
import { fieldLabelsIn } from '../responses/field-labels.ts';
import { AskedWrongly, askedQuery } from './asked-query.ts';
import { briefOf } from './dataset-briefs.ts';
import type { FileDatasets } from './file-datasets.ts';
import { formRecords, questionsOf } from './form-records.ts';
import type { TakenTables } from './taken-tables.ts';

/**
 * The files name what can be asked about, the tables hold what was read from those files, and the
 * engine calculates. Answers of forms go to the engine as records, without a table of their own.
 */
export interface DataCatalogOptions {
  files: FileDatasets;
  tables: TakenTables;
  forms: Pick<LocalDatasets, 'entries' | 'forPage' | 'pageText'>;
  engine: DataEngine;
  log(line: string): void;
}

/**
 * A file or a form behind the same two functions, so the rest of the catalog need not know which
 * it is. Neither function runs until it is called, which keeps it cheap to build the whole list
 * for each question.
 */
interface Dataset {
  id: string;
  name: string;
  path: string;
  profile(): Promise<TableProfile>;
  ask(query: DatasetQuery): Promise<DatasetResult>;
}

/** Of an answer, in characters. */
const MOST_TOLD = 5500;
/**
 * Beyond this length the columns of a table are told without values, and beyond twice this length
 * they are left out.
 */
const MOST_OF_ONE = 1800;
const MOST_IDS = 30;
const MOST_NAMED = 12;
/** Of a column, to understand a filter. */
const MOST_VALUES = 1000;
/**
 * Each of these columns costs a query of its own before the real question is asked.
 */
const MOST_FILTERED = 6;
/** A file that takes longer is told of the next time. */
const LISTING_MS = 20_000;
const MOST_BRIEFS = 20;
const TOO_MUCH = 'That takes too much memory. Ask about fewer rows, or for fewer groups.';
/** Their messages say what to do. */
const FOR_MODELS = [AskedWrongly, DataEngineMissing, ExprError, UnknownColumn];
const NOTHING = 'There are no tables or form answers here yet.';

export class LocalDataCatalog implements WorkspaceData {
  readonly #options: DataCatalogOptions;
  /**
   * One self-check is enough for the life of a catalog, however many questions fail.
   */
  #hasChecked = false;

  constructor(options: DataCatalogOptions) {
    this.#options = options;
  }

  async hasDatasets(): Promise<boolean> {
    const { forms, files } = this.#options;
    return (await forms.entries()).length > 0 || files.hasSome();
  }

  async listTool({ name }: Record<string, unknown>): Promise<string> {
    const all = await this.#datasets();
    if (all.length === 0) return JSON.stringify({ datasets: [], note: NOTHING });
    // Without a name, or when the words match nothing, everything is listed, so a wrong guess
    // still shows what there is.
    const wanted = (typeof name === 'string' && matching(all, name)) || all;
    try {
      return await this.#listed(wanted);
    } catch (error) {
      return JSON.stringify({ error: this.#why(error) });
    }
  }

  async queryTool({ datasetId, ...input }: Record<string, unknown>): Promise<string> {
    let warnings: readonly string[] = [];
    try {
      const dataset = chosen(await this.#datasets(), String(datasetId ?? '').trim());
      const profile = await dataset.profile();
      // Kept outside the try block from here on, so that the warnings also reach an answer that
      // ends in an error.
      warnings = profile.warnings;
      const columns = await withValues(dataset, profile.columns, input.filters);
      const query = askedQuery(input, columns);
      const { data, total } = await dataset.ask(query);
      // An answer of nothing: no rows at all, or only cells such as 0, null or an empty text. A
      // single count of 0 qualifies; a row with North and 0 does not, because North is something.
      const values =
        data.every((row) => Object.values(row).every((value) => !value)) &&
        valuesOf(columns, query, profile.rows);
      const facts = { dataset: dataset.id, total, ...(warnings.length > 0 && { warnings }) };
      return answerText({ ...facts, ...(values && { values }) }, data);
    } catch (error) {
      // What was asked for may stand on another sheet.
      return JSON.stringify({ error: this.#why(error), ...(warnings.length > 0 && { warnings }) });
    }
  }

  /**
   * Takes no file in. A file that has been read before is told with its profile, another one only
   * with its header, and one that can't be read is left out.
   */
  async briefs(): Promise<DatasetBrief[]> {
    const { files, tables, forms } = this.#options;
    const newest = (await files.list()).slice(0, MOST_BRIEFS);
    const known = await Promise.all(
      newest.map(async (dataset) => {
        const profile = await tables.known(dataset).catch(() => null);
        if (profile) return briefOf(dataset.name, profile);
        const columns = await files.headerOf(dataset).catch(() => []);
        return columns.length > 0 ? { name: dataset.name, columns } : null;
      }),
    );
    const asked = (await forms.entries()).filter(({ fields }) => fields.length > 0).slice(0, MOST_BRIEFS);
    const answers = await Promise.all(
      asked.map(async ({ name, fields, page }) => ({
        name,
        columns: [...questionsOf(fields, fieldLabelsIn(await forms.pageText(page))).values()],
      })),
    );
    // Forms come first, so when there are many of them, files are the ones that drop out.
    return [...answers, ...known.filter((brief) => brief !== null)].slice(0, MOST_BRIEFS);
  }

  async #listed(wanted: readonly Dataset[]): Promise<string> {
    // One deadline for the whole list and not for each table, so a slow file shortens the time of
    // those after it.
    const until = Date.now() + LISTING_MS;
    const datasets: object[] = [];
    const more: string[] = [];
    let length = 0;
    for (const dataset of wanted) {
      // Once the text is full, the remaining tables are not even profiled; only their ids are
      // told.
      const told = length < MOST_TOLD && (await this.#told(dataset, until));
      const size = JSON.stringify(told).length;
      if (!told || length + size > MOST_TOLD) more.push(dataset.id);
      else datasets.push(told);
      // Counted even if the entry was left out. With 5000 characters so far, an entry of 800 goes
      // over the 5500, and all that follow are then named under more as well.
      length += size;
    }
    const note = 'Ask for these by name to learn their columns.';
    return JSON.stringify({ datasets, ...(more.length > 0 && { more: more.slice(0, MOST_IDS), note }) });
  }

  async #datasets(): Promise<Dataset[]> {
    const { files, tables, forms, engine } = this.#options;
    const found = await files.list();
    // Clearing away old tables must neither delay a question nor make it fail, so it is not
    // awaited and its errors are dropped.
    void tables.sweep(found).catch(() => {});
    const records = async (id: string, page: string) => {
      const [entry, sets, html] = await Promise.all([
        forms.entries(),
        forms.forPage(page),
        forms.pageText(page),
      ]);
      // A form may have gone from its page since the list was made. It then has no records, which
      // is no error.
      const set = sets.find((one) => one.id === id);
      const fields = entry.find((one) => one.id === id)?.fields ?? [];
      return set ? formRecords({ ...set, fields, labels: fieldLabelsIn(html) }) : [];
    };
    return [
      ...(await forms.entries()).map(
        ({ id, name, page }): Dataset => ({
          id,
          name,
          path: page,
          profile: async () => engine.profileRecords(await records(id, page)),
          // The records are read again for each call, so an answer that arrives between the
          // profile and the question is counted in the question.
          ask: async (query) => engine.queryRecords(await records(id, page), query),
        }),
      ),
      ...found.map(
        (file): Dataset => ({
          id: file.id,
          name: file.name,
          path: file.path,
          profile: async () => (await tables.open(file)).profile,
          ask: async (query) => engine.query((await tables.open(file)).parquet, query),
        }),
      ),
    ];
  }

  async #told({ id, name, profile }: Dataset, until: number): Promise<object | null> {
    const late = Promise.withResolvers<null>();
    const timer = setTimeout(() => late.resolve(null), Math.max(0, until - Date.now()));
    try {
      // The race ends the waiting, not the work: the profile goes on being made after the
      // deadline, which is why asking again can succeed.
      const known = await Promise.race([profile(), late.promise]);
      if (!known) return null;
      const { rows, columns, warnings } = known;
      return { id, name, rows, columns: columnsTold(columns), ...(warnings.length > 0 && { warnings }) };
    } catch (error) {
      // Without the engine no table can be told of, so this error ends the whole list. Any other
      // error stays with its own table.
      if (error instanceof DataEngineMissing) throw error;
      return { id, name, error: this.#why(error) };
    } finally {
      clearTimeout(timer);
    }
  }

  /** In words that a model can act on. */
  #why(error: unknown): string {
    const { name, message } = error instanceof Error ? error : new Error(String(error));
    if (FOR_MODELS.some((known) => error instanceof known)) return message;
    const { log, engine } = this.#options;
    // Quoted parts may be names or values from someone's table, so they are replaced before they
    // reach the log: Column "Rent" not found becomes Column … not found.
    log(
      `[local-data] ${name}: ${message
        .split('\n')[0]!
        .replace(/"[^"]*"|'[^']*'/g, '…')
        .slice(0, 160)}`,
    );
    if (!this.#hasChecked) {
      // Set before the check starts and not after it, because several questions may fail while it
      // is running.
      this.#hasChecked = true;
      void dataEngineSelfCheck(engine).then((check) =>
        log(`[local-data] self-check ${check.ok ? 'ok' : `failed ${JSON.stringify(check)}`}`),
      );
    }
    if (/^Out of Memory/.test(message)) return TOO_MUCH;
    return `That can't be answered: ${message.split('\n')[0]!.slice(0, 240)}`;
  }
}

/** By its id, or by words that fit only one. */
function chosen(datasets: readonly Dataset[], wanted: string): Dataset {
  // An exact id wins over words, since one id can also be part of others.
  const exact = datasets.find(({ id }) => id === wanted);
  if (exact) return exact;
  const alike = matching(datasets, wanted) ?? [];
  if (alike.length === 1) return alike[0]!;
  // If the words fit several tables, only those are offered, otherwise all of them. No ids at all
  // means that the workspace is empty.
  const ids = (alike.length > 0 ? alike : datasets).slice(0, MOST_IDS).map(({ id }) => id);
  if (ids.length === 0) throw new AskedWrongly(NOTHING);
  throw new AskedWrongly(
    `There is no dataset "${wanted.slice(0, 120)}". Use one of these ids: ${ids.join(' | ')}`,
  );
}

/** Texts that a question filters by, with what stands in them: "Bonn or Ulm" is two of forty towns, or the name of one. */
async function withValues(
  dataset: Dataset,
  columns: readonly ProfiledColumn[],
  filters: unknown,
): Promise<readonly ProfiledColumn[]> {
  // Leaves letters and digits in lower case, so that "Sold at" is found as "soldat" however the
  // filter spaces or quotes it.
  const letters = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
  const said = letters(JSON.stringify(filters ?? ''));
  // If the profile already names every value of a column, there is nothing to fetch. It has to be
  // asked again when top is missing or shorter than the number of distinct values.
  const isText = ({ kind, top = [], distinct }: ProfiledColumn) =>
    (kind === 'text' || kind === 'category') && (top.length === 0 || top.length < distinct);
  // A column "a" is in every word.
  const asked = columns
    .filter((column) => said.includes(letters(column.name)) && isText(column))
    .sort((a, b) => b.name.length - a.name.length)
    .slice(0, MOST_FILTERED);
  // The columns keep their order, and those not asked about pass through unchanged. Longer names
  // were preferred above because a short one is easily found inside other words by chance.
  return Promise.all(
    columns.map(async (column) => {
      if (!asked.includes(column)) return column;
      const { name } = column;
      const query = { groupBy: [name], aggregations: [{ mode: 'count' }], sort: 'count', order: 'desc' };
      const { data } = await dataset.ask({ ...query, limit: MOST_VALUES } as DatasetQuery);
      // Empty cells form a group too, but they are no value that a filter could name.
      const values = data.filter((row) => row[name]);
      return { ...column, top: values.map((row) => ({ value: String(row[name]), count: Number(row.count) })) };
    }),
  );
}

/** The commonest values of the columns that a question filters by: 0 may be right, or the value written otherwise. */
function valuesOf(
  columns: readonly ProfiledColumn[],
  { filters = [] }: DatasetQuery,
  rows: number,
): object | undefined {
  const asked = columns.filter(
    ({ name, top }) => top && filters.some((one) => 'field' in one && one.field === name),
  );
  if (asked.length === 0) return undefined;
  // With four rows of which two are filled with yes, this gives "yes" and "(2 empty)".
  const told = ({ top = [], filled }: ProfiledColumn) => [
    ...top.slice(0, MOST_NAMED).map(({ value }) => value.slice(0, 40)),
    ...(filled < rows ? [`(${rows - filled} empty)`] : []),
  ];
  return Object.fromEntries(asked.map((column) => [column.name, told(column)]));
}

/** A wide table's last columns come without values, then not at all. */
function columnsTold(columns: readonly ProfiledColumn[]): object[] {
  const told: object[] = [];
  let length = 0;
  for (const { name, kind, min, max, samples } of columns) {
    // A column with a minimum is told by its range. The others show samples, shortened and on one
    // line.
    const values =
      min === undefined
        ? { samples: samples.map((sample) => String(sample).replace(/\s+/g, ' ').slice(0, 30)) }
        : { min: plainValue(min), max: plainValue(max) };
    const column = { name, kind, ...(length < MOST_OF_ONE && values) };
    length += JSON.stringify(column).length;
    // The column that goes over the limit is not told any more. It is counted with the rest in the
    // number left over.
    if (length > 2 * MOST_OF_ONE) break;
    told.push(column);
  }
  const left = columns.length - told.length;
  return left > 0 ? [...told, { more: left }] : told;
}

function answerText(facts: object, data: readonly Record<string, unknown>[]): string {
  const rows: object[] = [];
  let length = JSON.stringify(facts).length;
  for (const row of data) {
    const plain = Object.fromEntries(Object.entries(row).map(([name, value]) => [name, plainValue(value)]));
    length += JSON.stringify(plain).length + 1;
    // The first row is told however long it is, so that an answer with data never looks empty.
    if (length > MOST_TOLD && rows.length > 0) break;
    rows.push(plain);
  }
  return JSON.stringify({ ...facts, ...(rows.length < data.length && { shown: rows.length }), rows });
}

/** A day without the hour at which it begins, and no traces of binary fractions. */
function plainValue(value: unknown): unknown {
  // Twelve digits are enough to turn 0.30000000000000004 back into 0.3.
  if (typeof value === 'number' && !Number.isInteger(value)) return Number(value.toPrecision(12));
  if (typeof value !== 'string') return value;
  // Midnight is cut off, so 2024-02-03T00:00:00.000Z becomes 2024-02-03. Long texts end after 400
  // characters.
  return value.replace(/T00:00:00\.000Z$/, '').slice(0, 400);
}
