// What the motion player plays: an explainer as data. Whoever writes one may add fields that only the player reads.

export interface ExplainerScript {
  v: 1;
  title: string;
  lang: string;
  theme: string;
  scenes: ExplainerScene[];
  /** Groups the scenes into acts, whose texts stand in `T`. */
  director?: { acts: { T?: Record<string, string>; [field: string]: unknown }[]; [field: string]: unknown };
  worlds?: Record<string, { heights?: string; texture?: string; [field: string]: unknown }>;
  /** Models are drawn with the player's own kit. */
  _kit3d?: boolean;
  /** The outside service that has spoken a sample. */
  recordedWith?: string;
}

export interface ExplainerScene {
  id: string;
  title?: string;
  kicker?: string;
  layout?: string;
  transition?: string;
  narration?: string;
  /** Seconds that it stays after its narration. */
  hold?: number;
  /** A clip's address, or "live" for one that only has a length. */
  audio?: string;
  audioDur?: number;
  _clip?: number;
  film?: { src: string; dur: number; poster?: string };
  visual?: SceneVisual;
  beats?: { do: string; text?: string; cue?: string; [field: string]: unknown }[];
  points?: (string | { text: string; cue?: string })[];
  /** A question that waits for an answer. */
  check?: { q: string; options: (string | { text: string; right?: boolean })[]; [field: string]: unknown };
  left?: ComparedSide;
  right?: ComparedSide;
  center?: string;
  date?: string;
  note?: string;
  [field: string]: unknown;
}

export interface ComparedSide {
  title: string;
  points: (string | { text: string; cue?: string })[];
}

export interface SceneVisual {
  /** "diagram", "use", "icon", "items", "film" or another that the player knows. */
  kind: string;
  svg?: string;
  /** The diagram scene whose picture "use" shows. */
  ref?: string;
  icon?: string;
  items?: { text?: string; icon?: string; cue?: string; [field: string]: unknown }[];
  /** The phrase of the narration at which it comes in. */
  cue?: string;
  model3d?: SceneModel;
  [field: string]: unknown;
}

/** Boxes, cylinders, cones and spheres, seen differently in each scene that shows them. */
export interface SceneModel {
  parts: { name: string; [field: string]: unknown }[];
  scenes?: Record<string, { shots?: CuedStep[]; motions?: CuedStep[]; [field: string]: unknown }>;
  [field: string]: unknown;
}

export interface CuedStep {
  cue?: string;
  [field: string]: unknown;
}

/** Keys joined by "."; digits alone count from 0 in a list: "scenes.2.narration". */
export type ScriptPath = string;

export const EXPLAINER_THEMES = ['paper', 'sunrise', 'meadow', 'sky', 'night', 'chalk'] as const;
