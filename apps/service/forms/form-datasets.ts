// The answers of each workspace's forms. They are kept as on a person's own computer.
import { separateCopiedForms } from '../../desktop/main/data/copied-forms.ts';
import { LocalDatasets } from '../../desktop/main/data/local-datasets.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import type { Place, WorkspaceBelonging } from '../workspaces/belongings.ts';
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

/** The forms of what was copied to another workspace collect there, for whoever has it now. */
export async function formsCopied(from: Workspace, { workspace: to, rel }: Place): Promise<void> {
  try {
    await separateCopiedForms(to.store, datasetsOf(to), rel, datasetsOf(from));
  } catch (error) {
    console.warn('[forms] of a copy not told apart:', codeOf(error) ?? 'failed');
  }
}

const opened = new WeakMap<Workspace, LocalDatasets>();
