// Whether a film's timeline is whole and within its limits, before anything is rendered.
import { SLIDES_VIDEO_VERSION } from '#shared/motion/video/storyboard.ts';
import type { TimelineScene, VideoTimeline } from '#shared/motion/video/timeline.ts';
import type { VideoLimits } from '#shared/motion/video/video-routes.ts';

export interface TimelineIssue {
  /** Of an issue with one scene. */
  sceneId?: string;
  code:
    | 'version'
    | 'no_scenes'
    | 'too_long'
    | 'too_many_scenes'
    | 'too_much_motion'
    | 'duplicate_id'
    | 'gap'
    | 'empty_scene'
    | 'event_outside'
    | 'phrase_outside'
    | 'coverage';
  detail: string;
}

/**
 * Seconds come from dividing frames, so a film exactly at its limit must not fail over the last
 * digit of a fraction.
 */
const ROUNDING = 1e-9;

/**
 * Collects every issue instead of stopping at the first: those of the whole film, then scene by
 * scene, then coverage. An empty list means the timeline can be rendered.
 */
export function validateTimeline(
  { version, profile, totalFrames, movingFrames, scenes }: VideoTimeline,
  {
    maxSeconds,
    maxScenes,
    maxMovingSeconds,
  }: Pick<VideoLimits, 'maxSeconds' | 'maxScenes' | 'maxMovingSeconds'>,
): TimelineIssue[] {
  const issues: TimelineIssue[] = [];
  const seconds = totalFrames / profile.fps;
  const moving = movingFrames / profile.fps;
  const over = (value: number, most: number) => `${value.toFixed(1)} s > ${most} s`;
  if (version !== SLIDES_VIDEO_VERSION) issues.push({ code: 'version', detail: String(version) });
  if (!scenes.length) issues.push({ code: 'no_scenes', detail: 'empty' });
  if (seconds > maxSeconds + ROUNDING) issues.push({ code: 'too_long', detail: over(seconds, maxSeconds) });
  if (scenes.length > maxScenes) {
    issues.push({ code: 'too_many_scenes', detail: `${scenes.length} > ${maxScenes}` });
  }
  // Without maxMovingSeconds there is no limit to motion.
  if (maxMovingSeconds !== undefined && moving > maxMovingSeconds + ROUNDING) {
    issues.push({ code: 'too_much_motion', detail: over(moving, maxMovingSeconds) });
  }
  const seen = new Set<string>();
  let expected = 0;
  for (const scene of scenes) {
    if (seen.has(scene.id)) issues.push({ sceneId: scene.id, code: 'duplicate_id', detail: scene.id });
    seen.add(scene.id);
    issues.push(...sceneIssues(scene, expected));
    // The next scene is measured against where this one really ends, so one shifted start gives
    // one gap, not a gap in each scene after it.
    expected = scene.endFrame;
  }
  // Scenes that end at frame 300 in a film of 301 give '300 ≠ 301'.
  if (expected !== totalFrames) issues.push({ code: 'coverage', detail: `${expected} ≠ ${totalFrames}` });
  return issues;
}

/** How much the spans cover together. */
export function unionLength(spans: readonly (readonly [start: number, end: number])[]): number {
  let covered = 0;
  let reached = Number.NEGATIVE_INFINITY;
  // Sorted by start, so a span adds only what lies beyond the furthest end so far. [5, 8] and [0,
  // 10] give 10, then 8 − 10, which counts as 0. The copy keeps the caller's order.
  for (const [start, end] of [...spans].sort((one, other) => one[0] - other[0])) {
    covered += Math.max(0, end - Math.max(start, reached));
    reached = Math.max(reached, end);
  }
  return covered;
}

function sceneIssues(
  { id: sceneId, startFrame, endFrame, endSample, events, phrases }: TimelineScene,
  expected: number,
): TimelineIssue[] {
  const issues: TimelineIssue[] = [];
  if (startFrame !== expected) issues.push({ sceneId, code: 'gap', detail: `${expected} → ${startFrame}` });
  if (endFrame <= startFrame)
    issues.push({ sceneId, code: 'empty_scene', detail: `${startFrame}–${endFrame}` });
  for (const { frame, command } of events) {
    // The end frame is outside: an event there belongs to the next scene.
    if (frame >= startFrame && frame < endFrame) continue;
    issues.push({ sceneId, code: 'event_outside', detail: `${command.cmd}@${frame}` });
  }
  for (const phrase of phrases) {
    // Phrases are measured in sound samples, not frames, and may end exactly with the scene.
    if (phrase.endSample > endSample) issues.push({ sceneId, code: 'phrase_outside', detail: phrase.id });
  }
  return issues;
}
