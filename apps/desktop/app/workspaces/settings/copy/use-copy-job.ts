// Follows a copy until it has ended. One that is still on its way is found again when the dialog opens anew.

import { useState } from 'react';
import type { CopyJob } from '#shared/service/workspace-admin.ts';
import { ask } from '../../../core/service/ask.ts';
import { useJob } from '../../../core/service/follow-job.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { isSettled, pollDelay, readResume, writeResume } from './copy-job.ts';

export interface FollowedCopy {
  /** Empty while no copy is followed. */
  jobId: string;
  /** Null until it has been read. */
  job: CopyJob | null;
  start(folders: readonly string[]): Promise<void>;
  /** Offers a new copy. */
  forget(): void;
}

export function useCopyJob(workspaceId: string, onDone: (job: CopyJob) => void): FollowedCopy {
  const [jobId, setJobId] = useState(() => readResume(workspaceId));
  const [job, setJob] = useState<CopyJob | null>(null);
  const forget = (): void => {
    writeResume(workspaceId, '');
    setJobId('');
    setJob(null);
  };

  useJob(jobId || null, {
    everyMs: ({ ageMs }) => pollDelay(ageMs),
    ask: () =>
      ask('GET /workspaces/:workspace/clone/:job', { workspace: workspaceId, job: jobId }, { silent: true }),
    hear(next) {
      setJob(next);
      if (!isSettled(next)) return undefined;
      writeResume(workspaceId, '');
      if (next.view === 'done') onDone(next);
      return true;
    },
    missed(failure) {
      // The service doesn't know it any more.
      if (statusOf(failure) !== 404) return undefined;
      forget();
      return true;
    },
  });

  return {
    jobId,
    job,
    forget,
    async start(folders) {
      const given = { body: { folders }, noRetry: true };
      const started = await ask('POST /workspaces/:workspace/clone', { workspace: workspaceId }, given);
      writeResume(workspaceId, started.id);
      setJob(started);
      setJobId(started.id);
    },
  };
}
