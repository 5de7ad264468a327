// Builds something new in a folder. Its page opens at once and grows while the person watches; from time to time it is
// saved as far as it has got, for whoever else looks at it.
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { progressiveFrameWritable } from '#shared/page/hygiene/page-progress.ts';
import { neutralizeUnterminatedTrailingScript } from '#shared/page/hygiene/reply-leftovers.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import { type StopWatch, watchStop } from '../../ai-partner/element-edit/watch-stop.ts';
import { injectAiPromptComment, isAiPromptRecordingEnabled } from '../../ai-partner/prompts/recording.ts';
import { chatSpaceLocation } from '../../chat/client/chat-space.ts';
import { beginGenWait, settleGenWait } from '../../core/engagement/generation-wait.ts';
import { createLogger } from '../../core/log/logger.ts';
import { pause } from '../../core/pause.ts';
import { AI_CREATE_FAILED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import { failureOf, type HeardReply, hearReply, type RunFailure } from '../../create/ai-stream/hear-reply.ts';
import type { KitChoice } from '../../create/gallery/gallery-state.ts';
import { languageHintsFor } from '../../create/intake/language-hints.ts';
import { draftMeaningfullyDiffers } from '../../drive/files/drafts/draft-difference.ts';
import { upToLastTag } from '../../editor/streaming/reply-sections.ts';
import {
  cancelServerGenMarker,
  ensureGatedGenPersistence,
  queryServerGenMarker,
} from '../../generation/persistence/generation-marker.ts';
import { beginAiGen, clearAiGenStart } from '../../generation/persistence/generation-start.ts';
import {
  interruptedPage,
  persistInterruptedPartial,
} from '../../generation/persistence/interrupted-partial.ts';
import { finishedFile, pageSoFar, type ReplyFile, replyFiles } from '../../generation/replies/reply-files.ts';
import { createSessionId } from '../creating/create-session.ts';
import {
  beginDesignStep,
  endDesignStep,
  isDesigned,
  showDesignSearch,
} from '../creating/designs/design-step.ts';
import { choiceAfterParking } from '../creating/designs/parked-choice.ts';
import { chatBuild } from '../creating/flow/chat-host.ts';
import { createFlow } from '../creating/flow/flow-state.ts';
import { streamReply } from '../creating/stream/streamed-pages.ts';
import { displayNameOf } from '../files/item-name.ts';
import { placesNow } from '../files/moved-meanwhile.ts';
import { tellOfPathMove } from '../files/path-moves.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { addAILogEntry } from './activity-log.ts';
import { keepBuildMaterials } from './build-materials.ts';
import {
  type BuildPlace,
  claimPlace,
  isEmptyPage,
  titleFor,
  unfinishedBuilds,
  withBanner,
} from './build-place.ts';
import { endClaim } from './claimed-place.ts';
import { closedAtEnd } from './closed-at-end.ts';
import { failedAiContext, noteFailedRun } from './failed-run.ts';
import { landMadePage, readWholePage } from './land-edit.ts';
import { lastBuildOf } from './later-try.ts';
import { markerAtEnd } from './marker-poll.ts';
import type { RunEnd } from './run-end.ts';
import { clearStatus, showEndBriefly } from './run-status.ts';
import {
  followPage,
  giveBackPage,
  isAnotherRunning,
  reopenIfOpen,
  showWorking,
  unfinishedEnd,
  watchPage,
} from './run-steps.ts';
import { tellFinished } from './tell-finished.ts';
import { addFile } from './work-on-folder.ts';

export interface CreateOptions {
  /** Goes on from what a stopped build has left. */
  resume?: boolean;
  /** Which try of this request it is. From the second on, the page of the last one is used again. */
  attempt?: number;
  /** What it is called; otherwise a name is made of the request. */
  title?: string;
  /** What its file is called, in a folder that has pages already. */
  fileName?: string;
  /** Who sees the folder that it gets to itself. */
  accessScope?: string;
  materialIds?: string[];
  /** While somebody watches, they choose a design for this kind of page. */
  designedAs?: string;
  /** The design that was chosen before; null for none. */
  kit?: KitChoice | null;
}

export const SAVE_EVERY_MS = 2000;
const RENAME_HEARD_MS = 1000;

const CALL_ID = 'chat.file-create';
/** About as long as a page turns out: the progress is two thirds of the way there. */
const USUAL_LENGTH = 1500;
const SETTING_UP_PERCENT = 4;

const log = createLogger('ai-run');

/** Null when the build waits for its design: the tray tells of it. */
export async function aiCreateInFolder(
  folderPath: string,
  aiPrompt: string,
  originalPrompt: string = aiPrompt,
  options: CreateOptions = {},
): Promise<RunEnd | null> {
  const { resume = false, attempt = 1, title, materialIds, kit, designedAs } = options;
  if (isAnotherRunning()) return unfinishedEnd('busy');
  failedAiContext.set(null);
  showWorking(t('aiStatus.settingUp'), SETTING_UP_PERCENT);
  const awaitsDesign = isDesigned(designedAs) && createFlow.get().run !== null && !resume && kit === undefined;
  if (awaitsDesign) showDesignSearch(titleFor(originalPrompt), designedAs);
  const { place, outcome } = await closedAtEnd<Built>(async (atEnd) => {
    const stop = watchStop();
    atEnd(stop.dispose);
    const goesOn = resume || attempt > 1;
    const wish = { goesOn, accessScope: options.accessScope, fileName: options.fileName };
    atEnd(endClaim);
    const place = await claimPlace(folderPath, title || originalPrompt, wish);
    if (place) {
      keepBuildMaterials(place.folderPath, materialIds);
      const about = { aiPrompt, originalPrompt, options, awaitsDesign, stop };
      return { place, outcome: await build(place, about) };
    }
    if (awaitsDesign) endDesignStep();
    return { place, outcome: failureOf('unknown', 'aiStatus.writeFailed') };
  });
  if (outcome === 'parked') {
    clearStatus();
    return null;
  }
  if (outcome === 'thrown away') {
    showEndBriefly('stopped');
    return unfinishedEnd('stopped');
  }
  if (place) void refreshTreeForPath(place.filePath);
  if (place && outcome === 'done') {
    unfinishedBuilds.delete(place.folderPath);
    showEndBriefly('done');
    void showInItsChat(place);
    const content = t('aiLog.created', { file: displayNameOf(place.filePath) });
    addAILogEntry({ type: 'result', source: 'panel', content });
    return { outcome, openPath: place.filePath };
  }

  const failure = typeof outcome === 'object' ? outcome : null;
  const about = { folderPath: place?.folderPath ?? folderPath, originalPrompt };
  tellOfUnfinished(failure);
  const message = failure?.message ?? t('aiRecovery.stoppedHint');
  const failed = {
    ...about,
    aiPrompt,
    materialIds,
    attemptCount: attempt,
    when: Date.now(),
    stopped: !failure,
    errorKind: failure?.kind ?? 'unknown',
    errorMessage: message,
  };
  noteFailedRun(failed, place ? lastBuildOf(place.filePath) : undefined);
  // The generation stream tells of it itself.
  if (!createFlow.get().run) sendWindowEvent(AI_CREATE_FAILED_EVENT, about);
  const openPath = unfinishedBuilds.get(about.folderPath)?.filePath ?? null;
  return { outcome: failure ? 'failed' : 'stopped', openPath, message };
}

/**
 * What lies in a conversation's own folder is found by its card alone. A conversation that still waits for its build sees to that
 * itself; one that was taken up again from the tray does so for nobody.
 */
async function showInItsChat({ filePath, folderPath }: BuildPlace): Promise<void> {
  const { threadId } = chatSpaceLocation(filePath) ?? {};
  if (!threadId || chatBuild.get()) return;
  const { recordMade } = await import('../../chat/store/handoffs.ts');
  await recordMade(threadId, { path: filePath, folderPath, title: displayNameOf(filePath) });
}

interface Build {
  aiPrompt: string;
  originalPrompt: string;
  options: CreateOptions;
  awaitsDesign: boolean;
  stop: StopWatch;
}

/** "thrown away": somebody has deleted the page meanwhile. It stays in the trash. */
type Outcome = 'done' | 'stopped' | 'thrown away' | RunFailure;

interface Built {
  /** Null when there is none to be had. */
  place: BuildPlace | null;
  /** "parked": it waits for its design. */
  outcome: Outcome | 'parked';
}

/** The page is watched until it has started afresh with all that it says; then it is the person's. */
function build(place: BuildPlace, about: Build): Promise<Outcome | 'parked'> {
  const { awaitsDesign } = about;
  const begun = { ...place };
  return closedAtEnd(async (atEnd) => {
    beginAiGen(begun.filePath);
    atEnd(() => clearAiGenStart(begun.filePath));
    beginGenWait(begun.filePath, 'folder', { attempt: about.options.attempt });
    atEnd((end) => settleWait(begun.filePath, end));
    watchPage(place.filePath, '');
    atEnd(() => giveBackPage(place.filePath));
    let opening: Promise<unknown> | undefined;
    const openPage = () => {
      // In a conversation it is watched there.
      if (chatBuild.get()) return;
      // Whoever has left the stream before there was a page is somewhere else by now, and is told at the end.
      if (awaitsDesign && createFlow.get().run === null) return;
      opening ??= handleOpenFilePath(place.filePath, { explicit: true, skipResumeCheck: true });
    };
    // Nobody looks at it while its design is chosen, and the designs move more smoothly.
    if (!awaitsDesign) openPage();
    const outcome = await writePage(place, about, openPage);
    if (outcome === 'parked') return outcome;
    unfinishedBuilds.delete(begun.folderPath);
    if (outcome === 'thrown away') return outcome;
    unfinishedBuilds.set(place.folderPath, place);
    if (outcome === 'done') tellFinished(place.filePath);
    await opening;
    await reopenIfOpen(place.filePath);
    return outcome;
  });
}

/** From the request until the page holds as much of the reply as there is. */
function writePage(place: BuildPlace, about: Build, openPage: () => void): Promise<Outcome | 'parked'> {
  const { originalPrompt, options, awaitsDesign, stop } = about;
  const request = requestFor(place, about);
  // The designs are chosen for it under this name, also when it has got another one by then.
  const { folderPath } = place;
  return closedAtEnd(async (atEnd) => {
    atEnd(followPage(place));
    const saves = savesOnTheWay(place);
    const stream = streamReply(place);
    atEnd((end) => stream.end(end === 'done'));
    const hear = (reply: string) => {
      openPage();
      const html = pageSoFar(mainPageOf(reply)?.content ?? '');
      showGrowing(place.filePath, html);
      saves.offer(html);
      stream.hear(reply);
    };
    if (awaitsDesign) {
      const title = titleFor(originalPrompt);
      void beginDesignStep({ folderPath, prompt: originalPrompt, title, visualFormat: options.designedAs });
    }
    let heard = await hearReply(request, stop, hear);
    if (awaitsDesign && heard.ending === 'cut-off' && (await isParked(place.filePath))) {
      const choice = await choiceAfterParking(folderPath);
      if (choice === undefined) return 'parked';
      const context = { ...request.context, awaitsDesign: false, kit: kitOf(choice) };
      heard = await hearReply({ ...request, context }, watchStop(), hear);
    }
    // Where only the line has broken, the service still waits for the design, and the person goes on choosing.
    const isLineBroken = 'isTaken' in heard && heard.isTaken && heard.failure.kind === 'network';
    if (awaitsDesign && !isLineBroken) endDesignStep();
    if (heard.ending !== 'stopped') openPage();
    await saves.ended();
    const outcome = await finish(place, heard, originalPrompt);
    if (awaitsDesign && isLineBroken) endDesignStep();
    return outcome;
  });
}

function requestFor({ folderPath, filePath, written }: BuildPlace, about: Build): AiRequest {
  const { aiPrompt, originalPrompt, awaitsDesign } = about;
  const { materialIds, kit } = about.options;
  // One that was stopped at its plan begins with that again, and with what the person has put right in it.
  const resume = about.options.resume === true && !isEmptyPage(written);
  return {
    callId: CALL_ID,
    messages: [{ role: 'user', content: aiPrompt }],
    context: {
      locale: detectLocale(),
      genTarget: { folderPath, filePath },
      originalPrompt,
      materialIds,
      pages: resume ? [{ name: leafOf(filePath), html: written }] : [],
      createSessionId: createSessionId.get() ?? undefined,
      ...languageHintsFor(detectLocale()),
      showsDraft: createFlow.get().run !== null && !resume,
      awaitsDesign,
      kit: kitOf(kit),
    },
  };
}

function settleWait(key: string, end: Outcome | 'parked' | undefined): void {
  if (end === 'done') settleGenWait(key, 'succeeded');
  else if (typeof end === 'string') settleGenWait(key, 'cancelled');
  else settleGenWait(key, 'failed', end?.kind);
}

function kitOf(choice: KitChoice | null | undefined): AiRequest['context']['kit'] {
  if (!choice) return undefined;
  const { slug, revision, chosenTheme } = choice;
  return { slug, ...(revision && { revision }), ...(chosenTheme && { theme: chosenTheme }) };
}

/** The service has waited long enough for a design. */
async function isParked(filePath: string): Promise<boolean> {
  return (await queryServerGenMarker(filePath)).stopPhase === 'awaiting_choice';
}

/** The reply's first page is the one that the build has claimed, whatever the reply calls it. */
function mainPageOf(reply: string): ReplyFile | undefined {
  return replyFiles(reply, 'index.html').find(({ name }) => isHtmlName(name));
}

function showGrowing(filePath: string, html: string): void {
  const way = 1 - Math.exp(-html.length / USUAL_LENGTH);
  const status = html ? t('aiStatus.writing', { name: displayNameOf(filePath) }) : t('aiStatus.settingUp');
  showWorking(status, Math.round(SETTING_UP_PERCENT + 92 * way));
  // The generation stream shows it already.
  watchPage(filePath, createFlow.get().run ? '' : html);
}

/** Each save stands on the one before: once the service has written the finished page, none gets through. */
function savesOnTheWay(place: BuildPlace): { offer(html: string): void; ended(): Promise<unknown> } {
  // A quick reply may be finished and written before this is read.
  let revision = readWholePage(place.filePath).then((file) =>
    file && !draftMeaningfullyDiffers(file.text, place.written) ? file.revision : undefined,
  );
  let lastAt = Date.now();
  const save = async (text: string, base: string | undefined) => {
    // It would be there again.
    if (!base || (await isMissing(place))) return base;
    const answer = await window.veskarune.writeFile(place.filePath, text, base).catch(() => null);
    if (!answer?.success) return base;
    place.written = text;
    return answer.revision;
  };
  return {
    offer(html) {
      if (Date.now() - lastAt < SAVE_EVERY_MS || !progressiveFrameWritable(html)) return;
      lastAt = Date.now();
      const text = withBanner(neutralizeUnterminatedTrailingScript(upToLastTag(html)));
      revision = revision.then((base) => save(text, base));
    },
    ended: () => revision,
  };
}

/** The page holds the whole reply afterwards, or as much of it as there is. */
async function finish(place: BuildPlace, heard: HeardReply, prompt: string): Promise<Outcome> {
  if (await isThrownAway(place)) {
    await cancelServerGenMarker(place.folderPath);
    return 'thrown away';
  }
  let outcome: Outcome = 'failure' in heard ? heard.failure : 'stopped';
  if (heard.ending === 'whole') outcome = (await land(place, heard.reply, prompt)) ?? 'done';
  else if (outcome !== 'stopped' && outcome.kind === 'network') {
    // Only the line may have broken, or the window is about to reload: the service writes on.
    const isBegun = 'isTaken' in heard && heard.isTaken;
    const status = (await markerAtEnd(place.filePath, watchStop(), { isBegun }))?.status;
    if (status === 'done' || status === 'cancelled') outcome = status === 'done' ? 'done' : 'stopped';
  }
  if (outcome === 'done') return outcome;
  // Or the service would finish a page that the person is told is unfinished.
  await cancelServerGenMarker(place.folderPath);
  await keepPartial(place, pageSoFar(mainPageOf(heard.reply)?.content ?? ''));
  return outcome;
}

/** Whoever has renamed it elsewhere is heard of a moment later. */
async function isThrownAway(place: BuildPlace): Promise<boolean> {
  if (!(await isMissing(place))) return false;
  await pause(RENAME_HEARD_MS);
  if (!(await isMissing(place))) return false;
  // Without a line to the service, this window hears of nothing.
  const { filePath, folderPath } = place;
  const { [filePath]: now, [folderPath]: folderNow } = await placesNow([filePath, folderPath]);
  // The other files of the reply go where the folder is.
  if (folderNow) tellOfPathMove(folderPath, folderNow);
  if (now && place.filePath !== now) tellOfPathMove(place.filePath, now);
  return !now;
}

async function isMissing({ filePath }: BuildPlace): Promise<boolean> {
  return (await window.veskarune.readFile(filePath).catch(() => null))?.status === 404;
}

/** Null when the files are written, by the service or from here. */
async function land(place: BuildPlace, reply: string, prompt: string): Promise<RunFailure | null> {
  const { folderPath, filePath, written: onTheWay } = place;
  const main = mainPageOf(reply);
  if (!main || !pageSoFar(main.content)) {
    return failureOf('parse', reply.trim() ? 'aiStatus.errorCouldNotParse' : 'aiStatus.errorNoResponse');
  }
  if (await ensureGatedGenPersistence(CALL_ID, folderPath, { folderPath, filePath }, reply)) return null;
  const page = finishedFile(main);
  const marked = (await isAiPromptRecordingEnabled()) ? injectAiPromptComment(page, prompt) : page;
  const others = replyFiles(reply, main.name).filter(({ name }) => name !== main.name);
  const written = await Promise.all([
    landMadePage(filePath, onTheWay, marked).then(
      ({ success }) => success,
      () => false,
    ),
    ...others.map((file) => landOther(place, file)),
  ]);
  return written.every(Boolean) ? null : failureOf('unknown', 'aiStatus.writeFailed');
}

/** False when it couldn't be written. */
async function landOther(place: BuildPlace, file: ReplyFile): Promise<boolean> {
  const known = place.others?.get(file.name);
  const text = finishedFile(file);
  if (known) {
    const path = `${place.folderPath}/${known.name}`;
    const answer = await landMadePage(path, known.text, text).catch(() => null);
    if (answer?.success) known.text = text;
    return answer?.success === true;
  }
  const { folderPath } = place;
  const path = await addFile(folderPath, file);
  if (path) (place.others ??= new Map()).set(file.name, { name: path.slice(folderPath.length + 1), text });
  return path !== null;
}

/** When nothing new has come, the page stays what it was, but no longer says that it is being written. */
async function keepPartial(place: BuildPlace, html: string): Promise<void> {
  const page = interruptedPage(html) || place.written;
  const write = (path: string, text: string) => landMadePage(path, place.written, text);
  await persistInterruptedPartial(null, place.filePath, page, (text) => void (place.written = text), write);
}

/** The recovery card tells of a failure; a stop is said in the status as well. */
function tellOfUnfinished(failure: RunFailure | null): void {
  const content = failure?.message ?? t('aiRecovery.stopped');
  if (failure) {
    log.error('[createInFolder] stream error', failure.kind);
    clearStatus();
  } else showEndBriefly('stopped');
  addAILogEntry({ type: 'system', source: 'panel', content });
}
