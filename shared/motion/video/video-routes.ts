// The requests for films of slides, pages and pictures. The service and the workspace on this computer answer the same.
import type { Storyboard } from './storyboard.ts';

/** Below it: GET limits, jobs/ID, jobs/ID/file, jobs/ID/captions; POST plan, audition, jobs, jobs/ID/cancel. */
export const SLIDES_VIDEO_ROUTE = '/slides-video';

export interface VideoLimits {
  maxSeconds: number;
  maxScenes: number;
  maxMovingSeconds?: number;
  /** The roles that can speak; without any the film is silent. */
  voices: readonly string[];
  /** True where nothing leaves this computer. */
  private?: boolean;
  /** "missing": a voice could be installed here. */
  speech?: 'ready' | 'missing' | 'none';
}

export interface VideoPlanBody {
  paths: readonly string[];
  /** The ids of chat attachments. */
  uploads: readonly string[];
  brief: string;
}

export interface VideoPlan {
  storyboard: Storyboard;
  estimateSeconds: number;
  limits: VideoLimits;
  /** A picture of each scene, by its id. */
  stills: Readonly<Record<string, string>>;
  warnings: readonly VideoWarning[];
  /** Speaker notes, by source and slide. */
  notes: Readonly<Record<string, Readonly<Record<string, string>>>>;
}

/** Something that the film shows otherwise than the page: a film in it, of which only the poster is seen, or a sound, which isn't heard. */
export interface VideoWarning {
  sourceId: string;
  code?: 'film' | 'sound';
  /** How often. */
  count?: number;
}

export interface AuditionBody {
  text: string;
  /** A role among the voices. */
  voice: string;
  lang: string;
  /** Of the source that the scene shows. */
  path: string;
}

export interface VideoStartBody {
  storyboard: Storyboard;
  /** Where the film is put. */
  folderPath?: string;
}

export interface VideoJobResult {
  path: string;
  seconds: number;
  bytes: number;
  title: string;
  private?: boolean;
}

export interface VideoJobStatus {
  id: string;
  state: 'running' | 'done' | 'failed' | 'cancelled';
  /** While it runs. */
  progress?: { stage: string; done: number; total: number };
  /** When it is done. */
  result?: VideoJobResult;
  /** Why it has failed. */
  code?: string;
}

export function videoJobRoute(jobId: string, part?: 'file' | 'captions' | 'cancel'): string {
  return `${SLIDES_VIDEO_ROUTE}/jobs/${encodeURIComponent(jobId)}${part ? `/${part}` : ''}`;
}
