// The answers of each workspace's forms. They are kept as on a person's own computer.
import { LocalDatasets } from '../../desktop/main/data/local-datasets.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** One for each workspace, since it makes its changes one after another. */
export function datasetsOf(workspace: Workspace): LocalDatasets {
  const known = opened.get(workspace) ?? new LocalDatasets(workspace.store);
  opened.set(workspace, known);
  return known;
}

/** A deleted page's answers stay: they are listed as those of a page that is gone. */
export function followedAnswers(workspace: Workspace): WorkspaceBelonging {
  const datasets = datasetsOf(workspace);
  return {
    name: 'answers',
    moved: (from, to) => datasets.pageMoved(from, to),
    carried: (from, to) => datasets.handOver(from, datasetsOf(to.workspace), to.rel),
  };
}

const opened = new WeakMap<Workspace, LocalDatasets>();
