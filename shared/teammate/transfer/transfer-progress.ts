// How far a file has gone, told a few times a second.
import type { TransferProgress } from '../records/host-event.ts';

export interface ProgressTeller {
  /** Of the bytes that the service has taken. */
  add(bytes: number): void;
  /** Told at once; otherwise it may wait for the next one. */
  tell(phase: TransferProgress['phase'], isNews: boolean): void;
}

const EVERY_MS = 250;
/** The rate is that of so long a time. */
const RATE_MS = 5000;

export function progressTeller(
  about: Pick<TransferProgress, 'targetId' | 'deliveryId' | 'bytesTotal'>,
  hear: (progress: TransferProgress) => void,
): ProgressTeller {
  const samples: { at: number; bytes: number }[] = [];
  let bytesDone = 0;
  let toldAt = Number.NEGATIVE_INFINITY;

  return {
    add(bytes) {
      bytesDone += bytes;
    },
    tell(phase, isNews) {
      const now = Date.now();
      if (!isNews && now - toldAt < EVERY_MS) return;
      toldAt = now;
      samples.push({ at: now, bytes: bytesDone });
      while (samples.length > 2 && now - samples[0]!.at > RATE_MS) samples.shift();
      const [first] = samples;
      const elapsed = now - first!.at;
      const rate = elapsed > 0 ? ((bytesDone - first!.bytes) * 1000) / elapsed : 0;
      hear({
        ...about,
        phase,
        bytesDone,
        rateBps: Math.round(rate),
        etaSeconds: rate > 0 ? Math.ceil((about.bytesTotal - bytesDone) / rate) : null,
        resumable: true,
      });
    },
  };
}
