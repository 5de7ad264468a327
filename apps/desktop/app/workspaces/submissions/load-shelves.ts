// Reads the shelves again with each search. A slower answer to an earlier search never takes the place of a later one's.
import { useEffect, useMemo, useRef, useState } from 'react';
import type { DatasetSummary, HubDatasets } from '#shared/responses/dataset-summary.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { type InternedList, rehydrateInterned } from '../../drive/model/interned-list.ts';
import type { BuildRows } from './rows.ts';
import { type SubmissionShelves, shelvesFrom, shelvesFromListing } from './shelves.ts';

export interface LoadedShelves {
  state: 'loading' | 'ready' | 'error';
  /** After a failure, those that were there before. */
  shelves: SubmissionShelves | null;
  /** The search that they answer. */
  query: string;
  retry(): void;
}

/** What was read, to be built again when the pages around it are known better. */
type Answer = (build: BuildRows) => SubmissionShelves;

/** While somebody types, nothing is asked. */
const TYPING_MS = 200;

const log = createLogger('submissions');

/** `isHosted`: false for the workspace on this computer, which only lists its datasets. */
export function useShelves(
  workspaceId: string,
  query: string,
  build: BuildRows,
  isHosted: boolean,
): LoadedShelves {
  const [state, setState] = useState<LoadedShelves['state']>('loading');
  const [known, setKnown] = useState<{ answer: Answer; query: string } | null>(null);
  const [round, setRound] = useState(0);
  const lastTicket = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again.
  useEffect(() => {
    const load = async (): Promise<void> => {
      const ticket = ++lastTicket.current;
      const isLatest = () => ticket === lastTicket.current;
      try {
        const answer = await (isHosted ? readShelves : legacyLoad)(workspaceId, query);
        if (!isLatest()) return;
        setKnown({ answer, query });
        setState('ready');
      } catch (error) {
        if (!isLatest()) return;
        log.warn('dataset rollup failed', statusOf(error));
        setState('error');
      }
    };
    const timer = setTimeout(load, query ? TYPING_MS : 0);
    return () => {
      clearTimeout(timer);
      lastTicket.current++;
    };
  }, [workspaceId, query, round, isHosted]);
  const shelves = useMemo(() => known?.answer(build) ?? null, [known, build]);
  return { state, shelves, query: known?.query ?? '', retry: () => setRound(round + 1) };
}

async function readShelves(workspaceId: string, query: string): Promise<Answer> {
  const search = query && `&q=${encodeURIComponent(query)}`;
  try {
    const answer = await read<HubDatasets>(
      `/datasets/hub?workspaceId=${encodeURIComponent(workspaceId)}${search}`,
    );
    const records = new Map(
      rehydrateInterned<DatasetSummary>(answer.datasets, answer.dict).map((record) => [record.id, record]),
    );
    const { active = [], empty = [], counts } = answer;
    const ordered = [...active, ...empty].flatMap((id) => records.get(id) ?? []);
    return (build) => shelvesFrom(build, ordered, { active, empty }, counts);
  } catch (error) {
    // Services without the rollup list all their datasets.
    if (statusOf(error) === 404) return legacyLoad(workspaceId, query);
    throw error;
  }
}

async function legacyLoad(workspaceId: string, query: string): Promise<Answer> {
  type Listing = DatasetSummary[] | { datasets?: unknown; dict?: InternedList<DatasetSummary>['dict'] };
  const answer = await read<Listing>(`/datasets?workspaceId=${encodeURIComponent(workspaceId)}&view=hub`);
  const records = Array.isArray(answer)
    ? answer
    : rehydrateInterned<DatasetSummary>(answer.datasets, answer.dict);
  return (build) => shelvesFromListing(build, records, query);
}

function read<Answered>(route: string): Promise<Answered> {
  return apiFetch<Answered>('GET', route, undefined, { silent: true });
}
