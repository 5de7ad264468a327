// The open page's line to the AI on this computer. What passes its requests on comes only where there is one.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { shellCapabilities } from '../../core/host/host.ts';
import { editorFrame, sendToFrame } from '../frame/frame-target.ts';
import { onFrameReport } from './frame-reports.ts';

/** Works until the function that it answers is called. */
export function installDeviceLine(filePath: () => string | null): () => void {
  const relay = shellCapabilities()?.aiDevice ? import('./device-ai-relay.ts').catch(() => null) : null;
  const events = relay?.then((loaded) => loaded?.installDeviceEvents());
  const answer = async (call: FrameToHost['ai-device:call']) => {
    const [frame, page] = [editorFrame(), filePath()];
    const loaded = await relay;
    // Another page may be open by then.
    if (!frame || frame !== editorFrame()) return;
    if (loaded) await loaded.answerDeviceCall(call, () => page);
    else if (typeof call?.id === 'string')
      sendToFrame(frame, 'ai-device:answer', { id: call.id, error: 'No AI on this computer' });
  };
  const end = onFrameReport('ai-device:call', (call) => void answer(call));
  return () => {
    end();
    void events?.then((endEvents) => endEvents?.());
  };
}
