// What the editor host itself does with the frame's messages: it settles its own requests and passes reports on to
// the window, the service and the device.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { DOC_INSERT_MENU_EVENT, DOC_INSERT_TYPE_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { type FrameRequests, lockRequestId, resolveAutoLoop } from '../frame/frame-requests.ts';
import { postElementEditEvent } from './edit-events.ts';
import { onFrameReport } from './frame-reports.ts';
import { relayInsertBlockResult } from './insert-block-result.ts';
import { announceSelectionTarget } from './page-selection.ts';
import { noteTypingFlushed } from './writing-flush.ts';

export const PAGE_CLIENT_ERROR_EVENT = 'veskarune:page-client-error';
export const PAGE_SCRIPT_ERROR_EVENT = 'veskarune:page-script-error';

/** Fails a request for an element that another AI session holds. */
export class AiLockConflictError extends Error {
  readonly lockedBy: FrameToHost['ai-lock-conflict']['lockedBy'];

  constructor(lockedBy: FrameToHost['ai-lock-conflict']['lockedBy']) {
    super('AI lock conflict');
    this.lockedBy = lockedBy;
  }
}

/** Works until the function that it answers is called. */
export function installReportAnswers(requests: FrameRequests, filePath: () => string | null): () => void {
  const ends = [
    onFrameReport('typing:flushed', noteTypingFlushed),
    onFrameReport('fresh-context', (answer) => requests.resolve(answer.requestId, answer.context)),
    onFrameReport('autoloop:response', (answer) => resolveAutoLoop(requests, answer)),
    onFrameReport('ai-lock-acquired', ({ sessionId }) => requests.resolve(lockRequestId(sessionId))),
    onFrameReport('ai-lock-conflict', ({ sessionId, lockedBy }) =>
      requests.reject(lockRequestId(sessionId), new AiLockConflictError(lockedBy)),
    ),
    onFrameReport('insert-block:result', (result) => relayInsertBlockResult(result)),
    onFrameReport('ai-target', announceSelectionTarget),
    onFrameReport('doc:insert-menu', () => sendWindowEvent(DOC_INSERT_MENU_EVENT)),
    onFrameReport('doc:insert-menu-type', (typed) => sendWindowEvent(DOC_INSERT_TYPE_EVENT, typed)),
    onFrameReport('element-edit-event', (event) => postElementEditEvent(filePath(), event)),
    onFrameReport('page-client-error', (error) => tellOfError(PAGE_CLIENT_ERROR_EVENT, error, filePath)),
    onFrameReport('page-script-error', (error) => tellOfError(PAGE_SCRIPT_ERROR_EVENT, error, filePath)),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** The first page of a window can fail before anybody is there to hear of it. Null from then on. */
let earlyErrors: (() => void)[] | null = [];

function tellOfError(event: string, error: unknown, filePath: () => string | null): void {
  const page = filePath();
  if (earlyErrors) earlyErrors.push(() => filePath() === page && sendWindowEvent(event, error));
  else sendWindowEvent(event, error);
}

/** Whoever listens to the errors of pages calls this, and hears of those of the open page that came before. */
export function tellEarlyErrors(): void {
  const waiting = earlyErrors ?? [];
  earlyErrors = null;
  for (const tell of waiting) tell();
}
