// The forms that come along with a copy of a page. Somebody else has sent them, so nothing in them is taken for granted.

import type { DatasetRow, PageForms } from '#shared/responses/page-forms.ts';
import { isRecord } from '#shared/values/is-record.ts';
import { isDeeper, MOST_LEVELS } from './answer-faults.ts';
import { normalizeCollectionFields } from './collection-rules.ts';
import { DATASET_ID, type DatasetRegistry, KEY_ID, pastNames, WRITE_KEY } from './dataset-registry.ts';
import { datasetName, newId } from './names.ts';
import { isMoment } from './row-reader.ts';

/** Of each dataset. */
const MAX_ROWS = 100_000;

/** The datasets here, by the ids that a copy knows them by. */
export type TakenIn = ReadonlyMap<string, string>;

/**
 * A later version of the same copy goes on filling its datasets. One of another page is nobody else's, also while that page is
 * gone, since it may come back: the copy gets its own in its place.
 */
export function importDatasets(
  { datasets }: DatasetRegistry,
  given: PageForms['datasets'] | undefined,
  page: string,
  now: number,
): TakenIn {
  const taken = new Map<string, string>();
  for (const [named, { name, contract, fields }] of entriesOf(given)) {
    if (!DATASET_ID.test(named) || typeof name !== 'string') continue;
    const own = [...datasets].find(([, entry]) => entry.page === page && entry.names?.id === named);
    const isOthers = (datasets.get(named)?.page ?? page) !== page;
    const id = own?.[0] ?? (isOthers ? newId('lds_') : named);
    const here = datasets.get(id);
    const names = here?.names ?? (isOthers ? { id: named, keys: {} } : undefined);
    const asked = normalizeCollectionFields(fields);
    const past = here ? pastNames(here, asked) : [];
    datasets.set(id, {
      name: datasetName(name),
      page,
      contract: typeof contract === 'string' ? contract : null,
      fields: asked,
      createdAt: here?.createdAt ?? now,
      ...(past.length && { past }),
      ...(names && { names }),
    });
    taken.set(named, id);
  }
  return taken;
}

/** A key never leaves the dataset that it writes into here. Answers how many were taken in. */
export function importKeys(
  { datasets, keys }: DatasetRegistry,
  given: PageForms['keys'] | undefined,
  taken: TakenIn,
): number {
  let count = 0;
  for (const [key, { id, datasetId: named, fields }] of entriesOf(given)) {
    const datasetId = taken.get(String(named));
    if (!WRITE_KEY.test(key) || datasetId === undefined) continue;
    const entry = {
      id: typeof id === 'string' && KEY_ID.test(id) ? id : newId('lwk_'),
      datasetId,
      fields: normalizeCollectionFields(fields),
    };
    const { names } = datasets.get(datasetId)!;
    if (names) names.keys = Object.fromEntries([...Object.entries(names.keys), [key, entry]]);
    else if ((keys.get(key)?.datasetId ?? datasetId) === datasetId) keys.set(key, entry);
    else continue;
    count++;
  }
  return count;
}

/** The sound rows of each dataset that was taken in. */
export function importedRows(
  given: PageForms['rows'] | undefined,
  taken: TakenIn,
): [dataset: string, rows: DatasetRow[]][] {
  return Object.entries(isRecord(given) ? given : {}).flatMap(([named, rows]) => {
    const dataset = taken.get(named);
    if (dataset === undefined || !Array.isArray(rows)) return [];
    const sound = rows.filter(
      (row) => typeof row?.id === 'string' && isMoment(row.at) && !isDeeper(row.data, MOST_LEVELS),
    );
    return [[dataset, sound.map(({ id, at, data }) => ({ id, at, data: isRecord(data) ? data : {} }))]];
  });
}

export function newOnes(rows: readonly DatasetRow[], here: ReadonlySet<string>): DatasetRow[] {
  const known = new Set(here);
  return rows.filter(({ id }) => !known.has(id) && known.add(id)).slice(0, MAX_ROWS);
}

function entriesOf(value: unknown): [string, Record<string, unknown>][] {
  return Object.entries(isRecord(value) ? value : {}).filter(
    (entry): entry is [string, Record<string, unknown>] => isRecord(entry[1]),
  );
}
