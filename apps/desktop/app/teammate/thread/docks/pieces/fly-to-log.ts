// What is sent flies up to the thread's rows, where it will stand.
import { fly } from '../../rows/motion/fly.ts';

const FROM_RIGHT = 360;
const FROM_BOTTOM = 64;

export async function flyToLog(source: Element | null | undefined, scale?: number): Promise<void> {
  const log = source?.closest('[data-testid="teammate-thread"]')?.querySelector('[role="log"]');
  if (!log) return;
  const { right, bottom } = log.getBoundingClientRect();
  await fly(source, { x: right - FROM_RIGHT, y: bottom - FROM_BOTTOM, ...(scale && { scale }) });
}
