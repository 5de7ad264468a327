// Whether a build that has stopped in this window was gone on with in another one: nothing is to be written twice.
import type { GenRun } from '#shared/service/generation.ts';
import { knownRuns } from '../../create/runs/read-runs.ts';
import { isGenerating } from '../../create/tray/row-view.ts';
import { GEN_INTERRUPTED_COMMENT } from '../../generation/persistence/interrupted-partial.ts';
import { readWholePage } from './land-edit.ts';

/** The id of the build that has written last in this page; undefined where the service tells of none. */
export async function lastBuildOf(filePath: string): Promise<string | undefined> {
  const runs = await knownRuns();
  return runs ? newestBuild(runs, filePath)?.id : undefined;
}

/** The newest build of the same page since, as long as it is at work or has finished its page: a reply may have brought none. */
export async function laterTry(id: string): Promise<GenRun | null> {
  const runs = await knownRuns();
  if (!runs) return null;
  // It may have got another name since.
  const own = runs.find((one) => one.id === id);
  const newest = own?.filePath ? newestBuild(runs, own.filePath) : undefined;
  if (!own || !newest || startOf(newest) <= startOf(own)) return null;
  if (isGenerating(newest)) return newest;
  const page = newest.state === 'done' ? await readWholePage(newest.filePath!) : null;
  return page && !page.text.includes(GEN_INTERRUPTED_COMMENT) ? newest : null;
}

/** What was changed in the page since tells nothing of whether it is finished. */
function newestBuild(runs: readonly GenRun[], filePath: string): GenRun | undefined {
  return runs
    .filter((one) => (one.kind ?? 'CREATE') === 'CREATE' && one.filePath === filePath)
    .sort((a, b) => startOf(b) - startOf(a))[0];
}

function startOf({ startedAt = '' }: GenRun): number {
  return Date.parse(startedAt) || 0;
}
