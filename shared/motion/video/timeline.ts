// A film as it is rendered: what happens in which frame, and where each phrase lies in the track.
import type { Rect } from './inventory.ts';

export interface VideoProfile {
  width: number;
  height: number;
  fps: number;
  /** Samples of the track in a second. A frame has a whole number of them. */
  sampleRate: number;
}

export const VIDEO_PROFILE_1080P: VideoProfile = { width: 1920, height: 1080, fps: 30, sampleRate: 48_000 };

/** What the director inside the page is told. */
export type DirectorCommand =
  | { cmd: 'deck-open'; slide: number }
  | { cmd: 'deck-step' }
  | { cmd: 'view'; rect: Rect; ms: number }
  | { cmd: 'image'; rect?: Rect; ms: number }
  | { cmd: 'highlight'; ids: string[]; ms: number }
  | { cmd: 'unhighlight'; ms: number }
  | { cmd: 'reveal' };

export interface TimelineScene {
  id: string;
  startFrame: number;
  /** The first frame after it. */
  endFrame: number;
  endSample: number;
  events: { frame: number; command: DirectorCommand }[];
  phrases: { id: string; endSample: number }[];
}

export interface VideoTimeline {
  version: number;
  profile: VideoProfile;
  totalFrames: number;
  /** Frames in which something moves. */
  movingFrames: number;
  scenes: TimelineScene[];
}

/** A box that enters, or is stressed, while the narration speaks of it. */
export interface ClickBuild {
  boxId: string;
  effect: string;
  ms: number;
  /** One part for each click. */
  byParagraph: boolean;
  /** The phrase of each click; never decreasing. */
  phrases: number[];
}
