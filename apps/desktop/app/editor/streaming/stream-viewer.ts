// Shows a growing page in a frame: every version is worked into the live document, new parts fade in, and the view
// follows them.
import { releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../core/log/logger.ts';
import { newestPaintedBlock, observeChanges } from './changed-blocks.ts';
import { followView } from './follow-view.ts';
import { forgetKeys, keySharedBlocks, mergeHead, morphStreamFrame, parseStreamFrame } from './frame-morph.ts';
import { keepRetriedMedia, watchMediaRetry } from './media-retry.ts';
import { blockFrameNavigation } from './navigation-block.ts';
import { schedulePaints } from './paint-schedule.ts';
import { createReveal } from './reveal.ts';
import { applySkeleton, clearSkeleton } from './skeleton.ts';

export interface WatchedPage {
  /** The newest text of the page; empty before the stream brings anything. */
  html: string;
  /** A page whose shape is shown until then. */
  seed: string | null;
  /** The address of the page's folder. */
  baseHref: string | null;
}

export interface StreamViewer {
  show(page: WatchedPage): void;
  /** For every time that the frame's document has loaded. */
  loaded(): void;
  stop(): void;
}

const log = createLogger('streaming-page');

export function createStreamViewer(frame: HTMLIFrameElement, onFirstPaint: () => void): StreamViewer {
  let page: WatchedPage = { html: '', seed: null, baseHref: null };
  let live: LivePage | null = null;
  const paints = schedulePaints((html) => live?.paint(html, page.baseHref) ?? false, onFirstPaint);

  return {
    show(next) {
      const hasNewSeed = next.seed !== page.seed;
      const hasNewText = next.html !== page.html;
      page = next;
      if (!live) return;
      if (hasNewText) paints.take(next.html);
      else if (hasNewSeed && next.seed && !next.html) live.showSeed(next.seed, next.baseHref, true);
    },
    loaded() {
      const following = live?.following ?? true;
      live?.stop();
      live = openLivePage(frame, following);
      if (!live) return;
      paints.startOver();
      if (page.seed) live.showSeed(page.seed, page.baseHref, !page.html);
      if (page.html) paints.take(page.html);
    },
    stop() {
      paints.stop();
      live?.stop();
      live = null;
    },
  };
}

interface LivePage {
  readonly following: boolean;
  /** False while the frame has no document. */
  paint(html: string, baseHref: string | null): boolean;
  showSeed(html: string, baseHref: string | null, takesShape: boolean): void;
  stop(): void;
}

function openLivePage(frame: HTMLIFrameElement, following: boolean): LivePage | null {
  const { contentDocument: doc, contentWindow: view } = frame;
  if (!doc || !view) return null;
  const lessMotion = prefersReducedMotion();
  const follower = followView(view, following, lessMotion);
  const changes = observeChanges(doc);
  const reveal = createReveal(lessMotion);
  const ends = [
    blockFrameNavigation(doc),
    watchMediaRetry(doc),
    follower.stop,
    changes.disconnect,
    reveal.finish,
  ];

  let showsSeed = false;
  let shownHtml = '';

  const change = (html: string, baseHref: string | null): Element[] => {
    const parsed = parseStreamFrame(html, baseHref);
    try {
      // The head comes first. What is on screen stays until there is something to put in its place.
      if (!hasContent(parsed.body) && hasContent(doc.body)) {
        mergeHead(doc.head, parsed.head);
        return [];
      }
      if (showsSeed) {
        reveal.finish();
        clearSkeleton(doc);
        showsSeed = false;
      }
      keepRetriedMedia(doc, parsed);
      if (shownHtml && html.startsWith(shownHtml)) forgetKeys(doc);
      else keySharedBlocks(doc, parsed);
      shownHtml = html;
      return morphStreamFrame(doc, parsed);
    } finally {
      releaseParsedDocument(parsed);
    }
  };

  return {
    get following() {
      return follower.following;
    },
    paint(html, baseHref) {
      if (frame.contentDocument !== doc) return false;
      // A reply of several files writes styles and scripts, too: the last page stays in view meanwhile.
      if (!html) return true;
      try {
        changes.takeChanged();
        // A page that is there whole from the start, to be changed, is shown from its top.
        const isFirst = !shownHtml;
        reveal.added(change(html, baseHref));
        const block = newestPaintedBlock(changes.takeChanged());
        if (block && !isFirst) follower.follow(block);
      } catch (error) {
        log.warn('[streaming-page] a version could not be shown', html.length, String(error).slice(0, 120));
      }
      return true;
    },
    showSeed(html, baseHref, takesShape) {
      try {
        change(html, baseHref);
        applySkeleton(doc);
        showsSeed = true;
        if (takesShape) reveal.wholePage(doc);
      } catch (error) {
        log.warn('[streaming-page] the seed could not be shown', html.length, String(error).slice(0, 120));
      }
    },
    stop() {
      for (const end of ends) end();
    },
  };
}

function hasContent(body: HTMLElement | null | undefined): boolean {
  return (
    !!body && (body.textContent.trim() !== '' || body.querySelector('*:not(script, style, link)') !== null)
  );
}
