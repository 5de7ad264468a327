// The answers that forms and quizzes of pages on this computer collect. Each form has a dataset and a key that its page
// writes with; the page reads its answers back with the same key.
import { randomBytes, randomInt } from 'node:crypto';
import type { FormKey } from '#shared/documents/form-routes.ts';
import {
  bespokeCaptureSourcesFromHtml,
  bespokeNeedsCaptureWiring,
  type CaptureSource,
  wireBespokeCapture,
} from '#shared/page/capture/capture-wiring.ts';
import type { DatasetRow, ListedDataset, PageDataset, PageForms } from '#shared/responses/page-forms.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { normalizeCollectionFields, validateAndCoerceRow } from './collection-rules.ts';
import {
  DATASET_ID,
  type DatasetRegistry,
  KEY_ID,
  readRegistry,
  WRITE_KEY,
  writeRegistry,
} from './dataset-registry.ts';
import { DatasetRows } from './dataset-rows.ts';

/** A refusal with the code that the app branches on. */
export class DatasetError extends Error {
  override name = 'DatasetError';
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string) {
    super(code);
    this.status = status;
    this.code = code;
  }
}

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

/** What one caller has made so far, by the sources' names. */
export type MadeKeys = Map<string, { datasetId: string; writeKey: string }>;

export class LocalDatasets {
  readonly #store: LocalStore;
  readonly #rows: DatasetRows;
  /** Changes run one after another, also behind one that failed. */
  #chain: Promise<unknown> = Promise.resolve();

  constructor(store: LocalStore) {
    this.#store = store;
    this.#rows = new DatasetRows(store);
  }

