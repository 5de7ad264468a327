// Asks the open page's frame something, and waits for its answer.
import type { FrameChannel, FrameToHost } from '#shared/frame/frame-channels.ts';
import { onFrameReport } from './frame-reports.ts';

interface Expected<C extends FrameChannel> {
  channel: C;
  /** A page that is busy longer has no answer. */
  withinMs: number;
  /** Others may have asked, too. */
  isOurs?(answer: FrameToHost[C]): boolean;
}

/** Null without an answer. */
export function frameAnswer<C extends FrameChannel>(
  ask: () => void,
  { channel, withinMs, isOurs = () => true }: Expected<C>,
): Promise<FrameToHost[C] | null> {
  return new Promise((resolve) => {
    const settle = (answer: FrameToHost[C] | null) => {
      clearTimeout(timer);
      end();
      resolve(answer);
    };
    const timer = setTimeout(settle, withinMs, null);
    const end = onFrameReport(channel, (answer) => isOurs(answer) && settle(answer));
    ask();
  });
}
