// The create view: the composer over the workspace's main page, and the way back to where the person was.

import { leaveOverPlace, pushOverPlace } from '../../core/address/address-bar.ts';
import { wsCreatePath, wsDrivePath, wsMainPagePath } from '../../core/address/workspace-address.ts';
import { classifyWorkspaceView } from '../../core/address/workspace-view.ts';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { resolveCreateReturn } from '../../create/doors/entry-and-exit.ts';
import { noteFlowEnd } from '../../create/run-log/run-log.ts';
import { createSessionId, dropCreateSession } from '../creating/create-session.ts';
import { beganInFeed, noteCreateEntry, takeCreateEntry } from '../creating/flow/create-entry.ts';
import { setFlow } from '../creating/flow/flow-state.ts';
import { forgetPendingPrompt } from '../creating/flow/pending-prompt.ts';
import { clearPendingKind } from '../creating/pending-kind.ts';
import { announce } from './announcement.ts';
import { leavePageFor } from './landing.ts';
import { setPlace } from './place.ts';

/** The view has been drawn by then. */
const FOCUS_AFTER_MS = 90;

/** A ring that leaves the composer's frame: it also tells who had the cursor there already where to write. */
const RING = [
  { outline: '2px solid var(--ds-accent)', outlineOffset: '0px' },
  { outline: '2px solid transparent', outlineOffset: '12px' },
];
const RING_MS = 700;

/** What was typed in the open page is saved first. */
export async function openCreateView(): Promise<void> {
  noteCreateEntry();
  if (!(await leavePageFor({ mainPageOpen: true, createOverlayOpen: true }))) return;
  const workspace = activeWorkspace.get();
  const isThere = classifyWorkspaceView(location.pathname, location.search)?.kind === 'create';
  if (workspace && !isThere) pushOverPlace(wsCreatePath(workspace));
  setTimeout(engageComposer, FOCUS_AFTER_MS);
}

/** For whoever closes it. Those whom the public feed had sent are there again. */
export function leaveComposer(): void {
  const isFromFeed = beganInFeed();
  dismissComposer({ stay: isFromFeed });
  if (isFromFeed) location.assign('/feed');
}

/** Back to the place in the drive where it was opened, or to the main page. With `stay`, the place is the caller's matter. */
export function dismissComposer({ stay = false } = {}): void {
  const workspace = activeWorkspace.get();
  const back = resolveCreateReturn(takeCreateEntry(), workspace?.id);
  setPlace({ createOverlayOpen: false });
  noteFlowEnd('composer-dismissed', createSessionId.get() !== null);
  setFlow({ run: null, fromFeed: false });
  dropCreateSession();
  forgetPendingPrompt();
  clearPendingKind();
  if (stay) return;
  setPlace({
    mainPageOpen: !back,
    ...(back && {
      folderHubPath: null,
      driveDest: back.dest,
      driveFolderPath: back.at,
      selectedFolderPath: back.at,
    }),
  });
  if (workspace) leaveOverPlace(back ? wsDrivePath(workspace, back.dest, back.at) : wsMainPagePath(workspace));
}

function engageComposer(): void {
  const box = document.querySelector<HTMLElement>('textarea[data-composer-input]');
  if (box) {
    box.focus({ preventScroll: true });
    box.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
    if (!prefersReducedMotion()) box.parentElement?.animate(RING, { duration: RING_MS, easing: 'ease-out' });
  }
  announce(translateStandalone('create.engageAnnounce'));
}
