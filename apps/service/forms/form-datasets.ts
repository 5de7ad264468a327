// The answers of each workspace's forms. They are kept as on a person's own computer.
import { LocalDatasets } from '../../desktop/main/data/local-datasets.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** One for each workspace, since it makes its changes one after another. */
export function datasetsOf(workspace: Workspace): LocalDatasets {
  const known = opened.get(workspace) ?? new LocalDatasets(workspace.store);
  opened.set(workspace, known);
  return known;
}

const opened = new WeakMap<Workspace, LocalDatasets>();
