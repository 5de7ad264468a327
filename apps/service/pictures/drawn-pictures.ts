// Which pictures of a workspace were drawn for somebody since the service was started.
import type { Workspace } from '../workspaces/sample-workspaces.ts';

const drawn = new WeakMap<Workspace, Set<string>>();

export function noteDrawn(workspace: Workspace, rel: string): void {
  drawn.set(workspace, (drawn.get(workspace) ?? new Set()).add(rel));
}

export function isDrawn(workspace: Workspace, rel: string): boolean {
  return drawn.get(workspace)?.has(rel) ?? false;
}
