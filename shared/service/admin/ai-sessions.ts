// What the service has written down of the AI's work at a page: a session, and its steps by their numbers.
import { flyHash } from '../../text/content-hash.ts';

export interface AiSession {
  id: string;
  /** Of its first call. */
  callId?: string;
  /** "RUNNING", "DONE", "FAILED", "CANCELLED", or another word. */
  status: string;
  pagePath?: string;
  /** Where the app opens the page. */
  editorPath?: string;
  startedAt: string;
}

export interface AiStep {
  seq: number;
  ts?: string;
  type: string;
  status?: string;
  durationMs?: number;
  tokens?: { input?: number; output?: number; cache?: number };
  input?: unknown;
  output?: unknown;
  error?: string;
  meta?: unknown;
}

export interface AiSessionRow extends AiSession {
  person: string;
}

export interface AiSessionList {
  /** The newest first. */
  sessions: AiSessionRow[];
}

export interface AiSessionDetail {
  session: AiSession;
  steps: AiStep[];
}

/** The session of a run. Sessions are named by hexadecimal digits alone, which not every run's own name is. */
export function sessionIdOf(runId: string): string {
  return /^[\da-f-]{6,64}$/i.test(runId) ? runId : flyHash(runId);
}
