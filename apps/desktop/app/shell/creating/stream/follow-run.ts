// Shows a run on the generation stream that goes on at the service without this window: after a reload, or from the tray.
// Once the stream is closed, the tray tells of it again.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { watchStop } from '../../../ai-partner/element-edit/watch-stop.ts';
import { pause } from '../../../core/pause.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { knownRuns } from '../../../create/runs/read-runs.ts';
import { isGenerating, trayPhase, trayProgress } from '../../../create/tray/row-view.ts';
import {
  cancelServerGenMarker,
  queryServerGenMarker,
} from '../../../generation/persistence/generation-marker.ts';
import { clearAiGenStart } from '../../../generation/persistence/generation-start.ts';
import { interruptedPage } from '../../../generation/persistence/interrupted-partial.ts';
import { titleFor, unfinishedBuilds } from '../../ai-runs/build-place.ts';
import { closedAtEnd } from '../../ai-runs/closed-at-end.ts';
import { failedAiContext, takeFailedRun } from '../../ai-runs/failed-run.ts';
import { pagesUnder } from '../../ai-runs/folder-pages.ts';
import { readWholePage } from '../../ai-runs/land-edit.ts';
import { laterTry } from '../../ai-runs/later-try.ts';
import { hydrateFailedAiFromMarker } from '../../ai-runs/resume-poll.ts';
import type { RunEnd } from '../../ai-runs/run-end.ts';
import { aiRunning, aiTarget, clearStatus } from '../../ai-runs/run-status.ts';
import { isAnotherRunning, showWorking } from '../../ai-runs/run-steps.ts';
import { tellFinished } from '../../ai-runs/tell-finished.ts';
import { displayNameOf } from '../../files/item-name.ts';
import { pathLater } from '../../files/path-moves.ts';
import { openFile } from '../../open-page/open-file.ts';
import { openingPath } from '../../open-page/open-file-path.ts';
import { beginDesignStep, endDesignStep, showDesignSearch } from '../designs/design-step.ts';
import { resumeParkedBuild } from '../designs/parked-build.ts';
import { choiceAfterParking } from '../designs/parked-choice.ts';
import { createFlow } from '../flow/flow-state.ts';
import { leaveToTray } from '../result-landing.ts';
import { followPicture } from './picture-run.ts';
import { build, formatIn, giveBackRequest } from './run-request.ts';
import { streamedPages } from './streamed-pages.ts';
import { followVideo } from './video-run.ts';
import { watchRun } from './watched-run.ts';

const EVERY_MS = 1000;
/** The page below may be opening, and then says itself that it is being written. */
const LET_PAGE_SPEAK_MS = 200;
const MOST_WAITS = 15;
const MOST_MISSES = 3;

export async function followRun(run: GenRun): Promise<void> {
  if (run.outputType === 'video') return followVideo(run);
  if (run.outputType === 'images') return followPicture(run);
  const place = placeOf(run);
  if (!place || (aiTarget.get().path !== place.filePath && isAnotherRunning())) return;
  const { folderPath } = place;
  const prompt = run.originalPrompt ?? run.title ?? '';
  const folderNow = pathLater(folderPath);
  streamedPages.set([]);
  await watchRun(
    { prompt, folder: folderPath, kind: run.outputType ?? 'page' },
    { isEdit: false, reword: () => giveBackRequest({ folderPath: folderNow() }, prompt) },
    (isAgain) => (isAgain ? goOn(run, folderNow(), prompt) : followToEnd(run, place)),
  );
}

/** Another window may have gone on with it meanwhile: then that build is shown, and nothing is written twice. */
async function goOn(run: GenRun, folderPath: string, prompt: string): Promise<RunEnd | null> {
  const later = await laterTry(run.id);
  const place = later && placeOf(later);
  if (!place) return build({ folderPath }, prompt, { isAgain: true });
  takeFailedRun('rerun');
  return followToEnd(later, place);
}

interface Place {
  filePath: string;
  folderPath: string;
}

/** Null when nobody knows where it writes. */
function placeOf({ filePath, folderPath, isFolderRun }: GenRun): Place | null {
  if (!filePath) return null;
  const folder = isFolderRun ? filePath : (folderPath ?? parentOf(filePath));
  return { filePath, folderPath: folder.replace(/\/+$/, '') };
}

async function followToEnd(run: GenRun, { filePath, folderPath }: Place): Promise<RunEnd | null> {
  const now = await endedRun(run, filePath, folderPath);
  if (!now) return leaveToTray();
  const place = placeOf(now) ?? { filePath, folderPath };
  if (trayPhase(now) === 'parked') {
    const folderNow = pathLater(place.folderPath);
    // The designs are still shown for the folder under its first name.
    const choice = await choiceAfterParking(folderPath);
    if (choice === undefined) return leaveToTray();
    endDesignStep();
    clearStatus();
    void resumeParkedBuild(folderNow(), choice);
    return null;
  }
  endDesignStep();
  clearAiGenStart(filePath);
  return endOf(now, place);
}

