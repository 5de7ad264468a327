// Every folder that is read for the person: those that others may ask for, and those in which only they look.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { type AccessTeam, accessOf, type TeamAccess } from '#shared/teammate/rules/access.ts';

/** Null where the path says nothing of it. */
export type FolderWhere = { kind: 'home' } | { kind: 'in'; name: string } | null;

export type FolderStatus =
  | { kind: 'away'; drive: string }
  | { kind: 'osAsking' | 'osDenied' | 'permission' | 'error' | 'empty' }
  /** Null as long as nobody knows how much there is. */
  | { kind: 'reading'; pct: number | null }
  | { kind: 'ready'; files: number; leftOut: number };

/** `some`: only people with a name may ask. */
export type FolderWho =
  | { kind: 'every-team'; some: boolean; firms: string[] }
  | { kind: 'teams'; teams: string[]; some: boolean; firms: string[] }
  | { kind: 'firms'; firms: string[] }
  | { kind: 'you' };

/** A team that can ask, and whether files go to it without a question. */
export interface FolderSends extends TeamAccess {
  team: AccessTeam;
}

/**
 * One line of the list. shared and mine are independent: a folder that others may ask for and that
 * the person also searches has both set and still stands only once.
 */
export interface MyFolderRow {
  path: string;
  name: string;
  where: FolderWhere;
  status: FolderStatus;
  who: FolderWho;
  sends: readonly FolderSends[];
  /** Others may ask for it. */
  shared: boolean;
  /** The person's own search looks in it. */
  mine: boolean;
}

/**
 * The part that shared folders and the person's own have in common. All but path and name may be
 * missing, so statusOf and countsOf work for either kind.
 */
export type ReadFolder = Pick<FolderRule, 'path' | 'name'> &
  Partial<
    Pick<
      FolderRule,
      'indexed' | 'total' | 'seen' | 'indexing' | 'error' | 'away' | 'access' | 'permission' | 'cloudOnly'
    >
  >;

export interface Named {
  id: string;
  name: string;
}

/**
 * The lookaheads end a match at a separator or at the end of the path, so that '/rootfs' is not
 * taken for '/root'. The Windows pattern accepts both slashes and any case.
 */
const HOMES = [
  /^\/home\/[^/]+(?=\/|$)/,
  /^\/Users\/[^/]+(?=\/|$)/,
  /^\/root(?=\/|$)/,
  /^[a-z]:[\\/]Users[\\/][^\\/]+/i,
];
/**
 * A bare drive letter is no folder name worth showing, so 'D:\Projects' lies in nothing.
 */
const DRIVE = /^[a-z]:$/i;

/**
 * Cuts off the home folder and looks at the last name but one. '/home/ada/Documents/Clients'
 * leaves Documents and Clients, so it lies in Documents; '/home/ada/Documents' leaves a single
 * name, so it lies in the home folder. Outside a home a single name gives null, as does a path
 * without any separator.
 */
export function folderHome(path: string | undefined): FolderWhere {
  if (!path || !/[\\/]/.test(path)) return null;
  const home = HOMES.map((pattern) => pattern.exec(path)?.[0]).find(Boolean);
  const names = path
    .slice(home?.length ?? 0)
    .split(/[\\/]/)
    .filter(Boolean);
  const parent = names.at(-2);
  if (home && !parent) return { kind: 'home' };
  return parent && !DRIVE.test(parent) ? { kind: 'in', name: parent } : null;
}

/**
 * The order of the checks decides, because several can hold at once. A drive that is away comes
 * before everything else. A denial by the system counts only while nothing has been read, and so
 * does an error: with 3 files read, a folder with an error is still 'ready'.
 */
export function statusOf(folder: ReadFolder): FolderStatus {
  const { away, access, permission, indexing, error } = folder;
  const { read, total, leftOut } = countsOf(folder);
  if (away) return { kind: 'away', drive: away };
  if (access?.state === 'asking') return { kind: 'osAsking' };
  if (access?.state === 'denied' && read === 0) return { kind: 'osDenied' };
  if (permission === 'prompt' || permission === 'denied') return { kind: 'permission' };
  // Whoever still reads isn't done, whatever the figures say.
  if (indexing) return { kind: 'reading', pct: total ? Math.min(99, Math.floor((read / total) * 100)) : null };
  if (read === 0) return { kind: error ? 'error' : 'empty' };
  return { kind: 'ready', files: read, leftOut };
}

