// What is chosen on the sheet, and what would come of it.
import { useMemo, useState } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { strandedPeople } from '../../../thread/reach/team-reach.ts';
import { useTeamPeople } from '../../../thread/reach/use-team-people.ts';
import type { ThreadEnv } from '../../../thread/thread-env.ts';
import type { Named } from '../mine/folder-rows.ts';
import { namedIn, type Reached, type WhoChoice, whoAtTeam } from './who-at-team.ts';

/**
 * Holds the draft of a folder's sharing while the sheet is open, and derives from it what saving
 * would write. The draft is seeded from the folder's rule on mounting, and later props don't reset
 * it. Toggles change the draft alone; `next` is worked out again on each render, and save sends
 * that same value to setAccess. Save and stop share one busy state, close the sheet on success and
 * leave it open with a message on failure.
 */
export interface WhoSheetGiven {
  env: Pick<ThreadEnv, 't' | 'tm' | 'host' | 'say'>;
  folder: FolderRule;
  /** On which it stands. */
  team: Named | null;
  /** All of the person's. */
  teams: readonly Named[];
  /** Null where there are no connections. */
  firms: readonly Named[] | null;
  onClose(): void;
}

export interface PeopleGroup extends Named {
  people: TeammatePerson[];
}

export interface WhoSheet {
  choice: WhoChoice;
  setChoice(choice: WhoChoice): void;
  picked: readonly string[];
  togglePerson(userId: string): void;
  otherTeams: readonly string[];
  toggleTeam(id: string): void;
  chosenFirms: readonly string[];
  toggleFirm(id: string): void;
  /** Those who can be ticked: each stands in the first group that holds them. */
  groups: readonly PeopleGroup[];
  /** Everybody of every team. */
  people: readonly TeammatePerson[];
  /** Somebody whom the folder names has left all of its teams. */
  hasLeft: boolean;
  next: Reached & { connectionIds?: string[] };
  /** Nobody is ticked: that would open the folder to whole teams. */
  lacksPeople: boolean;
  busy: 'save' | 'stop' | null;
  save(): Promise<void>;
  stop(): Promise<void>;
}

const log = createLogger('teammate');

export function useWhoSheet({ env, folder, team, teams, firms, onClose }: WhoSheetGiven): WhoSheet {
  const { t, tm, host, say } = env;
  const allIds = teams.map(({ id }) => id);
  // A rule without workspaceIds stands for every team. It is written out once, at the first
  // render, so a team that turns up while the sheet is open isn't added to the draft by itself.
  const [startTeams] = useState(() => folder.workspaceIds ?? allIds);
  const [choice, setChoice] = useState<WhoChoice>(() => firstChoice(folder, team, startTeams));
  // Takes all the names in the rule, including people whom the groups don't list; whoAtTeam tells
  // them apart by `members`.
  const [picked, setPicked] = useState<readonly string[]>(() => namedIn(folder));
  const [otherTeams, setOtherTeams] = useState<readonly string[]>(() =>
    startTeams.filter((id) => id !== team?.id),
  );
  const [chosenFirms, setChosenFirms] = useState<readonly string[]>(folder.connectionIds ?? []);
  const [busy, setBusy] = useState<WhoSheet['busy']>(null);
  const byTeam = useTeamPeople(tm, host, allIds);

  const groups = useMemo(() => {
    const listed = teams.filter(({ id }) => id === team?.id || otherTeams.includes(id));
    // True counts as 1, so the sheet's team moves to the front and the others keep their order.
    // The order matters, because peopleGroups shows somebody who is in two teams under the first
    // one only.
    const first = listed.toSorted((a, b) => Number(b.id === team?.id) - Number(a.id === team?.id));
    return peopleGroups(first, byTeam);
  }, [teams, team, otherTeams, byTeam]);
  // With firms at null, connectionIds is left out altogether; an empty list would say instead that
  // no firm is chosen.
  const next = {
    ...reached(),
    ...(firms && { connectionIds: [...chosenFirms] }),
  };

  function reached(): Reached {
    // Without a team there is no choice to apply, so only the ticked teams change and the audience
    // is kept.
    if (!team) return { workspaceIds: [...otherTeams], audience: folder.audience };
    // otherTeams starts without the sheet's team, so the team is put back if it was shared at the
    // start. whoAtTeam then adds or removes it by the choice.
    const workspaceIds = [...otherTeams, ...(startTeams.includes(team.id) ? [team.id] : [])];
    // Only people in the groups can gain or lose access through ticks. If the rule names a and b,
    // the groups hold b and c, and c alone of these is ticked, then a is kept, b goes and c is
    // added.
    const members = groups.flatMap(({ people }) => people.map(({ userId }) => userId));
    return whoAtTeam(
      { audience: folder.audience, workspaceIds },
      { teamId: team.id, allTeams: allIds, members, choice, picked },
    );
  }

  async function change(what: 'save' | 'stop', act: () => Promise<void>): Promise<void> {
    if (busy) return;
    setBusy(what);
    try {
      await act();
      onClose();
    } catch (error) {
      // Object() lets the message be read even if null was thrown, so the person still gets told.
      log.warn(`[share-who] ${what} failed`, { message: Object(error).message });
      say(t('teammate.shared.updateFailed'));
    } finally {
      setBusy(null);
    }
  }

  return {
    choice,
    setChoice,
    picked,
    // Works on the latest state, so two toggles before the next render both count.
    togglePerson: (id) => setPicked((now) => toggled(now, id)),
    otherTeams,
    toggleTeam: (id) => setOtherTeams((now) => toggled(now, id)),
    chosenFirms,
    toggleFirm: (id) => setChosenFirms((now) => toggled(now, id)),
    groups,
    people: Object.values(byTeam).flat(),
    hasLeft: strandedPeople(folder, byTeam).length > 0,
    next,
    lacksPeople: team !== null && choice === 'some' && next.audience === 'team',
    busy,
    save: () => change('save', () => tm.actions.setAccess(folder.path, { kind: 'who', ...next })),
    stop: () =>
      change('stop', async () => {
        await tm.actions.setAccess(folder.path, { kind: 'stop' });
        say(t('teammate.shared.stopped', { name: folder.name }));
      }),
  };
}

/** Without oneself; a group that is left with nobody isn't one. */
export function peopleGroups(
  teams: readonly Named[],
  byTeam: Readonly<Record<string, readonly TeammatePerson[]>>,
): PeopleGroup[] {
  // Shared by all groups and filled in their order: if the first team holds ann and ben and the
  // second ben and cleo, the second group shows cleo alone. This keeps one checkbox for each
  // person.
  const seen = new Set<string>();
  return teams
    .map(({ id, name }) => {
      const people = (byTeam[id] ?? []).filter(({ userId, isMe }) => !isMe && !seen.has(userId));
      for (const { userId } of people) seen.add(userId);
      return { id, name, people };
    })
    .filter(({ people }) => people.length > 0);
}

function firstChoice(folder: FolderRule, team: Named | null, startTeams: readonly string[]): WhoChoice {
  // A team that the folder isn't shared with starts at 'nobody', whatever the audience says, since
  // the audience speaks for the folder's other teams.
  if (!team || !startTeams.includes(team.id)) return 'nobody';
  return folder.audience === 'team' ? 'everyone' : 'some';
}

function toggled(ids: readonly string[], id: string): string[] {
  return ids.includes(id) ? ids.filter((one) => one !== id) : [...ids, id];
}
