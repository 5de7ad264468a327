// Answers that come back with a copy: somebody has filled in its forms there. They go where the page's own answers are; what the
// forms ask is as it is here.
import type { DatasetRow, PageForms } from '#shared/responses/page-forms.ts';
import { isRecord } from '#shared/values/is-record.ts';
import type { ShareContext } from './context.ts';
import { readJson } from './private-copy.ts';

type PlaceOf = (path: string) => string | null;
/** As they came, by the page's path and ".json". */
type SentAnswers = ReadonlyMap<string, Uint8Array>;

export async function countNewAnswers(
  context: ShareContext,
  sent: SentAnswers,
  placeOf: PlaceOf,
): Promise<number> {
  const came = await cameBack(context, sent, placeOf);
  return came.flatMap(([, { rows }]) => Object.values(rows).flat()).length;
}

/** Fails where they can't be kept: then what came still waits. */
export async function takeAnswers(context: ShareContext, sent: SentAnswers, placeOf: PlaceOf): Promise<void> {
  for (const [page, forms] of await cameBack(context, sent, placeOf))
    await context.datasets.importForms(page, forms);
}

/** The forms of each page here, with the answers that it lacks. */
async function cameBack(
  { store, datasets }: ShareContext,
  sent: SentAnswers,
  placeOf: PlaceOf,
): Promise<[page: string, forms: PageForms][]> {
  const found: [string, PageForms][] = [];
  for (const [name, bytes] of sent) {
    const page = placeOf(name.slice(0, -'.json'.length));
    const came = readJson(bytes);
    const html = page && (await store.read(page).catch(() => null));
    const own = html && (await datasets.formsForPage(html, page, true));
    if (!own || !isRecord(came)) continue;
    const rows = Object.entries(own.rows).map(([dataset, here]) => {
      const known = new Set(here.map(({ id }) => id));
      const given = Object.hasOwn(came, dataset) ? came[dataset] : [];
      const added = (Array.isArray(given) ? given : []).filter(
        (row) => isRecord(row) && !known.has(String(row.id)),
      );
      return [dataset, added as DatasetRow[]] as const;
    });
    if (rows.some(([, added]) => added.length)) found.push([page, { ...own, rows: Object.fromEntries(rows) }]);
  }
  return found;
}
