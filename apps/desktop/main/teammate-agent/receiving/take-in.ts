// Takes in a sealed stream as it comes. Whoever opens it may be another thread: no cipher is loaded here.
import type { FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';

export interface Sealed {
  key: Uint8Array;
  /** The folder. */
  place: string;
}

export interface Opening {
  /** What comes next, in arrays with their memory to themselves. It is done with one before it gets another. */
  take(pieces: readonly Uint8Array[]): Promise<void>;
  /** Fails unless the whole stream has come. */
  prove(): Promise<FrameReadResult>;
  end(): Promise<void>;
}

/** Fails unless the whole stream is proven. */
export async function takeIn(
  parts: AsyncIterable<readonly Uint8Array[]>,
  opening: Opening,
): Promise<FrameReadResult> {
  let taking = Promise.resolve();
  try {
    for await (const part of parts) {
      await taking;
      taking = opening.take(part);
      // Heard when the next one is here.
      taking.catch(() => {});
    }
    await taking;
    return await opening.prove();
  } finally {
    await taking.catch(() => {});
    await opening.end();
  }
}
