// The drawn pages and thumbnails of one open PDF. Each is drawn once, and again only when it is wanted sharper than
// it is, or was given up to keep a long file from filling the memory.
import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist';
import type { Size } from '../use-room.ts';

export const THUMBNAIL_SCALE = 0.17;

/** "p" and the number for a page, "t" and the number for its thumbnail. */
export type DrawingKey = `${'p' | 't'}${number}`;

/** Phones refuse a larger canvas. */
const MOST_CANVAS_PIXELS = 16_000_000;
const MOST_KEPT_PIXELS = 64_000_000;

interface Drawing {
  scale: number;
  isWanted: boolean;
  /** What is shown; while a sharper one is drawn, still the one before. */
  canvas?: HTMLCanvasElement;
  task?: RenderTask;
}

export class PageDrawings {
  readonly #pdf: Pick<PDFDocumentProxy, 'getPage'>;
  readonly #mostPixels: number;
  /** The one that was wanted last comes last. */
  readonly #drawings = new Map<DrawingKey, Drawing>();

  constructor(pdf: Pick<PDFDocumentProxy, 'getPage'>, mostPixels = MOST_KEPT_PIXELS) {
    this.#pdf = pdf;
    this.#mostPixels = mostPixels;
  }

  /** Puts the page's canvas into `holder` once it is drawn. Fails when the page can't be drawn. */
  async draw(key: DrawingKey, holder: HTMLElement, scale: number): Promise<void> {
    const before = this.#drawings.get(key);
    const isSharp = before !== undefined && before.scale >= scale;
    const drawing: Drawing = isSharp ? before : { scale, isWanted: true, canvas: before?.canvas };
    drawing.isWanted = true;
    this.#drawings.delete(key);
    this.#drawings.set(key, drawing);
    if (isSharp) return;
    before?.task?.cancel();

    const isCurrent = (): boolean => this.#drawings.get(key) === drawing;
    try {
      const page = await this.#pdf.getPage(Number(key.slice(1)));
      if (!isCurrent()) return;
      const viewport = page.getViewport({ scale });
      const { canvas, ratio } = canvasFor(viewport);
      drawing.task = page.render({ canvas, viewport, transform: [ratio, 0, 0, ratio, 0, 0] });
      await drawing.task.promise;
      page.cleanup();
      if (!isCurrent()) return;
      canvas.dataset.rendered = '1';
      release(drawing.canvas);
      Object.assign(drawing, { canvas, task: undefined });
      holder.prepend(canvas);
      this.#makeRoom();
    } catch (error) {
      if (isCurrent()) throw error;
    }
  }

  /** The page is far from the view. What was only begun for it is dropped, so that the pages in view come first. */
  leave(key: DrawingKey): void {
    const drawing = this.#drawings.get(key);
    if (drawing?.canvas) drawing.isWanted = false;
    else this.#giveUp(key);
  }

  #makeRoom(): void {
    let kept = this.#drawings.values().reduce((sum, drawing) => sum + pixelsOf(drawing), 0);
    for (const [key, drawing] of this.#drawings) {
      if (kept <= this.#mostPixels) return;
      if (drawing.isWanted) continue;
      kept -= pixelsOf(drawing);
      this.#giveUp(key);
    }
  }

  #giveUp(key: DrawingKey): void {
    const drawing = this.#drawings.get(key);
    this.#drawings.delete(key);
    drawing?.task?.cancel();
    release(drawing?.canvas);
  }
}

/** With as many pixels as the screen has for it. Its holder gives it the size that it is shown in. */
function canvasFor({ width, height }: Size): { canvas: HTMLCanvasElement; ratio: number } {
  const ratio = Math.min(window.devicePixelRatio || 1, Math.sqrt(MOST_CANVAS_PIXELS / (width * height)));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.floor(width * ratio));
  canvas.height = Math.max(1, Math.floor(height * ratio));
  return { canvas, ratio };
}

function pixelsOf({ canvas }: Drawing): number {
  return canvas ? canvas.width * canvas.height : 0;
}

function release(canvas: HTMLCanvasElement | undefined): void {
  if (!canvas) return;
  canvas.remove();
  canvas.width = 0;
}
