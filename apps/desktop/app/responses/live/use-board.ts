// Keeps the live answers in step with what arrives. The count is asked for every few seconds; everything else is read when it
// has changed, and now and then because a mark may have.
import { useCallback, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { readRegularly } from '../../core/service/follow-job.ts';
import { gathered } from '../../core/service/gathered.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { SUBMISSION_NEW_EVENT } from '../../core/window-events.ts';
import { askAnswers } from '../screen/ask-answers.ts';
import { responsesBase } from '../screen/scope.ts';
import { type LiveQuestion, type NamesByAnswer, namesByAnswer, questionsFrom } from './questions.ts';
import { arrivedIds, type FeedItem, feedFrom, type LiveRow } from './read-answers.ts';

export const COUNT_EVERY_MS = 3000;
export const FULL_EVERY_MS = 30_000;
export const ARRIVED_MS = 2800;
/** What is told of at once: a whole class may answer together. */
const HEARD_EVERY_MS = 1000;
/** As many rows as one answer of the service holds. */
const MOST_ROWS = 500;

export interface Board {
  /** Two forms of a page may each have a "q1": each form brings its own names. */
  questions: BoardQuestion[];
  feed: FeedItem[];
  total: number;
  pageName: string;
  published: boolean;
  publicUrl: string | null;
}

export interface BoardQuestion extends LiveQuestion {
  /** On the whole board. */
  key: string;
  /** Of a page with several. */
  formName: string | null;
  names: ReadonlyMap<string, readonly string[]>;
}

export interface LiveBoard {
  /** Null before the first read. */
  board: Board | null;
  /** What has just come. */
  arrived: ReadonlySet<string>;
  hasFailed: boolean;
}

const NOBODY: ReadonlySet<string> = new Set();
const log = createLogger('LiveAnswers');

export function useBoard(pageId: string | null): LiveBoard {
  const [board, setBoard] = useState<Board | null>(null);
  const [arrived, setArrived] = useState(NOBODY);
  const [hasFailed, setFailed] = useState(false);
  const last = useRef<{ count: string; at: number; feed: FeedItem[] | null }>({ count: '', at: 0, feed: null });
  const running = useRef<AbortController | null>(null);

  /** Of several reads at once, the newest counts. */
  const look = useCallback(async () => {
    if (!pageId) return;
    running.current?.abort();
    const stop = new AbortController();
    running.current = stop;
    const base = responsesBase({ type: 'page', id: pageId });
    try {
      const { total, includeTest } = await countOf(base, stop.signal);
      const count = `${total} ${includeTest}`;
      const isDue = Date.now() - last.current.at >= FULL_EVERY_MS;
      if (count !== last.current.count || isDue) {
        const next = await readBoard(base, { total, includeTest }, stop.signal);
        if (stop.signal.aborted) return;
        const news = arrivedIds(last.current.feed, next.feed);
        last.current = { count, at: Date.now(), feed: next.feed };
        setBoard(next);
        if (news.length > 0) setArrived(new Set(news));
      }
      if (!stop.signal.aborted) setFailed(false);
    } catch (error) {
      if (stop.signal.aborted) return;
      log.warn('[live] read failed', { page: pageId.slice(0, 8), status: statusOf(error) });
      setFailed(true);
    }
  }, [pageId]);

  useEffect(() => {
    if (!pageId) return;
    // Each look ends the one before: in a rush of answers none would come to its end.
    const looking = gathered(look, HEARD_EVERY_MS);
    const hear = (event: Event): void => {
      if (shouldRefetch((event as CustomEvent).detail, pageId)) looking.wish();
    };
    window.addEventListener(SUBMISSION_NEW_EVENT, hear);
    const stopReading = readRegularly(look, COUNT_EVERY_MS);
    return () => {
      looking.end();
      window.removeEventListener(SUBMISSION_NEW_EVENT, hear);
      stopReading();
      running.current?.abort();
    };
  }, [pageId, look]);

  useEffect(() => {
    if (arrived.size === 0) return;
    const timer = setTimeout(() => setArrived(NOBODY), ARRIVED_MS);
    return () => clearTimeout(timer);
  }, [arrived]);
  return { board, arrived, hasFailed };
}

/** An answer that doesn't say where it belongs may belong here. */
export function shouldRefetch(submission: unknown, pageId: string): boolean {
  const { pageId: answered } = (submission ?? {}) as { pageId?: unknown };
  return !answered || answered === pageId;
}

const ONCE = { credentials: 'include', silent: true, noRetry: true } as const;

interface Count {
  total: number;
  /** What the teacher tried counts as long as there is nothing else. */
  includeTest: boolean;
}

async function countOf(base: string, signal: AbortSignal): Promise<Count> {
  const ask = (includeTest: boolean) =>
    askAnswers(base, 'GET /', {}, { query: `includeTest=${includeTest}&limit=1`, signal, ...ONCE });
  const { total } = await ask(false);
  return total > 0 ? { total, includeTest: false } : { total: (await ask(true)).total, includeTest: true };
}

async function readBoard(base: string, { total, includeTest }: Count, signal: AbortSignal): Promise<Board> {
  const facts = await askAnswers(base, 'GET /forms', {}, { query: 'includeTest=true', signal, ...ONCE });
  const forms = (facts.forms ?? []).filter(({ count }) => count > 0);
  const read = await Promise.all(
    forms.map(async ({ formId, name }) => {
      const about = `datasetId=${encodeURIComponent(formId)}&includeTest=${includeTest}`;
      const [analytics, list] = await Promise.all([
        askAnswers(base, 'GET /analytics', {}, { query: about, signal, ...ONCE }),
        askAnswers(base, 'GET /', {}, { query: `${about}&limit=${MOST_ROWS}`, signal, ...ONCE }),
      ]);
      const rows = (list.submissions ?? []) as LiveRow[];
      const questions = questionsFrom(analytics, rows);
      const names: NamesByAnswer = namesByAnswer(rows, questions);
      return {
        rows,
        questions: questions.map((question) => ({
          ...question,
          key: `${formId} ${question.id}`,
          formName: forms.length > 1 ? name : null,
          names: names.get(question.id) ?? new Map(),
        })),
      };
    }),
  );
  return {
    questions: read.flatMap(({ questions }) => questions),
    feed: feedFrom(read.flatMap(({ rows }) => rows)),
    total,
    pageName: facts.pageName ?? '',
    published: facts.published === true,
    publicUrl: facts.publicUrl || null,
  };
}
