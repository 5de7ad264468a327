// Something that is read aloud, from the wish to the finished file. It outlives its screen: what was written is there again when
// somebody comes back, and the recording goes on.

import { afterMove, leafOf } from '#shared/files/drive-path.ts';
import {
  type AudioProject,
  completeCast,
  NARRATOR,
  scriptToTurns,
  turnsToScript,
} from '#shared/motion/audio/audio-project.ts';
import { changedTurns, withoutEmptyLines } from '#shared/motion/audio/edit-project.ts';
import { detectTextLanguage } from '#shared/text/text-language.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { SCRIPT_CALL, SPEECH_CALL } from '../../generation/audio/audio-calls.ts';
import {
  audioSlug,
  isRecorded,
  recordOnDevice,
  saveAudio,
  scriptOnDevice,
  timeMark,
} from '../../generation/audio/record.ts';
import { lacksPack, offerSpeechModel } from '../../generation/private-setup/offers.ts';
import {
  type AudioDestination,
  type AudioResult,
  askAudioScript,
  type RecordedProject,
  recordAudioProject,
} from './audio-routes.ts';

export type AudioPhase = 'asking' | 'writing' | 'plan' | 'recording' | 'done';

export interface AudioRun {
  phase: AudioPhase;
  dest: AudioDestination;
  /** In the person's words: what it is to be, or all that is to be said. */
  request: string;
  isOwnScript: boolean;
  lang: string;
  project: AudioProject | null;
  startedAt: number | null;
  recordingAt: number | null;
  /** Of the turns, while they are recorded one by one. */
  said: { done: number; all: number } | null;
  /** What lies in the workspace; it is recorded anew after a change. */
  result: AudioResult | null;
  problem: 'script' | 'record' | null;
  /** What was written for the wish before, and is in no file yet; gone once this wish has a script. */
  before: AudioRun | null;
}

const log = createLogger('audio-run');
export const audioRun = createStore<AudioRun | null>(null);
const left = new Map<string, AudioRun>();
let stop = new AbortController();
let hearMade: AudioWish['onMade'] = () => {};

export interface AudioWish {
  dest: AudioDestination;
  lang: string;
  request?: string;
  /** The request is all that is to be said. */
  isOwnScript?: boolean;
  /** Hears of each finished recording. */
  onMade(made: RecordedProject, dest: AudioDestination): void;
}

/** What is being written or recorded goes on. A script that was left is there again where it was begun; a new wish waits beside it. */
export function beginAudio({ dest, lang, request = '', isOwnScript = false, onMade }: AudioWish): void {
  hearMade = onMade;
  let now = audioRun.get();
  if (now?.phase === 'writing' || now?.phase === 'recording') return;
  const place = placeOf(dest);
  if (!now || placeOf(now.dest) !== place) {
    if (now && now.phase !== 'done') left.set(placeOf(now.dest), now);
    now = left.get(place) ?? null;
    left.delete(place);
    audioRun.set(now);
  }
  const isNewWish = request !== '' && request !== now?.request;
  if (now?.phase === 'plan' && !isNewWish) return;
  const kept = now?.phase === 'asking' && !isNewWish ? now : null;
  audioRun.set({
    phase: 'asking',
    dest,
    lang,
    request: kept?.request ?? request,
    project: kept?.project ?? null,
    isOwnScript: kept?.isOwnScript ?? isOwnScript,
    result: null,
    problem: null,
    startedAt: null,
    recordingAt: null,
    said: null,
    before: kept || !now || !isUnrecorded(now) ? (now?.before ?? null) : now,
  });
}

/** Somebody has worked on a script that no file holds yet: it would be gone with the window. */
export function holdsScript(): boolean {
  return [audioRun.get(), ...left.values()].some((run) => run && (run.before !== null || isUnrecorded(run)));
}

function isUnrecorded({ phase, project, isOwnScript, request }: AudioRun): boolean {
  return phase !== 'done' && (project !== null || (isOwnScript && request.trim() !== ''));
}

/** From the wish back to what is written already: for it, or for the one before. */
export function returnToScript(): void {
  audioRun.update((run) => run && (run.project ? { ...run, phase: 'plan' } : (run.before ?? run)));
}

/** A conversation has a script of its own. */
function placeOf(dest: AudioDestination): string {
  return dest.kind === 'chat' ? dest.threadId : '';
}

/** An item has another path: what is written for its folder is recorded there, and a recording is found where it lies. */
export function moveAudio(from: string, to: string): void {
  const moved = (run: AudioRun): AudioRun => ({
    ...run,
    ...(run.dest.kind === 'folder' && {
      dest: { ...run.dest, folderPath: afterMove(run.dest.folderPath, from, to) },
    }),
    result: run.result && { ...run.result, key: afterMove(run.result.key, from, to) },
    before: run.before && moved(run.before),
  });
  audioRun.update((run) => run && moved(run));
  for (const [place, run] of left) left.set(place, moved(run));
}

export function changeAudio(change: Partial<AudioRun>): void {
  audioRun.update((run) => run && { ...run, ...change });
}

export function dropAudio(): void {
  stop.abort();
  audioRun.set(null);
}

/** Back to what the person can change: their wish, or the script. */
export function stopAudio(): void {
  stop.abort();
  const run = audioRun.get();
  if (run?.phase === 'writing') changeAudio({ phase: 'asking' });
  else if (run?.phase === 'recording') changeAudio({ phase: 'plan', said: null });
  else if (run?.phase === 'plan' && run.result) changeAudio({ phase: 'done' });
  else if (run?.phase === 'plan')
    changeAudio({ phase: 'asking', ...(run.isOwnScript && run.project && { request: scriptOf(run.project) }) });
}

