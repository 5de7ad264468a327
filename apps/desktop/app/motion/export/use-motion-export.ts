// The export of one explainer, for a screen: an unfinished one is followed again as soon as the screen opens.
import { useCallback, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { type ExportView, IDLE } from './export-view.ts';
import { type ExportChoice, keptExport, runExport } from './run-export.ts';

export interface MotionExport {
  view: ExportView;
  /** Of the run that was begun, or found again, last. */
  choice: ExportChoice | null;
  start(shape: string, captions: string): void;
  /** Also before the service has begun: the job ends as soon as there is one. */
  /** False when the request didn't get through: it can be pressed again. */
  stop(): Promise<boolean>;
  reset(): void;
}

const log = createLogger('motion-export');

export function useMotionExport(filePath: string | null): MotionExport {
  const [view, setView] = useState(IDLE);
  /** Null until the service has begun. */
  const [jobId, setJobId] = useState<string | null>(null);
  const [choice, setChoice] = useState<ExportChoice | null>(null);
  /** Only the latest run reaches the screen. */
  const latest = useRef(0);
  const stopping = useRef({ isWanted: false });

  const run = useCallback(
    (wanted: ExportChoice, resumeId?: string) => {
      if (!filePath) return;
      const token = ++latest.current;
      const own = { isWanted: false };
      stopping.current = own;
      setChoice(wanted);
      void runExport(filePath, wanted.shape, wanted.captions, {
        resumeId,
        isCancelled: () => token !== latest.current,
        onView(next, id) {
          if (id && own.isWanted) {
            own.isWanted = false;
            void stopExport(id);
          }
          if (token !== latest.current) return;
          setView(next);
          setJobId(id);
        },
      });
    },
    [filePath],
  );

  useEffect(() => {
    const kept = filePath && keptExport(filePath);
    if (kept) {
      const { id, ...wanted } = kept;
      log.info('resuming', id.slice(0, 8));
      run(wanted, id);
    }
    return () => void latest.current++;
  }, [filePath, run]);

  return {
    view,
    choice,
    start: (shape, captions) => run({ shape, captions }),
    async stop() {
      if (jobId) return stopExport(jobId);
      stopping.current.isWanted = true;
      return true;
    },
    reset() {
      latest.current++;
      setView(IDLE);
      setJobId(null);
    },
  };
}

/** What becomes of the job is told by its readings. False when the request didn't get through. */
export async function stopExport(id: string): Promise<boolean> {
  const given = { body: {}, noRetry: true, credentials: 'include' } as const;
  try {
    await ask('POST /motion/exports/:id/cancel', { id }, given);
    return true;
  } catch (error) {
    log.warn('stop request failed — the row decides', statusOf(error));
    return false;
  }
}
