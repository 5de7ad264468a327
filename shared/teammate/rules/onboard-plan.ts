// The first run's question whether files may go without asking, over the folders that were picked. It remembers what it
// has allowed, so that a later "ask me first" takes back that and nothing else.
import type { FolderPatch, FolderRule } from '../records/folder-rule.ts';
import { grantedTeams } from './rule-tests.ts';

export interface OnboardTeam {
  id: string;
  kind: 'PERSONAL' | 'STANDARD';
  autoSendAllowed?: boolean;
  /** The person may change the team's switch. */
  canChange?: boolean;
}

/** The teams that the first run has allowed, by the folder's path. */
export type GrantsMade = Readonly<Record<string, readonly string[]>>;

export interface OnboardSendPlan {
  folders: ({ path: string; autoTeams: string[] } & Pick<FolderPatch, 'mode'>)[];
  /** Teams whose switch has to be turned on first. */
  allowTeams: string[];
  /** Teams that need an admin. */
  waitingTeams: string[];
}

/** Only a folder that names its teams. */
export function onboardPickable({ mode, workspaceIds }: Pick<FolderRule, 'mode' | 'workspaceIds'>): boolean {
  return mode !== 'never' && Array.isArray(workspaceIds);
}

export function onboardSendPlan(
  folders: readonly FolderRule[],
  choice: 'auto' | 'ask',
  teams: readonly OnboardTeam[],
  picked: readonly string[],
  made: GrantsMade,
): OnboardSendPlan {
  const changes: OnboardSendPlan['folders'] = [];
  const allow = new Set<string>();
  const waiting = new Set<string>();
  for (const folder of folders) {
    const { path, mode, workspaceIds, autoTeams = [] } = folder;
    const isLegacy = mode === 'auto';
    const current = grantedTeams({ ...folder, mode: isLegacy ? 'ask' : mode });
    let next: string[];
    if (choice === 'ask' || !picked.includes(path) || !onboardPickable(folder)) {
      const ours = madeFor(made, path);
      next = current.filter((id) => !ours.includes(id));
    } else {
      next = [...current];
      for (const id of workspaceIds ?? []) {
        const team = teams.find((one) => one.id === id && one.kind !== 'PERSONAL');
        if (typeof team?.autoSendAllowed !== 'boolean') continue;
        if (!team.autoSendAllowed) (team.canChange ? allow : waiting).add(id);
        if ((team.autoSendAllowed || team.canChange) && !next.includes(id)) next.push(id);
      }
    }
    if (isLegacy || !isSameSet(next, autoTeams)) {
      changes.push({ path, autoTeams: next, ...(isLegacy && { mode: 'ask' as const }) });
    }
  }
  return {
    folders: changes,
    allowTeams: [...allow],
    waitingTeams: [...waiting].filter((id) => !allow.has(id)),
  };
}

/** What the first run has allowed once the plan's changes are made. `folders` are as they were before. */
export function onboardSendMadeAfter(
  made: GrantsMade,
  plan: Pick<OnboardSendPlan, 'folders'>,
  folders: readonly FolderRule[],
): GrantsMade {
  const next = new Map(Object.entries(made));
  for (const { path, autoTeams } of plan.folders) {
    const before = folders.find((folder) => folder.path === path)?.autoTeams ?? [];
    const kept = madeFor(made, path).filter((id) => autoTeams.includes(id));
    const added = autoTeams.filter((id) => !before.includes(id));
    const all = [...new Set([...kept, ...added])];
    if (all.length > 0) next.set(path, all);
    else next.delete(path);
  }
  return Object.fromEntries(next);
}

function madeFor(made: GrantsMade, path: string): readonly string[] {
  return Object.hasOwn(made, path) ? made[path]! : [];
}

function isSameSet(a: readonly string[], b: readonly string[]): boolean {
  const [one, other] = [new Set(a), new Set(b)];
  return one.size === other.size && one.isSubsetOf(other);
}
