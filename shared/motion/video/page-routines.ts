// What runs in the hidden pages of a film, called by name from the program's own process: it reads the pages that are
// filmed, directs them, and encodes their pictures. Arguments and answers are JSON. A page can have changed anything
// around these routines, so what they answer is a stranger's.
import type { ExplainerScript } from '../explainer/script.ts';
import type { SourceInventory } from './inventory.ts';
import type { DirectorCommand } from './timeline.ts';

/** Below "/static/". */
export const VIDEO_SCRIPT = 'video-script.js';
/** Where a page has the routines. */
export const VIDEO_GLOBAL = 'lxVideo';

/** On a slide: its number in the deck. */
export const SLIDE_NUMBER_ATTR = 'data-lxv-slide';
/** On boxes, and on what they hold. */
export const VIDEO_ID_ATTR = 'data-lxv-id';
/** Never read aloud. */
export const PRIVATE_ATTR = 'data-lxv-private';

/** In the address by which a page asks for a film to show its first picture: nothing in it plays by its own clock. */
export const FIRST_PICTURE_PARAM = 'lxv-first-picture';

export interface Size {
  width: number;
  height: number;
}

export interface SettleReport {
  /** Pictures that waited to be scrolled to. */
  lazy: number;
  /** Pictures that are still not there. */
  unloaded: number;
  timedOut: boolean;
}

/** `kind` is "deck", "image", or that of the page. */
export type PageInventory = Omit<SourceInventory, 'source' | 'digest'> & { kind: string };

/** Packets one behind the other, in base64. */
export interface EncodedPackets {
  base64: string;
  sizes: number[];
  /** Which of them stand alone. */
  keys: number[];
  /** With the first ones: how they are to be decoded. */
  decoder?: { codec: string; description: string };
}

export interface FilmedExplainer {
  /** Its page. */
  html: string;
  /** Where the files beside the page are. */
  base: string;
  portrait: boolean;
  /** What is said stands in the picture. */
  captions: boolean;
}

export interface FrameSearch {
  from: number;
  end: number;
  fps: number;
  /** Only each so many-th frame may be another picture. */
  step: number;
}

export interface VideoRoutines {
  readInventoryInPage(): PageInventory;
  /** Never fails, and takes a quarter of a second longer than it waits. */
  settleInPage(mostMs: number): Promise<SettleReport>;
  /** Shows what the page would show on scrolling. Answers how much that was. */
  revealInPage(): number;
  /** From now on the page's time passes only by `advance`. */
  installDirectorInPage(viewport: Size): void;
  direct(command: DirectorCommand): boolean;
  /** Shows the words at the foot of the picture; empty takes them away. */
  caption(text: string): void;
  /** Everything on the slide has come. */
  finishSlide(): void;
  /** Answers whether something is still moving. */
  advance(ms: number): Promise<boolean>;

  /** In a page with the motion player. */
  openExplainer(film: FilmedExplainer): Promise<ExplainerScript>;
  /** Answers whether another picture is seen than at the last call. */
  drawExplainer(seconds: number): Promise<boolean>;
  /** Answers the next frame that is seen differently, and leaves that one drawn; `end` when there is none. */
  nextExplainerFrame(search: FrameSearch): Promise<number>;
  /** Answers how many samples its sound has, at 48,000 a second; 0 when nothing is recorded. */
  mixExplainer(): Promise<number>;
  /** Samples of 16 bits, in base64. */
  explainerSound(from: number, to: number): string;

  /** False where the browser can't encode films. */
  openEncoder(film: Size & { fps: number }): Promise<boolean>;
  /** Takes the picture at the address, or the last one again, for so many frames. Answers what is ready. */
  encode(picture: { address: string | null; frames: number }): Promise<EncodedPackets>;
  endEncoding(): Promise<EncodedPackets>;
}