  createDataset({ name, page, contract = null, fields }: NewDataset): Promise<string> {
    return this.#change((registry) => {
      const id = newId('lds_');
      registry.datasets[id] = {
        ...{ name: nameOf(name), page, contract, fields: normalizeCollectionFields(fields) },
        createdAt: this.#store.now(),
      };
      return id;
    });
  }

  mintWriteKey(datasetId: string, fields?: unknown): Promise<{ id: string; writeKey: string }> {
    return this.#change((registry) => {
      if (!registry.datasets[datasetId]) throw new DatasetError(404, 'dataset_not_found');
      const [id, writeKey] = [newId('lwk_'), newKey()];
      registry.keys[writeKey] = { id, datasetId, fields: normalizeCollectionFields(fields) };
      return { id, writeKey };
    });
  }

  patchWriteKey(datasetId: string, keyId: string, fields: unknown): Promise<{ writeKey: string }> {
    return this.#change((registry) => {
      const found = Object.entries(registry.keys).find(
        ([, entry]) => entry.id === keyId && entry.datasetId === datasetId,
      );
      if (!found) throw new DatasetError(404, 'write_key_not_found');
      found[1].fields = normalizeCollectionFields(fields);
      return { writeKey: found[0] };
    });
  }

  /** Gives the page's forms and quizzes a dataset each, and the page the script that writes into them. */
  async wire(
    html: string,
    page: string,
    nameFor?: (source: CaptureSource) => string | undefined,
    made: MadeKeys = new Map(),
  ): Promise<{ html: string; wired: number }> {
    if (!bespokeNeedsCaptureWiring(html)) return { html, wired: 0 };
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
    nameFor?: (source: CaptureSource) => string | undefined,
  ): Promise<{ datasetId: string; writeKey: string }> {
    const { alias, kind } = source;
    const isQuiz = kind === 'quiz';
    const fields = isQuiz ? [] : source.fields.map((name) => ({ name, type: 'string' }));
    const datasetId = await this.createDataset({
      ...{ page, fields, name: nameFor?.(source) ?? `${alias} — ${isQuiz ? 'quiz responses' : 'responses'}` },
      contract: isQuiz ? 'assessmentEntry@v1' : 'genericResponseEntry@v1',
    });
    const { writeKey } = await this.mintWriteKey(datasetId, fields);
    return { datasetId, writeKey };
  }

  async dropDatasets(ids: readonly string[]): Promise<void> {
    if (!ids.length) return;
    await this.#change((registry) => {
      for (const id of ids) delete registry.datasets[id];
      for (const [key, { datasetId }] of Object.entries(registry.keys)) {
        if (ids.includes(datasetId)) delete registry.keys[key];
      }
    });
    for (const id of ids) if (DATASET_ID.test(id)) await this.#rows.drop(id);
  }

  /** A page's datasets go where it goes, also when a folder above it moves. */
  async pageMoved(from: string, to: string): Promise<void> {
    const { datasets } = await readRegistry(this.#store);
    if (!Object.values(datasets).some(({ page }) => isAtOrBelow(page, from))) return;
    await this.#change((registry) => {
      for (const entry of Object.values(registry.datasets)) {
        if (isAtOrBelow(entry.page, from)) entry.page = to + entry.page.slice(from.length);
      }
    });
  }

  /**
   * Keeps one answer; when this returns it is on the disk. Values that no field declares are kept too, since a form may
   * have gained them after its key was made.
   */
  async addAnswer(writeKey: string, answer: unknown): Promise<DatasetRow> {
    const { keys, datasets } = await readRegistry(this.#store);
    const key = WRITE_KEY.test(writeKey) ? keys[writeKey] : undefined;
    if (!key || !datasets[key.datasetId]) throw new DatasetError(404, 'write_key_not_found');
    const data = answer as Record<string, unknown>;
    const values = data && typeof data === 'object' && 'responses' in data ? data.responses : data;
    const checked = key.fields.length ? validateAndCoerceRow(values, key.fields) : { ok: isRecord(data) };
    if (!checked.ok) throw new DatasetError(400, 'error' in checked ? checked.error : 'data must be an object');
    if (JSON.stringify(data).length > LARGEST_ANSWER) throw new DatasetError(413, 'answer_too_large');
    return this.#serial(async () => {
      const entryId = data.entryId;
      // A form that didn't hear that its answer was stored sends it again.
      const twin =
        typeof entryId === 'string'
          ? (await this.#rows.read(key.datasetId)).find(
              (row) => row.data.entryId === entryId && row.data.revision === data.revision,
            )
          : undefined;
      if (twin) return twin;
      const row: DatasetRow = { id: newId('r_'), at: this.#store.now(), data };
      await this.#rows.append(key.datasetId, [row]);
      return row;
    });
  }

  /**
   * The key of a form that the editor has built, with the fields that it has now. A form that came with a copy of another
   * page gets a dataset of its own.
   */
  async keyForForm({ page, name, fields, datasetId, keyId }: FormKeyRequest): Promise<FormKey> {
    const { datasets } = await readRegistry(this.#store);
    if (datasetId && keyId && datasets[datasetId]?.page === page) {
      const known = await this.patchWriteKey(datasetId, keyId, fields).catch(() => null);
      if (known) {
        await this.#change((registry) => {
          registry.datasets[datasetId]!.fields = normalizeCollectionFields(fields);
        });
        return { ...known, datasetId, writeKeyId: keyId };
      }
    }
    const id = await this.createDataset({ page, name, fields, contract: 'genericResponseEntry@v1' });
    const key = await this.mintWriteKey(id, fields);
    return { writeKey: key.writeKey, datasetId: id, writeKeyId: key.id };
  }

  /** Keeps what a form without a key of its own was sent with, in one dataset of its page. */
  async keepSubmitted(page: string, data: unknown): Promise<void> {
    if (!isRecord(data)) throw new DatasetError(400, 'data must be an object');
    const id = await this.#change(({ datasets }) => {
      const known = Object.entries(datasets).find(
        ([, entry]) => entry.page === page && entry.contract === null,
      );
      if (known) return known[0];
      const fresh = newId('lds_');
      datasets[fresh] = {
        ...{ name: nameOf(''), page, contract: null, fields: [] },
        createdAt: this.#store.now(),
      };
      return fresh;
    });
    await this.#serial(() => this.#rows.append(id, [{ id: newId('r_'), at: this.#store.now(), data }]));
  }

  /** The page whose form writes with this key; null for a key that isn't there. */
  async pageOf(writeKey: string): Promise<string | null> {
    const { keys, datasets } = await readRegistry(this.#store);
    const key = WRITE_KEY.test(writeKey) ? keys[writeKey] : undefined;
    return (key && datasets[key.datasetId]?.page) ?? null;
  }

  /** The answers behind a key, for the page that holds it. */
  async read(writeKey: string, pageHtml: string): Promise<DatasetResult> {
    if (!WRITE_KEY.test(writeKey) || !pageHtml.includes(writeKey))
      throw new DatasetError(403, 'read_key_not_on_page');
    const key = (await readRegistry(this.#store)).keys[writeKey];
    if (!key) throw new DatasetError(404, 'read_key_not_found');
    const data = (await this.#rows.read(key.datasetId)).map((row) => row.data);
    return { data, total: data.length, page: 1, pageSize: data.length };
  }

  /** The pages that collect answers, those with the newest first. */
  async overview(): Promise<{ page: string; count: number; lastAt: number | null }[]> {
    const { datasets } = await readRegistry(this.#store);
    const pages = new Map<string, { page: string; count: number; lastAt: number | null }>();
    for (const [id, { page }] of Object.entries(datasets)) {
      if (!page) continue;
      const rows = await this.#rows.read(id);
      const entry = pages.get(page) ?? { page, count: 0, lastAt: null };
      const last = rows.at(-1)?.at ?? null;
      entry.count += rows.length;
      if (last !== null && last > (entry.lastAt ?? 0)) entry.lastAt = last;
      pages.set(page, entry);
    }
    return [...pages.values()].sort(
      (a, b) => (b.lastAt ?? 0) - (a.lastAt ?? 0) || a.page.localeCompare(b.page),
    );
  }

  /** Null for a page without a form of ours. */
  async formsForPage(html: string, withRows = false): Promise<PageForms | null> {
    const registry = await readRegistry(this.#store);
    const found = Object.entries(registry.keys).filter(([key]) => WRITE_KEY.test(key) && html.includes(key));
    if (!found.length) return null;
    const forms: PageForms = { datasets: {}, keys: Object.fromEntries(found), rows: {} };
    for (const [, { datasetId }] of found) {
      const entry = registry.datasets[datasetId];
      if (!entry) continue;
      forms.datasets[datasetId] = entry;
      if (withRows) forms.rows[datasetId] ??= await this.#rows.read(datasetId);
    }
    return forms;
  }

  /** Takes in the forms that came with a copy; answers how many of each. */
  async importForms(
    page: string,
    { datasets = {}, keys = {}, rows = {} }: Partial<PageForms>,
  ): Promise<{ datasets: number; keys: number; rows: number }> {
    return this.#change(async (registry) => {
      const counts = { datasets: 0, keys: 0, rows: 0 };
      for (const [id, entry] of Object.entries(datasets)) {
        if (!DATASET_ID.test(id) || typeof entry?.name !== 'string') continue;
        registry.datasets[id] = {
          ...{ name: nameOf(entry.name), page, contract: contractOf(entry.contract) },
          fields: normalizeCollectionFields(entry.fields),
          createdAt: registry.datasets[id]?.createdAt ?? this.#store.now(),
        };
        counts.datasets++;
      }
      for (const [key, entry] of Object.entries(keys)) {
        const datasetId = entry?.datasetId;
        const known = registry.keys[key];
        if (!WRITE_KEY.test(key) || !registry.datasets[datasetId]) continue;
        if (known && known.datasetId !== datasetId) continue;
        const id = typeof entry.id === 'string' && KEY_ID.test(entry.id) ? entry.id : newId('lwk_');
        registry.keys[key] = { id, datasetId, fields: normalizeCollectionFields(entry.fields) };
        counts.keys++;
      }
      for (const [id, sent] of Object.entries(rows)) {
        if (!registry.datasets[id] || !Array.isArray(sent)) continue;
        const here = new Set((await this.#rows.read(id)).map((row) => row.id));
        const taken = sent
          .filter((row) => {
            if (typeof row?.id !== 'string' || typeof row.at !== 'number' || here.has(row.id)) return false;
            here.add(row.id);
            return true;
          })
          .slice(0, MAX_ROWS)
          .map((row) => ({ id: row.id, at: row.at, data: isRecord(row.data) ? row.data : {} }));
        await this.#rows.append(id, taken);
        counts.rows += taken.length;
      }
      return counts;
    });
  }

  rowsOf(id: string): Promise<DatasetRow[]> {
    return DATASET_ID.test(id) ? this.#rows.read(id) : Promise.resolve([]);
  }

  async entries(): Promise<ListedDataset[]> {
    const { datasets } = await readRegistry(this.#store);
    return Object.entries(datasets).map(([id, { name, page, contract, fields }]) => ({
      ...{ id, name, page, contract },
      fields: fields.map((field) => field.name),
    }));
  }

  async forPage(page: string): Promise<PageDataset[]> {
    const { datasets } = await readRegistry(this.#store);
    const own = Object.entries(datasets).filter(([, entry]) => entry.page === page);
    return Promise.all(
      own.map(async ([id, { name, contract }]) => ({ id, name, contract, rows: await this.#rows.read(id) })),
    );
  }

  #change<Result>(change: (registry: DatasetRegistry) => Result | Promise<Result>): Promise<Result> {
    return this.#serial(async () => {
      const registry = await readRegistry(this.#store);
      const result = await change(registry);
      await writeRegistry(this.#store, registry);
      return result;
    });
  }

  #serial<Result>(step: () => Promise<Result>): Promise<Result> {
    const done = this.#chain.then(step, step);
    this.#chain = done.catch(() => {});
    return done;
  }
}

const MAX_ROWS = 50_000;
/** In characters of its JSON text. */
const LARGEST_ANSWER = 256 * 1024;

function newId(prefix: string): string {
  return prefix + Array.from({ length: 16 }, () => LETTERS[randomInt(LETTERS.length)]).join('');
}

function newKey(): string {
  return `lk_${randomBytes(16).toString('hex')}`;
}

const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789';

function nameOf(name: unknown): string {
  return String(name ?? '').slice(0, 200) || 'Responses';
}

function contractOf(contract: unknown): string | null {
  return typeof contract === 'string' ? contract : null;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function isAtOrBelow(page: string, path: string): boolean {
  return page === path || page.startsWith(`${path}/`);
}
