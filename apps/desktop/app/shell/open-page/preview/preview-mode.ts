// The open page alone on the screen, as its readers see it or presented, and the ways back from there.

import { replaceAddress } from '../../../core/address/address-bar.ts';
import { itemOfAddress } from '../../../core/address/workspace-address.ts';
import { loadAhead } from '../../../core/boot/deploy-resilience.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { aiRunning, aiTarget } from '../../ai-runs/run-status.ts';
import { place, setPlace } from '../../place/place.ts';
import { guestSave } from '../../session/guests/guest-save.ts';
import { mayEdit, openFile } from '../open-file.ts';
import { flushPendingSave } from '../saving/flush-save.ts';
import { isCutOff } from '../together/connection-facts.ts';
import { enterFullScreen, isTouchDevice, leaveFullScreen } from './full-screen.ts';
import { closeAction, returnPoint, returnPointHere } from './return-point.ts';

/** The preview is read from the page's file, so what the person has just written is saved first. */
export async function launchFullscreenPreview({ present = false } = {}): Promise<void> {
  const file = openFile.get();
  if (!file) return;
  if (!place.get().fullscreenPreview) returnPoint.set(returnPointHere(file.filePath));
  const early = present ? enterFullScreen() : null;
  const isSaved = await flushPendingSave().catch(() => false);
  // Pages of the service are read from there, also to be looked at.
  const isEmpty = !isLocalContext() && (await isCutOff());
  if (!isSaved && !isEmpty) {
    showToast(translateStandalone('preview.offlineCloudOnly'), { kind: 'warning' });
  }
  await early;
  if (openFile.get()?.opening !== file.opening) return leaveFullScreen();
  if (isEmpty) {
    leaveFullScreen();
    showToast(translateStandalone('preview.needsConnection'), { kind: 'warning' });
    return;
  }
  toEditorFrame('selection:clear');
  setPlace({ fullscreenPreview: true, presentMode: present, previewMode: true, sourceView: false });
  if (!present && !isTouchDevice()) await enterFullScreen();
}

export function startPresenting(): void {
  void enterFullScreen();
  setPlace({ presentMode: true });
}

/** The deck stays in the preview. */
export function stopPresenting(): void {
  setPlace({ presentMode: false });
  leaveFullScreen();
}

export function exitPreviewToEditor(): void {
  void loadAhead(async () =>
    (await import('../../../create/run-log/run-log.ts')).recordAfterRun('preview_exit'),
  );
  endPreview();
  guestSave.save('exit_preview');
  const { pathname, search } = location;
  if (itemOfAddress(pathname)?.isPreview) replaceAddress(pathname.replace('/preview/', '/') + search);
  setTimeout(() => editorFrame()?.focus());
}

/** The one way to close the preview. */
export function closeFullscreenPreview(): void {
  const action = closeAction(returnPoint.get(), openFile.get()?.filePath ?? null);
  if (action.kind === 'editor') {
    exitPreviewToEditor();
    return;
  }
  endPreview();
  try {
    history.pushState(action.state, '', action.url);
    window.dispatchEvent(new PopStateEvent('popstate', { state: action.state }));
  } catch {
    // The person stays with the page.
  }
}

function endPreview(): void {
  const file = openFile.get();
  // Who may only read the page goes on reading it.
  setPlace({ fullscreenPreview: false, presentMode: false, previewMode: file !== null && !mayEdit(file) });
  // A page that is still being written must not be saved half done.
  if (!aiRunning.get().active) aiTarget.set({ path: null, streaming: false });
}
