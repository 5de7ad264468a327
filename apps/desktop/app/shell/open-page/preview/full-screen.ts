// The whole screen for the application. A browser may refuse to give or to take it; the preview does without then.

/** Browsers allow it only right after a press. Dialogs and notices stand beside the app's root, so the document gets it. */
export async function enterFullScreen(): Promise<void> {
  if (!document.fullscreenElement) await document.documentElement.requestFullscreen?.().catch(() => {});
}

export function leaveFullScreen(): void {
  if (document.fullscreenElement) void document.exitFullscreen().catch(() => {});
}

export function isTouchDevice(): boolean {
  return matchMedia('(pointer: coarse)').matches;
}
