// The plan of a film that is made of somebody's slides, pages and pictures: its scenes in order, and what is said in each. People
// go through it before the film is made.

export const SLIDES_VIDEO_VERSION = 1;
/** More sources than that are left out of a plan. */
export const MOST_VIDEO_SOURCES = 20;
export const LONGEST_BRIEF = 600;
/** How the path of an uploaded source begins; its id follows. */
export const UPLOAD_PREFIX = 'upload:';

export interface VideoSourceRef {
  /** "s" and its place among the sources, from 1. */
  id: string;
  /** A drive path, or that of an upload. */
  path: string;
  name: string;
  /** "deck", "image", or the kind of the page. */
  kind: string;
}

/** "notes" are the slide's own, "draft" is what was planned, "own" are the person's words. */
export type NarrationMode = 'draft' | 'notes' | 'own' | 'silent';

export interface Narration {
  mode: NarrationMode;
  text: string;
}

export type SceneVisual =
  | { kind: 'slide'; slide: number }
  | { kind: 'image' }
  | { kind: 'region'; rect: { x: number; y: number; w: number; h: number } };

export interface StoryboardScene {
  id: string;
  sourceId: string;
  /** Only these scenes are made. */
  include: boolean;
  motion: 'authored' | 'suggested' | 'none';
  visual: SceneVisual;
  narration: Narration;
}

export interface Storyboard {
  version: number;
  title: string;
  lang: string;
  brief?: string;
  sources: readonly VideoSourceRef[];
  scenes: readonly StoryboardScene[];
  voice: { role: string; lang: string };
}
