// The colour behind a workspace's initials: the same one wherever the workspace shows.
import { flyHash } from '#shared/text/content-hash.ts';
import type { WorkspaceSummary } from './active-workspace.ts';

/** New workspaces take turns through these. Nobody has chosen them, so they show as a calm colour instead. */
export const ASSIGNED_COLOURS = [
  '#6366f1',
  '#ec4899',
  '#14b8a6',
  '#f59e0b',
  '#8b5cf6',
  '#ef4444',
  '#10b981',
  '#3b82f6',
];

/** Dark enough for white letters. The first one is for people's own workspaces. */
export const CALM_COLOURS = [
  '#0c716b',
  '#4c5f8f',
  '#7a4f7d',
  '#8a5340',
  '#5b6638',
  '#3f6b82',
  '#86495c',
  '#6a5a94',
];

type Coloured = Partial<Pick<WorkspaceSummary, 'id' | 'name' | 'kind' | 'color'>>;

export function workspaceAvatarColor({ id, name, kind, color }: Coloured): string {
  const chosen = color?.trim() ?? '';
  if (chosen && !ASSIGNED_COLOURS.includes(chosen.toLowerCase())) return chosen;
  const [own, ...others] = CALM_COLOURS;
  if (kind === 'PERSONAL') return own!;
  const hash = Number.parseInt(flyHash(id || name || chosen || 'workspace').slice(0, 8), 16);
  return others[hash % others.length]!;
}

export function nextWorkspaceColour(known: readonly unknown[]): string {
  return ASSIGNED_COLOURS[known.length % ASSIGNED_COLOURS.length]!;
}