/** It reads as the same turns again. */
function scriptOf(project: AudioProject): string {
  const { turns } = withoutEmptyLines(project);
  const isDialogue = turns.some((turn) => 'text' in turn && turn.speaker);
  const lines = turns.map((turn, index) => {
    // Without a name, the line would belong to whoever spoke last.
    const isNameless = isDialogue && index > 0 && 'text' in turn && !turn.speaker;
    return turnsToScript([isNameless ? { ...turn, speaker: NARRATOR } : turn]);
  });
  return lines.join(isDialogue ? '\n' : '\n\n');
}

/** Whoever has written the words themselves gets no others. */
export async function writeScript(): Promise<void> {
  const run = audioRun.get();
  const request = run?.request.trim();
  if (run?.phase !== 'asking' || !request) return;
  if (run.isOwnScript) {
    const { title = '', cast } = run.project ?? {};
    const project = projectOf(title, detectTextLanguage(request) ?? run.lang, request, cast);
    changeAudio(
      project
        ? { phase: 'plan', project, startedAt: Date.now(), problem: null, before: null }
        : { problem: 'script' },
    );
    return;
  }
  if (guardAiCall(SCRIPT_CALL, () => void writeScript())) return;
  const signal = newStop();
  changeAudio({ phase: 'writing', startedAt: Date.now(), problem: null });
  const project = await (inPrivateMode()
    ? scriptOnDevice({ request, lang: run.lang }, signal)
    : askService(run.dest, request, run.lang, signal));
  if (signal.aborted) return;
  changeAudio(project ? { phase: 'plan', project, before: null } : { phase: 'asking', problem: 'script' });
}

export function canRecord({ project }: Pick<AudioRun, 'project'>): boolean {
  return Boolean(project?.turns.some((turn) => 'text' in turn && turn.text.trim()));
}

export async function recordScript(isAfterInstall = false): Promise<void> {
  const run = audioRun.get();
  if (!run?.project || run.phase !== 'plan' || !canRecord(run)) return;
  // Right after a voice came to this computer, the routes may not know of it.
  if (!isAfterInstall) {
    if (lacksPack(SPEECH_CALL)) return (await offerSpeechModel()) ? recordScript(true) : undefined;
    if (guardAiCall(SPEECH_CALL, () => void recordScript())) return;
  }
  const project = withoutEmptyLines(run.project);
  const signal = newStop();
  changeAudio({ phase: 'recording', project, recordingAt: Date.now(), said: null, problem: null });
  try {
    const made = inPrivateMode()
      ? await recordHere(project, signal, isAfterInstall)
      : await recordAudioProject(run.dest, project, { fileKey: recordedIn('.mp3', run), signal });
    if (signal.aborted) return;
    if (!made) return changeAudio({ phase: 'plan', said: null });
    changeAudio({ phase: 'done', result: made.result, project: made.project, said: null });
    hearMade(made, audioRun.get()?.dest ?? run.dest);
  } catch (error) {
    if (signal.aborted) return;
    log.warn('[audio-run] not recorded', String(error).slice(0, 120));
    changeAudio({ phase: 'plan', said: null, problem: 'record' });
  }
}

/** Which turns differ from what was recorded; none as long as nothing was. */
export function turnsToRecord({ project, result }: Pick<AudioRun, 'project' | 'result'>): readonly boolean[] {
  return project?.clips && result ? changedTurns(project) : [];
}

/** What is recorded anew: the service makes other files than this computer, and neither goes on in one of the other's. */
function recordedIn(ending: '.mp3' | '.m4a', { result }: AudioRun): string | undefined {
  return result?.key.toLowerCase().endsWith(ending) ? result.key : undefined;
}

/** Null when it was stopped, or this computer has no voice; the person knows why. */
async function recordHere(
  project: AudioProject,
  signal: AbortSignal,
  isAfterInstall: boolean,
): Promise<RecordedProject | null> {
  const recording = await recordOnDevice(project, {
    signal,
    onTurn: (done, all) => !signal.aborted && changeAudio({ said: { done, all } }),
  });
  if (signal.aborted) return null;
  if (!isRecorded(recording)) {
    if (recording.error !== 'unavailable') throw new Error(recording.error);
    const isInstalled = !isAfterInstall && (await offerSpeechModel());
    return isInstalled ? recordHere(project, signal, true) : null;
  }
  // It has taken minutes: the folder may have another name.
  const now = audioRun.get()!;
  const { dest } = now;
  const folder = dest.kind === 'folder' ? `${dest.folderPath}/` : '';
  const wanted = recordedIn('.m4a', now) ?? `${folder}${audioSlug(project.title)}-${timeMark(4)}.m4a`;
  const key = await saveAudio(wanted, recording.m4a);
  const filename = leafOf(key);
  const title = project.title || filename;
  return { result: { key, filename, title, durationSec: recording.sec }, project };
}

async function askService(
  dest: AudioDestination,
  request: string,
  lang: string,
  signal: AbortSignal,
): Promise<AudioProject | null> {
  try {
    const answer = await askAudioScript(dest, { request, lang }, signal);
    return projectOf(answer.title ?? '', answer.lang ?? lang, answer.script, answer.voices);
  } catch (error) {
    if (!signal.aborted) log.warn('[audio-run] no script', String(error).slice(0, 120));
    return null;
  }
}

function projectOf(
  title: string,
  lang: string,
  script?: string,
  voices?: { name: string; voice: string }[],
): AudioProject | null {
  const turns = scriptToTurns(script);
  return turns.length > 0 ? { v: 1, title, lang, cast: completeCast(turns, voices), turns } : null;
}

function newStop(): AbortSignal {
  stop.abort();
  stop = new AbortController();
  return stop.signal;
}
