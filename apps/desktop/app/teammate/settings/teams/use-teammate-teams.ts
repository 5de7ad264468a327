// Keeps the person's teams, and the people of the one that is shown, for as long as the teammate's screen stands.
import { useEffect, useMemo, useRef, useState } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { inviteCalls } from '../../onboarding/invites/invite-calls.ts';
import { subscribeTeammateEvent, TEAMMATE_TEAM_EVENTS } from './team-events.ts';
import { type TeamApi, teamApi } from './team-requests.ts';
import type { TeamsState } from './teams-state.ts';
import { type TeamsPlace, type TeamsWatch, watchTeams } from './teams-watch.ts';

/** What events missed is there after so long. */
export const RECONCILE_MS = 60_000;

/**
 * `api` should stay the same object while the screen stands: the watch takes it once, at the first
 * render, whereas the changes and `invites` use the one passed last.
 */
export interface TeamsOptions {
  t: Translate;
  say(text: string): void;
  api?: TeamApi;
}

export function useTeammateTeams(tm: TeammateModel, { t, say, api = teamApi }: TeamsOptions): TeamsState {
  const { me, workspaceId: teamId, phase } = tm.state;
  const face = tm.state.people.find(({ isMe }) => isMe)?.avatarUrl ?? null;
  // The watch outlives many renders and asks for the place whenever something is heard. Writing
  // the ref on each render gives it the team and the words of now, not those of the first render.
  const place = useRef<TeamsPlace>(null!);
  place.current = {
    t,
    say,
    teamId,
    me: me?.userId ?? null,
    // Nobody waits for these two, so a failure is swallowed here and doesn't end as an unhandled
    // rejection.
    reloadWorkspaces: (next) => void tm.actions.reloadWorkspaces(next).catch(() => {}),
    refresh: () => void tm.actions.refresh().catch(() => {}),
  };
  // One watch for the life of the screen: it remembers who was seen and who was online, and needs
  // that to tell an arrival from somebody who was there before.
  const [watch] = useState(() => watchTeams(api, () => place.current));
  const seen = useStore(watch.seen);
  const { available, hasFailed, teams, people, waiting, fresh, rings, offline } = seen;
  const isAsked = phase === 'ready' && !isLocalContext();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another team is shown.
  useEffect(() => {
    if (isAsked) void watch.reload();
  }, [watch, isAsked, teamId]);
  // While nobody knows, it is asked again.
  const mayHave = available !== false;
  // Undefined counts as may have. Once the service has said no, the cleanup ends the events and
  // the timer.
  useEffect(() => (mayHave && isAsked ? follow(watch) : undefined), [watch, mayHave, isAsked]);

  return useMemo(() => {
    const current = teams.find(({ id }) => id === teamId) ?? null;
    // Undefined while this team's people are unread; the key is then left out below, so that
    // unread and empty stay apart.
    const shown = teamId === null ? undefined : people[teamId];
    const open = teamId === null ? undefined : waiting[teamId];
    // A refused change skips the reload and reaches the caller. `reload` itself never fails, so a
    // rejection here means that the change was not accepted.
    const changed = async (change: Promise<void>): Promise<void> => {
      await change;
      await watch.reload();
    };
    return {
      ...(available !== undefined && { available }),
      hasFailed,
      teams,
      current,
      ...(shown && { people: shown }),
      ...(open && { waiting: open }),
      fresh,
      rings,
      account: me && { id: me.userId, displayName: me.displayName, avatarUrl: face },
      offline,
      invites: inviteCalls(api),
      reload: watch.reload,
      setRole: (userId, role) => changed(api.setRole(teamId!, userId, role)),
      makeOwner: (userId) => changed(api.makeOwner(teamId!, userId)),
    };
  }, [api, watch, me, face, teamId, available, hasFailed, teams, people, waiting, fresh, rings, offline]);
}

/** Hears of every change until the function that it answers is called. */
function follow(watch: TeamsWatch): () => void {
  const stops = [
    subscribeTeammateEvent(TEAMMATE_TEAM_EVENTS.changed, watch.hearChanged),
    subscribeTeammateEvent(TEAMMATE_TEAM_EVENTS.joined, watch.hearJoined),
  ];
  let timer: ReturnType<typeof setTimeout>;
  // Each run arms the next, also while the window is hidden; only the read is skipped then.
  // `timer` holds the latest one, which is what the cleanup must clear.
  const again = (): void => {
    timer = setTimeout(() => {
      if (!document.hidden) void watch.reload();
      again();
    }, RECONCILE_MS);
  };
  again();
  // Being back online reads at once and doesn't wait for the rest of the minute.
  const online = (): void => {
    watch.setOffline(false);
    void watch.reload();
  };
  const offline = (): void => watch.setOffline(true);
  window.addEventListener('online', online);
  window.addEventListener('offline', offline);
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
    window.removeEventListener('online', online);
    window.removeEventListener('offline', offline);
  };
}
