// Paces the painting of a text that keeps growing: one run at a time, always with the newest text, and with more time
// between two runs the longer the text is.

const RETRY_MS = 60;

export interface PaintSchedule {
  take(text: string): void;
  /** Nothing is painted any more: the next text is painted whatever it is. */
  startOver(): void;
  stop(): void;
}

/** `paint` answers false when it can't be done yet. `onFirstPaint` is called once, after the first text with content. */
export function schedulePaints(paint: (text: string) => boolean, onFirstPaint: () => void): PaintSchedule {
  let pending = '';
  let painted: string | null = null;
  let paintedAt = Number.NEGATIVE_INFINITY;
  let hasShown = false;
  let frame = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function plan(): void {
    if (frame || timer !== undefined) return;
    const wait = paintedAt + paintFloor(pending.length) - performance.now();
    if (wait > 0) later(wait, onNextFrame);
    else onNextFrame();
  }
  function onNextFrame(): void {
    frame = requestAnimationFrame(run);
  }
  function later(ms: number, then: () => void): void {
    timer = setTimeout(() => {
      timer = undefined;
      then();
    }, ms);
  }
  function run(): void {
    frame = 0;
    const text = pending;
    if (text === painted) return;
    if (!paint(text)) {
      later(RETRY_MS, plan);
      return;
    }
    painted = text;
    paintedAt = performance.now();
    if (text && !hasShown) {
      hasShown = true;
      onFirstPaint();
    }
    if (pending !== painted) plan();
  }
  return {
    take(text) {
      pending = text;
      plan();
    },
    startOver() {
      painted = null;
    },
    stop() {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      frame = 0;
      timer = undefined;
    },
  };
}

/** The least time between two paints. */
function paintFloor(length: number): number {
  if (length < 20_000) return 60;
  if (length < 80_000) return 120;
  return length < 250_000 ? 250 : 500;
}
