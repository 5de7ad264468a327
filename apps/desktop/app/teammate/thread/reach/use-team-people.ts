// Who is in the person's other teams. Each list is read once for the page.
import { useEffect } from 'react';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore, useStore } from '../../../core/store.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';

type People = readonly TeammatePerson[];

/**
 * Kept at module level, so lists that were read outlive the component. An update copies the Map
 * instead of changing it in place.
 */
const lists = createStore<ReadonlyMap<string, People>>(new Map());

/** By team; those that aren't known yet are missing. */
export function useTeamPeople(
  { state: { people, workspaceId } }: Pick<TeammateModel, 'state'>,
  host: Pick<TeammateHost, 'people'>,
  teamIds: readonly string[],
): Readonly<Record<string, People>> {
  const known = useStore(lists);
  // Sorted and without duplicates, so that a new array with the same teams doesn't start the
  // effect again: ['b', 'a', 'b'] and ['a', 'b'] both give 'a\nb'.
  const wanted = [...new Set(teamIds)].sort().join('\n');
  useEffect(() => {
    for (const id of wanted.split('\n')) {
      // Without teams, the split gives one empty string, which is skipped here.
      if (!id || id === workspaceId || lists.get().has(id)) continue;
      host.people(id).then(
        (list) => lists.update((before) => new Map(before).set(id, list)),
        (error: unknown) => {
          // Nothing is stored on failure, so the team stays missing and is asked for again when
          // the effect next runs.
          log.warn('[share-team] people read failed', { status: Object(error).status ?? null });
        },
      );
    }
  }, [wanted, host, workspaceId]);
  return Object.fromEntries(
    teamIds.flatMap((id) => {
      const list = id === workspaceId && people.length > 0 ? people : known.get(id);
      return list ? [[id, list]] : [];
    }),
  );
}

const log = createLogger('teammate');
