// Follows a page that was given to a class, while somebody looks at it.

import { useCallback, useEffect, useRef, useState } from 'react';
import type { Assignment, StudentProgress } from '#shared/service/classes.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { readRegularly } from '../../core/service/follow-job.ts';
import { errText } from '../../core/service/network-error.ts';

export interface AssignmentLiveOptions {
  everyMs: number;
  /** Read how far each student is, too. */
  withProgress?: boolean;
  /** Shown before the first read. */
  initial?: Assignment | null;
}

export interface AssignmentLive {
  assignment: Assignment | null;
  /** Null before it has been read. */
  progress: StudentProgress[] | null;
  /** The last read has failed; what is shown is older. */
  hasFailed: boolean;
  refresh(): Promise<void>;
  setAssignment(assignment: Assignment): void;
}

const log = createLogger('GiveToClass');

export function useAssignmentLive(
  id: string | null | undefined,
  { everyMs, withProgress = false, initial = null }: AssignmentLiveOptions,
): AssignmentLive {
  const [assignment, setAssignment] = useState(initial);
  const [progress, setProgress] = useState<StudentProgress[] | null>(null);
  const [hasFailed, setFailed] = useState(false);
  // Written on each render, so a read that is under way can see the latest id and withProgress.
  // Reading withProgress from here also keeps refresh the same function when it changes, so the
  // regular reading isn't started anew.
  const wanted = useRef({ id, withProgress });
  wanted.current = { id, withProgress };

  const refresh = useCallback(async () => {
    if (!id) return;
    const here = { assignment: id };
    const quietly = { silent: true };
    try {
      // Both answers are awaited before either is shown, and a failure of one leaves both as they
      // were. Without progress the second is null, which keeps the students read earlier.
      const [now, students] = await Promise.all([
        ask('GET /assignments/:assignment', here, quietly),
        wanted.current.withProgress ? ask('GET /assignments/:assignment/progress', here, quietly) : null,
      ]);
      // An answer for an assignment that has been left meanwhile is dropped; the failure below is
      // held to the same check.
      if (wanted.current.id !== id) return;
      setAssignment(now);
      if (students) setProgress(students);
      setFailed(false);
    } catch (error) {
      const reason = errText(error, 'no reason given').slice(0, 100);
      log.warn('[assign-live] read failed', { id: id.slice(0, 8), reason });
      if (wanted.current.id === id) setFailed(true);
    }
  }, [id]);

  useEffect(() => (id ? readRegularly(refresh, everyMs) : undefined), [id, refresh, everyMs]);
  // Turning progress on reads at once instead of waiting up to everyMs. The ref starts with the
  // first value, so mounting with progress on causes no extra read here.
  const hadProgress = useRef(withProgress);
  useEffect(() => {
    if (withProgress && !hadProgress.current) void refresh();
    hadProgress.current = withProgress;
  }, [withProgress, refresh]);
  return { assignment, progress, hasFailed, refresh, setAssignment };
}
