// The routes on which this computer writes down what was said, and records what is to be said.
import { DEVICE_AUDIO_PATHS } from '#shared/device-ai/device-request.ts';
import { consoleLogger, type DeviceLogger } from '../console-logger.ts';
import type { DeviceRegistry } from '../registry.ts';
import { streamedRoute } from './streamed-route.ts';

export interface SpeechTasks {
  /** Null when no engine here can hear. */
  transcribe(body: Record<string, unknown>, signal: AbortSignal): Promise<object | null>;
  record(body: Record<string, unknown>, send: (event: object) => void, signal: AbortSignal): Promise<unknown>;
}

/** Gives the function that takes them away again. */
export function registerSpeechRoutes(
  registry: DeviceRegistry,
  speech: SpeechTasks,
  log: DeviceLogger = consoleLogger('[speech]'),
): () => void {
  const ends = [
    registry.register(DEVICE_AUDIO_PATHS.transcribe, async (body, { signal }) => {
      const heard = await speech.transcribe(body, signal);
      return heard
        ? { status: 200, body: JSON.stringify(heard) }
        : { status: 503, body: JSON.stringify({ error: 'unavailable' }) };
    }),
    registry.register(
      DEVICE_AUDIO_PATHS.record,
      streamedRoute((body, send, { signal }) => speech.record(body, send, signal), {
        ...{ log, line: '[speech] record failed', event: { done: true, error: 'failed' } },
      }),
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}
