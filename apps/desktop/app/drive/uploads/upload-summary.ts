// How far a number of uploads have come, in the figures that people are shown.

import { useSyncExternalStore } from 'react';
import { subscribeToUploads, type UploadJob, uploadChanges, uploadJobs } from './upload-jobs.ts';

export interface UploadSummary {
  total: number;
  done: number;
  /** 0 to 100, by size. */
  percent: number;
  /** What is being sent, or waits for the connection. */
  current?: UploadJob;
  /** What the person can try again. */
  failed: UploadJob[];
  stopped: UploadJob[];
  isOver: boolean;
}

/** Every file also counts for a little of its own, so that many small ones show progress. */
const WEIGHT_OF_A_FILE = 50_000;

export function summaryOf(jobs: readonly UploadJob[]): UploadSummary {
  const summary: UploadSummary = {
    total: jobs.length,
    done: 0,
    percent: 0,
    failed: [],
    stopped: [],
    isOver: true,
  };
  let [weight, sent] = [0, 0];
  for (const job of jobs) {
    const { status } = job;
    if (status === 'complete') summary.done++;
    else if (status === 'error') summary.failed.push(job);
    else if (status === 'stopped') summary.stopped.push(job);
    else {
      summary.isOver = false;
      if (status !== 'pending') summary.current = job;
    }
    weight += job.file.size + WEIGHT_OF_A_FILE;
    sent += ((job.file.size + WEIGHT_OF_A_FILE) * job.progress) / 100;
  }
  if (weight > 0) summary.percent = Math.floor((sent / weight) * 100);
  return summary;
}

/** Every upload of this window; the screen follows a few times a second, however many small files there are. */
export function useUploads(): readonly UploadJob[] {
  useSyncExternalStore(followUploads, uploadChanges);
  return uploadJobs();
}

const FOLLOWS_MS = 100;

function followUploads(hear: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = subscribeToUploads(() => {
    timer ??= setTimeout(() => {
      timer = undefined;
      hear();
    }, FOLLOWS_MS);
  });
  return () => {
    clearTimeout(timer);
    end();
  };
}
