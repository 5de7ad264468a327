// Puts a finished element in the place of its placeholder, as one AI edit that can be undone.
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { PENDING_ID_ATTR } from '#shared/page/making/pending-block.ts';
import { createLogger } from '../../core/log/logger.ts';
import { pause } from '../../core/pause.ts';
import { drawnReply } from '../../page-copy/with-equations.ts';
import { type ElementMark, type ElementRun, type ElementRuns, tell } from './element-run.ts';

/** So long the person sees that it is done. */
export const LAND_DELAY_MS = 350;

const log = createLogger('element-create');

/**
 * Tells the page that it is done, waits, then replaces the placeholder under a lock. It doesn't
 * throw when the edit fails; callers read run.landed to learn whether it worked.
 */
export async function land(
  host: ElementRuns,
  run: ElementRun,
  markup: string,
  usesRuntime = false,
): Promise<void> {
  if (run.landed) return;
  // Set before the first wait, so that a second call for the same run returns at once and the edit
  // isn't made twice.
  run.landed = true;
  const { pendingId, jobId } = run;
  const short = jobId.slice(0, 8);
  tell(host, pendingId, { status: 'done', jobId });
  // The delay runs alongside the drawing: if that takes 500 ms, nothing is added to it.
  const [drawn] = await Promise.all([drawnReply(markup), pause(LAND_DELAY_MS)]);
  // Asked for only now, since the editor may have come or gone during the wait.
  const viewer = host.viewer();
  if (!viewer) {
    log.warn('[element-create] no editor to land in', short);
    // Lets a run that kept its html be landed by a later call.
    run.landed = false;
    return;
  }
  const sessionId = `element-create-${short}`;
  const selector = `[${PENDING_ID_ATTR}="${CSS.escape(pendingId)}"]`;
  // Tells the catch whether there is a lock to give back; if acquireLock itself failed, there is
  // none.
  let isHeld = false;
  try {
    await viewer.acquireLock(selector, sessionId);
    isHeld = true;
    viewer.applyEdit(selector, stampRoot(drawn, run.ele), sessionId);
    viewer.finalizeAIEdit(sessionId);
    host.sendToFrame('element-create:landed', { pendingId, usesRuntime });
  } catch (error) {
    log.error('[element-create] landing failed', String(error).slice(0, 160));
    if (isHeld) {
      viewer.cancelAIEdit(sessionId);
      viewer.releaseLock(sessionId);
    }
    run.landed = false;
    tell(host, pendingId, { status: 'failed', error: 'failed' });
  }
}

/** Marks the first element that can be seen with the id of its placeholder. */
export function stampRoot(markup: string, mark: ElementMark | undefined): string {
  // Only data- attributes are allowed as marks, so a mark can't set a handler or a style.
  if (!mark?.id || !/^data-[\w-]+$/.test(mark.attr)) return markup;
  const template = inertTemplate(markup);
  const root = [...template.content.children].find((el) => !el.matches('style, script, link, meta'));
  // With nothing but styles, scripts or text at the top, there is nothing to mark.
  if (!root) return markup;
  root.setAttribute(mark.attr, mark.id);
  return template.innerHTML;
}
