// The names that rules are read and shown with, out of what the teammate's screen knows: people, firms, folders and teams.
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { fold } from '#shared/text/fold.ts';
import type { TeammateState } from '../../model/model-state.ts';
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
  const isCounted = teams.every(({ memberCount }) => memberCount !== undefined);
  return {
    people: namedPeople(state.people.filter(({ isMe }) => !isMe)),
    firms: list.map(({ id, firm }) => ({ id, name: firm.name })),
    folders: folderPaths.map(({ name }) => name),
    folderPaths,
    teams: teams.map(({ name }) => name),
    ...(isCounted && { sharedTeams: teams.filter(({ memberCount }) => memberCount! > 1).length }),
  };
}

/** Two of one name must be told apart where a rule asks who is meant. */
function namedPeople(people: readonly TeammatePerson[]): Named[] {
  const byName = Map.groupBy(people, ({ displayName }) => fold(displayName));
  return people.map(({ userId, displayName, devices }) => {
    const namesakes = byName.get(fold(displayName))!.filter((one) => one.userId !== userId);
    const taken = new Set(namesakes.flatMap((one) => one.devices.map(({ name }) => name)));
    const own = namesakes.length > 0 && devices.find(({ name }) => !taken.has(name));
    return { id: userId, name: displayName, ...(own && { computer: own.name }) };
  });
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