/** How it stands once it is over, or nobody tells of it any more. Null when the person has left the stream. */
function endedRun(run: GenRun, filePath: string, folderPath: string): Promise<GenRun | null> {
  return closedAtEnd(async (atEnd) => {
    const stop = watchStop();
    atEnd(stop.dispose);
    let now = run;
    // The page may have another name by then.
    stop.onStop(() => void cancelServerGenMarker(now.filePath ?? filePath));
    if (run.awaiting === 'design') void chooseDesign(run, filePath, folderPath);
    else if (run.awaiting !== 'draft') void showPages(folderPath, filePath, false);
    for (let misses = 0, waits = 0; isGenerating(now) && misses < MOST_MISSES; ) {
      // Its pages are empty until somebody has looked at its plan, which then stands in their place.
      if (now.awaiting === 'draft' && streamedPages.get().length) streamedPages.set([]);
      const isClosed = createFlow.get().run === null;
      const isToldBelow = aiTarget.get().path === (now.filePath ?? filePath);
      if (isClosed && !isToldBelow) return null;
      const isComing =
        [openFile.get()?.filePath, openingPath.get()].includes(filePath) && !aiRunning.get().active;
      if (isComing && waits++ < MOST_WAITS) {
        await pause(LET_PAGE_SPEAK_MS);
        continue;
      }
      if (!isClosed) {
        const status = t('aiStatus.writing', { name: displayNameOf(filePath) });
        showWorking(status, Math.round(100 * (trayProgress(now) ?? 0)));
      }
      await pauseWhileOpen();
      if (!isClosed && createFlow.get().run === null) continue;
      const runs = await knownRuns(run.id);
      // Without an answer nothing is known: the service goes on with it.
      if (!runs) continue;
      const newest = runs[0];
      misses = newest ? 0 : misses + 1;
      now = newest ?? now;
    }
    return now;
  });
}

/** The window was loaded anew before a design was chosen: the build still waits for one. */
async function chooseDesign(run: GenRun, filePath: string, folderPath: string): Promise<void> {
  const prompt = run.originalPrompt ?? run.title ?? '';
  const title = titleFor(prompt);
  showDesignSearch(title);
  const { aiPrompt = '' } = await queryServerGenMarker(filePath);
  await beginDesignStep({ folderPath, prompt, title, visualFormat: formatIn(aiPrompt) });
}

async function endOf(run: GenRun, { filePath, folderPath }: Place): Promise<RunEnd> {
  if (run.state === 'done') {
    await showPages(folderPath, filePath, true);
    clearStatus();
    // Where it is open, the page tells of it itself.
    if (openFile.get()?.filePath !== filePath) tellFinished(filePath);
    return { outcome: 'done', openPath: run.openPath ?? filePath };
  }
  if (!failedAiContext.get()) await hydrateFailedAiFromMarker(filePath, await queryServerGenMarker(filePath));
  clearStatus();
  return {
    outcome: run.state === 'cancelled' ? 'stopped' : 'failed',
    openPath: unfinishedBuilds.get(folderPath)?.filePath ?? null,
    message: failedAiContext.get()?.errorMessage,
  };
}

/** As they are saved: the words that are on their way reach another window, or none. */
async function showPages(folderPath: string, filePath: string, done: boolean): Promise<void> {
  const first = filePath.slice(folderPath.length + 1) || 'index.html';
  // The start page of a folder has been made together with the others.
  const isWholeFolder = done && leafOf(first) === 'index.html' && folderPath.includes('/');
  const names = isWholeFolder ? await pagesUnder(folderPath) : null;
  const paths = Array.isArray(names) ? names : [first];
  const texts = await Promise.all(
    paths.map(async (path) => (await readWholePage(`${folderPath}/${path}`))?.text),
  );
  if (createFlow.get().run === null) return;
  const pages = paths.map((path, at) => {
    const html = done ? (texts[at] ?? '') : interruptedPage(texts[at] ?? '');
    return { path, kind: 'create' as const, length: html.length, lastAt: Date.now(), done, saved: done, html };
  });
  streamedPages.set(pages.filter(({ length }) => length > 0));
}

/** Nobody waits for the tray once the stream is closed. */
function pauseWhileOpen(): Promise<void> {
  const wasOpen = createFlow.get().run !== null;
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      endListening();
      resolve();
    };
    const endListening = createFlow.subscribe(() => wasOpen && createFlow.get().run === null && end());
    const timer = setTimeout(end, EVERY_MS);
  });
}
