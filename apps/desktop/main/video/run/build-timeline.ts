// Lays a film out in frames. Pictures and sound share one clock: every phrase begins on a frame, and what it speaks of
// comes in that same frame.
import type { MotionSound } from '#shared/motion/effects.ts';
import type { PlayedClick } from '#shared/motion/video/inventory.ts';
import { SLIDES_VIDEO_VERSION } from '#shared/motion/video/storyboard.ts';
import type {
  DirectorCommand,
  TimelineScene,
  VideoProfile,
  VideoTimeline,
} from '#shared/motion/video/timeline.ts';
import { unionLength } from '../plan/check-timeline.ts';

/** `clip` is null where nobody speaks. */
export type NarratedPart = { text: string; samples: number; clip: number | null } | { pause: number };

export interface FilmScene {
  id: string;
  /** Shows the scene; `opening` is how it comes. */
  open: DirectorCommand;
  opening: PlayedClick;
  /** What the slide plays without a click. */
  byItself?: PlayedClick | null;
  parts: readonly NarratedPart[];
  /** In order, each with the phrase that it goes with. */
  clicks: readonly (PlayedClick & { phrase: number })[];
  /** What is marked while each phrase is said; null for nothing. */
  marks?: readonly (string | null)[];
}

export interface Cue {
  sceneId: string;
  text: string;
  startFrame: number;
  endFrame: number;
}

export interface BuiltFilm {
  timeline: VideoTimeline;
  cues: Cue[];
  /** By their first samples. */
  clips: { clip: number; start: number }[];
  sounds: { id: MotionSound; start: number }[];
}

export const AT_ONCE: PlayedClick = { ms: 0, sounds: [] };

const LEAD_SECONDS = 0.5;
const GAP_SECONDS = 0.3;
const TAIL_SECONDS = 0.8;
const SHORTEST_SECONDS = 3;
/** For a mark to come or go. */
const MARK_MS = 200;
/** Between the clicks of a slide that nobody speaks about. */
const SILENT_STEP_SECONDS = 1;

export function buildTimeline(scenes: readonly FilmScene[], profile: VideoProfile): BuiltFilm {
  const { fps, sampleRate } = profile;
  const perFrame = sampleRate / fps;
  const film: BuiltFilm = {
    timeline: { version: SLIDES_VIDEO_VERSION, profile, totalFrames: 0, movingFrames: 0, scenes: [] },
    cues: [],
    clips: [],
    sounds: [],
  };
  const moving: [start: number, end: number][] = [];
  const inFrames = (seconds: number) => Math.ceil(seconds * fps - 1e-6);

  /** Answers the frame in which it has ended. */
  const play = (frame: number, { ms, sounds }: PlayedClick): number => {
    const end = frame + inFrames(ms / 1000);
    if (end > frame) moving.push([frame, end]);
    for (const { id, atMs } of sounds)
      film.sounds.push({ id, start: frame * perFrame + Math.round((atMs / 1000) * sampleRate) });
    return end;
  };

  let startFrame = 0;
  for (const { id, open, opening, byItself, parts, clicks, marks = [] } of scenes) {
    const scene: TimelineScene = { id, startFrame, endFrame: 0, endSample: 0, events: [], phrases: [] };
    scene.events.push({ frame: startFrame, command: open });
    const opened = play(startFrame, opening);
    let ended = byItself ? play(startFrame, byItself) : opened;
    let at = opened + inFrames(LEAD_SECONDS);
    const begins = at;
    const phraseFrames: number[] = [];
    for (const part of parts) {
      if ('pause' in part) {
        at += inFrames(part.pause);
        continue;
      }
      const end = at + Math.ceil(part.samples / perFrame);
      if (part.clip !== null) film.clips.push({ clip: part.clip, start: at * perFrame });
      film.cues.push({ sceneId: id, text: part.text, startFrame: at, endFrame: end });
      scene.phrases.push({ id: `${id}p${phraseFrames.length + 1}`, endSample: at * perFrame + part.samples });
      phraseFrames.push(at);
      ended = Math.max(ended, end);
      at = end + inFrames(GAP_SECONDS);
    }

    let last = { frame: -1, end: begins };
    for (const { phrase, ...click } of clicks) {
      const spoken = phraseFrames[phrase];
      const silent = last.frame < 0 ? begins : last.end + inFrames(SILENT_STEP_SECONDS);
      // The next click ends what is still playing. One with a phrase of its own doesn't wait for that; several clicks of
      // one phrase do.
      const frame =
        spoken === undefined ? silent : spoken > last.frame ? spoken : Math.max(last.end, last.frame + 1);
      scene.events.push({ frame, command: { cmd: 'deck-step' } });
      last = { frame, end: play(frame, click) };
      ended = Math.max(ended, last.end);
    }
    marks.forEach((mark, phrase) => {
      const frame = phraseFrames[phrase];
      if (frame === undefined || mark === (marks[phrase - 1] ?? null)) return;
      scene.events.push({
        frame,
        command: mark ? { cmd: 'highlight', ids: [mark], ms: MARK_MS } : { cmd: 'unhighlight', ms: MARK_MS },
      });
      play(frame, { ms: MARK_MS, sounds: [] });
    });
    scene.endFrame = Math.max(ended, at - inFrames(GAP_SECONDS)) + inFrames(TAIL_SECONDS);
    scene.endFrame = Math.max(scene.endFrame, startFrame + inFrames(SHORTEST_SECONDS));
    scene.endSample = scene.endFrame * perFrame;
    film.timeline.scenes.push(scene);
    startFrame = scene.endFrame;
  }
  film.timeline.totalFrames = startFrame;
  film.timeline.movingFrames = unionLength(moving);
  return film;
}
