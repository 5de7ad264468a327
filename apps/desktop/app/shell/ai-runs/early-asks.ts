// What the open page asks of Vyr before the code that answers it is here. A page begins to follow what is being made for it as
// soon as it stands, and asks only once.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { onFrameReport, takeFrameReport } from '../../editor/reports/frame-reports.ts';

/**
 * All that `page-ai.tsx` alone hears, and "ai-target": without what was selected meanwhile, Vyr's bar would offer to change the
 * whole page.
 */
const ASKS = [
  'element-create:request',
  'element-create:follow',
  'element-create:stop',
  'element-create:unavailable',
  'ai-target',
  'ai-target:run',
  'image-regen-request',
  'autocomplete:off',
  'editor-ai:event',
] as const satisfies (keyof FrameToHost)[];

let held: { channel: string; payload: unknown }[] | null = null;
let isAnswered = false;

/** For one opening of a page, until the function that it answers is called. */
export function holdEarlyAsks(): () => void {
  if (isAnswered) return () => {};
  const mine: typeof held = [];
  held = mine;
  const ends = ASKS.map((channel) =>
    onFrameReport(channel, (payload: unknown) => {
      if (held === mine) mine.push({ channel, payload });
    }),
  );
  return () => {
    for (const end of ends) end();
    if (held === mine) held = null;
  };
}

/** From now on somebody listens, who is told what was asked so far. */
export function answerEarlyAsks(): () => void {
  isAnswered = true;
  const asks = held ?? [];
  held = null;
  for (const { channel, payload } of asks) takeFrameReport(channel, payload);
  return () => {
    isAnswered = false;
  };
}
