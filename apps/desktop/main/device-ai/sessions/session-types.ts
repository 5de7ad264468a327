// How tasks work with the text engine: a session keeps what they set, and writes one answer at a time.

export type SessionRole = 'suggest' | 'classify' | 'create' | 'chat' | 'edit';
export type SessionPriority = 'fg' | 'bg';
export type Segment = 'stable' | 'window';

export interface GenerateOptions {
  /** The revisions that the task has set. */
  rev: { stable: number; window: number };
  task: string;
  maxTokens: number;
  temperature?: number;
  /** A JSON schema for the answer. */
  schema?: object;
  tools?: readonly ToolDescription[];
  /** GBNF, for a job with neither. */
  grammar?: string;
  /** The answer's own beginning. What is written comes without it. */
  prefill?: string;
  stop?: readonly string[];
}

export interface ToolDescription {
  name: string;
  description: string;
  /** A JSON schema. */
  parameters: object;
}

export interface ToolCall {
  callId: string;
  name: string;
  args: Record<string, unknown>;
}

export type ToolResult = { content: string } | { ok: false; error: string };

export interface JobDone {
  status: 'ok' | 'error' | 'cancelled';
  error?: string;
  usage: {
    readTokens: number;
    cachedTokens: number;
    writeTokens: number;
    /** From the asking to the first text. */
    firstReleaseMs?: number;
    totalMs: number;
  };
  /** An earlier stable text was read. */
  staleStable: boolean;
  /** The answer ended at `maxTokens`. */
  cut?: boolean;
}

export interface JobEvents {
  token(text: string): void;
  /** All that came so far was no answer: the model was thinking aloud. What counts follows. */
  retract?(): void;
  toolCall(call: ToolCall): void;
  done(done: JobDone): void;
}

export type Rejection = { rejected: 'busy' | 'stale_rev' | 'too_large' };

export interface SessionManaging {
  open(wanted: {
    role: SessionRole;
    priority: SessionPriority;
    workspaceId: string;
    docId: string;
    variant?: string;
  }): Promise<string | Rejection>;
  setContext(sessionId: string, segment: { seg: Segment; text: string; rev: number }): void;
  generate(sessionId: string, options: GenerateOptions, events: JobEvents): string | Rejection;
  fork(sessionId: string): Promise<string | Rejection>;
  close(sessionId: string): void;
  evict(sessionId: string): void;
  cancel(jobId: string): void;
  toolResult(jobId: string, callId: string, result: ToolResult): void;
  runningJobs(): number;
  countTokens(text: string): Promise<number>;
  /** Whether the model's template knows tool calls. Without them, `tools` are of no use. */
  canCallTools(): Promise<boolean>;
  dispose(): void;
}

/** A session that tasks borrow from the pool. */
export interface PooledSession {
  id: string;
  stable: { rev: number };
  window: { rev: number };
  busy: boolean;
  claimedAt?: number;
  cancelRunning?: () => void;
}

export interface SessionPooling {
  /** Nothing when no session can be had now. `key` tells whose it is: one for each page. */
  get(wanted: {
    role: SessionRole;
    variant: string;
    key: string;
    priority: SessionPriority;
    owner: number;
  }): Promise<PooledSession | undefined>;
  /** Gives the new revision. */
  set(session: PooledSession, seg: Segment, text: string): number;
  unclaim(session: PooledSession): void;
  forget(): void;
}
