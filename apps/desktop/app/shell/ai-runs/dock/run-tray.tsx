// The tray of runs, joined to the shell. It lists what nothing else on screen tells of.
import { type ReactNode, useEffect, useState } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { openOverlay } from '../../../core/overlays/open-overlays.ts';
import { useStore } from '../../../core/store.ts';
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import { type ParkedBuildsHost, useParkedBuilds } from '../../../create/gallery/parked-builds.ts';
import { DISMISSED_KEY, dismissRun, readDismissed } from '../../../create/tray/dismissed.ts';
import { isGenerating, trayPhase } from '../../../create/tray/row-view.ts';
import { followRuns, listedRuns, trayRuns } from '../../../create/tray/run-list.ts';
import { parked } from '../../creating/designs/design-gallery.ts';
import { createFlow } from '../../creating/flow/flow-state.ts';
import { openFile } from '../../open-page/open-file.ts';
import { openFolderHub } from '../../place/landing.ts';
import { place } from '../../place/place.ts';
import { aiRunning, aiTarget } from '../run-status.ts';

/**
 * The tray is first rendered when there is a run to list, because `RunTray` returns null before
 * that.
 */
const GenTray = lazyNamed(() => import('../../../create/tray/tray.tsx'), 'GenTray');

/**
 * Joins the list of runs with what the rest of the shell is doing. While AI work is active, the
 * handlers for watching, choosing a design and building are left undefined; opening and dismissing
 * stay available.
 */
export function RunTray(): ReactNode {
  const runs = useStore(trayRuns);
  const isWorking = useStore(aiRunning, ({ active }) => active);
  const targetPath = useStore(aiTarget, ({ path }) => path);
  const streamFolder = useStore(createFlow, ({ run }) => run?.folder ?? null);
  const hasStreamEnded = useStore(createFlow, ({ done }) => done !== null);
  const openPath = useStore(openFile, (file) => file?.filePath ?? null);
  const viewedPath = useStore(place, ({ viewedFile }) => viewedFile);
  const isAtChat = useStore(place, ({ driveDest }) => driveDest === 'chat');
  const [dismissed, setDismissed] = useState(() => readDismissed(DISMISSED_KEY));
  // Following lasts as long as the component is mounted: what `followRuns` returns becomes the
  // effect's cleanup. The effect must stand above the early return, or an empty list would never
  // be filled.
  useEffect(() => followRuns(aiRunning), []);
  const builds = useParkedBuilds(true, PARKED);
  // `parked` is a shared object through which code outside this component can resume a build with
  // a pick. It holds the current function while the tray is mounted, and is emptied on unmount so
  // that no stale one is called.
  useEffect(() => {
    parked.resumeWithPick = builds.resumeWithPick;
    return () => {
      parked.resumeWithPick = undefined;
    };
  }, [builds]);

  // Each dismissal is written twice: through `dismissRun`, with a flag saying whether the run is
  // over, and into state. The state gets a new Set, since React would ignore the same one changed
  // in place.
  const dismiss = (gone: readonly GenRun[]) => {
    for (const run of gone) dismissRun(run.id, !isGenerating(run));
    setDismissed((now) => new Set([...now, ...gone.map(({ id }) => id)]));
  };
  // Trailing slashes are cut from the run's folder, so 'w/fair/' matches a stream folder of
  // 'w/fair'. The stream's own folder is compared as it is.
  const isOnStream = ({ folderPath }: GenRun) =>
    streamFolder !== null && folderPath?.replace(/\/+$/, '') === streamFolder;
  // Whoever has watched it to its end knows what came of it.
  const watched = hasStreamEnded ? runs.find(isOnStream) : undefined;
  // A run watched to its end is dismissed as finished. Reading the stored dismissals first makes
  // this happen once, even when the list brings a new object for the same run.
  useEffect(() => {
    if (!watched || readDismissed(DISMISSED_KEY).has(watched.id)) return;
    dismissRun(watched.id, true);
    setDismissed((now) => new Set(now).add(watched.id));
  }, [watched]);
  // A run counts as told elsewhere just while it generates, either on the stream or as the target
  // of the active AI work. Once it ends, this no longer applies to it.
  const isTold = (run: GenRun) =>
    isGenerating(run) && (isOnStream(run) || (isWorking && targetPath === run.filePath));

  const listed = listedRuns(runs, dismissed, isTold);
  if (listed.length === 0) return null;
  return (
    <GenTray
      runs={listed}
      herePath={openPath ?? viewedPath}
      isInTheWay={isAtChat}
      onOpen={(run) => void open(run)}
      onWatch={isWorking ? undefined : (run) => void watch(run)}
      onChoose={isWorking ? undefined : builds.chooseDesign}
      onBuildNow={isWorking ? undefined : builds.buildNow}
      onDismiss={dismiss}
    />
  );
}

/**
 * Kept outside the component so that `useParkedBuilds` gets the same host object on each render.
 */
const PARKED: ParkedBuildsHost = {
  offerDesigns(folderPath, title, onChosen) {
    // The runs are read at the moment of the call. If no parked run has this folder, the picker
    // opens without a visual format.
    const run = trayRuns.get().find((one) => trayPhase(one) === 'parked' && one.folderPath === folderPath);
    openOverlay('kitPicker', { folderPath, title, visualFormat: run?.visualFormat, onChosen });
  },
  resume: (folderPath, _title, choice, runId) => void resume(folderPath, choice, runId),
};

async function resume(folderPath: string, choice: KitChoice | null, runId?: string): Promise<void> {
  const { resumeParkedBuild } = await import('../../creating/designs/parked-build.ts');
  await resumeParkedBuild(folderPath, choice, runId);
}

/**
 * The run must have an `openPath`. A folder run with 'w/fair/' leads to the hub of 'w/fair', but
 * one whose path names an HTML file opens that page in the preview.
 */
async function open({ openPath, isFolderRun }: GenRun): Promise<void> {
  const path = openPath!.replace(/\/+$/, '');
  if (isFolderRun && !isHtmlName(path)) return openFolderHub(path);
  const { openResultInPreview } = await import('../../creating/result-landing.ts');
  await openResultInPreview(path);
}

async function watch(run: GenRun): Promise<void> {
  const { followRun } = await import('../../creating/stream/follow-run.ts');
  await followRun(run);
}
