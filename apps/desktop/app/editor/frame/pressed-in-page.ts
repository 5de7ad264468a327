// Whether the person has pressed anything since the open page came. Its own scripts can ask the shell for whatever its runtime does for
// them, and get it only then. The press that has opened the page still counts for the browser for some seconds: it says nothing of what
// they want in there.
import { frameSince } from './frame-target.ts';

/** In milliseconds, as browsers have it, and a moment more. */
const PRESS_COUNTS_MS = 5100;

/** Runs one of the two: at once where it is clear, and else when the press that has opened the page counts no more. */
export function ifPressed(run: () => void, refuse: () => void = () => {}): void {
  const isPressed = () => navigator.userActivation.isActive;
  const { at, wasPressed } = frameSince();
  const unclear = wasPressed ? at + PRESS_COUNTS_MS - performance.now() : 0;
  if (!isPressed()) refuse();
  else if (unclear <= 0) run();
  else setTimeout(() => (isPressed() ? run() : refuse()), unclear);
}

export function hasPressed(): Promise<boolean> {
  return new Promise((resolve) =>
    ifPressed(
      () => resolve(true),
      () => resolve(false),
    ),
  );
}
