/*
 * Chooses from the given list by kind, wanted id and `enabled`, with ties going to the earlier
 * one.
 */
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';

/** The space that is shown first: a team before one's own. */
export function pickStartSpace(
  workspaces: readonly TeammateWorkspaceView[],
  initialId?: string | null,
): TeammateWorkspaceView | null {
  const teams = workspaces.filter(({ kind }) => kind === 'STANDARD');
  const own = workspaces.filter(({ kind }) => kind === 'PERSONAL');
  const isEnabled = ({ enabled }: TeammateWorkspaceView) => enabled;
  // A wanted team wins even when it's off; a wanted space of one's own gets no preference.
  return (
    teams.find(({ id }) => id === initialId) ??
    teams.find(isEnabled) ??
    own.find(isEnabled) ??
    teams[0] ??
    own[0] ??
    null
  );
}
