// Where the shell can reach into the document frame, it makes sure that a collaborator's page arrives there: a moment
// after the page was sent, it puts the body in itself if no runtime is there to do it. In every other host this finds no
// document and does nothing.
import { FRAME_APPLIED_SEQ_KEY, HOST_APPLIED_SEQ_KEY } from '#shared/frame/report-stamp.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { createLogger } from '../../core/log/logger.ts';
import { type BodySwapOutcome, swapBody } from './body-swap.ts';

export interface RemoteBodyFallback {
  /** Only the last page scheduled within the delay is put in. */
  schedule(frame: HTMLIFrameElement, html: string, seq?: number): void;
  cancel(): void;
}

export function createRemoteBodyFallback(delay = 150): RemoteBodyFallback {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    schedule(frame, html, seq) {
      clearTimeout(timer);
      timer = setTimeout(() => run(frame, html, seq), delay);
    },
    cancel: () => clearTimeout(timer),
  };
}

const log = createLogger('collab');

type FrameWindow = Window & {
  [HOST_APPLIED_SEQ_KEY]?: number;
  [FRAME_APPLIED_SEQ_KEY]?: number;
  __veskaruneHydrateCards?: unknown;
};

function run(frame: HTMLIFrameElement, html: string, seq: number | undefined): void {
  try {
    const target = frame.contentWindow as FrameWindow | null;
    // On a busy machine the page may still be on its way to the runtime, which alone can keep what is being typed.
    if (hasRuntime(frame)) return;
    const top = scrollTopOf(target);
    const outcome = apply(frame, html);
    if (log.isEnabled('debug')) log.debug('[collab-apply] host fallback', outcome, html.length);
    if (outcome !== 'no-document' && typeof seq === 'number') noteApplied(target, seq);
    if (outcome === 'swapped' && target) requestAnimationFrame(() => settle(target, top));
  } catch (error) {
    log.warn('[collab-apply] host fallback could not apply', (error as Error).message);
  }
}

function hasRuntime({ contentDocument, contentWindow }: HTMLIFrameElement): boolean {
  return contentDocument !== null && (contentWindow as FrameWindow)[FRAME_APPLIED_SEQ_KEY] !== undefined;
}

function apply({ contentDocument }: HTMLIFrameElement, html: string): BodySwapOutcome {
  return contentDocument ? readParsedHtml(html, (next) => swapBody(contentDocument, next)) : 'no-document';
}

function scrollTopOf(target: FrameWindow | null): number {
  try {
    return target?.scrollY ?? 0;
  } catch {
    return 0;
  }
}

function noteApplied(target: FrameWindow | null, seq: number): void {
  try {
    if (target) target[HOST_APPLIED_SEQ_KEY] = seq;
  } catch {
    // The frame counts the document as unseen until its own next report.
  }
}

/** Once the new body is laid out. */
function settle(target: FrameWindow, top: number): void {
  try {
    target.scrollTo(0, top);
  } catch {
    // It stays where it is.
  }
  try {
    const hydrate = target.__veskaruneHydrateCards;
    if (typeof hydrate === 'function') hydrate();
  } catch (error) {
    log.warn('[collab-apply] card re-hydrate after the host swap failed', (error as Error).message);
  }
}
