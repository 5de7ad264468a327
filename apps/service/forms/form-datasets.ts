// The answers of each workspace's forms. They are kept as on a person's own computer.
import { LocalDatasets } from '../../desktop/main/data/local-datasets.ts';
import { areAnswersOpen } from '../sharing/seen-answers.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** One for each workspace, since it makes its changes one after another. */
export function datasetsOf(workspace: Workspace): LocalDatasets {
  const known = opened.get(workspace) ?? new LocalDatasets(workspace.store);
  opened.set(workspace, known);
  return known;
}

/** The same answers as far as whoever has asked may read them. */
export function openDatasets(
  workspace: Workspace,
): Pick<LocalDatasets, 'entries' | 'forPage' | 'withTimes' | 'pageText'> {
  const all = datasetsOf(workspace);
  const open = <Dataset extends { id: string; page: string }>(some: readonly Dataset[]) =>
    some.filter((one) => areAnswersOpen(workspace, one));
  return {
    entries: async () => open(await all.entries()),
    // Whoever reads the answers sees what was asked.
    pageText: (page) => all.pageText(page),
    withTimes: async () => open(await all.withTimes()),
    forPage: async (page) =>
      (await all.forPage(page)).filter(({ id }) => areAnswersOpen(workspace, { id, page })),
  };
}

/** A deleted page's answers stay: they are listed as those of a page that is gone. */
export function followedAnswers(workspace: Workspace): WorkspaceBelonging {
  const datasets = datasetsOf(workspace);
  return {
    name: 'answers',
    // Right behind the rule of a private folder, by which they are closed.
    turn: 'first',
    moved: (from, to) => datasets.pageMoved(from, to),
    carried: (from, to) => datasets.handOver(from, datasetsOf(to.workspace), to.rel),
  };
}

const opened = new WeakMap<Workspace, LocalDatasets>();
