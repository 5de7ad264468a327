// Tells a page that was asked for and never built from one that is missing.
import { isInside } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import type { OpenProblem } from './open-problem.ts';

/** `parkedRequest`: what the person asked for in the create session that they came from. */
export function unbuiltProblem(
  problem: OpenProblem,
  runs: readonly GenRun[],
  cameFromCreateSession: boolean,
  parkedRequest?: string | null,
): OpenProblem {
  if (problem.kind !== 'notfound' || !problem.filePath) return problem;
  const builds = runs.filter((run) => (!run.kind || run.kind === 'CREATE') && isAbout(run, problem.filePath));
  if (builds.some(({ state }) => state === 'done' || state === 'generating')) return problem;
  const stopped = builds.find(({ state }) => state === 'cancelled' || state === 'error');
  if (!stopped && !cameFromCreateSession) return problem;
  const request = parkedRequest || stopped?.title || problem.fileName || '';
  return { ...problem, kind: 'unbuilt', request: request.trim() };
}

function isAbout(run: GenRun, path: string): boolean {
  if (run.openPath === path || run.filePath === path) return true;
  const folder = run.folderPath || (run.isFolderRun ? run.filePath : null);
  return Boolean(folder) && isInside(path, folder!);
}
