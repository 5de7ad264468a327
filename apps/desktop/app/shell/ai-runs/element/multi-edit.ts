// An AI edit of several selected elements. One reply lists them all, and they change together, as one step to undo.
import type { AiRequest } from '#shared/service/generation.ts';
import { writtenIn } from '../../../ai-partner/element-edit/written-in.ts';
import { extractMultiEditsFromResponse } from '../../../ai-partner/panel/replies.ts';
import { detectLocale, translateStandalone as t } from '../../../core/words/translate.ts';
import { failureOf, hearReply, type RunFailure } from '../../../create/ai-stream/hear-reply.ts';
import { thisOpening } from '../../../editor/frame/page-opening.ts';
import { requestName } from '../../../editor/popup/begun-request.ts';
import { captureSoon } from '../../../generation/persistence/edit-capture.ts';
import { drawnEdits } from '../../../page-copy/with-equations.ts';
import { openFile } from '../../open-page/open-file.ts';
import { pageViewer } from '../../open-page/page-viewer.ts';
import { addAILogEntry } from '../activity-log.ts';
import { showEndBriefly } from '../run-status.ts';
import { offerAgain, showFailure } from '../run-steps.ts';
import { readElement, whileInFrame } from './edited-element.ts';
import { showThinking } from './scoped-edit.ts';

const CALL_ID = 'chat.multi-element-edit';
const STAYS_MS = 1500;

/** Settles when the run has ended. `giveBack` is called once nothing can come of the request any more. */
export async function aiEditSeveralElements(
  prompt: string,
  selectors: string[],
  materialIds: string[],
  page = thisOpening(),
  giveBack = () => {},
): Promise<void> {
  /** Else the person gets the request back, to try it again. */
  let isDone = false;
  await whileInFrame(page, { text: prompt, field: requestName(page.filePath, '') }, async (stop) => {
    const viewer = pageViewer.current;
    const filePath = openFile.get()?.filePath;
    if (!viewer || !filePath) return;
    const readAll = (all: string[]) => Promise.all(all.map((selector) => readElement(viewer, selector)));
    const elements = (await readAll(selectors)).filter((element) => element !== null);
    if (!elements[0]) return showFailure(failureOf('unknown', 'aiStatus.elementGone'));
    const locale = detectLocale();
    const request: AiRequest = {
      callId: CALL_ID,
      messages: [{ role: 'user', content: prompt }],
      context: {
        locale,
        materialIds,
        elements: elements.map(({ cssSelector, outerHTML }) => ({ cssSelector, outerHTML })),
      },
    };
    const found = elements.map(({ cssSelector }) => cssSelector);
    const think = () => showThinking(found.join(', '));
    think();
    const heard = await hearReply(request, stop, think);
    const retry = () => void aiEditSeveralElements(prompt, found, materialIds, page, giveBack);
    const fail = (failure: RunFailure) => offerAgain(failure, { retry }, giveBack);
    if (heard.ending === 'stopped') {
      showEndBriefly('stopped', STAYS_MS);
      return note('aiLog.stoppedByUserMulti', { count: elements.length });
    }
    isDone = true;
    if ('failure' in heard) {
      note('aiLog.multiError', { message: heard.failure.message });
      return fail(heard.failure);
    }

    // Only what was asked about may change.
    const unreadable = (message: string) => note('aiLog.multiParseFailed', { message });
    const edits = (extractMultiEditsFromResponse(heard.reply, unreadable) ?? []).filter(({ cssSelector }) =>
      found.includes(cssSelector),
    );
    if (edits.length === 0) {
      note('aiLog.multiNoEdits');
      return fail(failureOf('parse', 'aiStatus.errorNoResponse'));
    }
    const drawn = await drawnEdits(edits);
    const now = await readAll(found);
    if (elements.some(({ outerHTML }, at) => writtenIn(now[at]?.outerHTML ?? '') !== writtenIn(outerHTML))) {
      return fail(failureOf('unknown', 'aiStatus.changedMeanwhile'));
    }
    const sessionId = crypto.randomUUID();
    viewer.applyMultiEdits(drawn, sessionId);
    viewer.finalizeAIEdit(sessionId);
    addAILogEntry({
      type: 'result',
      source: 'context-menu',
      content: t('aiLog.multiApplied', { count: edits.length }),
    });
    captureSoon(filePath, CALL_ID, { instruction: prompt, locale, materialIds });
    showEndBriefly('done', STAYS_MS);
  });
  if (!isDone) giveBack();
}

function note(key: string, parameters?: Record<string, unknown>): void {
  addAILogEntry({ type: 'system', source: 'context-menu', content: t(key, parameters) });
}
