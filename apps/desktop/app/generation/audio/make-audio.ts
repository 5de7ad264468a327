// Makes a recording that somebody asks for, on this computer, and saves it in the workspace.

import { type AudioProject, completeCast, scriptToTurns } from '#shared/motion/audio/audio-project.ts';
import { detectTextLanguage } from '#shared/text/text-language.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { createLogger } from '../../core/log/logger.ts';
import { cowritePlace } from '../blank-create/cowriting.ts';
import type {
  PrivateMakeDeps,
  PrivateMakeProgress,
  PrivateMakeRequest,
  PrivateMakeResult,
} from '../making/extension.ts';
import { lacksPack, offerSpeechModel } from '../private-setup/offers.ts';
import { SCRIPT_CALL, SPEECH_CALL } from './audio-calls.ts';
import { audioSlug, isRecorded, recordOnDevice, saveAudio, scriptOnDevice, timeMark } from './record.ts';

const log = createLogger('private-audio');

/**
 * Takes the words given or has them written, records them, and saves the result beside the page or
 * in the folder that was chosen. Answers "blocked" when the call may not run or the speech model
 * is still lacking, and null when there is no script, no recording or no stored file. A cancelled
 * recording ends as null too.
 */
export async function makeAudio(
  asked: PrivateMakeRequest,
  deps: PrivateMakeDeps,
  onProgress: (progress: PrivateMakeProgress) => void,
  isAfterInstall = false,
): Promise<PrivateMakeResult> {
  // The model is offered once at most: the second run has `isAfterInstall` set, so another
  // "unavailable" ends as "blocked" instead of a loop. That run starts from the beginning and has
  // a script written again if none was given.
  const afterInstall = async () =>
    !isAfterInstall && (await offerSpeechModel()) ? makeAudio(asked, deps, onProgress, true) : 'blocked';
  // Without a voice there is nothing to ask yet, and right after it came the routes may not know of it.
  if (!isAfterInstall) {
    if (lacksPack(SPEECH_CALL)) return afterInstall();
    if (guardAiCall(SCRIPT_CALL)) return 'blocked';
  }
  const began = Date.now();
  onProgress({ step: 'outline' });
  // The engine is asked for a script only when the request brings no words of its own.
  const project = givenProject(asked, deps) ?? (await writtenProject(asked, deps));
  if (!project) {
    log.info('[private-audio] no script', Date.now() - began);
    return null;
  }

  // Only turns with a text count as spoken, so three turns of which one has none begin as 0 of 2.
  // Later totals are those the engine reports.
  const spoken = project.turns.filter((turn) => 'text' in turn).length;
  onProgress({ step: 'recording', done: 0, total: spoken });
  const recording = await recordOnDevice(project, {
    signal: deps.signal,
    onTurn: (done, total) => onProgress({ step: 'recording', done, total }),
  });
  if (!isRecorded(recording)) {
    log.info('[private-audio] not recorded', recording.error, Date.now() - began);
    return recording.error === 'unavailable' ? afterInstall() : null;
  }

  onProgress({ step: 'saving' });
  const { parent } = cowritePlace(asked, deps.wsSlug);
  const title = project.title || asked.title || 'Audio';
  try {
    // Four characters in base 36 count milliseconds and start again after 36^4 of them, about 28
    // minutes. The path in the result is the one that `saveAudio` answers, not the one asked for
    // here.
    const path = await saveAudio(`${parent}/${audioSlug(title)}-${timeMark(4)}.m4a`, recording.m4a);
    log.info('[private-audio] made', spoken, Math.round(recording.sec), recording.bytes, Date.now() - began);
    return { path, folderPath: parent, title };
  } catch (error) {
    log.warn('[private-audio] save failed', String(error).slice(0, 120));
    return null;
  }
}

/** Whoever has written the words themselves wants no others. */
function givenProject(asked: PrivateMakeRequest, { locale }: PrivateMakeDeps): AudioProject | null {
  // A script comes first; the request itself is read aloud only when its source is "given". Blanks
  // alone count as no words.
  const script = asked.script?.trim() || (asked.source === 'given' ? asked.request.trim() : '');
  const turns = scriptToTurns(script, Number.POSITIVE_INFINITY);
  if (turns.length === 0) return null;
  // The language asked for wins over the one detected in the words, and the locale is the last
  // resort.
  const lang = asked.lang || detectTextLanguage(script) || locale;
  return { v: 1, title: asked.title, lang, cast: completeCast(turns), turns };
}

/**
 * There are no words yet to detect a language from, so it is the one asked for or the locale.
 */
function writtenProject(asked: PrivateMakeRequest, deps: PrivateMakeDeps): Promise<AudioProject | null> {
  const request = asked.request.trim() || asked.title;
  const lang = asked.lang || deps.locale;
  return scriptOnDevice({ request, lang, ...(asked.material && { page: asked.material }) }, deps.signal);
}
