// The forms of pages: a dataset and a key for each, and the answers that they send.
import { FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { DatasetError, type LocalDatasets } from '../../data/local-datasets.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { errorAnswer, json, type LocalApiAnswer } from '../answers.ts';
import type { ApiCall, RouteTable } from '../api-call.ts';

/**
 * `*` in a route stands for the rest of the path, which the handlers get as their second argument,
 * here the key.
 */
export function datasetRoutes(store: LocalStore, datasets: LocalDatasets): RouteTable {
  /** A document speaks for itself only; the app says which page it means. */
  const pageOf = ({ frame, json: body }: ApiCall) => frame?.docRel ?? store.relOf(body().pagePath);

  return refusing({
    async 'GET /ds/*'({ frame }, key) {
      // The page's own text goes along with the key only when a document asks; a call without a
      // frame reads no file.
      const html = frame ? await store.read(frame.docRel) : '';
      return json(200, await datasets.read(key, html));
    },
    async 'POST /ds/*'(call, key) {
      const { id } = await datasets.addAnswer(key, call.json().data);
      return json(201, { success: true, id });
    },
    async 'POST /capture-pages/wire'(call) {
      return json(200, await datasets.wire(String(call.json().html ?? ''), pageOf(call)));
    },
    async [`POST ${FORM_ROUTES.keys}`](call) {
      // The two ids are passed on only if they are strings, so null or a number counts as not
      // given. `writeKeyId` goes on under the name `keyId`.
      const { title, fields, datasetId, writeKeyId } = call.json();
      const key = await datasets.keyForForm({
        ...{ page: pageOf(call), name: title, fields },
        ...(typeof datasetId === 'string' && { datasetId }),
        ...(typeof writeKeyId === 'string' && { keyId: writeKeyId }),
      });
      return json(200, key);
    },
    async [`POST ${FORM_ROUTES.answers}`](call) {
      await datasets.keepSubmitted(pageOf(call), call.json().data);
      return json(201, { success: true });
    },
  });
}

/**
 * Wraps each handler, so that a new route in the table gets the same treatment of errors without
 * doing anything for it.
 */
function refusing(table: RouteTable): RouteTable {
  const answered = Object.entries(table).map(([route, answer]): [string, RouteTable[string]] => [
    route,
    async (call, rest): Promise<LocalApiAnswer | null> => {
      try {
        // The `await` is needed: a promise returned bare would reject outside this `try`, and its
        // DatasetError would never become an answer.
        return await answer(call, rest);
      } catch (error) {
        if (error instanceof DatasetError)
          return errorAnswer(error.status, error.message, { code: error.code });
        // Any other error goes on to the caller unchanged.
        throw error;
      }
    },
  ]);
  return Object.fromEntries(answered);
}
