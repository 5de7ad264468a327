// Who can ask for a shared folder's files, as the sharing screens show it.
import type { FolderRule } from '../records/folder-rule.ts';
import { admitsTeam, autoGrant, connectionAllows, isLegacyRule, isShared, othersCanAsk } from './rule-tests.ts';

export interface AccessTeam {
  id: string;
  name: string;
  /** The person may change the team's switch. */
  canChange?: boolean;
  /**
   * Only an explicit false holds files back; when it is missing, sending counts as allowed.
   */
  autoSendAllowed?: boolean;
}

export interface AccessContext {
  teams: readonly AccessTeam[];
  firms: readonly { id: string; name: string }[];
}

/** "own": without asking. "own-held": it would, but the team's switch is off. */
export type Sends = 'own' | 'own-held' | 'ask';

export interface TeamAccess {
  teamId: string;
  who: 'everyone' | string[];
  sends: Sends;
  legacy: boolean;
}

export interface AccessView {
  /**
   * There is no rule, or it shares nothing; the lists are then empty and `onlyMe` is true.
   */
  keptOut: boolean;
  teams: TeamAccess[];
  firms: string[];
  onlyMe: boolean;
}

/** A team or firm that can ask, over all folders. */
export interface AskerRow {
  kind: 'team' | 'firm';
  id: string;
  name: string;
  folders: number;
  sendOwn: number;
  /**
   * Folders whose grant is there while the team's switch is off; they aren't counted in `sendOwn`.
   */
  held: number;
  names: string[];
}

/**
 * The folder's grant is tested first, so the team's switch matters only where there is one.
 */
export function sendsFor(rule: FolderRule, { id, autoSendAllowed }: AccessTeam): Sends {
  if (!autoGrant(rule, id)) return 'ask';
  return autoSendAllowed === false ? 'own-held' : 'own';
}

export function accessOf(rule: FolderRule | null | undefined, { teams, firms }: AccessContext): AccessView {
  if (!rule || !isShared(rule)) return { keptOut: true, teams: [], firms: [], onlyMe: true };
  const legacy = isLegacyRule(rule);
  // `Object` lets this read an audience that is the plain word "team" or missing: `people` is then
  // undefined.
  const { people } = Object(rule.audience) as { people?: string[] };
  // Firms named by the rule are added to the known ones, so one that the context lacks still
  // shows; the set drops duplicates.
  const firmIds = new Set([...firms.map(({ id }) => id), ...(rule.connectionIds ?? [])]);
  return {
    keptOut: false,
    teams: teams
      .filter(({ id }) => admitsTeam(rule, id))
      .map((team) => ({
        teamId: team.id,
        who: rule.audience === 'team' ? 'everyone' : [...(people ?? [])],
        sends: sendsFor(rule, team),
        legacy,
      })),
    firms: [...firmIds].filter((id) => connectionAllows(rule, id)),
    onlyMe: !othersCanAsk(rule),
  };
}

export function whoCanAsk(
  folders: readonly FolderRule[] | null | undefined,
  { teams, firms }: AccessContext,
): AskerRow[] {
  const rules: readonly FolderRule[] = Array.isArray(folders) ? folders : [];
  // The counts start at 0 and stay so for firms; only team rows overwrite them.
  const row = (kind: AskerRow['kind'], id: string, name: string, reached: readonly FolderRule[]): AskerRow => ({
    kind,
    id,
    name,
    folders: reached.length,
    sendOwn: 0,
    held: 0,
    names: reached.map((rule) => rule.name),
  });
  const teamRows = teams.flatMap((team) => {
    const reached = rules.filter((rule) => admitsTeam(rule, team.id));
    if (reached.length === 0) return [];
    // With three folders reached, one "own", one "own-held" and one "ask", the row says 3 folders,
    // 1 sent on its own and 1 held.
    const count = (sends: Sends): number => reached.filter((rule) => sendsFor(rule, team) === sends).length;
    return [{ ...row('team', team.id, team.name, reached), sendOwn: count('own'), held: count('own-held') }];
  });
  // Candidates come from the rules alone, so a known firm that no folder names gets no row.
  const firmIds = new Set(rules.flatMap((rule) => rule.connectionIds ?? []));
  const firmRows = [...firmIds].flatMap((id) => {
    const reached = rules.filter((rule) => connectionAllows(rule, id));
    // A firm missing from the context keeps its row, with an empty name.
    const name = firms.find((firm) => firm.id === id)?.name ?? '';
    return reached.length > 0 ? [row('firm', id, name, reached)] : [];
  });
  return [...teamRows, ...firmRows];
}

export interface SendsText {
  key: string;
  params?: { team: string };
}

export function sendsKey(
  { legacy, sends }: Pick<TeamAccess, 'legacy' | 'sends'>,
  team?: AccessTeam | null,
): SendsText {
  // A legacy rule reads as asking, whatever `sends` says, so this test has to come before the one
  // for "own".
  if (legacy || sends === 'ask') return { key: 'teammate.share.home.modeAsk' };
  if (sends === 'own') return { key: 'teammate.share.home.modeAuto' };
  // Only "own-held" is left here; the text depends on whether the person can turn the switch on.
  const key = team?.canChange ? 'teammate.share.auto.rowOffAdmin' : 'teammate.share.auto.rowOffMember';
  return { key, params: { team: team?.name ?? '' } };
}

export type AddOutcome = 'not-shared' | 'added' | 'already' | 'widened';

/** What came of adding a folder, for a team where one is given. */
export function addOutcome(
  before: FolderRule | null | undefined,
  after: FolderRule | null | undefined,
  teamId?: string | null,
): AddOutcome {
  // With a team, reaching means admitting that team; without one, being shared at all.
  const reaches = (rule: FolderRule | null | undefined): boolean =>
    Boolean(rule) && (teamId ? admitsTeam(rule!, teamId) : isShared(rule!));
  if (!reaches(after)) return 'not-shared';
  // A result noted on the rule wins over comparing before and after, but only once the rule
  // reaches.
  if (after!.addResult) return after!.addResult as AddOutcome;
  if (!before) return 'added';
  // If the rule listed only a and now lists a and b, adding for b gives "widened", for a
  // "already".
  return reaches(before) ? 'already' : 'widened';
}
