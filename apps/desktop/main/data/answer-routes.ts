// The forms of pages: a dataset and a key for each, the answers that they send, and the lists of what has been collected.
import type { FormRoutes } from '#shared/documents/form-routes.ts';
import { baseName } from '#shared/files/local-key.ts';
import { isInTrash, placeBeforeTrash } from '#shared/files/trash-wrapper.ts';
import type { CollectingPage, DatasetSummary } from '#shared/responses/dataset-summary.ts';
import type { AnswerOrigin } from '#shared/responses/page-forms.ts';
import type { CollectingRoutes, DatasetRoutes } from '#shared/service/datasets.ts';
import { errorAnswer, json, type LocalApiAnswer } from '../local-api/answers.ts';
import type { ApiCall, RouteTable, TableFor } from '../local-api/api-call.ts';
import { whenFollowed } from '../local-api/when-followed.ts';
import { captureDatasetName } from '../page-writing/builders/capture-block.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { listedTimes } from './answer-times.ts';
import { DatasetError } from './dataset-error.ts';
import type { LocalDatasets } from './local-datasets.ts';

/** How the app knows a workspace and its pages. */
export interface DatasetPlace {
  workspaceId: string;
  pageIdOf(rel: string): string;
  /** Whoever sends an answer with this request, where that is known. */
  from?: AnswerOrigin;
}

/**
 * The `satisfies` at the end of the table checks the handlers against these shared contracts when
 * the types are checked, without widening the table's own type.
 */
type AnsweredHere = FormRoutes & CollectingRoutes & Pick<DatasetRoutes, 'GET /datasets'>;

/**
 * Handlers only pick apart the call and hand it to `datasets`; what they throw is dealt with in
 * one place, by `refusing` around the whole table.
 */
export function datasetRoutes(store: LocalStore, datasets: LocalDatasets, place: DatasetPlace): RouteTable {
  /** A document speaks for itself only; the app says which page it means. */
  const pageOf = ({ frame, json: body }: ApiCall) =>
    whenFollowed(store, frame?.docRel ?? store.relOf(body().pagePath));

  return refusing({
    'GET /datasets': async () => json(200, await datasetSummaries(store, datasets, place)),
    'GET /datasets/overview': async () => json(200, await collectingPages(store, datasets)),
    // The key is the rest of the path. Only a call that comes from a frame has a page: without
    // one, or when following it leads nowhere, `read` gets an empty text and no page.
    async 'GET /ds/*'({ frame }, key) {
      const page = frame && (await whenFollowed(store, frame.docRel));
      return json(200, await datasets.read(key, page ? await store.read(page) : '', page ?? undefined));
    },
    // The answer is awaited before the 201, so a page hears of success only after `addAnswer` has
    // come to its end. One that fails with a `DatasetError` goes out through `refusing` instead.
    async 'POST /ds/*'({ frame, json: body }, key) {
      const page = frame && (await whenFollowed(store, frame.docRel));
      const { id } = await datasets.addAnswer(key, body().data, place.from, page ?? undefined);
      return json(201, { success: true, id });
    },
    async 'POST /capture-pages/wire'(call) {
      const { html, title } = call.json();
      const nameOf = ({ kind }: { kind: 'form' | 'quiz' }) => captureDatasetName(String(title), kind);
      return json(200, await datasets.wire(String(html ?? ''), await pageOf(call), title ? nameOf : undefined));
    },
    // Both ids come from outside and are passed on only when they are strings. Otherwise their
    // properties are left out altogether, not set to undefined.
    async 'POST /form-keys'(call) {
      const { title, fields, datasetId, writeKeyId } = call.json();
      const key = await datasets.keyForForm({
        page: await pageOf(call),
        name: title,
        fields,
        ...(typeof datasetId === 'string' && { datasetId }),
        ...(typeof writeKeyId === 'string' && { keyId: writeKeyId }),
      });
      return json(200, key);
    },
    async 'POST /form-answers'(call) {
      const { id } = await datasets.keepSubmitted(await pageOf(call), call.json().data, place.from);
      return json(201, { success: true, id });
    },
  } satisfies RouteTable & TableFor<AnsweredHere>);
}

/** The datasets of the workspace's forms and quizzes, those with the newest answers first. */
export async function datasetSummaries(
  store: LocalStore,
  datasets: Pick<LocalDatasets, 'withTimes'>,
  { workspaceId, pageIdOf }: DatasetPlace,
): Promise<DatasetSummary[]> {
  const all = await datasets.withTimes();
  // Times are in the order of storing, so the last is the newest. A dataset without answers is
  // placed by when it was created.
  const newest = ({ times, createdAt }: (typeof all)[number]) => times.at(-1) ?? createdAt;
  // The checks for existing pages run side by side, yet `Promise.all` returns the results in the
  // sorted order.
  return Promise.all(
    all
      .sort((a, b) => newest(b) - newest(a))
      .map(async (dataset) => {
        const { id, name, page, times, realTimes, createdAt } = dataset;
        // `rows` and `testCount` count stored rows, while `realCount` goes through `listedTimes`,
        // which may count an entry once. One generic entry saved three times, and not as a test,
        // gives 3 rows, a `realCount` of 1 and a `testCount` of 0.
        return {
          id,
          name,
          kind: 'form',
          workspaceId,
          createdFromPageId: pageIdOf(page),
          sourcePage: {
            filePath: store.keyOf(placeBeforeTrash(page)),
            fileName: baseName(placeBeforeTrash(page)),
            deleted: isInTrash(page) || !(await store.exists(page)),
          },
          _count: { rows: times.length },
          realCount: listedTimes([dataset]).realTimes.length,
          testCount: times.length - realTimes.length,
          lastRealResponseAt: lastOf(realTimes),
          lastResponseAt: lastOf(times),
          createdAt: new Date(createdAt).toISOString(),
        };
      }),
  );
}

/**
 * Takes the last time and not the largest, so it relies on the order of storing. Null stands for
 * no answers.
 */
function lastOf(times: readonly number[]): string | null {
  return times.length ? new Date(times.at(-1)!).toISOString() : null;
}

/** `overview` with the drive paths of the pages. */
export async function collectingPages(
  store: LocalStore,
  datasets: Pick<LocalDatasets, 'overview'>,
): Promise<CollectingPage[]> {
  return (await datasets.overview()).map((one) => ({ ...one, page: store.keyOf(one.page) }));
}

function refusing(table: RouteTable): RouteTable {
  const answered = Object.entries(table).map(([route, answer]): [string, RouteTable[string]] => [
    route,
    async (call, rest): Promise<LocalApiAnswer | null> => {
      try {
        // The `await` matters: a promise returned without it would be rejected outside this `try`,
        // and no `DatasetError` would be caught.
        return await answer(call, rest);
      } catch (error) {
        if (error instanceof DatasetError)
          return errorAnswer(error.status, error.message, { code: error.code });
        // Whatever isn't a `DatasetError` is left to the caller of the route.
        throw error;
      }
    },
  ]);
  return Object.fromEntries(answered);
}
