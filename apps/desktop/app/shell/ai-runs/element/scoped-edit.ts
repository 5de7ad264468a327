// An AI edit of one element of the open page: the frame holds the element meanwhile, and the person goes on writing
// around it.
import type { AiRequest } from '#shared/service/generation.ts';
import { type ElementEditEnd, runElementAiEdit } from '../../../ai-partner/element-edit/run-element-edit.ts';
import { beginGenWait, settleGenWait } from '../../../core/engagement/generation-wait.ts';
import { aiErrorFix } from '../../../core/service/ai-error.ts';
import { detectLocale, translateStandalone as t } from '../../../core/words/translate.ts';
import { failureOf, type RunFailure } from '../../../create/ai-stream/hear-reply.ts';
import type { ElementAiContext } from '../../../editor/frame/menu-actions.ts';
import { type PageOpening, thisOpening } from '../../../editor/frame/page-opening.ts';
import { requestName } from '../../../editor/popup/begun-request.ts';
import { AiLockConflictError } from '../../../editor/reports/answer-reports.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { captureSoon } from '../../../generation/persistence/edit-capture.ts';
import { openFile } from '../../open-page/open-file.ts';
import { pageViewer } from '../../open-page/page-viewer.ts';
import { addAILogEntry } from '../activity-log.ts';
import { aiRunning, showEndBriefly } from '../run-status.ts';
import { offerAgain, showFailure } from '../run-steps.ts';
import { holdWindow } from '../window-leaves.ts';
import { readElement, whileInFrame } from './edited-element.ts';
import { noteLockConflict } from './lock-queue.ts';

const CALL_ID = 'chat.element-edit';

/**
 * For a request that was asked of the page and concerns this element alone. Settles when the run has ended. `giveBack` is called
 * once nothing can come of the request any more, which may be later: it can wait for another run, or to be tried again.
 */
export function aiEditScopedElement(
  context: ElementAiContext,
  prompt: string,
  locale = detectLocale(),
  giveBack = () => {},
): Promise<void> {
  const page = thisOpening();
  return editElement({ context, prompt, locale, materialIds: [], manner: SCOPED, page, giveBack });
}

/** For a request from the element's menu. */
export function aiEditOneElement(
  prompt: string,
  context: ElementAiContext,
  materialIds: string[],
  page = thisOpening(),
  giveBack = () => {},
): Promise<void> {
  const locale = detectLocale();
  return editElement({ context, prompt, locale, materialIds, manner: FROM_MENU, page, giveBack });
}

const SCOPED = {
  logTag: '[ask-ai-scoped]',
  keepsPartial: true,
  applied: 'aiLog.appliedScopedEdit',
  empty: 'aiLog.emptyScopedResponse',
};
const FROM_MENU = {
  logTag: '[inline]',
  keepsPartial: false,
  applied: 'aiLog.appliedEdit',
  empty: 'aiLog.emptyElementResponse',
};

interface Asked {
  context: ElementAiContext;
  prompt: string;
  locale: string;
  materialIds: string[];
  manner: typeof SCOPED;
  /** The one that was open when it was asked for. */
  page: PageOpening;
  giveBack(): void;
}

async function editElement(asked: Asked): Promise<void> {
  /** Else the person gets the request back. It counts as done where they have another way to try it again. */
  let isDone = false;
  const typed = {
    text: asked.prompt,
    field: requestName(asked.page.filePath, asked.context.cssSelector),
  };
  await whileInFrame(asked.page, typed, async (stop) => {
    const viewer = pageViewer.current;
    const filePath = openFile.get()?.filePath;
    if (!viewer || !filePath) return;
    const element = await readElement(viewer, asked.context.cssSelector);
    if (!element) return showFailure(failureOf('unknown', 'aiStatus.elementGone'));
    const { cssSelector, outerHTML } = element;
    const { prompt, locale, materialIds, manner } = asked;
    const context = { ...asked.context, cssSelector };
    const sessionId = crypto.randomUUID();
    try {
      await viewer.acquireLock(cssSelector, sessionId);
    } catch (error) {
      if (!(error instanceof AiLockConflictError)) {
        isDone = fail({ ...asked, context }, failureOf('unknown', 'aiError.unknown'));
        return;
      }
      isDone = true;
      return noteLockConflict({
        lockedBy: error.lockedBy,
        requestedSelector: cssSelector,
        pendingPrompt: prompt,
        pendingContext: context,
        materialIds,
        giveBack: asked.giveBack,
        letWindowGo: holdWindow(typed),
      });
    }

    const range = context.aiTextRange;
    if (range) tellOfMissedRange(sessionId, asked.giveBack);
    const request: AiRequest = {
      callId: CALL_ID,
      messages: [{ role: 'user', content: prompt }],
      context: { locale, materialIds, elements: [{ cssSelector, outerHTML }], rangeHtml: range?.html },
    };
    const onThinking = () => showThinking(cssSelector);
    const readWords = async () => (await readElement(viewer, cssSelector))?.words ?? null;
    onThinking();
    beginGenWait(sessionId, 'element');
    const run = { ...manner, sessionId, cssSelector, range, request, stop };
    const end = await runElementAiEdit(run, element.words, { viewer, readWords, onThinking });
    if (end.ending === 'landed') captureSoon(filePath, CALL_ID, { instruction: prompt, locale, materialIds });
    isDone = report({ ...asked, context }, end, sessionId);
  });
  if (!isDone) asked.giveBack();
}

export function showThinking(cssSelector: string): void {
  if (!aiRunning.get().active) aiRunning.set({ active: true, status: t('ai.thinking'), cssSelector });
}

/** Answers whether it did what was asked, or can be tried again. */
function report(asked: Asked, end: ElementEditEnd, waitKey: string): boolean {
  const { manner, context } = asked;
  const tag = context.tagName;
  if (end.ending === 'landed') {
    settleGenWait(waitKey, 'succeeded');
    addAILogEntry({
      type: 'result',
      source: 'context-menu',
      content: t(manner.applied, { tag, count: end.length }),
    });
    showEndBriefly('done');
  } else if (end.ending === 'failed') {
    settleGenWait(waitKey, 'failed', end.failure.kind);
    return fail(asked, end.failure);
  } else if (end.ending === 'empty') {
    settleGenWait(waitKey, 'failed', 'parse');
    addAILogEntry({ type: 'system', source: 'context-menu', content: t(manner.empty, { tag }) });
    return fail(asked, failureOf('parse', 'aiStatus.errorNoResponse'));
  } else {
    settleGenWait(waitKey, 'cancelled');
    showEndBriefly('stopped');
  }
  return end.ending === 'landed';
}

/** Answers whether the same may be tried again. */
function fail(asked: Asked, failure: RunFailure): boolean {
  const retry = () => void editElement(asked);
  const mayPass = aiErrorFix(failure.kind) === 'again';
  if (mayPass) offerAgain(failure, { retry }, asked.giveBack);
  else showFailure(failure, { cssSelector: '' });
  return mayPass;
}

/** The frame says so before it gives the element back, and only then has the run said "done". */
function tellOfMissedRange(session: string, giveBack: () => void): void {
  const ends = [
    onFrameReport('apply-ai-edit:range-missed', ({ sessionId }) => {
      if (sessionId !== session) return;
      showFailure(failureOf('unknown', 'aiStatus.changedMeanwhile'), { cssSelector: '' });
      giveBack();
    }),
    onFrameReport('ai-lock-released', ({ sessionId }) => {
      if (sessionId === session) for (const end of ends) end();
    }),
  ];
}
