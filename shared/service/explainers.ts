// What is asked of the service for an explainer: a new one in a folder, or one that is there in another language; and what is
// made of one that is there.
import type { MotionEmbedPayload } from '../motion/embed-payload.ts';

export interface ExplainerOrder {
  request?: string;
  folderPath?: string;
  /** What it is called; otherwise a title is found for it. */
  title?: string;
  /** The page of the one that is made again. */
  remake?: string;
  lang?: string;
  answers?: ExplainerAnswers;
  /** What it draws its facts from. */
  materialIds?: readonly string[];
  /** By which the run is found again after a reload. */
  createSessionId?: string;
}

export interface ExplainerAnswers {
  length?: string;
  voice?: string;
  /** The wanted voice in the person's words. */
  voiceNote?: string;
  type?: string;
  audience?: string;
  topic?: string;
}

/** Whether this person can have explainers made, and has made one. */
export interface ExplainersAvailable {
  enabled: boolean;
  /** Missing while nobody knows. */
  madeOne?: boolean;
}

export interface ListedExplainer {
  filePath: string;
  title?: string;
  seconds?: number;
}

/** How the making of one stands. */
export interface ExplainerRun {
  /** "RUNNING", "COMPLETED", "FAILED" or "CANCELLED". */
  status?: string;
  stage?: string;
  createdAt?: string;
  /** Once it is there. */
  filePath?: string | null;
  title?: string | null;
  errorCode?: string | null;
}

export interface ExplainerRoutes {
  /** `mine`: only the person's own. */
  'GET /motion/explainers': {
    query: { mine: 1; workspace: string };
    answer: { explainers: ListedExplainer[] };
  };
  'GET /motion/explainers/available': { answer: ExplainersAvailable };
  'POST /motion/explainers': { body: ExplainerOrder; answer: { id: string } };
  'GET /motion/explainers/:id': { answer: ExplainerRun };
  'POST /motion/explainers/:id/cancel': { body: object; answer: { ok: boolean } };
  /** What there is of its scenes by now, for `readLiveDto`. */
  'GET /ai/gen/live': { query: { id: string }; answer: unknown };
}

/** How the making of a film stands. */
export interface ExportReading {
  state: string;
  phase?: string | null;
  done?: number | string | null;
  total?: number | string | null;
  bytes?: number | null;
  downloadUrl?: string | null;
  savedPath?: string | null;
  code?: string | null;
  /** The copies that were laid beside a page. */
  embed?: PlacedFilm;
}

/** Copies of a film beside a page, and what they show. */
export interface PlacedFilm {
  refs: MotionEmbedPayload['refs'];
  /** Tells the versions of the explainer apart. */
  key8: string;
  lang?: string;
  title?: string;
}

/** A job to follow, or the file of one that was made before. */
export type ExportBegun =
  { id: string } | { state: 'done'; file: Pick<ExportReading, 'bytes' | 'downloadUrl' | 'savedPath'> };

/** What is made of an explainer. A refusal has a code that says why. */
export interface MotionRoutes {
  /** `shape` is "landscape", "portrait" or "short", `captions` "on" or "off". */
  'POST /motion/exports': {
    body: { filePath: string; shape: string; captions: string };
    answer: ExportBegun;
  };
  'GET /motion/exports/:id': { answer: ExportReading };
  'POST /motion/exports/:id/cancel': { body: object; answer: unknown };
  'GET /motion/embeds/state': { query: { path: string }; answer: EmbedState };
  /** The job is followed as an export. */
  'POST /motion/embeds/prepare': {
    body: { explainerPath: string; pagePath: string };
    answer: { id: string };
  };
  /** Copies that a page still names stay. */
  'POST /motion/embeds/prune': { body: { pagePath: string; key8: string }; answer: { removed: number } };
  /** Speaks what was written anew. Answers the scenes. */
  'POST /motion/revoice': { body: { filePath: string }; answer: { revoiced: string[] } };
  'POST /motion/redraw': {
    body: { filePath: string; sceneId: string; note: string };
    answer: { id: string; sceneId?: string };
  };
  'GET /motion/redraw/:id': { answer: RedrawReading };
}

export interface EmbedState {
  exists: boolean;
  /** The version that the explainer has now. */
  key8: string | null;
}

export interface RedrawReading {
  /** "running", "done" or "failed". */
  state?: string;
  stage?: string;
  code?: string;
  /** Of a directed scene; the others have a picture. */
  director?: object;
  svg?: string | null;
  model3d?: object | null;
}
