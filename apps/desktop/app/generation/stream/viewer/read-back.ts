// When a run has finished, its pages are shown as they were saved, and no longer as they came.
import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { pause } from '../../../core/pause.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import { isKitSeed } from '../../../create/gallery/top-kit.ts';

const FINISHED_READ_TRIES = 5;
const FINISHED_READ_GAP_MS = 1200;

const log = createLogger('gen-stream');

export interface FinishedRun {
  isFinished: boolean;
  /** Those that are shown, by their paths below the folder. A run without a list has one page: its own file. */
  paths: readonly string[];
  hasPageList: boolean;
  folder: string | null;
  file: string | null;
}

/** The saved pages so far, by their paths. */
export function useReadBack(run: FinishedRun): ReadonlyMap<string, string> {
  const [saved, setSaved] = useState<ReadonlyMap<string, string>>(new Map());
  const asked = useRef(new Set<string>());
  const isShown = useIsShown();
  useEffect(() => {
    if (!run.isFinished || !window.veskarune?.readFile) return;
    for (const path of run.paths) {
      const file = savedFileOf(path, run);
      if (!file || asked.current.has(path)) continue;
      asked.current.add(path);
      void readFinished(file, file === run.file, () => !isShown()).then((html) => {
        if (html && isShown()) setSaved((now) => new Map(now).set(path, html));
      });
    }
  }, [run, isShown]);
  return saved;
}

export function savedFileOf(
  path: string,
  { hasPageList, folder, file }: Pick<FinishedRun, 'hasPageList' | 'folder' | 'file'>,
): string | null {
  if (!path || !hasPageList) return file;
  return folder && `${folder.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;
}

/** The service may write a page a little after it has said that it is done. */
async function readFinished(path: string, isOwnFile: boolean, isGone: () => boolean): Promise<string | null> {
  let problem: unknown;
  let isSeed = false;
  for (let tries = 1; tries <= FINISHED_READ_TRIES && !isGone(); tries++) {
    if (tries > 1) await pause(FINISHED_READ_GAP_MS);
    try {
      const { success, content } = await window.veskarune.readFile(path);
      isSeed = isKitSeed(content ?? '');
      problem = undefined;
      if (success && content && !isSeed) return content;
    } catch (error) {
      problem = error;
    }
  }
  if (isGone()) return null;
  if (problem)
    log.warn('[gen-stream] finished page read failed', path, isOwnFile, String(problem).slice(0, 120));
  else log.warn('[gen-stream] finished page never read as built', path, isOwnFile, isSeed);
  return null;
}
