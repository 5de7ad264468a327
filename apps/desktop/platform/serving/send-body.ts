// Sends what a web answer holds over Node's HTTP. Node's own bridge between the two takes longer than all else of a small answer,
// and a window asks for hundreds of them.
import type { ServerResponse } from 'node:http';

/**
 * Settles when all has been handed to the system, or nobody is there any more to take it: then the body is cancelled. Breaks the
 * connection, and rejects, when the body can't be read to its end.
 */
export async function sendBody(body: ReadableStream<Uint8Array>, outgoing: ServerResponse): Promise<void> {
  // Who asked may have left before there was an answer, and some answers never end.
  if (outgoing.destroyed) return body.cancel();
  const reader = body.getReader();
  const closed = new Promise<void>((resolve) => outgoing.once('close', resolve));
  void closed.then(() => reader.cancel()).catch(() => {});
  try {
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      if (!outgoing.write(piece.value) && !outgoing.destroyed) await drained(outgoing);
    }
  } catch (error) {
    outgoing.destroy();
    throw error;
  }
  if (outgoing.destroyed) return;
  outgoing.end();
  await closed;
}

/** A body of these pieces. A web answer keeps a copy of bytes, which takes megabytes; a stream it hands on as it is. */
export function uncopied(pieces: readonly Uint8Array[]): ReadableStream<Uint8Array<ArrayBuffer>> {
  return new ReadableStream({
    start(controller) {
      for (const piece of pieces) controller.enqueue(piece as Uint8Array<ArrayBuffer>);
      controller.close();
    },
  });
}

function drained(outgoing: ServerResponse): Promise<void> {
  return new Promise((resolve) => {
    const done = (): void => {
      outgoing.off('drain', done);
      outgoing.off('close', done);
      resolve();
    };
    outgoing.on('drain', done);
    outgoing.on('close', done);
  });
}
