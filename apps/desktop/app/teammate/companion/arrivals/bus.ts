// How far each file on its way has come: those who receive it tell, and its row hears, also when it is drawn later.
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { ArrivalPaint } from '../../hosts/teammate-host.ts';

/** The times are those of `performance.now()`. */
export type ArrivalEvent = { at: number } /** `type` is the media type. */ & (
  | { is: 'header'; type: string; entries: number; kind: string }
  | { is: 'paint'; paint: ArrivalPaint }
  | { is: 'verified'; timings?: ReceivedFile['timings'] }
  | { is: 'failed' }
);

const ENDED_MS = 30_000;

interface Target {
  last?: ArrivalEvent;
  /** Forgets how it ended. */
  timer?: ReturnType<typeof setTimeout>;
  hearers: Set<(event: ArrivalEvent) => void>;
}

const targets = new Map<string, Target>();

export function publishArrival(targetId: string, event: ArrivalEvent): void {
  const target = targets.get(targetId) ?? { hearers: new Set() };
  targets.set(targetId, target);
  target.last = event;
  clearTimeout(target.timer);
  if (event.is === 'verified' || event.is === 'failed') {
    target.timer = setTimeout(() => {
      delete target.last;
      dropEmpty(targetId, target);
    }, ENDED_MS);
  }
  for (const hear of [...target.hearers]) {
    try {
      hear(event);
    } catch {
      // The others still hear of it.
    }
  }
}

/** Hears of the last event at once, and of all others until the function that it answers is called. */
export function subscribeArrival(targetId: string, hear: (event: ArrivalEvent) => void): () => void {
  const target = targets.get(targetId) ?? { hearers: new Set() };
  targets.set(targetId, target);
  target.hearers.add(hear);
  if (target.last) hear(target.last);
  return () => {
    target.hearers.delete(hear);
    dropEmpty(targetId, target);
  };
}

export function resetArrivalBus(): void {
  for (const target of targets.values()) {
    clearTimeout(target.timer);
    delete target.last;
  }
  for (const [id, target] of targets) dropEmpty(id, target);
}

function dropEmpty(id: string, target: Target): void {
  if (!target.last && target.hearers.size === 0 && targets.get(id) === target) targets.delete(id);
}
