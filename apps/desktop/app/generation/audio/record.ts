// Has this computer write something to be read aloud, and read it aloud in voices of its own.
import { DEVICE_AUDIO_PATHS } from '#shared/device-ai/device-request.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import { type AudioProject, completeCast, scriptToTurns } from '#shared/motion/audio/audio-project.ts';
import { routingState } from '../../core/ai/ai-routing.ts';
import { createLogger } from '../../core/log/logger.ts';
import { uploadMediaAuto } from '../../drive/uploads/media-upload.ts';
import { askEngine, postToEngine } from '../device/ask-engine.ts';
import { slugOf } from '../pictures/draw.ts';
import { SPEECH_CALL } from './audio-calls.ts';

export interface ScriptRequest {
  request: string;
  lang?: string;
  /** What it is about: words of a page or file. */
  page?: string;
}

export interface Recorded {
  /** In base64. */
  m4a: string;
  sec: number;
  bytes: number;
}

/** The error is "cancelled", "unavailable", "busy" or "failed". */
export type Recording = Recorded | { error: string };

const log = createLogger('device-audio');

/** Null when nothing is to be said, or nothing came. */
export async function scriptOnDevice(
  request: ScriptRequest,
  signal?: AbortSignal,
): Promise<AudioProject | null> {
  try {
    const response = await postToEngine(DEVICE_AUDIO_PATHS.script, request, signal);
    if (!response.ok) return null;
    const { title = '', lang, script, voices } = await response.json();
    const turns = scriptToTurns(script, Number.POSITIVE_INFINITY);
    if (turns.length === 0) return null;
    return { v: 1, title, ...(lang && { lang }), cast: completeCast(turns, voices), turns };
  } catch (error) {
    if (!signal?.aborted) log.warn('[device-audio] script failed', String(error).slice(0, 120));
    return null;
  }
}

export function recordOnDevice(
  { lang, cast, turns }: AudioProject,
  { signal, onTurn }: { signal?: AbortSignal; onTurn?(turn: number, turns: number): void } = {},
): Promise<Recording> {
  return askEngine<Recording>({
    path: DEVICE_AUDIO_PATHS.record,
    signal,
    tag: '[device-audio]',
    what: 'record request',
    body: { lang: lang || document.documentElement.lang || 'en', cast, turns },
    onEvent(event) {
      if (event.phase === 'voicing') onTurn?.(Number(event.turn) || 0, Number(event.turns) || 0);
    },
  });
}

export function isRecorded(recording: Recording): recording is Recorded {
  return 'm4a' in recording && Boolean(recording.m4a) && !('error' in recording);
}

/** Answers the key under which it lies now. */
export async function saveAudio(key: string, m4a: string): Promise<string> {
  const file = new File([Uint8Array.fromBase64(m4a)], leafOf(key) || 'audio.m4a', { type: 'audio/mp4' });
  return (await uploadMediaAuto(file, key, 'audio/mp4')).key;
}

/** The beginning of a recording's file name. */
export function audioSlug(title: string): string {
  return slugOf(title) || 'audio';
}

/** Whether an engine of this computer can take the call now. */
export function deviceSpeaks(callId = SPEECH_CALL): boolean {
  return Boolean(routingState().manifest.calls[callId]);
}

/** What keeps two recordings of the same name apart. */
export function timeMark(letters: number): string {
  return Date.now().toString(36).slice(-letters);
}
