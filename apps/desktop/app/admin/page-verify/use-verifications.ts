// What the section shows: the figures of a week, and the jobs. Both are asked for together, and again while somebody looks.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { VerifyJobList, VerifySummary } from '#shared/service/admin/page-verify.ts';
import { errText } from '../../core/service/network-error.ts';
import { adminFetch } from '../requests/admin-fetch.ts';
import { type JobList, NO_JOBS, withNewest, withOlder } from './job-list.ts';

const VERIFY = '/api/v1/sys-admin/page-verify';
const JOBS_A_PAGE = 25;
const AGAIN_MS = 10_000;
/** A request that hangs would end the asking. */
const GIVES_UP_MS = 15_000;

interface Shown {
  summary: VerifySummary | null;
  list: JobList;
  /** Whose list that is. */
  status: string;
  /** When it came. */
  at: number | null;
  error: string | null;
}

const NOTHING: Shown = { summary: null, list: NO_JOBS, status: '', at: null, error: null };

/** `status` is empty for all jobs. */
export function useVerifications(status: string) {
  const [shown, setShown] = useState<Shown>(NOTHING);
  const [isReadingOlder, setReadingOlder] = useState(false);
  // A ref, so that requests begun in an earlier render compare themselves with the present status
  // and count, not with those of their own render.
  const asked = useRef({ status, isOpen: true, newest: 0, underWay: 0 });
  asked.current.status = status;

  /** Never rejects. An answer that a newer one has overtaken changes nothing. */
  const load = useCallback(async (): Promise<void> => {
    // The number is taken before asking. If requests 4 and 5 overlap, 4 finds `newest` at 5 and is
    // dropped, whichever comes first.
    const question = ++asked.current.newest;
    asked.current.underWay += 1;
    const isStill = (): boolean =>
      asked.current.isOpen && asked.current.newest === question && asked.current.status === status;
    try {
      // Both or neither: if one fails or is refused, the figures and jobs already shown stay, and
      // only the error is added.
      const [summary, jobs] = await Promise.all([
        adminFetch(`${VERIFY}/summary?days=7`, giveUpInTime()),
        adminFetch(`${VERIFY}/jobs?${queryFor(status)}`, giveUpInTime()),
      ]);
      const refused = [summary, jobs].find(({ ok }) => !ok);
      if (refused) throw new Error(`HTTP ${refused.status}`);
      const [figures, answer] = [(await summary.json()) as VerifySummary, (await jobs.json()) as VerifyJobList];
      if (isStill())
        setShown((now) => ({
          summary: figures,
          list: withNewest(now.status === status ? now.list : NO_JOBS, answer),
          status,
          at: Date.now(),
          error: null,
        }));
    } catch (failure) {
      if (isStill()) setShown((now) => ({ ...now, error: errText(failure, 'No answer') }));
    }
    // Counted down after failures too. Left above 0, it would keep the timer from asking again.
    asked.current.underWay -= 1;
  }, [status]);

  // A new status makes a new load, so this effect starts over: the old timer goes, and the new
  // list is asked for at once.
  useEffect(() => {
    const { current } = asked;
    current.isOpen = true;
    void load();
    // A slow answer isn't overtaken for ever.
    const timer = setInterval(() => document.hidden || current.underWay > 0 || void load(), AGAIN_MS);
    return () => {
      clearInterval(timer);
      current.isOpen = false;
    };
  }, [load]);

  const { summary, at, error } = shown;
  // Until the first answer for a new status, the old list is hidden. The summary isn't filtered by
  // status, so it stays.
  const list = shown.status === status ? shown.list : NO_JOBS;

  async function loadOlder(): Promise<void> {
    if (isReadingOlder || !list.cursor) return;
    setReadingOlder(true);
    try {
      const query = queryFor(status);
      query.set('cursor', list.cursor);
      const answer = await adminFetch(`${VERIFY}/jobs?${query}`, giveUpInTime());
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      const older = (await answer.json()) as VerifyJobList;
      // The status may have changed while this was under way; the older jobs then belong to
      // another list and are dropped.
      setShown((now) => (now.status === status ? { ...now, list: withOlder(now.list, older) } : now));
    } catch (failure) {
      setShown((now) => ({ ...now, error: errText(failure, 'No answer') }));
    }
    setReadingOlder(false);
  }

  return {
    summary,
    list,
    load,
    loadOlder,
    isReadingOlder,
    live: {
      error,
      refresh: () => void load(),
      // Worked out when read, so the age goes on growing between answers without a new state.
      get ageMs() {
        return at === null ? null : Date.now() - at;
      },
    },
  };
}

/**
 * A function, since the time runs from the making of the signal: a shared one would be spent after
 * 15 seconds and fail later requests.
 */
const giveUpInTime = () => ({ signal: AbortSignal.timeout(GIVES_UP_MS) });

const queryFor = (status: string): URLSearchParams =>
  new URLSearchParams({ limit: String(JOBS_A_PAGE), ...(status && { status }) });
