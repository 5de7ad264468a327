// Words that people type beside the page, into a field of the shell. They go into the page when the typing pauses, every few
// seconds while it doesn't, and before the page is saved or left.
import { holdWriting } from './writing-flush.ts';

export interface HeldWords {
  /** More was typed. */
  typed(): void;
  /** Hands over at once. */
  handOver(): void;
  /** Hands over, and holds no more. */
  end(): void;
}

/** A crash takes no more than this of somebody who types on and on. */
const LONGEST_MS = 5000;

/** `write` is also called when there is nothing new. */
export function holdWords(write: () => void, pauseMs: number): HeldWords {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let since = 0;
  const handOver = () => {
    clearTimeout(timer);
    timer = undefined;
    write();
  };
  const stop = holdWriting(handOver);
  return {
    typed() {
      if (timer === undefined) since = Date.now();
      clearTimeout(timer);
      timer = setTimeout(handOver, Math.min(pauseMs, since + LONGEST_MS - Date.now()));
    },
    handOver,
    end() {
      handOver();
      stop();
    },
  };
}
