// Says what the sheet would make of a folder's sharing, before it is saved.

import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { wordList } from '../../../../core/words/lists.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { Named } from '../mine/folder-rows.ts';
import { firstNames } from '../sharing/first-names.ts';
import type { TeamAuto } from '../sharing/team-switch.ts';
import type { Reached } from './who-at-team.ts';

/**
 * Builds up to three sentences from the draft: who can ask, which of the person's teams can't, and
 * how files get sent. Parts that don't apply are false and are filtered out before joining. It
 * only reads what it is given, so it can run on each render.
 */
export interface SummaryGiven {
  next: Reached & { connectionIds?: readonly string[] };
  folder: Pick<FolderRule, 'autoTeams'>;
  /** All of the person's. */
  teams: readonly Named[];
  teamId: string | null;
  people: readonly TeammatePerson[];
  /** How that team's switch stands. */
  auto: TeamAuto;
}

export function whoSummary(given: SummaryGiven, t: Translate, locale: string): string {
  const { next, folder, teams, teamId, people, auto } = given;
  const { workspaceIds, audience, connectionIds = [] } = next;
  const say = (key: string, words?: Record<string, string>) => t(`teammate.share.who.${key}`, words);
  const isIn = ({ id }: Named) => workspaceIds.includes(id);
  const yes = namesOf(teams.filter(isIn));
  const no = namesOf(teams.filter((team) => !isIn(team)));
  // A chosen firm is enough to go on: the sentence about teams then falls away and the rest is
  // still said.
  if (yes.length === 0 && connectionIds.length === 0) return say('sumNone');
  // All of these must hold together. Choosing 'nobody' takes the team out of workspaceIds, so the
  // last sentence changes before anything is saved.
  const goesByItself =
    teamId !== null &&
    auto.kind !== 'off' &&
    workspaceIds.includes(teamId) &&
    Boolean(folder.autoTeams?.includes(teamId));
  return [
    yes.length > 0 && whoCan(),
    no.length > 0 && say('sumNo', { teams: wordList(no, locale) }),
    goesByItself ? say('sumAuto') : t('teammate.w3.sources.lede.share'),
  ]
    .filter(Boolean)
    .join(' ');

  function whoCan(): string {
    if (audience === 'team') return say('sumYes', { teams: wordList(yes, locale) });
    // `people` supplies the names for the ids in the audience; if none come back, there is nobody
    // to mention.
    const names = firstNames(audience.people, people);
    return names.length > 0 ? say('sumSome', { people: wordList(names, locale) }) : say('sumNone');
  }
}

const namesOf = (teams: readonly Named[]) => teams.map(({ name }) => name).filter(Boolean);
