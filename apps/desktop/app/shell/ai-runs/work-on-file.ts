// An AI edit of one page. The person watches the change go in; the file is written once, when the reply is whole.
import { leafOf } from '#shared/files/drive-path.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import { watchStop } from '../../ai-partner/element-edit/watch-stop.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { aiErrorFix } from '../../core/service/ai-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { failureOf, hearReply, type RunFailure } from '../../create/ai-stream/hear-reply.ts';
import { barField } from '../../generation/change-bar/sending.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { beginAiGen, clearAiGenStart } from '../../generation/persistence/generation-start.ts';
import { composeEditPreview } from '../../generation/replies/edit-preview.ts';
import { editedPage } from '../../generation/replies/reply-files.ts';
import { giveBackMaterials } from '../creating/attached-materials.ts';
import { aiFolderOverlay, requestAboutFile } from '../creating/create-panel.ts';
import { showPageHistory } from '../files/history-host.tsx';
import { displayNameOf } from '../files/item-name.ts';
import { pathLater } from '../files/path-moves.ts';
import { followChangedFile } from '../open-page/changes/reload-page.ts';
import { openFile, openFileText } from '../open-page/open-file.ts';
import { addAILogEntry } from './activity-log.ts';
import { closedAtEnd } from './closed-at-end.ts';
import { reopenWithStep } from './edit-step.ts';
import { landEdit, readWholePage } from './land-edit.ts';
import { forgetPageErrors } from './page-errors/reported-errors.ts';
import type { RunEnd } from './run-end.ts';
import { type AiRunStatus, clearStatus, lastAiEditRequest, showEnd, typedRequestFor } from './run-status.ts';
import {
  followPage,
  giveBackPage,
  isAnotherRunning,
  offerAgain,
  showWorking,
  unfinishedEnd,
  watchPage,
} from './run-steps.ts';
import { tellFinished } from './tell-finished.ts';
import { holdWindow } from './window-leaves.ts';

/**
 * The same object goes on unchanged to another try, so that try keeps the person's words, the
 * materials and the overlay choice.
 */
export interface FileEditOptions {
  /** The page stays in the person's hands while the AI works. */
  suppressOverlay?: boolean;
  editMode?: 'fix-issues';
  /**
   * Sent with the request. They are given back only together with `typed`; without it,
   * `giveBackRequest` returns before it reaches them.
   */
  materialIds?: string[];
  /** The person's own words: the bar over the page has them again, with the materials, when the change is stopped, or fails and isn't tried again. */
  typed?: string;
  /** Hears of the page when another try has done what this one could not. */
  doneLater?(filePath: string): void;
}

const OFFER_STAYS_MS = 10_000;
const log = createLogger('ai-run');

/**
 * Wraps `editFile` with what the person sees. The outcome picks one of three ways: landed reopens
 * or follows the page, stopped gives the request back at once, and a failure offers a way to go
 * on.
 */
export async function aiWorkOnFile(
  filePath: string,
  prompt: string,
  locale?: string,
  options: FileEditOptions = {},
): Promise<RunEnd> {
  // Comes before anything is shown or held, so a refused call leaves the status of the running one
  // as it is.
  if (isAnotherRunning()) return unfinishedEnd('busy');
  const file = displayNameOf(filePath);
  showWorking(t(options.editMode === 'fix-issues' ? 'aiStatus.fixing' : 'aiStatus.changing', { name: file }));
  // Shared with `editFile`, which hands it to `followPage` and writes `step` into it. After the
  // wait, read `page.filePath` and not the argument.
  const page: EditedFile = { filePath };
  const { typed } = options;
  return closedAtEnd(async (atEnd) => {
    // Without typed words the window still asks before it is left, but has no text to put back.
    atEnd(holdWindow(typed ? { text: typed, field: barField(filePath) } : undefined));
    if (!options.suppressOverlay) atEnd(() => giveBackPage(page.filePath));
    const outcome = await editFile(page, prompt, locale, options);
    if (outcome === 'landed') {
      tellFinished(page.filePath);
      forgetPageErrors(page.filePath);
      // `page.step` was filled in while the edit landed, so this can't move ahead of `editFile`.
      await (options.suppressOverlay ? followChangedFile() : reopenWithStep(page.filePath, page.step));
      // Another file may have been opened during the waits above; then the offer of the history is
      // left out.
      if (openFile.get()?.filePath === page.filePath) offerPageOfBefore(page.filePath);
      lastAiEditRequest.update((request) => (request?.path === page.filePath ? null : request));
      clearStatus();
      return { outcome: 'done', openPath: page.filePath };
    }
    if (outcome === 'stopped') {
      showEnd('stopped');
      const content = t('aiLog.stoppedByUserFile', { file });
      addAILogEntry({ type: 'system', source: 'folder-edit', content });
      giveBackRequest(page.filePath, options);
    } else {
      log.error('[workOnFile] stream error', outcome.kind);
      // A function, not a path: the retry, the rewording and the giving back each ask for the path
      // when they are used, which may be long after the failure.
      const pathNow = pathLater(page.filePath);
      // Goes through the whole run again, the busy check included. If that try fails too, it makes
      // its own offer with the same `doneLater`.
      const again = async () => {
        const end = await aiWorkOnFile(pathNow(), prompt, locale, options);
        if (end.openPath) options.doneLater?.(end.openPath);
      };
      const recovery = aiEditRecovery(outcome.kind, again, pathNow);
      offerAgain(outcome, recovery, () => giveBackRequest(pathNow(), options));
    }
    return unfinishedEnd(outcome);
  });
}

