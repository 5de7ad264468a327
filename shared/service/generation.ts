// What the shell and the service tell each other about AI work: the request, the lines of its reply, and the marker by
// which a generation is found again after the window that began it has gone.

export interface AiRequest {
  callId: string;
  messages: { role: 'user'; content: string }[];
  context: AiContext;
}

/** What a request is about. Each call fills the fields that concern it. */
export interface AiContext {
  locale?: string;
  genTarget?: GenTarget;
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
}
