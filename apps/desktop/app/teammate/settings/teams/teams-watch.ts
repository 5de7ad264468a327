// Keeps the person's teams, and the people in them, as they are at the service, and says what has changed meanwhile.
import type { TeamChanged, TeamJoined } from '#shared/service/sync-events.ts';
import type { OpenTeamInvite } from '#shared/teammate/records/invites.ts';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore, type Readable } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { failure } from './failure.ts';
import { arrivals, cameOnline, onlineMap, sortPeople } from './team-people.ts';
import type { TeamApi } from './team-requests.ts';

export interface TeamsSeen {
  /** Undefined until the service has told whether it has teams. */
  available?: boolean;
  /** Nobody knows whether there is more: the newest read has failed. */
  hasFailed: boolean;
  teams: readonly Team[];
  /** By team. */
  people: Readonly<Record<string, readonly TeamPerson[]>>;
  waiting: Readonly<Record<string, readonly OpenTeamInvite[]>>;
  fresh: ReadonlySet<string>;
  rings: ReadonlySet<string>;
  offline: boolean;
}

/** The screen as it is at the moment when something is heard. */
export interface TeamsPlace {
  t: Translate;
  say(text: string): void;
  /** The team that is shown. */
  teamId: string | null;
  me: string | null;
  /** Reads the teams anew, and shows the one that is named, or whichever is there. */
  reloadWorkspaces(next?: string | null): void;
  /** Reads anew what is shown of the team. */
  refresh(): void;
}

export interface TeamsWatch {
  seen: Readable<TeamsSeen>;
  /** The teams, and the people of the one that is shown. Never fails. */
  reload(): Promise<void>;
  readPeople(teamId: string): Promise<void>;
  hearChanged(event: TeamChanged): void;
  hearJoined(event: TeamJoined): void;
  setOffline(offline: boolean): void;
}

const NOBODY: ReadonlySet<string> = new Set();
/** With these, the service says that it has no teams for this person. */
const NOT_THERE = [401, 404, 405];

