// The routes that hear and speak. They need no text model.
import { DEVICE_AUDIO_PATHS } from '#shared/device-ai/device-request.ts';
import type { DeviceLogger } from '../console-logger.ts';
import type { DeviceRegistry } from '../registry.ts';
import { DeviceSpeech, type SpeechHost } from '../speech/device-speech.ts';
import { streamedRoute } from './streamed-route.ts';

/** Gives the function that takes both away again. */
export function registerSpeechRoutes(
  registry: Pick<DeviceRegistry, 'register'>,
  host: SpeechHost,
  log: Pick<DeviceLogger, 'warn'>,
): () => void {
  // Both routes share this one instance.
  const speech = new DeviceSpeech(host);
  // Transcribing answers with its result. Recording answers 200 at once and sends events; if it
  // fails, the log gets the line with the error's kind, and the page gets the closing event and
  // then the end of the stream. Both stop by the request's signal.
  const unregister = [
    registry.register(DEVICE_AUDIO_PATHS.transcribe, (body, { signal }) => speech.transcribe(body, signal)),
    registry.register(
      DEVICE_AUDIO_PATHS.record,
      streamedRoute((body, send, { signal }) => speech.record(body, send, signal), {
        log,
        line: '[speech] record failed',
        event: { done: true, error: 'failed' },
      }),
    ),
  ];
  return () => {
    for (const stop of unregister) stop();
  };
}
