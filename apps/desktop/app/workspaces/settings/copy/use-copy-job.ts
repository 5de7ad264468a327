// Follows a copy until it has ended. One that is still on its way is found again when the dialog opens anew.
import { useEffect, useRef, useState } from 'react';
import type { CopyJob } from '#shared/service/workspace-admin.ts';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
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
  const route = `/workspaces/${encodeURIComponent(workspaceId)}/clone`;
  const [jobId, setJobId] = useState(() => readResume(workspaceId));
  const [job, setJob] = useState<CopyJob | null>(null);
  const done = useRef(onDone);
  done.current = onDone;
  const forget = (): void => {
    writeResume(workspaceId, '');
    setJobId('');
    setJob(null);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: one job is followed by one loop.
  useEffect(() => {
    if (!jobId) return;
    const began = Date.now();
    let timer: ReturnType<typeof setTimeout>;
    let isFollowed = true;
    const look = async (): Promise<void> => {
      try {
        const next = await apiFetch<CopyJob>('GET', `${route}/${encodeURIComponent(jobId)}`, undefined, {
          silent: true,
        });
        if (!isFollowed) return;
        setJob(next);
        if (isSettled(next)) {
          writeResume(workspaceId, '');
          if (next.view === 'done') done.current(next);
          return;
        }
      } catch (error) {
        if (!isFollowed) return;
        // The service doesn't know it any more.
        if (error instanceof ApiError && error.status === 404) return forget();
      }
      timer = setTimeout(look, pollDelay(Date.now() - began));
    };
    void look();
    return () => {
      isFollowed = false;
      clearTimeout(timer);
    };
  }, [jobId]);

  return {
    jobId,
    job,
    forget,
    async start(folders) {
      const started = await apiFetch<CopyJob>('POST', route, { folders }, { noRetry: true });
      writeResume(workspaceId, started.id);
      setJob(started);
      setJobId(started.id);
    },
  };
}
