// Draws one page of a PDF as large as there is room for it, and lets it slide in from the side to which the person turned.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type RefObject, useEffect, useState } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../../core/log/logger.ts';

export interface PageDrawingOptions {
  pdf: PDFDocumentProxy | null;
  /** From 1. */
  page: number;
  /** Where the page lies, with its margins. */
  area: RefObject<HTMLElement | null>;
  canvas: RefObject<HTMLCanvasElement | null>;
  /** What slides, with everything that lies on the page. */
  frame: RefObject<HTMLElement | null>;
  /** Whither the person has turned; 0 once that is played. */
  turned: RefObject<-1 | 0 | 1>;
  deliveryId: string;
}

export interface PageDrawing {
  /** Null until the first page is drawn. */
  phase: 'ready' | 'failed' | null;
  /** The page that was drawn last. */
  drawn: number | null;
  /** How wide that page is on the screen. */
  width: number;
}

const log = createLogger('teammate');

const MOST_PIXEL_RATIO = 2;
const UNKNOWN_AREA = { width: 480, height: 600 };
const LEAST_BOX = { width: 120, height: 160 };
const SLIDE_PX = 28;
const SLIDE_MS = 320;

export function usePageDrawing(options: PageDrawingOptions): PageDrawing {
  const { pdf, page, area, canvas, frame, turned, deliveryId } = options;
  const [drawing, setDrawing] = useState<PageDrawing>({ phase: null, drawn: null, width: 0 });
  const room = useRoomChanges(area);

  // biome-ignore lint/correctness/useExhaustiveDependencies: in another room the page has another size.
  useEffect(() => {
    if (!pdf || !area.current) return;
    const box = boxIn(area.current);
    let isLeft = false;
    const draw = async (): Promise<void> => {
      const { drawPage } = await import('../../pdf/draw-page.ts');
      const sheet = document.createElement('canvas');
      const ratio = Math.min(window.devicePixelRatio || 1, MOST_PIXEL_RATIO);
      // What was filled in belongs to what was sent.
      const size = await drawPage(pdf, page, sheet, box, ratio, { withForms: true });
      if (!isLeft) {
        show(canvas.current!, sheet, size);
        setDrawing({ phase: 'ready', drawn: page, width: Math.round(size.width) });
        slideIn(frame.current!, turned.current);
        turned.current = 0;
      }
      sheet.width = 0;
    };
    draw().catch((error: Error) => {
      if (isLeft) return;
      const about = { delivery: deliveryId.slice(0, 8), page, message: String(error.message).slice(0, 120) };
      log.warn('[teammate-peek] page draw failed', about);
      setDrawing((now) => ({ ...now, phase: 'failed' }));
    });
    return () => {
      isLeft = true;
    };
  }, [pdf, page, room]);
  return drawing;
}

function boxIn(area: HTMLElement): { width: number; height: number } {
  const look = getComputedStyle(area);
  const sum = (...sides: string[]): number =>
    sides.reduce((all, side) => all + (Number.parseFloat(side) || 0), 0);
  const { width, height } = UNKNOWN_AREA;
  return {
    width: Math.max(LEAST_BOX.width, (area.clientWidth || width) - sum(look.paddingLeft, look.paddingRight)),
    height: Math.max(
      LEAST_BOX.height,
      (area.clientHeight || height) - sum(look.paddingTop, look.paddingBottom),
    ),
  };
}

/** In one step: a canvas that is still being drawn isn't seen. */
function show(
  canvas: HTMLCanvasElement,
  sheet: HTMLCanvasElement,
  size: { width: number; height: number },
): void {
  canvas.width = sheet.width;
  canvas.height = sheet.height;
  canvas.style.width = `${Math.round(size.width)}px`;
  canvas.style.height = `${Math.round(size.height)}px`;
  canvas.getContext('2d')?.drawImage(sheet, 0, 0);
}

function slideIn(frame: HTMLElement, direction: -1 | 0 | 1): void {
  if (direction === 0 || prefersReducedMotion() || typeof frame.animate !== 'function') return;
  frame.animate(
    [
      { transform: `translateX(${SLIDE_PX * direction}px)`, opacity: 0 },
      { transform: 'none', opacity: 1 },
    ],
    { duration: SLIDE_MS, easing: 'cubic-bezier(.22,1,.36,1)' },
  );
}

const ROOM_SETTLES_MS = 150;

/** Counts how often the area has got another size, as when a phone is turned. */
function useRoomChanges(area: RefObject<HTMLElement | null>): number {
  const [changes, setChanges] = useState(0);
  useEffect(() => {
    if (!area.current) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isFirst = true;
    const sight = new ResizeObserver(() => {
      clearTimeout(timer);
      // It tells of the size at the beginning, too.
      if (!isFirst) timer = setTimeout(() => setChanges((count) => count + 1), ROOM_SETTLES_MS);
      isFirst = false;
    });
    sight.observe(area.current);
    return () => {
      clearTimeout(timer);
      sight.disconnect();
    };
  }, [area]);
  return changes;
}
