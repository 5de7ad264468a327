// The thread that seals one stream for another thread, which has the way it goes to itself.
import { answerAsks, giving } from '../../threads/asked-thread.ts';
import { sealHere } from '../sending/seal-here.ts';
import type { Sealing, Unsealed } from '../sending/send-out.ts';

type Part = Uint8Array<ArrayBuffer>;

export interface SealingTasks {
  begin: { task: Unsealed; result: null };
  /** Is given parts that have gone, whose memory serves again. Behind the last part come the digests. */
  next: { task: readonly Part[]; result: { part: Part } | { digests: string[] } };
}

let sealing: Sealing;
let parts: AsyncGenerator<Part>;

answerAsks<SealingTasks>({
  async begin(stream) {
    sealing = sealHere(stream);
    parts = sealing.read();
    return null;
  },
  async next(gone) {
    for (const part of gone) sealing.reuse(part);
    const { done, value: part } = await parts.next();
    return done ? { digests: sealing.digests } : giving({ part }, [part.buffer]);
  },
});
