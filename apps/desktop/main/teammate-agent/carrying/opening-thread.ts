// The thread that opens one stream for another thread, which has the way it comes to itself.
import type { FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import { answerAsks } from '../../threads/asked-thread.ts';
import { openHere } from '../receiving/open-here.ts';
import type { Opening, Sealed } from '../receiving/take-in.ts';

export interface OpeningTasks {
  begin: { task: Sealed; result: null };
  take: { task: readonly Uint8Array[]; result: null };
  prove: { task: null; result: FrameReadResult };
  end: { task: null; result: null };
}

let opening: Opening;

answerAsks<OpeningTasks>({
  async begin(stream) {
    opening = openHere(stream);
    return null;
  },
  async take(pieces) {
    await opening.take(pieces);
    return null;
  },
  prove: () => opening.prove(),
  async end() {
    await opening.end();
    return null;
  },
});
