// The forms that come along with a copy of a page. Somebody else has sent them, so nothing in them is taken for granted.
import type { DatasetRow, PageForms } from '#shared/responses/page-forms.ts';
import { normalizeCollectionFields } from './collection-rules.ts';
import { DATASET_ID, type DatasetRegistry, isRecord, KEY_ID, WRITE_KEY } from './dataset-registry.ts';
import { datasetName, newId } from './names.ts';

/** Of each dataset. */
const MAX_ROWS = 100_000;

/** A dataset that is here already collects for this page from now on. Answers how many were taken in. */
export function importDatasets(
  { datasets }: DatasetRegistry,
  given: PageForms['datasets'] | undefined,
  page: string,
  now: number,
): number {
  const sound = entriesOf(given).filter(([id, { name }]) => DATASET_ID.test(id) && typeof name === 'string');
  for (const [id, { name, contract, fields }] of sound) {
    datasets.set(id, {
      ...{ name: datasetName(name), page, contract: typeof contract === 'string' ? contract : null },
      fields: normalizeCollectionFields(fields),
      createdAt: datasets.get(id)?.createdAt ?? now,
    });
  }
  return sound.length;
}

/** A key never leaves the dataset that it writes into here. Answers how many were taken in. */
export function importKeys({ datasets, keys }: DatasetRegistry, given: PageForms['keys'] | undefined): number {
  let count = 0;
  for (const [key, { id, datasetId, fields }] of entriesOf(given)) {
    if (!WRITE_KEY.test(key) || typeof datasetId !== 'string' || !datasets.has(datasetId)) continue;
    if ((keys.get(key)?.datasetId ?? datasetId) !== datasetId) continue;
    keys.set(key, {
      id: typeof id === 'string' && KEY_ID.test(id) ? id : newId('lwk_'),
      ...{ datasetId, fields: normalizeCollectionFields(fields) },
    });
    count++;
  }
  return count;
}

/** The sound rows of each dataset that is here. */
export function importedRows(
  { datasets }: DatasetRegistry,
  given: PageForms['rows'] | undefined,
): [dataset: string, rows: DatasetRow[]][] {
  return Object.entries(isRecord(given) ? given : {}).flatMap(([dataset, rows]) => {
    if (!datasets.has(dataset) || !Array.isArray(rows)) return [];
    const sound = rows.filter((row) => typeof row?.id === 'string' && Number.isFinite(row.at));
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
