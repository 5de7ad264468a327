// One page of a file that is about to be sent, with a bar over each number that its copy hides.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import type { Translate } from '../../core/words/translate.ts';
import { drawPage } from '../pdf/draw-page.ts';
import type { BlackoutBar } from './plan-blackout.ts';

export interface PageViewProps {
  pdf: PDFDocumentProxy;
  /** From 1. */
  n: number;
  /** Width by height. */
  aspect: number;
  count: number;
  /** The page's place in the order in which things appear. */
  place: number;
  t: Translate;
  bars: readonly BlackoutBar[];
  /** The ids of all bars, in that order. */
  order: readonly string[];
  /** The keys of values that stay readable. */
  kept: ReadonlySet<string>;
  onToggle(key: string): void;
}

/**
 * Serves both as the article's maximum width and as the width that the page is drawn at.
 */
const WIDTH = 560;
const MOST_PIXEL_RATIO = 2;
const log = createLogger('blackout');

export function PageView({
  pdf,
  n,
  aspect,
  count,
  place,
  t,
  bars,
  order,
  kept,
  onToggle,
}: PageViewProps): ReactNode {
  const canvas = useDrawn(pdf, n);
  return (
    <article
      className="tb-page"
      style={{ aspectRatio: aspect, maxWidth: WIDTH, '--k': place } as CSSProperties}
      data-testid={`teammate-blackout-page-${n}`}
    >
      <canvas ref={canvas} role="img" aria-label={t('teammate.blackout.page', { n, count })} />
      {bars.flatMap(({ id, kind, key, boxes }) =>
        boxes.map((box, at) => {
          // Looked up by value and not by bar, so one click changes all bars with the same key, on
          // other pages too.
          const isKept = kept.has(key);
          const told = { kind: t(`teammate.blackout.kind.${kind}`) };
          const label = isKept ? t('teammate.blackout.hideAgain', told) : t('teammate.blackout.keep', told);
          // Shares become percentages, 0.25 giving 25%, so the bars stay in place when the article
          // is narrower than WIDTH.
          const [left, top, width, height] = box.map((share) => `${share * 100}%`);
          // A bar can have several boxes, so the React key joins its id with the box's position.
          // All its boxes get the same `--k`, from the place of the id in `order`.
          return (
            <button
              key={`${id} ${at}`}
              type="button"
              className={isKept ? 'tb-bar kept' : 'tb-bar'}
              aria-pressed={!isKept}
              aria-label={label}
              title={label}
              data-testid="teammate-blackout-bar"
              data-kind={kind}
              style={{ left, top, width, height, '--k': order.indexOf(id) } as CSSProperties}
              onClick={() => onToggle(key)}
            />
          );
        }),
      )}
      <span className="tb-number" aria-hidden="true">
        {n}
      </span>
    </article>
  );
}

/** Draws the page when it first comes near the view, once for each document. */
function useDrawn(pdf: PDFDocumentProxy, n: number) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // Holds the document and not a flag, so that a new `pdf` is drawn again. As a ref it can change
  // without another render.
  const drawn = useRef<PDFDocumentProxy>(null);
  const isNear = useIsNear(canvas);
  useEffect(() => {
    if (!isNear || drawn.current === pdf) return;
    // Marked before the drawing ends: a reader who scrolls away and back meanwhile would otherwise
    // start a second drawing on the same canvas.
    drawn.current = pdf;
    const ratio = Math.min(window.devicePixelRatio || 1, MOST_PIXEL_RATIO);
    drawPage(pdf, n, canvas.current!, { width: WIDTH }, ratio, { withForms: true }).catch((error: Error) => {
      // After a failure the page may be tried again when it next comes near. If another document
      // has taken its place by then, that one's mark must stay.
      if (drawn.current === pdf) drawn.current = null;
      log.warn('page not drawn', { page: n, error: error.name });
    });
  }, [pdf, n, isNear]);
  return canvas;
}

function useIsNear(element: { current: HTMLElement | null }): boolean {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const root = element.current!.closest('.tb-pages');
    // Several changes can arrive in one call, and the last is the current one. The margin adds the
    // root's own height above and below, so drawing starts before the page is in sight. Without a
    // `.tb-pages` ancestor the root is null, which means the browser's viewport.
    const sight = new IntersectionObserver((seen) => setIsNear(seen.at(-1)!.isIntersecting), {
      root,
      rootMargin: '100% 0px',
    });
    sight.observe(element.current!);
    return () => sight.disconnect();
  }, [element]);
  return isNear;
}
