// Counts how the editor's AI aids are used: shown, taken, turned off. How many, never who, and no word of a page.
import {
  censusKey,
  censusOf,
  EDITOR_AI_CENSUS_MAX_ROWS,
  type EditorAiCensusRow,
  gateEditorAiProps,
} from '#shared/telemetry/editor-ai.ts';
import { getAuthToken, hasSessionHint } from '../session/auth-token.ts';
import { createCountBuffer } from './count-buffer.ts';
import { flushOnHide, postCounts } from './event-census.ts';

export interface CensusOptions {
  signedIn(): boolean;
  /** Answers whether the batch is done with. */
  send(body: string, keepalive: boolean): Promise<boolean>;
  setTimer(run: () => void, ms: number): unknown;
  clearTimer(timer: unknown): void;
}

export function createCensusBuffer({ signedIn, ...sending }: CensusOptions) {
  const buffer = createCountBuffer<EditorAiCensusRow>(
    { tag: 'editor-ai-census', keyOf: censusKey, maxRows: EDITOR_AI_CENSUS_MAX_ROWS },
    { canSend: signedIn, ...sending },
  );
  return {
    count: (props: Record<string, unknown>) => buffer.add(censusOf(props)),
    flush: (keepalive: boolean) => buffer.flush(keepalive),
    pending: () => buffer.pending(),
  };
}

/** What happened to an offer of the editor's AI; only known words of it count. */
export function trackEditorAi(props: Record<string, unknown>): void {
  theBuffer().count(gateEditorAiProps(props));
}

let census: ReturnType<typeof createCensusBuffer> | undefined;

function theBuffer(): ReturnType<typeof createCensusBuffer> {
  if (census) return census;
  const made = createCensusBuffer({
    signedIn: () => getAuthToken() !== null || hasSessionHint(),
    send: (body, keepalive) => postCounts('/editor-ai/counts', body, keepalive),
    setTimer: (run, ms) => setTimeout(run, ms),
    clearTimer: (timer) => clearTimeout(timer as number),
  });
  flushOnHide((keepalive) => void made.flush(keepalive));
  census = made;
  return made;
}
