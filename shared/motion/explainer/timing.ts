// How long each scene of an explainer takes, and when in it something is spoken of. Everybody who needs a time asks here.
import { oneLine } from '../../text/one-line.ts';
import type { ExplainerScene, ExplainerScript } from './script.ts';

/** A scene's place, in seconds. */
export interface SceneTime {
  sc: ExplainerScene;
  start: number;
  dur: number;
  /** Before the narration begins. */
  lead: number;
  speech: number;
}

export const WORDS_PER_SECOND = 2.4;
/** The least that a scene without words takes. */
const SILENT_SECONDS = 2.6;
/** For thinking about a question, where nobody can answer it. */
const THINKING_SECONDS = 2.4;

export function leadOf(index: number): number {
  return index === 0 ? 0.7 : 0.45;
}

export function holdOf({ hold }: Pick<ExplainerScene, 'hold'>, isLast: boolean): number {
  return typeof hold === 'number' ? hold : isLast ? 1.6 : 0.75;
}

/** How long it takes to say a text; languages that write without blanks are counted by their characters. */
export function spokenSeconds(text: string): number {
  const dense = text.match(/[\u3040-\u30ff\u3400-\u9fff]/g)?.length ?? 0;
  const words = text.replace(/[\u3040-\u30ff\u3400-\u9fff]/g, ' ').match(/\S+/g)?.length ?? 0;
  return words / WORDS_PER_SECOND + dense / 5.5;
}

/** `clips` gives the length of clips that are only timed. */
export function timelineOf(
  { scenes }: Pick<ExplainerScript, 'scenes'>,
  clips: Readonly<Record<number, number>> = {},
): SceneTime[] {
  let start = 0;
  return scenes.map((sc, index) => {
    const lead = leadOf(index);
    const speech = Math.max(speechOf(sc, clips), sc.film?.dur ?? 0);
    const dur = lead + speech + holdOf(sc, index === scenes.length - 1) + (sc.check ? THINKING_SECONDS : 0);
    const time = { sc, start, dur, lead, speech };
    start += dur;
    return time;
  });
}

export function durationOf(timeline: readonly Pick<SceneTime, 'start' | 'dur'>[]): number {
  const last = timeline.at(-1);
  return last ? last.start + last.dur : 0;
}

/** The scene that is on at this time; the last one afterwards. */
export function sceneIndexAt(timeline: readonly SceneTime[], seconds: number): number {
  const next = timeline.findIndex(({ start }) => start > seconds + 1e-6);
  return next < 0 ? timeline.length - 1 : Math.max(0, next - 1);
}

/** When all that comes in has come, and nothing leaves yet. */
export function settledAt({ start, dur }: Pick<SceneTime, 'start' | 'dur'>): number {
  return start + dur - 0.05;
}

/** Seconds after the start of the scene at which its narration says the words; null when it doesn't. */
export function cueAt({ sc, lead, speech }: Omit<SceneTime, 'start' | 'dur'>, cue: unknown): number | null {
  const said = flat(sc.narration ?? '');
  const words = flat(typeof cue === 'string' ? cue : '');
  const at = words ? said.indexOf(words) : -1;
  return at < 0 ? null : lead + (speech * at) / said.length;
}

function speechOf(sc: ExplainerScene, clips: Readonly<Record<number, number>>): number {
  if (sc.audio === 'live' && sc._clip !== undefined && clips[sc._clip]) return clips[sc._clip]!;
  if (sc.audio && sc.audioDur) return sc.audioDur;
  return sc.narration?.trim() ? spokenSeconds(sc.narration) : SILENT_SECONDS;
}

function flat(text: string): string {
  return oneLine(text.toLowerCase());
}
