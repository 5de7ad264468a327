// Builds that have stopped because nobody chose a design for them. They go on with one, or without.
import { useEffect, useMemo, useRef } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { arrivalQuery } from '../../core/address/arrival-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { readRuns } from '../runs/read-runs.ts';
import { trayPhase } from '../tray/row-view.ts';
import type { KitChoice } from './gallery-state.ts';

export interface ParkedBuildsHost {
  offerDesigns(folderPath: string, title: string, onChosen: (choice: KitChoice | null) => void): void;
  /** `runId` finds the build also when its folder has got another name meanwhile. */
  resume(folderPath: string, title: string, choice: KitChoice | null, runId?: string): void;
}

export interface ParkedBuilds {
  chooseDesign(run: GenRun): void;
  /** Without a design. */
  buildNow(run: GenRun): void;
  resumeWithPick(folderPath: string, choice: KitChoice | null): void;
}

/** The address's parameter with the id of a run that waits. */
export const PICK_PARAMETER = 'pickDesign';

const log = createLogger('gen-park');

export function parkedBuilds(host: ParkedBuildsHost): ParkedBuilds {
  return {
    chooseDesign(run) {
      const folderPath = folderOf(run);
      if (!folderPath) return;
      log.info('[gen-park] pick a design for a parked build', run.id.slice(0, 8));
      const title = run.title || folderPath;
      host.offerDesigns(folderPath, title, (choice) => {
        if (choice) host.resume(folderPath, title, choice, run.id);
        else log.info('[gen-park] gallery closed without a pick — still parked');
      });
    },
    buildNow(run) {
      const folderPath = folderOf(run);
      if (!folderPath) return;
      log.info('[gen-park] just build it', run.id.slice(0, 8));
      host.resume(folderPath, run.title || folderPath, null, run.id);
    },
    resumeWithPick: (folderPath, choice) => host.resume(folderPath, leafOf(folderPath) || folderPath, choice),
  };
}

/** Follows a link to a parked build as soon as it is enabled. */
export function useParkedBuilds(enabled: boolean, deps: ParkedBuildsHost): ParkedBuilds {
  const latest = useRef(deps);
  latest.current = deps;
  const hasFollowed = useRef(false);
  const builds = useMemo(
    () =>
      parkedBuilds({
        offerDesigns: (...given) => latest.current.offerDesigns(...given),
        resume: (...given) => latest.current.resume(...given),
      }),
    [],
  );
  useEffect(() => {
    if (!enabled || hasFollowed.current) return;
    hasFollowed.current = true;
    void followPickLink(builds);
  }, [enabled, builds]);
  return builds;
}

async function followPickLink(builds: ParkedBuilds): Promise<void> {
  const id = takePickedRun();
  if (!id) return;
  try {
    const runs = await readRuns(id);
    const run = typeof runs === 'number' ? undefined : runs[0];
    if (run && trayPhase(run) === 'parked') builds.chooseDesign(run);
    else log.info('[gen-park] link opened, but that build is no longer waiting', { found: run !== undefined });
  } catch (error) {
    log.warn('[gen-park] could not read the parked build', String(error).slice(0, 120));
  }
}

/** The app may have led the person on before it came to this. What brought them here never changes: it is taken once in a window. */
function takePickedRun(): string | null {
  const url = new URL(location.href);
  const named = url.searchParams.get(PICK_PARAMETER);
  const id = named ?? (isArrivalTaken ? null : new URLSearchParams(arrivalQuery()).get(PICK_PARAMETER));
  isArrivalTaken = true;
  if (!id || !/^[\da-f-]{36}$/i.test(id)) return null;
  if (named) {
    url.searchParams.delete(PICK_PARAMETER);
    history.replaceState(history.state, '', url.pathname + url.search + url.hash);
  }
  return id;
}

let isArrivalTaken = false;

function folderOf({ folderPath, filePath, isFolderRun }: GenRun): string {
  const folder = folderPath || (isFolderRun ? filePath : filePath && parentOf(filePath));
  return (folder ?? '').replace(/\/+$/, '');
}
