// What the editor's screen has of the shell's AI runs: the doors that its menus show, and the page that is only watched
// while it is being written. It comes while the page's frame is starting.
import { type ReactNode, Suspense, useEffect, useLayoutEffect, useMemo } from 'react';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useStore } from '../../core/store.ts';
import { STOP_AI_EVENT } from '../../core/window-events.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import type { SurroundingsProps } from '../../editor/view/page-surroundings.tsx';
import { selectionEditCallId } from '../../generation/change-bar/sending.ts';
import { HeldMaterials } from '../creating/held-materials.tsx';
import { mayEdit, type OpenFile } from '../open-page/open-file.ts';
import { answerEarlyAsks } from './early-asks.ts';
import {
  aiLockConflict,
  forgetWaitingEdits,
  giveUpRefusedEdit,
  leaveWaitingEdits,
  onAILockReleased,
  queueRefusedEdit,
} from './element/lock-queue.ts';
import { onAIPromptRun, runWaitingPrompt } from './element/prompt-run.ts';
import { PageBar, usePageBar } from './page-bar.tsx';
import { sendPageChange } from './page-change.ts';
import { useAiPartner } from './page-partner.ts';
import { pinElement } from './pinned-element.ts';
import { aiRunning, fileEditGen } from './run-status.ts';

const WatchedPage = lazyNamed(() => import('./watched-page.tsx'), 'WatchedPage');
const AILockNotification = lazyNamed(
  () => import('../../editor/status/ai-lock-notification.tsx'),
  'AILockNotification',
);

/** Tells which there are. None where no AI answers, and none for someone who may only read. */
export function AiDoors({ file, tell }: { file: OpenFile; tell(doors: SurroundingsProps): void }): null {
  const isAiBusy = useStore(aiRunning, ({ active }) => active);
  const bar = usePageBar(file);
  const hasDoors = mayEdit(file) && aiCallOffered(selectionEditCallId());
  const hasOwnBox = bar.known && !bar.show;
  const doors = useMemo(
    () =>
      hasDoors
        ? {
            isAiBusy,
            onAIPromptRun,
            onPinAIContext: pinElement,
            materials,
            ...(hasOwnBox && { onAIPageEdit: sendPageChange }),
          }
        : {},
    [hasDoors, isAiBusy, hasOwnBox],
  );
  useLayoutEffect(() => {
    tell(doors);
    return () => tell({});
  }, [doors, tell]);
  return null;
}

const materials = (): ReactNode => <HeldMaterials />;

/** For one opening of a page. It lies over the page's frame. */
export function PageAi({ file }: { file: OpenFile }): ReactNode {
  const { filePath } = file;
  useAiPartner(filePath);
  const isWatched = useStore(fileEditGen, (page) => page?.filePath === filePath);
  const conflict = useStore(aiLockConflict);
  useEffect(installLockQueue, []);
  useEffect(answerEarlyAsks, []);
  return (
    <Suspense>
      {!isWatched && <PageBar file={file} />}
      {isWatched && <WatchedPage filePath={filePath} />}
      {conflict && (
        <AILockNotification
          lockedBy={conflict.lockedBy}
          onCancel={giveUpRefusedEdit}
          onQueue={() => queueRefusedEdit(runWaitingPrompt)}
        />
      )}
    </Suspense>
  );
}

function installLockQueue(): () => void {
  const page = thisOpening();
  const end = onFrameReport('ai-lock-released', ({ selector, sessionId }) =>
    onAILockReleased(selector, sessionId, runWaitingPrompt),
  );
  window.addEventListener(STOP_AI_EVENT, forgetWaitingEdits);
  return () => {
    end();
    window.removeEventListener(STOP_AI_EVENT, forgetWaitingEdits);
    leaveWaitingEdits(page.filePath);
  };
}
