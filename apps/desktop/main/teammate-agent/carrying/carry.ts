// Carries streams to the service and from it. A long one has a thread of its own: the program does nothing for it but to say who
// it is, so that no size of file holds up whatever else it does. For a short one that isn't worth the thread's start.
import { MessageChannel } from 'node:worker_threads';
import type { FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import type { UploadLine } from '#shared/teammate/transfer/upload-parts.ts';
import { answerOver, startThread } from '../../threads/asked-thread.ts';
import { fetchParts } from '../receiving/fetch-parts.ts';
import { openHere } from '../receiving/open-here.ts';
import { takeIn } from '../receiving/take-in.ts';
import { sealHere } from '../sending/seal-here.ts';
import { type Outgoing, sendOut } from '../sending/send-out.ts';
import type { ServiceLine } from '../service-line.ts';
import type { CarryingTasks, Incoming, LineTasks } from './carrying-thread.ts';

export const LONG_BYTES = 32 * 1024 * 1024;

interface Way {
  service: ServiceLine;
  signal: AbortSignal;
}

/** Answers the files' digests. Fails as `uploadParts` does. */
export function carryToService(
  stream: Outgoing,
  { service, ...line }: Way & Pick<UploadLine, 'onProgress' | 'log'>,
): Promise<string[]> {
  return stream.bytesTotal < LONG_BYTES
    ? sendOut(stream, { ...line, fetchRaw: service.fetch }, sealHere)
    : apart('send', stream, { service, ...line });
}

/** Fails unless the whole stream is proven. */
export function carryFromService(
  stream: Incoming,
  { sizeBytes, ...way }: Way & { sizeBytes: number },
): Promise<FrameReadResult> {
  return sizeBytes < LONG_BYTES
    ? takeIn(fetchParts(way.service.fetch, stream.wanted, way.signal), openHere(stream))
    : apart('receive', stream, way);
}

async function apart<Kind extends keyof CarryingTasks>(
  kind: Kind,
  stream: Outgoing | Incoming,
  { service, signal, onProgress }: Way & Partial<Pick<UploadLine, 'onProgress'>>,
): Promise<CarryingTasks[Kind]['result']> {
  signal.throwIfAborted();
  const { port1, port2 } = new MessageChannel();
  const { origin, headers, onSignedOut } = service.access;
  answerOver<LineTasks>(port1, {
    headers,
    async signedOut() {
      onSignedOut();
      return null;
    },
    async progress(progress) {
      onProgress?.(progress);
      return null;
    },
  });
  const thread = startThread<CarryingTasks>(new URL('./carrying-thread.ts', import.meta.url));
  signal.addEventListener('abort', thread.end);
  try {
    const task = { ...stream, origin, port: port2 } as CarryingTasks[Kind]['task'];
    return await thread.ask(kind, task, [port2]);
  } catch (error) {
    signal.throwIfAborted();
    throw error;
  } finally {
    signal.removeEventListener('abort', thread.end);
    thread.end();
    port1.close();
  }
}
