// Runs one suggestion on the model: it ends as soon as the answer is whole, or has taken longer than a person waits.

import type { SuggestionRead } from '../../page-writing/suggestions/read-suggestion.ts';
import { type AnswerSchema, gbnfLiteral } from '../grammar/builder.ts';
import { planHealing } from '../grammar/healing.ts';
import { schemaToGbnfAfter, schemaValueGbnf } from '../grammar/opened-answer.ts';
import { OBJECT_OPEN } from '../jobs/answer-shape.ts';
import { type JobResult, runJob } from '../jobs/run-job.ts';
import type { JobDone, PooledSession, SessionManaging } from '../sessions/session-types.ts';

export const JSON_OPEN = OBJECT_OPEN;
const CLOSING_TAG = '</suggestion>';
const MOST_FORM_TOKENS = 6;
const SENTENCE_END = /[.!?。！？](?:\s|$)/;

type Manager = Pick<SessionManaging, 'generate' | 'cancel' | 'toolResult'>;

export interface WriterJob {
  rev: { stable: number; window: number };
  maxTokens: number;
  temperature?: number;
  schema?: object;
  /** A word that the person has begun, and that the text has to begin with. */
  typed?: string;
  /** The answer's beginning, which the model goes on from. */
  prefill: string;
  stop?: readonly string[];
  /** From the first text on. */
  deadlineMs: number;
  read: (answer: string) => SuggestionRead;
  /** What can be shown of an answer that isn't whole. */
  partialOf: (reading: SuggestionRead) => string;
}

export interface WrittenSuggestion {
  /** The answer with its beginning; empty when the model wrote nothing. */
  raw: string;
  reading: SuggestionRead;
  /** It ended before it was whole: it took too long, or its room was used up. */
  cut: boolean;
  failed: boolean;
  tooLarge: boolean;
  /** Nothing when the model didn't take the job. */
  done?: JobDone;
  rejected?: string;
  firstPartialMs: number | null;
  firstSentenceMs: number | null;
}

export async function writeSuggestion(
  manager: Manager,
  session: PooledSession,
  job: WriterJob,
  onPartial: (text: string) => void,
  signal: AbortSignal,
): Promise<WrittenSuggestion> {
  const { rev, maxTokens, temperature, schema, prefill, stop, deadlineMs, read, partialOf } = job;
  const grammar = schema && wordGrammar(schema as AnswerSchema, prefill, job.typed);
  const began = performance.now();
  const since = () => performance.now() - began;
  let written = '';
  let reading: SuggestionRead = { text: '', done: false };
  let shown = '';
  let firstPartialMs: number | null = null;
  let firstSentenceMs: number | null = null;
  let deadline: NodeJS.Timeout | undefined;
  const ended = await runJob(
    manager,
    session,
    { rev, task: '', maxTokens, temperature, ...(grammar ? { grammar } : { schema }), prefill, stop },
    (piece, cancel) => {
      deadline ??= setTimeout(cancel, deadlineMs);
      written += piece;
      reading = read(prefill + written);
      if (reading.done || reading.form === 'none') {
        // The grammar ends an answer by itself.
        if (!schema) cancel();
        return;
      }
      const text = partialOf(reading);
      if (!text || text === shown) return;
      shown = text;
      firstPartialMs ??= since();
      if (SENTENCE_END.test(text)) firstSentenceMs ??= since();
      onPartial(text);
    },
    signal,
    () => {
      written = '';
    },
  );
  clearTimeout(deadline);
  const outcome = outcomeOf(ended);
  const { done } = outcome;
  const hitStop = done?.status === 'ok' && !done.cut && done.usage.writeTokens < maxTokens;
  if (hitStop && stop?.length && !reading.done) reading = read(prefill + written + CLOSING_TAG);
  return {
    raw: written && prefill + written,
    reading,
    cut: !reading.done && (done?.status !== 'ok' || done.cut === true),
    ...outcome,
    firstPartialMs,
    firstSentenceMs,
  };
}

/** A model that is free to begin anew seldom finishes the word that stands there. */
function wordGrammar(schema: AnswerSchema, prefill: string, typed = ''): string | undefined {
  const healed = /"text":"$/.test(prefill)
    ? planHealing(prefill, JSON.stringify(typed).slice(1, -1))
    : undefined;
  const rest = healed && schemaToGbnfAfter(schema, healed.prefill);
  return rest?.replace(/^root ::= /m, `root ::= ${gbnfLiteral(healed!.literal)} `);
}

function outcomeOf(ended: JobResult): Pick<WrittenSuggestion, 'failed' | 'tooLarge' | 'done' | 'rejected'> {
  if ('rejected' in ended)
    return { failed: true, tooLarge: ended.rejected === 'too_large', rejected: ended.rejected };
  return { failed: ended.status === 'error', tooLarge: ended.error === 'too_large', done: ended };
}

/**
 * Lets the model choose the answer's form alone, and gives the beginning up to the text: what the grammar forces is read in
 * one go, not written letter by letter. Null: the page is too long for the model.
 */
export async function formFirst(
  manager: Manager,
  session: PooledSession,
  { schema, rev, temperature }: { schema: object; rev: WriterJob['rev']; temperature?: number },
  signal: AbortSignal,
): Promise<string | null> {
  const second = Object.keys((schema as AnswerSchema).properties ?? {})[1];
  const grammar = schemaValueGbnf(schema as AnswerSchema, JSON_OPEN);
  if (!grammar || !second) return JSON_OPEN;
  let form = '';
  const ended = await runJob(
    manager,
    session,
    { rev, task: '', maxTokens: MOST_FORM_TOKENS, temperature, prefill: JSON_OPEN, grammar },
    (piece) => {
      form += piece;
    },
    signal,
    () => {
      form = '';
    },
  );
  const { tooLarge, done } = outcomeOf(ended);
  if (tooLarge) return null;
  if (done?.status !== 'ok' || !/^[a-z-]+$/.test(form)) return JSON_OPEN;
  return `${JSON_OPEN}${form}",${JSON.stringify(second)}:"`;
}