export function watchTeams(api: TeamApi, place: () => TeamsPlace): TeamsWatch {
  const seen = createStore<TeamsSeen>({
    hasFailed: false,
    teams: [],
    people: {},
    waiting: {},
    fresh: NOBODY,
    rings: NOBODY,
    offline: false,
  });
  const patch = (change: Partial<TeamsSeen>): void => seen.update((now) => ({ ...now, ...change }));
  /** By the team's id; null as long as none were read, and once the person was told that one has gone. */
  let knownTeams: Map<string, string> | null = null;
  const seenPeople = new Map<string, ReadonlySet<string>>();
  const seenOnline = new Map<string, ReadonlyMap<string, boolean>>();
  const newest = latest();

  const nameOf = (teamId: string): string => seen.get().teams.find(({ id }) => id === teamId)?.name ?? '';
  const goHome = (teams: readonly Team[]): void =>
    place().reloadWorkspaces(teams.find(({ kind }) => kind === 'personal')?.id ?? null);

  async function readTeams(): Promise<readonly Team[] | null> {
    const isNewest = newest('teams');
    try {
      const told: unknown = await api.teams();
      if (!isNewest()) return null;
      if (!Array.isArray(told)) {
        log.warn('[tm-teams] teams reply not a list', { type: told === null ? 'null' : typeof told });
        return null;
      }
      const teams = told.filter((one): one is Team => typeof Object(one).id === 'string');
      patch({ available: true, hasFailed: false, teams });
      const { teamId, t, say } = place();
      if (teamId && knownTeams?.has(teamId) && !teams.some(({ id }) => id === teamId)) {
        say(t('teammateStandalone.gone.removed', { team: knownTeams.get(teamId) ?? '' }));
        goHome(teams);
      }
      knownTeams = new Map(teams.map(({ id, name }) => [id, name]));
      return teams;
    } catch (error) {
      const { status } = failure(error);
      if (isNewest()) {
        const isNone = NOT_THERE.includes(status) && !seen.get().available;
        patch(isNone ? { available: false } : { hasFailed: true });
      }
      log.warn('[tm-teams] teams read failed', { status });
      return null;
    }
  }

  async function readPeople(teamId: string): Promise<void> {
    const isNewest = newest(`people ${teamId}`);
    try {
      const people = sortPeople(await api.people(teamId));
      if (!isNewest()) return;
      const came = new Set(arrivals(seenPeople.get(teamId), people));
      const rang = cameOnline(seenOnline.get(teamId), people);
      seenPeople.set(teamId, new Set(people.map(({ userId }) => userId)));
      seenOnline.set(teamId, onlineMap(people));
      seen.update((now) => ({
        ...now,
        people: { ...now.people, [teamId]: people },
        fresh: andAlso(now.fresh, [...came]),
        rings: andAlso(
          now.rings,
          rang.map(({ id }) => id),
        ),
      }));
      sayNews(teamId, people, came, rang);
    } catch (error) {
      const { status } = failure(error);
      log.warn('[tm-people] people read failed', { status });
      if (isNewest()) patch({ hasFailed: true });
      // The team itself may be gone.
      if (status === 404 && isNewest()) await readTeams();
    }
  }

  function sayNews(
    teamId: string,
    people: readonly TeamPerson[],
    came: ReadonlySet<string>,
    rang: readonly { id: string; name: string }[],
  ): void {
    const { t, say } = place();
    for (const { displayName: name } of people.filter(({ userId }) => came.has(userId)))
      say(t('teammateStandalone.join.toast', { name, team: nameOf(teamId) }));
    for (const { id, name: computer } of rang) {
      const owner = people.find(({ computers }) => computers.some((one) => one.id === id));
      if (!owner || owner.isMe) continue;
      say(t('teammateStandalone.join.online', { name: owner.displayName.split(/\s/)[0], computer }));
    }
  }

  /** Those who may not see them have none. */
  async function readInvites(team: Team): Promise<void> {
    if (!team.permissions?.['teammate-invite']) return;
    const isNewest = newest(`invites ${team.id}`);
    try {
      const waiting = await api.invites(team.id);
      if (isNewest()) seen.update((now) => ({ ...now, waiting: { ...now.waiting, [team.id]: waiting } }));
    } catch (error) {
      log.warn('[tm-teams] invites read failed', { status: failure(error).status });
    }
  }

  async function reload(): Promise<void> {
    const teams = await readTeams();
    const team = teams?.find(({ id }) => id === place().teamId);
    if (team) await Promise.all([readPeople(team.id), readInvites(team)]);
  }

  return {
    seen,
    reload,
    readPeople,
    setOffline: (offline) => patch({ offline }),

    hearChanged({ teamId, reason, userId }) {
      const { t, say, teamId: current, me, reloadWorkspaces, refresh } = place();
      const isOut = (reason === 'removed' || reason === 'left') && userId === me;
      if (teamId === current && (reason === 'deleted' || isOut)) {
        // A read was faster, and has said it.
        if (!seen.get().teams.some(({ id }) => id === teamId)) return;
        const team = nameOf(teamId);
        if (reason === 'deleted') say(t('teammateStandalone.gone.deleted', { team }));
        else if (reason === 'removed') say(t('teammateStandalone.gone.removed', { team }));
        // It has been said.
        knownTeams = null;
        void readTeams().then((teams) => goHome(teams ?? seen.get().teams));
        return;
      }
      void reload();
      if (reason === 'renamed' || reason === 'joined') reloadWorkspaces();
      if (teamId === current && reason !== 'invites') refresh();
    },

    hearJoined({ teamId }) {
      void reload();
      if (teamId === place().teamId) place().refresh();
    },
  };
}

/** Reads overlap; an answer counts only as long as nothing newer was asked for under the same name. */
function latest(): (name: string) => () => boolean {
  const runs = new Map<string, number>();
  return (name) => {
    const run = (runs.get(name) ?? 0) + 1;
    runs.set(name, run);
    return () => runs.get(name) === run;
  };
}

function andAlso(ids: ReadonlySet<string>, more: readonly string[]): ReadonlySet<string> {
  return more.length ? new Set([...ids, ...more]) : ids;
}

const log = createLogger('teammate');
