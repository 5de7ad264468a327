// The kits that a filter finds, and what staff do to one. A list that can't be read anew stays as it was.
import { useCallback, useEffect, useRef, useState } from 'react';
import type {
  KitFacetCounts,
  KitVersion,
  TemplateKit,
  TemplateKits,
} from '#shared/service/admin/template-kits.ts';
import { errText } from '../../core/service/network-error.ts';
import { askKits, facetsQuery, type KitFilter, listQuery, posting } from './kit-requests.ts';

/**
 * All parts are optional because they arrive separately and are merged; one that fails leaves its
 * earlier value.
 */
interface Found extends Partial<TemplateKits> {
  facets?: KitFacetCounts;
  versions?: KitVersion[];
  pending?: TemplateKit[];
}

export function useKits(filter: KitFilter, setError: (error: string | null) => void) {
  const [found, setFound] = useState<Found>({});
  const [loading, setLoading] = useState(true);
  const [busy, setBusy] = useState<string | null>(null);
  const asking = useRef<AbortController>(null);
  const query = listQuery(filter);
  const counted = facetsQuery(filter);

  const load = useCallback(async (): Promise<void> => {
    // A new load ends the one before. The old one may still finish, but its aborted signal keeps
    // it from changing the list, the error or the loading mark.
    asking.current?.abort();
    const { signal } = (asking.current = new AbortController());
    const take = (part: Found): void => {
      if (!signal.aborted) setFound((now) => ({ ...now, ...part }));
    };
    const quietly = <Answer>(path: string, taken: (answer: Answer) => Found): Promise<void> =>
      askKits<Answer>(path, { signal }).then(
        (answer) => take(taken(answer)),
        () => {},
      );
    setLoading(true);
    setError(null);
    // Not awaited, so slow waiting kits don't prolong the loading; facets and versions do, though
    // their failures are swallowed.
    void quietly<TemplateKit[]>('/pending', (pending) => ({ pending }));
    try {
      const [list] = await Promise.all([
        askKits<TemplateKits>(`?${query}`, { signal, priority: 'high' }),
        quietly<KitFacetCounts>(`/facets${counted}`, (facets) => ({ facets })),
        quietly<KitVersion[]>('/versions', (versions) => ({ versions })),
      ]);
      take(list);
    } catch (error) {
      if (!signal.aborted) setError(errText(error, 'No answer'));
    }
    if (!signal.aborted) setLoading(false);
  }, [query, counted, setError]);
  useEffect(() => {
    void load();
    return () => asking.current?.abort();
  }, [load]);

  /** The filter may be another one by the time that something is done. */
  const latestLoad = useRef(load);
  // `act` reads this after its request, so it reloads with the filter of that moment, not the one
  // from the press.
  latestLoad.current = load;

  async function act(path: string, body?: object): Promise<void> {
    if (busy === path) return;
    setBusy(path);
    setError(null);
    try {
      await askKits(`/${path}`, posting(body));
      await latestLoad.current();
    } catch (error) {
      setError(errText(error, 'No answer'));
    }
    // With Sea's request under way, Sun's takes over the mark. When Sea's ends, the mark is Sun's
    // and stays.
    setBusy((now) => (now === path ? null : now));
  }
  return { ...found, loading, busy, load, act };
}
