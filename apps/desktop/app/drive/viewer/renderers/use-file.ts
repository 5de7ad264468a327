// Reads the file that a body shows. Another path starts over, and a late answer for the old one is dropped.
import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { type FileBytes, readBytes } from '../read-file.ts';

export type FileReading = { is: 'reading' } | { is: 'read'; file: FileBytes } | { is: 'failed' };

const log = createLogger('viewer');

/** `tag` names the body in the log; `most` bytes are read at the most. */
export function useFile(path: string, tag: string, most?: number): FileReading {
  const [reading, setReading] = useState<{ path: string; now: FileReading }>({ path, now: READING });
  useEffect(() => {
    const leaving = new AbortController();
    const show = (now: FileReading): void => {
      if (!leaving.signal.aborted) setReading({ path, now });
    };
    show(READING);
    readBytes(path, { signal: leaving.signal, most }).then(
      (file) => show({ is: 'read', file }),
      (error) => {
        if (!leaving.signal.aborted) log.warn(`[${tag}] load failed`, String(error).slice(0, 120));
        show({ is: 'failed' });
      },
    );
    return () => leaving.abort();
  }, [path, tag, most]);
  return reading.path === path ? reading.now : READING;
}

const READING: FileReading = { is: 'reading' };
