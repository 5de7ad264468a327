// Joins the shell's AI runs with the application: it listens for failures of pages, follows work in folders, and brings
// up the dock when there is something to say.
import { type ReactNode, Suspense, useEffect } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { bootSessionId } from '../creating/create-session.ts';
import { chatBuild } from '../creating/flow/chat-host.ts';
import { createFlow } from '../creating/flow/flow-state.ts';
import { aiActivityLog } from './activity-log.ts';
import { failedAiContext } from './failed-run.ts';
import { followRequests } from './moved-requests.ts';
import { installPageErrors, pageErrorReport } from './page-errors/reported-errors.ts';
import { followPagesInTheMaking } from './pages-in-the-making.ts';
import { aiRunning, clearStatus, folderEditGen, lastAiEditRequest } from './run-status.ts';

const RunDock = lazyNamed(() => import('./dock/run-dock.tsx'), 'RunDock');
const StreamScreen = lazyNamed(() => import('../creating/stream-screen.tsx'), 'StreamScreen');
const RunTray = lazyNamed(() => import('./dock/run-tray.tsx'), 'RunTray');
const ResumedStream = lazyNamed(() => import('../creating/stream/resumed-stream.tsx'), 'ResumedStream');

export function AiRuns(): ReactNode {
  const hasStatus = useStore(aiRunning, ({ status }) => status !== '');
  const hasFailed = useStore(failedAiContext, (failed) => failed !== null);
  const hasErrors = useStore(pageErrorReport, (report) => report !== null);
  const isInChat = useStore(chatBuild, (build) => build !== null);
  const isWatched = useStore(createFlow, ({ run }) => run !== null) && !isInChat;
  const userId = useStore(session, ({ user, authChecked }) => (authChecked && user?.id) || null);
  const hasService = userId !== null && !isLocalContext();
  useEffect(installPageErrors, []);
  useEffect(() => session.subscribe(endWithSession), []);
  useEffect(() => folderEditGen.subscribe(followFolder), []);
  useEffect(followPagesInTheMaking, []);
  useEffect(followRequests, []);
  return (
    <Suspense>
      {(hasStatus || hasFailed || hasErrors) && <RunDock />}
      {isWatched && <StreamScreen />}
      {hasService && <RunTray key={userId} />}
      {hasService && bootSessionId && <ResumedStream userId={userId} sessionId={bootSessionId} />}
    </Suspense>
  );
}

/** Nothing goes on for someone who has signed out, and the next person sees nothing of it. */
function endWithSession(): void {
  if (session.get().user) return;
  sendWindowEvent(STOP_AI_EVENT);
  for (const store of [failedAiContext, pageErrorReport, lastAiEditRequest]) store.set(null);
  aiActivityLog.set(new Map());
  clearStatus();
}

async function followFolder(): Promise<void> {
  (await import('./folder-follow.ts')).followFolderGeneration();
}
