// Follows the run that draws the pictures of a folder, as long as somebody looks at it.

import { useState } from 'react';
import type { GenRun } from '#shared/service/generation.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useJob } from '../../core/service/follow-job.ts';
import { readRuns } from './read-runs.ts';

/** The service's clock may be behind this window's. */
const EARLIER_MS = 15_000;
const EVERY_MS = 2500;

const log = createLogger('image-gen');

/** The newest run that fills the folder since `startedAt`; null until there is one. */
export function useImageRun(folderPath: string, startedAt: number): GenRun | null {
  const about = `${startedAt} ${folderPath}`;
  const [found, setFound] = useState<{ about: string; run: GenRun } | null>(null);
  useJob(about, {
    everyMs: EVERY_MS,
    ask: runsNow,
    hear(runs) {
      const run = newestImageRun(runs, folderPath, startedAt);
      if (run) setFound({ about, run });
    },
  });
  return found?.about === about ? found.run : null;
}

export function newestImageRun(runs: readonly GenRun[], folder: string, startedAt: number): GenRun | null {
  const startOf = (run: GenRun) => Date.parse(run.startedAt ?? '');
  const isOfFolder = ({ folderPath, filePath }: GenRun) =>
    folderPath?.replace(/\/+$/, '') === folder || filePath?.startsWith(`${folder}/`);
  const [newest = null] = runs
    .filter((run) => isOfFolder(run) && !(startOf(run) < startedAt - EARLIER_MS))
    .sort((a, b) => (startOf(b) || 0) - (startOf(a) || 0));
  return newest;
}

async function runsNow(): Promise<GenRun[]> {
  try {
    const runs = await readRuns();
    return typeof runs === 'number' ? [] : runs;
  } catch (error) {
    log.warn('[image-gen] progress read failed', String(error).slice(0, 120));
    return [];
  }
}
