// Films of slides, pages and pictures in the workspace on this computer, with the voices and the text AI that it has.
import { join } from 'node:path';
import type { DesktopHost } from '../../platform/host.ts';
import { packFits } from '../device-ai/packs/pack-fits.ts';
import { deviceAiService } from '../device-ai/registry.ts';
import { currentSpeech } from '../device-ai/speech/current-speech.ts';
import { getDeviceStatus } from '../device-ai/status-holder.ts';
import type { ServiceRoute } from '../local-api/local-api.ts';
import type { AskVideoModel } from '../video/local-video.ts';
import { videoService } from '../video/video-service.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { askDeviceVideo } from './device-video.ts';

/**
 * Hands the video service what it needs from the host, the store and the device AI, mostly as
 * functions that are called later.
 */
export function makeVideo(
  host: DesktopHost,
  store: LocalStore,
  uploadFile: (id: string) => Promise<{ abs: string; name: string } | null>,
): ServiceRoute {
  /** Without a model nobody is asked. */
  const model = (path: string) => (): AskVideoModel | null =>
    getDeviceStatus().ready ? (task, signal) => askDeviceVideo(deviceAiService, path, task, signal) : null;
  // `model(path)` runs right here, but the function it returns looks at the device's status at
  // each call. So a model that gets ready later is found without making the service again.
  return videoService({
    store,
    uploadFile,
    speech: currentSpeech,
    staticRoot: join(host.app.resources, 'static'),
    // Wrapped, so that the method is still called on `host` and keeps its `this`.
    openHiddenPage: (wanted) => host.openHiddenPage(wanted),
    onQuit: (hear) => host.onQuit(hear),
    // Asked when the service wants to know, not once at the start.
    speechFits: () => packFits('audio'),
    writeScript: model('/ai/slides-video/script'),
    designMotion: model('/ai/slides-video/motion'),
    log: (line) => console.info(line),
  });
}
