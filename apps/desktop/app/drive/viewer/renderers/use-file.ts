// Opens the file that a body shows. Another path starts over, and a late answer for the old one is dropped.
import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { type FileProblem, problemOf } from '../file-problem.ts';

export type FileReading<Content> =
  { is: 'reading' } | { is: 'read'; content: Content } | { is: 'failed'; problem: FileProblem };

/** `leaving` is aborted when the file is no longer shown: time to give up what it holds. */
export type FileOpener<Content> = (path: string, leaving: AbortSignal) => Promise<Content>;

const log = createLogger('viewer');
const READING = { is: 'reading' } as const;

/** `tag` names the body in the log. */
export function useFile<Content>(path: string, tag: string, open: FileOpener<Content>): FileReading<Content> {
  const [reading, setReading] = useState<{ path: string; now: FileReading<Content> }>({ path, now: READING });
  useEffect(() => {
    const leaving = new AbortController();
    const show = (now: FileReading<Content>): void => {
      if (!leaving.signal.aborted) setReading({ path, now });
    };
    show(READING);
    open(path, leaving.signal).then(
      (content) => show({ is: 'read', content }),
      (error) => {
        if (!leaving.signal.aborted) log.warn(`[${tag}] load failed`, String(error).slice(0, 120));
        show({ is: 'failed', problem: problemOf(error) });
      },
    );
    return () => leaving.abort();
  }, [path, tag, open]);
  return reading.path === path ? reading.now : READING;
}