/** Undo leads there step by step; the history has each page of before at once. */
function offerPageOfBefore(filePath: string): void {
  showToast(t('aiStatus.changed', { name: displayNameOf(filePath) }), {
    kind: 'success',
    durationMs: OFFER_STAYS_MS,
    action: { label: t('pageEdit.history'), onClick: () => void showPageHistory(filePath) },
  });
}

function giveBackRequest(pagePath: string, { typed, materialIds = [] }: FileEditOptions): void {
  if (!typed) return;
  returnedRequest.set({ pagePath, prompt: typed });
  giveBackMaterials(materialIds);
}

/** What the person can do about a failed edit of a file. */
export function aiEditRecovery(
  kind: string,
  again: () => void,
  pathNow: () => string,
): Pick<AiRunStatus, 'retry' | 'editRequest'> {
  // Three cases: 'again' gives a retry with the same prompt, 'reword' opens the request for
  // changing, and any other answer gives an empty object, so neither is offered.
  const fix = aiErrorFix(kind);
  if (fix !== 'reword') return fix === 'again' ? { retry: again } : {};
  return {
    editRequest: () => aiFolderOverlay.set(requestAboutFile(pathNow(), typedRequestFor(pathNow()))),
  };
}

interface EditedFile {
  filePath: string;
  /** What it held before the change, and after it. */
  step?: { before: string; after: string };
}

/**
 * Reads the page, asks the AI, works the reply into the text that was read, and lands the result.
 * Each early return leaves before `landEdit`, and what was handed to `atEnd` covers those ways out
 * too.
 */
function editFile(
  page: EditedFile,
  prompt: string,
  locale: string | undefined,
  { suppressOverlay, editMode, materialIds }: FileEditOptions,
): Promise<'landed' | 'stopped' | RunFailure> {
  return closedAtEnd(async (atEnd) => {
    const { filePath } = page;
    beginAiGen(filePath);
    atEnd(() => clearAiGenStart(filePath));
    atEnd(followPage(page));
    // Begun before the first wait, so that a stop during the reading of the page counts as well.
    const stop = watchStop();
    atEnd(stop.dispose);
    // Something to look at while the page is read: the open text if this file is open, otherwise
    // an empty page.
    if (!suppressOverlay)
      watchPage(filePath, openFile.get()?.filePath === filePath ? openFileText() : '', 'file');
    const base = (await readWholePage(filePath))?.text;
    // Compared with undefined because an empty page is a valid base. A stop goes before the read
    // failure, so a person who stopped sees no error.
    if (base === undefined) return stop.requested ? 'stopped' : failureOf('network', 'aiStatus.readFileFailed');
    const show = (reply: string) =>
      suppressOverlay || watchPage(page.filePath, composeEditPreview(base, reply));
    const request: AiRequest = {
      callId: 'chat.file-edit',
      messages: [{ role: 'user', content: prompt }],
      context: {
        locale,
        editMode,
        materialIds,
        filePath: page.filePath,
        pages: [{ name: leafOf(page.filePath), html: base }],
      },
    };
    // An empty reply puts the page as it was read on view before the first words arrive.
    show('');
    const heard = await hearReply(request, stop, show);
    if ('failure' in heard) return heard.failure;
    if (heard.ending === 'stopped') return 'stopped';
    // A reply of blanks and line breaks alone, such as "\n  ", counts as none and gets its own
    // message.
    if (!heard.reply.trim()) return failureOf('parse', 'aiStatus.errorNoResponse');
    // Must be the same `base` that went out in the request, since the reply was written against
    // that text.
    const edited = editedPage(base, heard.reply);
    if (edited === null) return failureOf('parse', 'aiStatus.errorCouldNotParse');
    const landed = (before: string, after: string) => {
      page.step = { before, after };
    };
    // `landEdit` answers null or undefined when there is nothing to report, which becomes
    // 'landed'; anything else is passed on as the outcome.
    return (await landEdit(page.filePath, base, edited, landed)) ?? 'landed';
  });
}
