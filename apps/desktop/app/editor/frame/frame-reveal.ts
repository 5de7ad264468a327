// A new frame is built behind the ones that it replaces, and takes their place once its page is styled: the person
// never looks at a blank or bare page in between.
import { createLogger } from '../../core/log/logger.ts';

/** A page whose styles never come is shown all the same. */
export const REVEAL_AFTER_MS = 4000;

const log = createLogger('preview');

export interface FrameReveal {
  /** Shows the frame once its page and fonts are ready. Call it whenever that may have changed. */
  tryRevealStyled(): void;
  revealNow(why: string): void;
  /** The pane shows something else now. */
  moveOn(): void;
}

/** `shown` runs once, when the frame can be seen. */
export function createFrameReveal(frame: HTMLIFrameElement, shown: () => void): FrameReveal {
  let over = false;
  frame.style.visibility = 'hidden';
  const fallback = setTimeout(() => reveal.revealNow('timeout'), REVEAL_AFTER_MS);

  const end = () => {
    over = true;
    clearTimeout(fallback);
  };
  const reveal: FrameReveal = {
    tryRevealStyled() {
      if (over || !docStyled(frame)) return;
      const fonts = reachableDocument(frame)?.fonts;
      if (fonts?.status !== 'loading') return reveal.revealNow('styled');
      fonts.ready.then(
        () => reveal.revealNow('styled+fonts'),
        () => reveal.revealNow('styled+font-err'),
      );
    },
    revealNow(why) {
      if (over) return;
      end();
      frame.style.visibility = '';
      if (log.isEnabled('debug')) log.debug('[preview-reveal] shown', why);
      shown();
    },
    moveOn: end,
  };
  return reveal;
}

/** True once the frame's page has its styles. A page on an origin of its own cannot be looked into and counts as styled. */
export function docStyled(frame: HTMLIFrameElement): boolean {
  try {
    const doc = reachableDocument(frame);
    if (!doc) return true;
    const address = doc.location.href;
    if (doc.readyState === 'loading' || !address.includes('/api/v1/preview/')) return false;
    const links = doc.querySelectorAll<HTMLLinkElement>('link[rel~="stylesheet" i]');
    return [...links].every((link) => link.disabled || link.sheet !== null);
  } catch {
    return true;
  }
}

/** The frame's document, where the shell may look into it. */
export function reachableDocument(frame: HTMLIFrameElement): Document | null {
  try {
    return frame.contentDocument;
  } catch {
    return null;
  }
}
