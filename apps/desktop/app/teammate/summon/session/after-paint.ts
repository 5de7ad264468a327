// A search waits until the letter that asked for it stands on the screen.

/** What the browser still does between a frame and its picture. */
const PRESENT_MS = 4;
/** A picture that doesn't come holds no search up for longer. */
const GUARD_MS = 100;

/** Runs the task once, later. Gives the function that cancels it. */
export function afterPaint(task: () => void, presentMs = PRESENT_MS): () => void {
  let frame = 0;
  let timer: ReturnType<typeof setTimeout>;
  const cancel = (): void => {
    clearTimeout(timer);
    if (frame) cancelAnimationFrame(frame);
  };
  const run = (): void => {
    cancel();
    task();
  };
  if (typeof requestAnimationFrame === 'undefined' || document.hidden) {
    timer = setTimeout(run, 0);
    return cancel;
  }
  timer = setTimeout(run, GUARD_MS);
  frame = requestAnimationFrame(() => {
    frame = requestAnimationFrame(() => {
      frame = 0;
      clearTimeout(timer);
      timer = setTimeout(run, presentMs);
    });
  });
  return cancel;
}
