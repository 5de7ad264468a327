// The pages that the gallery begins with. Changes are sent one after the other, in the order of the presses.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { CuratedData } from '#shared/service/admin/gallery.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { api, sending } from './gallery-api.ts';
import { moveItem } from './page-order.ts';

const log = createLogger('SysAdminGallery');

export function useCurated() {
  const [data, setData] = useState<CuratedData | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  // The number of the latest request. Of three quick presses, only the third answer is put on the
  // screen.
  const newest = useRef(0);
  // The end of the queue: the promise that the next request waits for.
  const last = useRef<Promise<unknown>>(Promise.resolve());

  const ask = useCallback(async (request: () => Promise<CuratedData>): Promise<void> => {
    const own = ++newest.current;
    const asked = last.current.then(request);
    // The queue goes on after a failure, because the next request waits for this caught copy. The
    // caller still gets the error from `asked`.
    last.current = asked.catch(() => {});
    const answer = await asked;
    // What was pressed since is on the screen already.
    if (own === newest.current) setData(answer);
  }, []);
  const load = useCallback(async (): Promise<void> => {
    try {
      await ask(() => api('/curated'));
      setFailure(null);
    } catch (error) {
      setFailure(`The list can’t be read: ${errText(error, 'No answer')}`);
    }
  }, [ask]);
  // `ask` and `load` keep their identity, so this reads the list once, on mounting.
  useEffect(() => void load(), [load]);

  async function change(what: string, request: () => Promise<CuratedData>): Promise<void> {
    try {
      await ask(request);
    } catch (error) {
      log.warn(`${what} failed`, error);
      showToast(errText(error, 'No answer'), { kind: 'error' });
      // Reading again also takes back an order that `move` has shown but the service hasn't
      // accepted.
      await load();
    }
  }
  return {
    data,
    failure,
    load,
    add: (pageId: string) => change('add', () => api('/curated', sending('POST', { pageId }))),
    remove: (pageId: string) => change('remove', () => api('/curated/remove', sending('POST', { pageId }))),
    // Shows the new order at once and then sends the ids of the whole list, not the step. Before
    // the first answer there is nothing to move.
    async move(at: number, step: -1 | 1): Promise<void> {
      if (!data) return;
      const items = moveItem(data.items, at, step);
      setData({ ...data, items });
      const pageIds = items.map(({ pageId }) => pageId);
      await change('reorder', () => api('/curated/order', sending('PUT', { pageIds })));
    },
  };
}
