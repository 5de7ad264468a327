// The motion player as its callers know it. It is a runtime of its own, which installs itself as `window.LXMotion`.
import type { ExplainerScene, ExplainerScript } from '../script.ts';

export interface MotionPlayerApi {
  __v1: true;
  mount(host: Element, script: ExplainerScript, options?: MountOptions): MotionPlayer;
  /** Of a saved explainer page; may throw. */
  scriptFromPage(root: Element): ExplainerScript;
  /** Tells whether a recorded line is still the one that is written. */
  narrationHash(narration: string): string;
  releasePlayer?(player: MotionPlayer): void;
}

export interface MountOptions {
  lang?: string;
  captions?: boolean;
  /** Where relative clips are read from. */
  audioBase?: string;
  portrait?: boolean;
  /** It is only drawn at chosen times, never played. */
  renderMode?: boolean;
  /** Clip to seconds, for scenes whose clip is "live". */
  clipSeconds?: Readonly<Record<number, number>>;
  w3dPixelRatio?: number;
}

/** A scene's place in the film, in seconds. */
export interface PlayedScene {
  sc: ExplainerScene;
  start: number;
  dur: number;
  lead: number;
  speech: number;
}

export interface MotionPlayer {
  /** Settles once it can draw. */
  ready: Promise<unknown>;
  play(): void;
  pause(): void;
  seek(seconds: number, staysPaused?: boolean): void;
  /** Draws the frame of this time at once. */
  render(seconds: number): void;
  playing: boolean;
  t: number;
  duration: number;
  /** False while the narration is muted. */
  voice: boolean;
  /** Its words are shown, also while they are spoken. */
  captions: boolean;
  script: ExplainerScript;
  root: HTMLElement;
  stage: HTMLElement;
  scenes: PlayedScene[];
  /** Reports what happens; may be replaced. */
  _emit(event: string, extra?: Record<string, unknown>): void;
}
