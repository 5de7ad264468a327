// The thread that brings one long stream to the service, or fetches one, beside the program's own work. Another one seals or
// opens it meanwhile.
import type { MessagePort } from 'node:worker_threads';
import type { FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import { createAgentLogger } from '#shared/teammate/agent-log.ts';
import type { TransferProgress } from '#shared/teammate/records/host-event.ts';
import { answerAsks, askOver } from '../../threads/asked-thread.ts';
import { fetchParts, type WantedParts } from '../receiving/fetch-parts.ts';
import { type Sealed, takeIn } from '../receiving/take-in.ts';
import { type Outgoing, sendOut } from '../sending/send-out.ts';
import { type FetchBytes, fetchWith } from '../service-access.ts';
import { openApart, sealApart } from './apart.ts';

export interface Incoming extends Sealed {
  wanted: WantedParts;
}

export interface CarryingTasks {
  send: { task: Outgoing & Line; result: string[] };
  receive: { task: Incoming & Line; result: FrameReadResult };
}

/** The way to the service. The port leads to the program, which answers `LineTasks`. */
export interface Line {
  origin: string;
  port: MessagePort;
}

export interface LineTasks {
  headers: { task: null; result: Record<string, string> };
  signedOut: { task: null; result: null };
  progress: { task: TransferProgress; result: null };
}

/** The program may be busy, and many parts go in a second. */
const FRESH_MS = 5000;

function lineOf({ origin, port }: Line) {
  const { ask } = askOver<LineTasks>(port);
  let known: Promise<Record<string, string>>;
  let knownAt = Number.NEGATIVE_INFINITY;
  const fetchBytes: FetchBytes = fetchWith({
    origin,
    headers() {
      if (performance.now() - knownAt > FRESH_MS) {
        knownAt = performance.now();
        known = ask('headers', null);
      }
      return known;
    },
    onSignedOut: () => void ask('signedOut', null),
  });
  return { fetchBytes, onProgress: (progress: TransferProgress) => void ask('progress', progress) };
}

answerAsks<CarryingTasks>({
  send(task) {
    const { fetchBytes, onProgress } = lineOf(task);
    return sendOut(task, { fetchRaw: fetchBytes, onProgress, log: createAgentLogger() }, sealApart);
  },
  receive: (task) => takeIn(fetchParts(lineOf(task).fetchBytes, task.wanted), openApart(task)),
});
