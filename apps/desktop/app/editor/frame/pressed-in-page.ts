// Whether the person has pressed anything in the open page. Its own scripts can ask the shell for whatever its runtime does for them,
// and get it only then.
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { pause } from '../../core/pause.ts';
import { frameSince } from './frame-target.ts';

/** In milliseconds, as browsers have it, and a moment more. */
const PRESS_COUNTS_MS = 5100;

/** Whether the page was pressed before it sent this message. Only Chromium tells: null in other browsers. */
export function wasPressedIn(message: MessageEvent): boolean | null {
  if (!('userActivation' in message)) return null;
  return (message.userActivation as UserActivation | null)?.isActive === true;
}

/** While somebody hears a message of the page: whether that was pressed. */
let isHeardPressed: boolean | null = null;

export function hearPressed(wasPressed: boolean | null, hear: () => void): void {
  isHeardPressed = wasPressed;
  try {
    hear();
  } finally {
    isHeardPressed = null;
  }
}

/**
 * Runs one of the two: at once where it is clear, and else when the press that has opened the page counts no more. Until then, that says
 * nothing of what they want in there.
 */
export function ifPressed(run: () => void, refuse: () => void = () => {}): void {
  const isPressed = () => navigator.userActivation.isActive;
  const { at, wasPressed } = frameSince();
  const unclear = wasPressed ? at + PRESS_COUNTS_MS - performance.now() : 0;
  if (!isPressed()) refuse();
  else if (isHeardPressed || unclear <= 0) run();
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

let passedOnAt = Number.NEGATIVE_INFINITY;

/** What is pressed in the shell's menus and bars is done by the page, which may need the shell for it. */
export function notePassedOn({ command }: ToolbarAction): void {
  // Each page is told of this one as it comes.
  if (command !== 'docSuggesting' && navigator.userActivation.isActive) passedOnAt = performance.now();
}

/** For what nobody waits for, and which costs nothing: a press that may have been meant for the shell counts, too. */
export function mayAskNow(wasPressed: boolean | null): boolean {
  return (wasPressed ?? navigator.userActivation.isActive) || performance.now() - passedOnAt < PRESS_COUNTS_MS;
}

/** In milliseconds: a page asks twice when something in it is pressed twice. */
const APART_MS = 500;
/** Whoever has closed a dialog has so long to leave the page before it can open another. */
const QUIET_MS = 1000;
/** A dialog may have to be fetched. */
const COMES_WITHIN_MS = 3000;

let askedAt = Number.NEGATIVE_INFINITY;
let lastSeenAt = Number.NEGATIVE_INFINITY;
let isFollowed = false;
let held: ReturnType<typeof setTimeout> | undefined;

/** For what opens a dialog over the window: one press opens one. Right after another was closed, the press waits for a moment. */
export function openByPress(wasPressed: boolean | null, open: () => void): void {
  if (!mayAskNow(wasPressed)) return;
  const now = performance.now();
  if (passedOnAt <= Math.max(askedAt, lastSeenAt)) {
    // What was opened may be closed again by now: then somebody wants the next thing.
    const isTwice = now < askedAt + APART_MS && lastSeenAt < askedAt;
    if (isTwice || (isFollowed && isDialogOpen())) return;
    const quiet = lastSeenAt + QUIET_MS - now;
    if (quiet > 0) {
      holdFor(quiet, open);
      return;
    }
  }
  clearTimeout(held);
  askedAt = now;
  if (!isFollowed) void followDialog();
  open();
}

function holdFor(ms: number, open: () => void): void {
  const { at } = frameSince();
  clearTimeout(held);
  held = setTimeout(() => {
    // Another page is open by now, or the person has opened something else.
    if (frameSince().at === at && !isDialogOpen()) openByPress(true, open);
  }, ms);
}

async function followDialog(): Promise<void> {
  isFollowed = true;
  let wasOpen = false;
  const look = () => {
    const isOpen = isDialogOpen();
    if (isOpen || wasOpen) lastSeenAt = performance.now();
    wasOpen = isOpen;
  };
  // Quick hands close one in less than the pause below.
  const changes = new MutationObserver(look);
  changes.observe(document, { subtree: true, childList: true, attributeFilter: ['aria-modal', 'hidden'] });
  while (isDialogOpen() || performance.now() < askedAt + COMES_WITHIN_MS) {
    look();
    await pause(50);
  }
  changes.disconnect();
  isFollowed = false;
}
