// A narration for a page: its words, its recording, and the player that stands in the page.
import { audioFigure } from '#shared/motion/audio/audio-figure.ts';
import { turnsToScript } from '#shared/motion/audio/audio-project.ts';
import { createLogger } from '../../core/log/logger.ts';
import { audioSlug, isRecorded, recordOnDevice, saveAudio, scriptOnDevice, timeMark } from './record.ts';

export interface NarrationRequest {
  request: string;
  title: string;
  heading: string;
  lang: string;
  /** Answers the page's folder, which may get another name meanwhile. */
  pageDir(): string;
}

export type NarrationPhase = 'writing_narration' | 'recording_voice';
export type NarrationError = 'cancelled' | 'unavailable' | 'failed';

const log = createLogger('device-audio');

/** Fails when the recording can't be stored. */
export async function narrateOnDevice(
  { request, title, heading, lang, pageDir }: NarrationRequest,
  onPhase: (phase: NarrationPhase) => void,
  signal?: AbortSignal,
): Promise<{ html: string } | { error: NarrationError }> {
  onPhase('writing_narration');
  // Joins what is known of the page, such as "Trip › Day one". Blank parts drop out, and when both
  // are blank the request carries no `page`.
  const page = [title, heading]
    .map((words) => words.trim())
    .filter(Boolean)
    .join(' › ');
  const wanted = { request: request || page || 'A short narration', lang, ...(page && { page }) };
  const project = await scriptOnDevice(wanted, signal);
  // `scriptOnDevice` answers null for a cancelled call as well as a failed one, so the signal has
  // to be asked first. This also stops before recording when the script came just ahead of the
  // cancel.
  if (signal?.aborted) return { error: 'cancelled' };
  if (!project) return { error: 'failed' };

  onPhase('recording_voice');
  const recording = await recordOnDevice(project, { signal });
  if (!isRecorded(recording)) {
    const { error } = recording;
    // Other reasons, "busy" among them, are told as "failed".
    return { error: error === 'cancelled' || error === 'unavailable' ? error : 'failed' };
  }
  const name = project.title || request.slice(0, 60) || 'Narration';
  // The address is relative to the page's folder, so the player keeps working when that folder is
  // renamed.
  const src = `media/${audioSlug(name)}-${timeMark(6)}.m4a`;
  // The folder is asked for only now, after the slow steps, so that a new name is respected. An
  // empty one drops out and leaves no slash in front.
  await saveAudio([pageDir(), src].filter(Boolean).join('/'), recording.m4a);
  log.info('[device-audio] narration', Math.round(recording.sec), recording.bytes);
  return { html: audioFigure(src, name, turnsToScript(project.turns), project.lang || lang) };
}