/** `total` is never less than what was read. */
export function countsOf({ indexed = 0, total = 0, seen = 0 }: Partial<ReadFolder>) {
  // The total can lag behind what was read: with indexed 4 and total 2, both figures become 4.
  // leftOut is what was seen beyond that, so seen 30 with 10 read and 10 in total gives 20, and it
  // never drops below 0.
  const most = Math.max(total, indexed);
  return { read: indexed, total: most, leftOut: Math.max(0, seen - most) };
}

/**
 * Ids without a known name are dropped before the kind is chosen. A rule whose only team is
 * unknown thus falls through to the firms, and to 'you' if no firm is known either.
 */
export function whoOf(
  {
    audience,
    workspaceIds,
    connectionIds = [],
  }: Pick<FolderRule, 'audience' | 'workspaceIds' | 'connectionIds'>,
  teams: readonly Named[],
  firms: readonly Named[],
): FolderWho {
  const some = audience !== 'team';
  const firmNames = namesOf(connectionIds, firms);
  // A missing list means every team, whereas an empty one means none. The two must not be merged
  // into one check for length.
  if (!workspaceIds) return { kind: 'every-team', some, firms: firmNames };
  const teamNames = namesOf(workspaceIds, teams);
  if (teamNames.length > 0) return { kind: 'teams', teams: teamNames, some, firms: firmNames };
  return firmNames.length > 0 ? { kind: 'firms', firms: firmNames } : { kind: 'you' };
}

/**
 * Rules are laid down first and own folders fill in what is left, so a path in both lists keeps
 * the rule's status and audience and merely gains mine. The Map keeps the order in which paths
 * came.
 */
export function myFolderRows(
  rules: readonly FolderRule[],
  own: readonly OwnFolder[],
  teams: readonly AccessTeam[] = [],
  firms: readonly Named[] = [],
): MyFolderRow[] {
  const rows = new Map<string, MyFolderRow>();
  // Holds the paths of all rules, including those with mode 'never' that get no row of their own
  // in the first loop.
  const ruled = new Set(rules.map(({ path }) => path));
  const searched = new Set(own.map(({ path }) => path));
  for (const rule of rules) {
    const { path, name, mode } = rule;
    if (mode === 'never' || rows.has(path)) continue;
    const [status, who] = [statusOf(rule), whoOf(rule, teams, firms)];
    rows.set(path, {
      path,
      name,
      where: folderHome(path),
      status,
      who,
      sends: sendsOf(rule, teams),
      shared: true,
      mine: searched.has(path),
    });
  }
  for (const folder of own) {
    const { path, name } = folder;
    if (rows.has(path)) continue;
    // Any rule that still matches here has mode 'never', since other rules already made a row. It
    // outweighs the shared flag of the own folder, which counts only where no rule exists.
    const shared = folder.shared === true && !ruled.has(path);
    const about = {
      where: folderHome(path),
      status: statusOf(folder),
      who: { kind: 'you' } as const,
      sends: [],
    };
    rows.set(path, { path, name, ...about, shared, mine: true });
  }
  return [...rows.values()];
}

function sendsOf(rule: FolderRule, teams: readonly AccessTeam[]): FolderSends[] {
  // Firms are left out, as only teams are listed in sends. The lookup of the team relies on
  // accessOf answering for no other teams than those it was given.
  return accessOf(rule, { teams, firms: [] }).teams.map((access) => ({
    ...access,
    team: teams.find(({ id }) => id === access.teamId)!,
  }));
}

function namesOf(ids: readonly string[], known: readonly Named[]): string[] {
  // The result follows the order of ids, not of known, and an unknown id or an empty name adds
  // nothing.
  return ids.flatMap((id) => known.find((one) => one.id === id)?.name || []);
}
