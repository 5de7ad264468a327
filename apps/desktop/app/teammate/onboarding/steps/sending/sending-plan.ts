// What is offered and said while somebody decides whether files may go without asking.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { type OnboardSendPlan, onboardPickable } from '#shared/teammate/rules/onboard-plan.ts';
import { baseName } from '../choose/place-choice.ts';

export interface SendingTeam {
  id: string;
  name: string;
  kind: 'PERSONAL' | 'STANDARD';
}

export interface PickableFolder {
  path: string;
  name: string;
  /** The names of those that may ask for it. */
  teams: string[];
}

export type SendingChoice = 'auto' | 'ask';

export interface SendingNote {
  /** An admin has to allow it first; this step allows it; or no folder has a team. */
  kind: 'team-wait' | 'team-on' | 'no-team';
  team?: string;
}

export function pickableFolders(
  folders: readonly Pick<FolderRule, 'path' | 'name' | 'mode' | 'workspaceIds'>[],
  teams: readonly SendingTeam[],
): PickableFolder[] {
  return folders.filter(onboardPickable).flatMap(({ path, name, workspaceIds = [] }) => {
    const named = workspaceIds.flatMap(
      (id) => teams.find((team) => team.id === id && team.kind === 'STANDARD')?.name ?? [],
    );
    return named.length > 0 ? [{ path, name: name || baseName(path), teams: named }] : [];
  });
}

export function sendingNote(
  choice: SendingChoice,
  plan: Pick<OnboardSendPlan, 'waitingTeams' | 'allowTeams'>,
  folders: readonly PickableFolder[],
  teams: readonly SendingTeam[],
): SendingNote | null {
  if (choice !== 'auto') return null;
  const nameOf = (id: string) => teams.find((team) => team.id === id)?.name ?? '';
  const [waiting] = plan.waitingTeams;
  if (waiting !== undefined) return { kind: 'team-wait', team: nameOf(waiting) };
  const [allowed] = plan.allowTeams;
  if (allowed !== undefined) return { kind: 'team-on', team: nameOf(allowed) };
  return folders.length === 0 ? { kind: 'no-team' } : null;
}
