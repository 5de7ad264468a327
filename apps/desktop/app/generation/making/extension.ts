// What is made on this computer, without the service: the request, its steps and what comes of it.
import type { Translate } from '../../core/words/translate.ts';

export interface PrivateMakeRequest {
  /** "webpage", "image", "audio", or a type of document or deck. */
  outputType: string;
  /** The person's own words. */
  request: string;
  title: string;
  /** What it is made of: the beginnings of files. */
  material?: string;
  /** Where it goes; without it, where the deps say. */
  into?: { kind: 'page' | 'folder'; path: string };
  mode?: 'cowrite' | 'build';
  /** A web page that people answer something on, and nothing else. */
  intent?: 'form';
  /** "given": `request` is itself the script of an audio. */
  source?: 'given';
  script?: string;
  lang?: string;
  threadId?: string;
}

export interface PrivateMakeDeps {
  wsSlug: string;
  locale: string;
  t: Translate;
  /** Ends the work. What isn't saved by then never is. */
  signal?: AbortSignal;
}

export type PrivateMakeProgress =
  | { step: 'outline' | 'slides' | 'saving' }
  | { step: 'writing'; section: string; done: number; total: number }
  | { step: 'drawing' | 'recording'; done: number; total: number };

export interface PrivateMade {
  path: string;
  folderPath: string;
  title: string;
}

/** "blocked": the person has been told why. Null: it failed, and whoever asked says so. */
export type PrivateMakeResult = PrivateMade | 'blocked' | null;

export type PrivateMaker = (
  request: PrivateMakeRequest,
  deps: PrivateMakeDeps,
  onProgress: (progress: PrivateMakeProgress) => void,
) => Promise<PrivateMakeResult>;

export interface AiRuntimeExtension {
  makeFromChat: PrivateMaker;
}
