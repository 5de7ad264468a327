// What the service tells of the person's teams.
import type { TeamChanged, TeamJoined } from '#shared/service/sync-events.ts';
import { onTeammateEvent } from '../../../editor/sync/sync-client.ts';

export const TEAMMATE_TEAM_EVENTS = { changed: 'team-changed', joined: 'team-joined' } as const;

interface Told {
  'team-changed': TeamChanged;
  'team-joined': TeamJoined;
}

/** Hears until the function that it answers is called. */
export function subscribeTeammateEvent<Name extends keyof Told>(
  name: Name,
  hear: (event: Told[Name]) => void,
): () => void {
  return onTeammateEvent((event) => {
    if (event.type === name && 'data' in event) hear(event.data as unknown as Told[Name]);
  });
}
