// What a presented deck asks of the shell from inside its page. Only the open page's own frame is heard.
import { isFrameOrigin } from '../../../editor/frame/frame-address.ts';
import { editorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { place } from '../../place/place.ts';
import { enterFullScreen, isTouchDevice } from './full-screen.ts';
import { startPresenting, stopPresenting } from './preview-mode.ts';

/** Listens until the function that it answers is called. */
export function installDeckMessages(): () => void {
  const hear = ({ source, origin, data }: MessageEvent) => {
    if (data?.source !== 'lx-presentation' || !isFrameOrigin(origin)) return;
    if (!source || source !== editorFrame()?.contentWindow) return;
    if (data.type === 'present-toggle') togglePresenting();
    else if (data.type === 'escape') leave();
  };
  window.addEventListener('message', hear);
  // A deck whose player hasn't begun, or never comes, can be left all the same.
  const end = onFrameReport('preview:escape', leave);
  return () => {
    window.removeEventListener('message', hear);
    end();
  };
}

function leave(): void {
  if (place.get().presentMode) stopPresenting();
}

function togglePresenting(): void {
  const { presentMode, fullscreenPreview } = place.get();
  if (!presentMode) {
    if (fullscreenPreview) startPresenting();
  } else if (document.fullscreenElement || isTouchDevice()) stopPresenting();
  else void enterFullScreen();
}
