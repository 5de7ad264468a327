// Each letter searches one's own files, and only the answer to the newest one is shown. Refined answers follow by themselves.
import { useCallback, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineResult, MineSearchOptions } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { afterPaint } from './after-paint.ts';
import { MineSeq } from './keystrokes.ts';
import { latMark, latMerge, latOf, latPaint } from './latency.ts';
import { extras, type ShownMine, settleMine } from './settle-answer.ts';

export interface MineSearch {
  /** What is on the screen; null while there is nothing to search for. */
  mine: ShownMine | null;
  /** The newest search has failed: nothing is known, not even that there is nothing. */
  isFailed: boolean;
  /** An empty text ends the search. */
  search(query: string, how?: { typed?: boolean }): void;
  /** Whether all rows are shown, or only the sure ones. */
  expand(more: boolean): void;
}

/** An answer without rows may be followed by one with some: until then, what was there stays. */
const HOLD_MS = 300;
const SURFACE = 'summon';
const log = createLogger('summon');

/** `options` are asked for with each search, `noteFailure` writes a failure into the log. */
export function useMineSearch(
  host: Pick<TeammateHost, 'mine' | 'subscribe'>,
  options: (query: string) => MineSearchOptions | undefined = noOptions,
  noteFailure: (code: string, len: number) => void = logFailure,
): MineSearch {
  const [mine, setMine] = useState<ShownMine | null>(null);
  const [isFailed, setFailed] = useState(false);
  const [keystrokes] = useState(() => new MineSeq());
  const sent = useRef<{ seq: number; q: string } | null>(null);
  /** Its first answer may come after the better one. */
  const refined = useRef(-1);
  const waiting = useRef({ cancel: () => {}, hold: 0 as unknown as ReturnType<typeof setTimeout> });
  const latest = useRef({ options, noteFailure });
  latest.current = { options, noteFailure };

  const put = useCallback((answer: MineResult): void => {
    const { seq, stage, rows, complete, ms } = answer;
    const q = sent.current?.seq === seq ? sent.current.q : '';
    const more = extras(answer);
    const lat = latOf(SURFACE, seq);
    setFailed(false);
    setMine((now) =>
      settleMine(now, { q, seq, stage, complete, ms, ...more, ...(lat && { lat }), all: rows, rows }),
    );
    latPaint(SURFACE, seq, stage === 'refined' ? 'r.' : '');
  }, []);

  useEffect(
    () =>
      host.subscribe((event) => {
        if (event.type !== 'mine-results') return;
        const { result } = event;
        latMark(SURFACE, result.seq, 'r.recv');
        latMerge(SURFACE, result.seq, result.lat, 'r.a.');
        if (!keystrokes.accept(result)) return;
        latMark(SURFACE, result.seq, 'r.state');
        clearTimeout(waiting.current.hold);
        refined.current = result.seq;
        put({ ...result, stage: 'refined' });
      }),
    [host, keystrokes, put],
  );
  useEffect(
    () => () => {
      waiting.current.cancel();
      clearTimeout(waiting.current.hold);
    },
    [],
  );

  const search = useCallback(
    (q: string, { typed = false } = {}): void => {
      const { mine: own } = host;
      waiting.current.cancel();
      clearTimeout(waiting.current.hold);
      if (!q || !own) {
        keystrokes.clear();
        setMine(null);
        setFailed(false);
        return;
      }
      const seq = keystrokes.next(performance.now());
      sent.current = { seq, q };
      latMark(SURFACE, seq, 'key');
      const ask = async (): Promise<void> => {
        latMark(SURFACE, seq, 'sent');
        const how = { ...latest.current.options(q), ...(typed && { typed }) };
        try {
          const answer = await own.search(q, seq, how);
          latMark(SURFACE, seq, 'recv');
          latMerge(SURFACE, seq, answer.lat, 'a.');
          if (!keystrokes.accept(answer) || refined.current === seq) return;
          if (answer.rows.length > 0 || answer.complete) put(answer);
          else waiting.current.hold = setTimeout(() => put(answer), HOLD_MS);
        } catch (error) {
          latest.current.noteFailure(errCode(error), q.length);
          if (seq === keystrokes.latest) setFailed(true);
        }
      };
      waiting.current.cancel = afterPaint(() => void ask());
    },
    [host, keystrokes, put],
  );
  const expand = useCallback((more: boolean) => setMine((now) => now && settleMine({ ...now, more }, now)), []);
  return { mine, isFailed, search, expand };
}

const noOptions = () => undefined;
const logFailure = (code: string, len: number) => log.warn('[summon] search failed', { code, len });
