// The answers that forms and quizzes of pages on this computer collect. Each form has a dataset and a key that its page
// writes with; the page reads its answers back with the same key.

import type { FormKey } from '#shared/documents/form-routes.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import {
  bespokeCaptureSourcesFromHtml,
  bespokeNeedsCaptureWiring,
  type CaptureSource,
  wireBespokeCapture,
} from '#shared/page/capture/capture-wiring.ts';
import { ASSESSMENT_ENTRY_CONTRACT, GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { CollectingPage } from '#shared/responses/dataset-summary.ts';
import type {
  AnswerOrigin,
  CollectionField,
  DatasetRow,
  ListedDataset,
  PageDataset,
  PageForms,
} from '#shared/responses/page-forms.ts';
import { isRecord } from '#shared/values/is-record.ts';
import { mayHaveComeFrom } from '../private-share/written-by-others.ts';
import type { Belonging } from '../workspace/belongings.ts';
import { textOf } from '../workspace/file-text.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { faultOf, isDeeper, LARGEST_ANSWER, MOST_LEVELS } from './answer-faults.ts';
import { type AnswerTimes, listedTimes } from './answer-times.ts';
import { normalizeCollectionFields } from './collection-rules.ts';
import { foreignForms, withOwnForms } from './copied-forms.ts';
import { DatasetError } from './dataset-error.ts';
import {
  addKey,
  allKeys,
  behindKey,
  changeKey,
  DATASET_ID,
  type DatasetRegistry,
  listed,
  pastNames,
  readRegistry,
  WRITE_KEY,
  writeRegistry,
} from './dataset-registry.ts';
import { importDatasets, importedRows, importKeys, newOnes } from './form-copies.ts';
import { datasetName, newId } from './names.ts';
import { RowFile } from './row-file.ts';

export interface NewDataset {
  name?: unknown;
  page: string;
  contract?: string | null;
  fields?: unknown;
}

export interface DatasetResult {
  data: DatasetRow['data'][];
  total: number;
  page: 1;
  pageSize: number;
}

export interface FormKeyRequest {
  page: string;
  name?: unknown;
  fields?: unknown;
  /** What the form was connected with before. */
  datasetId?: string;
  keyId?: string;
}

export interface DatasetTimes extends ListedDataset, AnswerTimes {
  createdAt: number;
}

/** What one caller has made so far, by the sources' names. */
export type MadeKeys = Map<string, { datasetId: string; writeKey: string }>;

type NameFor = (source: CaptureSource) => string | undefined;

export class LocalDatasets {
  readonly #store: LocalStore;
  readonly #files = new Map<string, RowFile>();
  /** Changes of the registry run one after another, also behind one that failed. */
  #chain: Promise<unknown> = Promise.resolve();

  /** Answers go where their pages go, and wait for one that was deleted. */
  readonly belonging: Belonging = {
    name: 'answers',
    moved: (from, to) => this.pageMoved(from, to),
    trashed: (rel) => this.#pageTrashed(rel),
  };

  constructor(store: LocalStore) {
    this.#store = store;
  }

  // Datasets and keys

  createDataset(wanted: NewDataset): Promise<string> {
    return this.#change((registry) => this.#addDataset(registry, wanted));
  }

  mintWriteKey(datasetId: string, fields?: unknown): Promise<{ id: string; writeKey: string }> {
    return this.#change((registry) => addKey(registry, datasetId, normalizeCollectionFields(fields)));
  }

  patchWriteKey(datasetId: string, keyId: string, fields: unknown): Promise<{ writeKey: string }> {
    return this.#change((registry) => ({
      writeKey: changeKey(registry, datasetId, keyId, normalizeCollectionFields(fields)),
    }));
  }

  /** Gives the page's forms and quizzes a dataset each, and the page the script that writes into them. */
  async wire(
    html: string,
    page: string,
    nameFor?: NameFor,
    made: MadeKeys = new Map(),
  ): Promise<{ html: string; wired: number }> {
    // One that was written after another page has come with that one's keys.
    if (!bespokeNeedsCaptureWiring(html)) return { html: await this.ownForms(html, page), wired: 0 };
    const keys: Record<string, string> = {};
    for (const source of bespokeCaptureSourcesFromHtml(html)) {
      const { alias } = source;
      const known = made.get(alias) ?? (await this.#datasetFor(source, page, nameFor));
      made.set(alias, known);
      keys[alias] = known.writeKey;
    }
    const wired = Object.keys(keys).length;
    return wired ? { html: wireBespokeCapture(html, keys), wired } : { html, wired };
  }

  async #datasetFor(
    source: CaptureSource,
    page: string,
    nameFor?: NameFor,
  ): Promise<{ datasetId: string; writeKey: string }> {
    const { alias, kind } = source;
    const isQuiz = kind === 'quiz';
    const fields = isQuiz ? [] : source.fields.map((name) => ({ name, type: 'string' }));
    const datasetId = await this.createDataset({
      page,
      fields,
      name: nameFor?.(source) ?? `${alias} — ${isQuiz ? 'quiz responses' : 'responses'}`,
      contract: isQuiz ? ASSESSMENT_ENTRY_CONTRACT : GENERIC_ENTRY_CONTRACT,
    });
    const { writeKey } = await this.mintWriteKey(datasetId, fields);
    return { datasetId, writeKey };
  }

  renameDataset(id: string, name: string): Promise<void> {
    return this.#change(({ datasets }) => {
      const entry = datasets.get(id);
      if (entry) entry.name = datasetName(name);
    });
  }

  async dropDatasets(ids: readonly string[]): Promise<void> {
    if (!ids.length) return;
    await this.#serial(async () => {
      const registry = await readRegistry(this.#store);
      for (const id of ids) registry.datasets.delete(id);
      for (const [key, { datasetId }] of registry.keys) {
        if (ids.includes(datasetId)) registry.keys.delete(key);
      }
      await writeRegistry(this.#store, registry);
      for (const id of ids) if (DATASET_ID.test(id)) await this.#rows(id).drop();
    });
  }

  /**
   * The key of a form that the editor has built, with the fields that it has now. A form that came with a copy of another
   * page gets a dataset of its own.
   */
  async keyForForm({
    page,
    name,
    fields: declared,
    datasetId = '',
    keyId = '',
  }: FormKeyRequest): Promise<FormKey> {
    await this.#findLeft(page);
    return this.#change((registry) => {
      const fields = normalizeCollectionFields(declared);
      const known = allKeys(registry).find(([, key]) => {
        const dataset = registry.datasets.get(key.datasetId);
        const name = dataset?.names?.id ?? key.datasetId;
        return key.id === keyId && name === datasetId && dataset?.page === page;
      });
      if (known) {
        const [writeKey, key] = known;
        key.fields = fields.map((field) => asAskedBefore(field, key.fields));
        const dataset = registry.datasets.get(key.datasetId)!;
        const past = pastNames(dataset, fields);
        Object.assign(dataset, { fields, past });
        return { writeKey, datasetId, writeKeyId: keyId, ...(past.length && { past }) };
      }
      const id = this.#addDataset(registry, { page, name, fields, contract: GENERIC_ENTRY_CONTRACT });
      const key = addKey(registry, id, fields);
      return { writeKey: key.writeKey, datasetId: id, writeKeyId: key.id };
    });
  }

  /** A page's datasets go where it goes, also when a folder above it moves. */
  async pageMoved(from: string, to: string): Promise<void> {
    const { datasets } = await readRegistry(this.#store);
    if (![...datasets.values()].some(({ page }) => isAtOrBelow(page, from))) return;
    await this.#change((registry) => {
      for (const entry of registry.datasets.values()) {
        if (isAtOrBelow(entry.page, from)) entry.page = to + entry.page.slice(from.length);
      }
    });
  }

  async #pageTrashed(rel: string): Promise<void> {
    const { datasets } = await readRegistry(this.#store);
    if (![...datasets.values()].some(({ page }) => isAtOrBelow(page, rel))) return;
    await this.#change((registry) => {
      for (const entry of registry.datasets.values())
        if (isAtOrBelow(entry.page, rel)) entry.trashedFrom = entry.page;
    });
  }

  /**
   * Another program may have moved the page. It still holds its keys, and what they lead to follows it. That a text names a key
   * proves nothing where the program itself has deleted the form's page, or is just moving it, unless this one is in its place again, or
   * where somebody else has sent this one.
   */
  async #findLeft(page: string): Promise<void> {
    const { datasets, keys } = await readRegistry(this.#store);
    const left = new Set<string>();
    const back = new Set<string>();
    for (const [id, entry] of datasets) {
      const isThere = await this.#store.exists(entry.page);
      if (isThere && entry.trashedFrom !== undefined) back.add(id);
      if (isThere || isInTrash(entry.page) || this.#store.begunMoves.around(entry.page)) continue;
      if ((entry.trashedFrom ?? page) === page) left.add(id);
    }
    if (back.size) {
      await this.#change((registry) => {
        for (const id of back) delete registry.datasets.get(id)?.trashedFrom;
      });
    }
    if (!left.size) return;
    const html = await this.pageText(page);
    const found = [...keys].filter(([key, { datasetId }]) => left.has(datasetId) && html.includes(key));
    if (!found.length) return;
    const own: typeof found = [];
    for (const one of found)
      if (await mayHaveComeFrom(this.#store, page, datasets.get(one[1].datasetId)!.page)) own.push(one);
    if (!own.length) return;
    await this.#change((registry) => {
      for (const [, { datasetId }] of own) {
        const entry = registry.datasets.get(datasetId);
        const before = datasets.get(datasetId)!;
        // It may have followed its page, or gone with it, since then.
        if (entry?.page !== before.page || entry.trashedFrom !== before.trashedFrom) continue;
        entry.page = page;
        delete entry.trashedFrom;
      }
    });
  }

  // Answers

  /**
   * Keeps one answer and tells its id; then it is on the disk. Values that no field declares are kept too, since a form may
   * have gained them after its key was made. `page` is the one that sends it, where that is known.
   */
  async addAnswer(
    writeKey: string,
    answer: unknown,
    from?: AnswerOrigin,
    page?: string,
  ): Promise<{ id: string }> {
    const key = behindKey(await readRegistry(this.#store), writeKey, page);
    if (!key) throw new DatasetError(404, 'write_key_not_found');
    const wrong = faultOf(answer, key.fields);
    if (wrong) throw new DatasetError(400, wrong);
    return { id: await this.#keep(key.datasetId, answer as DatasetRow['data'], from) };
  }

  /**
   * Keeps what forms without a key of their own were sent with, in one dataset of their page. Attempts at a quiz are kept apart, as
   * they are read otherwise.
   */
  async keepSubmitted(page: string, data: unknown, from?: AnswerOrigin): Promise<{ id: string }> {
    if (!isRecord(data)) throw new DatasetError(400, 'data must be an object');
    const isQuiz = data.schemaContract === ASSESSMENT_ENTRY_CONTRACT;
    const contract = isQuiz ? ASSESSMENT_ENTRY_CONTRACT : GENERIC_ENTRY_CONTRACT;
    const name = isQuiz ? `${String(data.assessmentId || 'quiz')} — quiz responses` : undefined;
    const id = await this.#change((registry) => {
      const hasKey = new Set(allKeys(registry).map(([, key]) => key.datasetId));
      const loose = [...registry.datasets].filter(([own, entry]) => {
        if (entry.page !== page) return false;
        return entry.contract === null ? !isQuiz : entry.contract === contract && !hasKey.has(own);
      });
      // Visitors say what a quiz is called.
      const known =
        loose.find(([, entry]) => !name || entry.name === datasetName(name)) ?? loose[MOST_LOOSE_QUIZZES - 1];
      if (!known) return this.#addDataset(registry, { page, name, contract });
      // Those from before were made without one.
      known[1].contract = contract;
      return known[0];
    });
    // What people call their fields stays apart from what an entry tells of itself.
    const isEntry = typeof data.schemaContract === 'string' && 'responses' in data;
    const entry = isEntry ? data : { schemaContract: GENERIC_ENTRY_CONTRACT, responses: data };
    return { id: await this.#keep(id, entry, from) };
  }

  /** The answers behind a key, for the page that holds it. */
  async read(writeKey: string, pageHtml: string, page?: string): Promise<DatasetResult> {
    if (!WRITE_KEY.test(writeKey) || !pageHtml.includes(writeKey))
      throw new DatasetError(403, 'read_key_not_on_page');
    const key = behindKey(await readRegistry(this.#store), writeKey, page);
    if (!key) throw new DatasetError(404, 'read_key_not_found');
    const data = (await this.rowsOf(key.datasetId)).map((row) => row.data);
    return { data, total: data.length, page: 1, pageSize: data.length };
  }

  rowsOf(id: string): Promise<readonly DatasetRow[]> {
    return DATASET_ID.test(id) ? this.#rows(id).read() : Promise.resolve([]);
  }

  async removeAnswers(dataset: string, ids: ReadonlySet<string>): Promise<void> {
    if (DATASET_ID.test(dataset) && ids.size) await this.#rows(dataset).remove(ids);
  }

  // What there is

  /** The page whose form writes with this key; null for a key that isn't there. */
  async pageOf(writeKey: string): Promise<string | null> {
    const { keys, datasets } = await readRegistry(this.#store);
    const key = WRITE_KEY.test(writeKey) ? keys.get(writeKey) : undefined;
    return (key && datasets.get(key.datasetId)?.page) ?? null;
  }

  /** What this key writes into; null for a key that isn't there. */
  async datasetOf(writeKey: string): Promise<string | null> {
    const { keys } = await readRegistry(this.#store);
    return keys.get(writeKey)?.datasetId ?? null;
  }

  async entries(): Promise<ListedDataset[]> {
    return listed(await readRegistry(this.#store));
  }

  /** Empty when the page isn't there. */
  pageText(page: string): Promise<string> {
    return this.#store.read(page).catch(() => '');
  }

  /** The datasets that the forms and quizzes in the page's text write into. */
  async writtenFrom(page: string): Promise<ReadonlySet<string>> {
    const html = await this.pageText(page);
    const keys = allKeys(await readRegistry(this.#store));
    return new Set(keys.filter(([key]) => html.includes(key)).map(([, { datasetId }]) => datasetId));
  }

  /** The page as it was before, its latest state first. */
  async *earlierTexts(page: string): AsyncGenerator<string> {
    const { versions } = this.#store;
    for (const time of (await versions.times(page)).reverse())
      yield textOf(await versions.read(page, time), page);
  }

  async forPage(page: string): Promise<PageDataset[]> {
    await this.#findLeft(page);
    const own = (await this.entries()).filter((entry) => entry.page === page);
    return Promise.all(
      own.map(async ({ id, name, contract }) => ({ id, name, contract, rows: await this.rowsOf(id) })),
    );
  }

  async withTimes(): Promise<DatasetTimes[]> {
    const registry = await readRegistry(this.#store);
    return Promise.all(
      listed(registry).map(async (entry) => ({
        ...entry,
        createdAt: registry.datasets.get(entry.id)!.createdAt,
        ...(await this.#rows(entry.id).times()),
      })),
    );
  }

  /** The pages that collect answers, those with the newest first. */
  async overview(): Promise<CollectingPage[]> {
    return pagesOf(await this.withTimes());
  }

  // Copies of pages

  /**
   * The page with datasets of its own for the forms that still write into another page's, in this workspace or in the one that
   * it was copied from. Null is for a page from outside. `renamed` hears which key has taken whose place. Only keys that stand in
   * `asking` are looked at.
   */
  async ownForms(
    html: string,
    page: string,
    from: LocalDatasets | null = this,
    renamed = new Map<string, string>(),
    asking = html,
  ): Promise<string> {
    const own = from === null || from === this ? page : undefined;
    let foreign = foreignForms(await readRegistry((from ?? this).#store), asking, own);
    if (foreign.length && from === null) {
      // It may be no copy, but the page itself, which another program had taken away. One that was only moved is found where it is.
      for (const [, , dataset] of foreign) await this.#store.placeNow(dataset.page);
      await this.#findLeft(page);
      foreign = foreignForms(await readRegistry(this.#store), asking, own);
    }
    if (!foreign.length) return html;
    return this.#change((registry) =>
      withOwnForms(registry, foreign, { html, page, renamed, now: this.#store.now() }),
    );
  }

  /** The forms that are the page's own; null for a page without one. That its text names another one's key says nothing. */
  async formsForPage(html: string, page: string, withRows = false): Promise<PageForms | null> {
    await this.#findLeft(page);
    const registry = await readRegistry(this.#store);
    const forms: PageForms = { datasets: {}, keys: {}, rows: {} };
    for (const [key, entry] of allKeys(registry)) {
      const dataset = registry.datasets.get(entry.datasetId);
      if (dataset?.page !== page || !WRITE_KEY.test(key) || !html.includes(key)) continue;
      // What the form doesn't ask any more is nobody else's to know.
      const { names, past: _, ...definition } = dataset;
      const datasetId = names?.id ?? entry.datasetId;
      add(forms.keys, key, { ...entry, datasetId });
      if (Object.hasOwn(forms.datasets, datasetId)) continue;
      add(forms.datasets, datasetId, definition);
      // Who has answered stays here.
      const rows = withRows ? await this.rowsOf(entry.datasetId) : [];
      if (withRows)
        add(
          forms.rows,
          datasetId,
          rows.map(({ id, at, data }) => ({ id, at, data })),
        );
    }
    return Object.keys(forms.keys).length ? forms : null;
  }

  /** How many answers of other pages' forms the page may show, by the keys in its text. */
  async countOfOthers(html: string, page: string): Promise<number> {
    const registry = await readRegistry(this.#store);
    const shown = [...registry.keys].flatMap(([key]) => {
      const id = html.includes(key) && behindKey(registry, key, page)?.datasetId;
      return id && registry.datasets.get(id)?.page !== page ? id : [];
    });
    const rows = await Promise.all([...new Set(shown)].map((id) => this.rowsOf(id)));
    return rows.flat().length;
  }

  /** Takes in the forms that came with a copy; answers how many of each. */
  importForms(
    page: string,
    forms: Partial<PageForms>,
  ): Promise<{ datasets: number; keys: number; rows: number }> {
    return this.#serial(async () => {
      const registry = await readRegistry(this.#store);
      const taken = importDatasets(registry, forms.datasets, page, this.#store.now());
      const keys = importKeys(registry, forms.keys, taken);
      await writeRegistry(this.#store, registry);
      let rows = 0;
      for (const [id, sent] of importedRows(forms.rows, taken))
        rows += await this.#rows(id).takeIn((here) => newOnes(sent, here));
      return { datasets: taken.size, keys, rows };
    });
  }

  // Pages that go to another workspace

  /** What a page has collected, or the pages of a folder, is the other workspace's from now on; so are the keys. */
  async handOver(from: string, other: LocalDatasets, to: string): Promise<void> {
    const { datasets, keys } = await readRegistry(this.#store);
    const own = [...datasets].filter(([, { page }]) => isAtOrBelow(page, from));
    if (!own.length) return;
    const ids = new Set(own.map(([id]) => id));
    await other.#change((registry) => {
      for (const [id, entry] of own)
        registry.datasets.set(id, { ...entry, page: to + entry.page.slice(from.length) });
      for (const [key, entry] of keys) if (ids.has(entry.datasetId)) registry.keys.set(key, entry);
    });
    // From here on new answers go there. Those that are here follow them.
    await this.#change((registry) => {
      for (const id of ids) registry.datasets.delete(id);
      for (const [key, { datasetId }] of registry.keys) if (ids.has(datasetId)) registry.keys.delete(key);
    });
    for (const id of ids) await this.#rows(id).handOver(other.#rows(id));
  }

  // Inside

  #addDataset({ datasets }: DatasetRegistry, { name, page, contract = null, fields }: NewDataset): string {
    const id = newId('lds_');
    const entry = { name: datasetName(name), page, contract, fields: normalizeCollectionFields(fields) };
    datasets.set(id, { ...entry, createdAt: this.#store.now() });
    return id;
  }

  async #keep(dataset: string, data: DatasetRow['data'], from?: AnswerOrigin): Promise<string> {
    if (isDeeper(data, MOST_LEVELS)) throw new DatasetError(400, 'answer_too_deep');
    if (JSON.stringify(data).length > LARGEST_ANSWER) throw new DatasetError(413, 'answer_too_large');
    const id = await this.#rows(dataset).keep({ id: newId('r_'), at: this.#store.now(), data, from });
    if (id === null) throw new DatasetError(404, 'dataset_not_found');
    return id;
  }

  #rows(id: string): RowFile {
    const isThere = async () => (await readRegistry(this.#store)).datasets.has(id);
    const file = this.#files.get(id) ?? new RowFile(this.#store, id, isThere);
    this.#files.set(id, file);
    return file;
  }

  #change<Result>(change: (registry: DatasetRegistry) => Result): Promise<Result> {
    return this.#serial(async () => {
      const registry = await readRegistry(this.#store);
      const result = change(registry);
      await writeRegistry(this.#store, registry);
      return result;
    });
  }

  #serial<Result>(step: () => Promise<Result>): Promise<Result> {
    const done = this.#chain.then(step);
    this.#chain = done.catch(() => {});
    return done;
  }
}

/** The pages of these datasets, those with the newest answers first. */
export function pagesOf(datasets: readonly DatasetTimes[]): CollectingPage[] {
  const pages = [...Map.groupBy(datasets, ({ page }) => page)].flatMap(([page, own]): CollectingPage[] => {
    if (!page) return [];
    const { times, realTimes } = listedTimes(own);
    const last = own.flatMap((dataset) => dataset.times.at(-1) ?? []);
    // Where nobody has answered but whoever tried the form, those answers are shown.
    return [{ page, count: realTimes.length || times.length, lastAt: last.length ? Math.max(...last) : null }];
  });
  return pages.sort((a, b) => (b.lastAt ?? 0) - (a.lastAt ?? 0) || a.page.localeCompare(b.page));
}

/** More quizzes without a key of their own share a dataset. */
const MOST_LOOSE_QUIZZES = 50;

/** People may still fill in the published page that asked for something else under this name. */
function asAskedBefore(field: CollectionField, before: readonly CollectionField[]): CollectionField {
  const known = before.find(({ name }) => name === field.name);
  return known && known.type !== field.type ? { ...field, type: 'string' } : field;
}

/** Under any name, "__proto__" too. */
function add<Value>(to: Record<string, Value>, name: string, value: Value): void {
  Object.defineProperty(to, name, { value, enumerable: true, writable: true, configurable: true });
}

/** What was deleted in the program waits there. */
function isInTrash(page: string): boolean {
  return page.split('/', 1)[0] === TRASH_FOLDER;
}

function isAtOrBelow(page: string, path: string): boolean {
  return page === path || page.startsWith(`${path}/`);
}
