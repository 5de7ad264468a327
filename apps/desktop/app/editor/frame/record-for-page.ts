// Records for a recorder in a page that somebody has sent: such a page has no microphone of its own. As long as it lasts, a notice says
// so. It ends with the notice, however that goes.
import { recordSound, type SoundRecording } from '#shared/frame/dom/record-sound.ts';
import { currentNotices, showToast, subscribeToNotices } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { editorFrame, seenFrame, sendToFrame } from './frame-target.ts';

let running: SoundRecording | null = null;
let isAsking = false;

export async function recordForPage(): Promise<void> {
  const frame = editorFrame();
  if (!frame || isAsking || running) return;
  isAsking = true;
  try {
    running = await recordSound();
  } catch (error) {
    sendToFrame(frame, 'recorder:told', { why: (error as Error).name });
    return;
  } finally {
    isAsking = false;
  }
  const { stop, sound } = running;
  const action = { label: t('dictation.stop'), onClick: stop };
  const message = t('dictation.forPage');
  const notice = showToast(message, { kind: 'info', durationMs: Number.POSITIVE_INFINITY, action });
  const endWatching = subscribeToNotices(() => {
    if (!currentNotices().toasts.some((toast) => toast.message === message)) stop();
  });
  // Whoever leaves the page is heard no more.
  const endFollowing = seenFrame.subscribe(stop);
  if (editorFrame() === frame) sendToFrame(frame, 'recorder:told', { isOn: true });
  else stop();
  const recorded = await sound;
  running = null;
  endFollowing();
  endWatching();
  notice.dismiss();
  if (editorFrame() === frame) sendToFrame(frame, 'recorder:told', { sound: recorded });
}

export function stopRecordingForPage(): void {
  running?.stop();
}
