// The names that rules are read and shown with, out of what the teammate's screen knows: people, firms, folders and teams.
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { computersOfNamesakes } from '../../summon/people/namesakes.ts';
import type { FolderPath, Named, RuleContext } from '../reading/rule-draft.ts';

export function ruleuxCtx(
  { state }: { state: Pick<TeammateState, 'people' | 'workspaces' | 'folders'> },
  { list }: { list: readonly Connection[] },
): RuleContext {
  // One's own space is no team.
  const teams = state.workspaces.filter(({ kind }) => kind === 'STANDARD');
  const folderPaths = state.folders.map((folder): FolderPath => {
    const picked = teams.filter(({ id }) => folder.workspaceIds?.includes(id));
    return {
      name: folderName(folder, state.folders),
      path: folder.path,
      teams: (picked.length > 0 ? picked : teams).map(({ name }) => name),
      mode: folder.mode,
    };
  });
  const others = state.people.filter(({ isMe }) => !isMe);
  const computers = computersOfNamesakes(others);
  const isCounted = teams.every(({ memberCount }) => memberCount !== undefined);
  return {
    people: others.map(({ userId, displayName }) => {
      const computer = computers.get(userId);
      return { id: userId, name: displayName, ...(computer && { computer }) };
    }),
    firms: list.map(({ id, firm }) => ({ id, name: firm.name })),
    folders: folderPaths.map(({ name }) => name),
    folderPaths,
    teams: teams.map(({ name }) => name),
    ...(isCounted && { sharedTeams: teams.filter(({ memberCount }) => memberCount! > 1).length }),
  };
}

/** Whoever was named before or has asked, and isn't in the open team: they have left it, or are in another one. */
export function knownElsewhere(
  before: Pick<RuleContext, 'people' | 'others'>,
  { people, received, sent }: Pick<TeammateState, 'people' | 'received' | 'sent'>,
): Named[] {
  const known = new Map([...(before.others ?? []), ...(before.people ?? [])].map(({ id, name }) => [id, name]));
  for (const { requester } of received) known.set(requester.userId, requester.displayName);
  for (const { targets } of sent) for (const { ownerId, ownerName } of targets) known.set(ownerId, ownerName);
  for (const { userId } of people) known.delete(userId);
  return [...known].map(([id, name]) => ({ id, name }));
}

/** With as many of the folders around it as tell it from others: a rule for one must not reach another. */
function folderName({ name, path }: FolderRule, all: readonly FolderRule[]): string {
  const around = aroundOf(path);
  let alike = all.filter((one) => one.path !== path && one.name.toLowerCase() === name.toLowerCase());
  let from = around.length;
  while (alike.length > 0 && from > 0) {
    from--;
    const back = from - around.length;
    alike = alike.filter((one) => aroundOf(one.path).at(back)?.toLowerCase() === around[from]!.toLowerCase());
  }
  return [...around.slice(from), name].join('/');
}

function aroundOf(path: string): string[] {
  return path.split(/[\\/]/).filter(Boolean).slice(0, -1);
}
