// What the shell and the service tell each other about AI work: the request, the lines of its reply, and the marker by
// which a generation is found again after the window that began it has gone.

import type { ElementJobState } from '../page/making/element-job.ts';
import type { InlineEditJobState } from '../page/making/page-edit-job.ts';
import type { KitPick, KitPickAnswer, ThemeChoice } from './designs.ts';
import type { Draft, DraftAnswer } from './draft.ts';

export interface AiRequest {
  callId: string;
  messages: { role: 'user'; content: string }[];
  context: AiContext;
}

/** Stands in a request for a page that its maker writes themselves, with Vyr beside them. */
export const OUTLINE_ONLY = 'Write only the title and the headings. The person writes the rest.';

/** What a request is about. Each call fills the fields that concern it. */
export interface AiContext {
  locale?: string;
  /** The languages that it was asked for in, and that its material is in, where they are others. */
  askedLocale?: string;
  supportLocale?: string;
  genTarget?: GenTarget;
  /** The page that is to change, by which the feed of the job is found. */
  filePath?: string;
  /** The person's own words, when the message is more than these. */
  originalPrompt?: string;
  editMode?: 'insert-page' | 'fix-issues';
  newFileName?: string;
  /** The pages to change or to go on with, by their paths below the folder. */
  pages?: { name: string; html: string }[];
  elements?: { cssSelector: string; outerHTML: string }[];
  /** The selected words, in their marked `span`, when only they are to change. */
  rangeHtml?: string;
  materialIds?: string[];
  /** By which the run is found again after a reload. */
  createSessionId?: string;
  /** The window shows the plan of several pages before they are written. */
  showsDraft?: boolean;
  /** The build waits until "/ai/gen/template-kit" is told its design. */
  awaitsDesign?: boolean;
  /** The design that it gets. */
  kit?: { slug: string; revision?: number; theme?: ThemeChoice };
}

export interface GenTarget {
  folderPath: string;
  /** The page that the generation lands on. */
  filePath?: string;
}

/** One "data:" line of a reply. After "retry" the reply starts over. */
export type AiStreamEvent =
  | { type: 'chunk'; text?: string }
  | { type: 'retry'; attempt?: number }
  | { type: 'error'; message?: string }
  | { type: 'end' };

export interface GenMarker {
  /** Null when the service holds no marker, or when it could not be read. */
  status: 'generating' | 'done' | 'error' | 'cancelled' | null;
  createSessionId?: string;
  resolvedFilePath?: string;
  aiPrompt?: string;
  originalPrompt?: string;
  /** What the service said of its failure. */
  error?: string;
  /** Where a cancelled generation has stopped: "awaiting_choice" waits for a design. */
  stopPhase?: string;
}

/** How far a job is. Whatever isn't known is missing. */
export interface GenProgress {
  tokens?: number;
  predictedTotalTokens?: number;
  filesDone?: number;
  filesTotal?: number;
  /** The files are written side by side. */
  parallel?: boolean;
}

/** One "data:" line of the feed by which a waiting person hears of a job: GET "/ai/gen/job?filePath=". */
export type GenJobEvent =
  | { type: 'reasoning'; text: string }
  /** With the service's estimate of the time that is left. */
  | ({ type: 'progress'; etaMs?: number } & GenProgress)
  | { type: 'end' };

/** Something that the service builds, or has built lately. */
export interface GenRun {
  id: string;
  title?: string | null;
  /** "CREATE" for builds, also when it is missing. */
  kind?: string | null;
  folderPath?: string | null;
  /** Of a run that builds a folder, the folder. */
  filePath?: string | null;
  isFolderRun?: boolean;
  /** What to open; nothing has been written yet when it is missing. */
  openPath?: string | null;
  startedAt?: string;
  /** "generating", "done", "cancelled" or "error". */
  state?: string;
  /** "QUEUED" while it waits for its turn. */
  status?: string;
  /** Where a cancelled run has stopped: "awaiting_choice" waits for a design. */
  stopPhase?: string;
  /** False when it can't be taken up again. */
  resumable?: boolean;
  percent?: number;
  /** "video" for an explainer video. */
  outputType?: string;
  /** Of a page: its kind, such as "presentation". */
  visualFormat?: string;
  progress?: { stage?: string; done?: number; total?: number };
  /** Words for what happens now, and how far that is. */
  step?: string;
  stepCount?: number;
  stepIndex?: number;
  /** False for a video without a voice. */
  narration?: boolean;
  /** Of a finished video. */
  result?: { title?: string; seconds?: number; scenes?: number };
  /** Why a video has failed. */
  errorCode?: string | null;
  /** The create session that it was asked for in, and the person's own words. */
  createSessionId?: string;
  originalPrompt?: string;
  /** What it waits for: "design", or "draft" for the person's word on its pages. */
  awaiting?: string;
}

/** Paths are those of a page or, for a build of a folder, the folder's. */
export interface GenerationRoutes {
  'GET /ai/gen/marker': { query: { filePath: string }; answer: GenMarker };
  /** No more is written there. */
  'DELETE /ai/gen/marker': { query: { filePath: string }; answer: { success: boolean } };
  'POST /ai/gen/save': {
    body: { callId: string; genTarget: GenTarget; fullResponse: string };
    answer: { success: boolean; written: number };
  };
  /** The person's own, or the one of them with the id. */
  'GET /ai/gen/runs': { query?: { id: string }; answer: { runs: GenRun[] } };
  /** How long it usually takes. */
  'GET /ai/gen/stage-estimate': { query: { stage: string }; answer: { avgMs: number } };
  /** `isChanged`: the person has put something right in it, and hasn't sent that yet. */
  'GET /ai/gen/draft': { query: { folderPath: string; isChanged?: true }; answer: Draft };
  'POST /ai/gen/draft': { body: { folderPath: string; answer: DraftAnswer }; answer: { success: boolean } };
  'POST /ai/gen/template-kit': { body: KitPick; answer: KitPickAnswer };
}

/** Changes of pages, and elements for them, that are being made. */
export interface PageJobRoutes {
  'GET /ai/page-edit-inline/:job': { answer: InlineEditJobState };
  'GET /ai/element-create/:job': { answer: ElementJobState };
}

/** What the service is told, and answers with nothing. */
export interface AiRecordRoutes {
  'POST /ai/activity-log': {
    body: {
      kind: string;
      source: string;
      entryType: string;
      prompt: string;
      workspaceId?: string;
      context?: Record<string, unknown>;
    };
    answer: unknown;
  };
  /** An edit has landed in a page. */
  'POST /ai/element-edit/capture': {
    body: { filePath: string; callId: string; instruction?: string; materialIds?: string[]; locale?: string };
    answer: unknown;
  };
  'POST /ai/intake/cancel': { body: { createSessionId: string }; answer: unknown };
}

/** Help for the fields in which people ask Vyr. */
export interface PromptRoutes {
  'GET /ai/config': { answer: { promptRecording: boolean } };
  'POST /ai/prompt-suggestions': { body: { elementSummary?: string }; answer: { suggestions: string[] } };
  /** What would follow the text; empty for nothing. */
  'POST /ai/prompt-suggestions/complete': {
    body: { surface: string; text: string };
    answer: { suffix: string };
  };
}
