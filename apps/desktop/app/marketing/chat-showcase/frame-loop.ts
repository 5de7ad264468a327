// One animation frame for all showcases of a page. It is asked for only while one of them moves and can be seen.

export interface ShowcaseLoop {
  visible: boolean;
  /** `elapsed` in milliseconds; a pause of the browser doesn't count. */
  tick(elapsed: number): void;
}

const FIRST_MS = 16;
const LONGEST_MS = 64;

const loops = new Set<ShowcaseLoop>();
let pending = 0;
/** When the last frame was; 0 when there was none just before. */
let lastFrame = 0;

/** Runs until the answered function is called. */
export function runLoop(loop: ShowcaseLoop): () => void {
  loops.add(loop);
  request();
  return () => loops.delete(loop);
}

export function frame(now: number): void {
  pending = 0;
  const seen = document.hidden ? [] : [...loops].filter(({ visible }) => visible);
  const elapsed = lastFrame ? Math.min(now - lastFrame, LONGEST_MS) : FIRST_MS;
  lastFrame = seen.length > 0 ? now : 0;
  for (const loop of seen) loop.tick(elapsed);
  if (seen.length > 0) request();
}

function request(): void {
  if (!pending) pending = requestAnimationFrame(frame);
}
