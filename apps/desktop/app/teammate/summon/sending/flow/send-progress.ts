// What has become of each file of a set that was sent.
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';

type Stage = OwnSendStatus['stage'];

interface Counts {
  sent: number;
  failed: number;
  stopped: number;
}

export interface SendProgress extends Counts {
  /** The ref of each request. */
  ids: ReadonlyMap<string, string>;
  /** The last that was heard of each. */
  stage: ReadonlyMap<string, { stage: Stage; reason?: string }>;
  /** How many have failed for each reason. */
  why: ReadonlyMap<string, number>;
  /** The names of those in a team whom a file hasn't reached, by the request. */
  missed: ReadonlyMap<string, readonly string[]>;
  /** Raised by each change. */
  v: number;
  /** The name to which the set goes. */
  to: string;
}

export interface ProgressView extends Counts {
  to: string;
  n: number;
  going: number;
  done: boolean;
  /** The reason of most failures. */
  why?: string;
  /** Of a team: whom not every file has reached. */
  missed: string[];
  /** The refs that may be sent again. */
  retry: string[];
}

/** It was sent, but never reached the other side. */
export const NOT_LANDED = 'not-landed';
const ENDS: ReadonlySet<Stage> = new Set(['sent', 'failed', 'stopped']);

export function newProgress(to: string, ids: ReadonlyMap<string, string>): SendProgress {
  return { ids, to, stage: new Map(), why: new Map(), missed: new Map(), sent: 0, failed: 0, stopped: 0, v: 0 };
}

/** As if it had never been made. */
export function withoutRequest(progress: SendProgress, id: string): SendProgress {
  return { ...progress, ids: new Map([...progress.ids].filter(([one]) => one !== id)) };
}

/** Moves one request in or out of a stage. Only stages that end it are counted. */
export function count(
  counts: Counts,
  why: Map<string, number>,
  stage: Stage,
  reason: string | undefined,
  by: 1 | -1,
): void {
  if (stage !== 'sent' && stage !== 'failed' && stage !== 'stopped') return;
  counts[stage] += by;
  if (stage !== 'failed') return;
  const key = reason ?? 'failed';
  const left = (why.get(key) ?? 0) + by;
  if (left > 0) why.set(key, left);
  else why.delete(key);
}

/** The same one, where the news is none. */
export function onStatus(
  progress: SendProgress,
  { clientRequestId: id, stage, reason, missed = [] }: OwnSendStatus,
): SendProgress {
  if (!progress.ids.has(id)) return progress;
  const last = progress.stage.get(id);
  const isOver = last !== undefined && ENDS.has(last.stage);
  const isLate = last?.stage === 'sent' && stage === 'failed' && reason === NOT_LANDED;
  if (isOver && stage !== 'sent' && !isLate) return progress;
  if (last?.stage === stage && last.reason === reason) return progress;
  const { sent, failed, stopped } = progress;
  const counts = { sent, failed, stopped };
  const why = new Map(progress.why);
  if (last) count(counts, why, last.stage, last.reason, -1);
  count(counts, why, stage, reason, 1);
  const stages = new Map(progress.stage).set(id, { stage, ...(reason !== undefined && { reason }) });
  const lost = new Map(progress.missed).set(id, missed);
  return { ...progress, ...counts, why, missed: lost, stage: stages, v: progress.v + 1 };
}

/** Those of which nothing final was heard. */
export function underWay({ ids, stage }: SendProgress): { id: string; stage: Stage | undefined }[] {
  return [...ids.keys()].flatMap((id) => {
    const last = stage.get(id)?.stage;
    return last && ENDS.has(last) ? [] : [{ id, stage: last }];
  });
}

export function viewOf(progress: SendProgress): ProgressView {
  const { ids, stage, why, missed, to, sent, failed, stopped } = progress;
  const n = ids.size;
  const going = n - sent - failed - stopped;
  const done = going === 0 && n > 0;
  const most = Math.max(0, ...why.values());
  const [reason] = [...why].find(([, times]) => times === most) ?? [];
  const again = [...stage].filter(([, one]) => one.stage === 'failed').map(([id]) => ids.get(id)!);
  return {
    to,
    n,
    sent,
    failed,
    stopped,
    going,
    done,
    ...(reason !== undefined && { why: reason }),
    missed: [...new Set([...missed.values()].flat())],
    retry: done ? [...new Set(again)] : [],
  };
}
