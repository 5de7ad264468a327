// Into which asks a destination falls: the service takes one for a team, one for people of one workspace, or one to oneself.
import type { AskDestination } from './destination.ts';
import type { DirectoryPerson } from './directory.ts';

export type PlannedAsk =
  | { scope: 'self' | 'team'; workspaceId: string }
  | { scope: 'person'; workspaceId: string; toUserId: string }
  | { scope: 'people'; workspaceId: string; toUserIds: string[] };

export interface AskPlan {
  asks: PlannedAsk[];
  /** They share no workspace with me. */
  unreachable: DirectoryPerson[];
}

/** Each person is asked once, in the workspace where most of those can be asked who are left. */
export function planAsks({ people, team }: AskDestination, selfWs: string | null): AskPlan {
  if (team) return { asks: [{ scope: 'team', workspaceId: team.workspaceId }], unreachable: [] };
  if (people.length === 0) {
    return { asks: selfWs === null ? [] : [{ scope: 'self', workspaceId: selfWs }], unreachable: [] };
  }
  const asks: PlannedAsk[] = [];
  let left = people.filter(({ workspaceIds }) => workspaceIds.length > 0);
  while (left.length > 0) {
    const workspaceId = mostShared(left);
    const here = left.filter(({ workspaceIds }) => workspaceIds.includes(workspaceId));
    const toUserIds = here.map(({ userId }) => userId);
    asks.push(
      toUserIds.length > 1
        ? { scope: 'people', workspaceId, toUserIds }
        : { scope: 'person', workspaceId, toUserId: toUserIds[0]! },
    );
    left = left.filter((person) => !here.includes(person));
  }
  return { asks, unreachable: people.filter(({ workspaceIds }) => workspaceIds.length === 0) };
}

/** Of several, the one that is met first. */
function mostShared(people: readonly DirectoryPerson[]): string {
  const counts = new Map<string, number>();
  for (const id of people.flatMap(({ workspaceIds }) => workspaceIds))
    counts.set(id, (counts.get(id) ?? 0) + 1);
  const most = Math.max(...counts.values());
  return [...counts].find(([, count]) => count === most)![0];
}
