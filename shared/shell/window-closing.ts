// Before a window of the program closes, its page is told, and the window waits for what the page still has to do.

/** Dispatched on the page's window when it would leave: cancelled by whoever may hold something unsaved. */
export const WINDOW_LEAVING_EVENT = 'veskarune:window-leaving';
/** Dispatched on the page's window when the window closes; its detail is a `WindowClosing`. */
export const WINDOW_CLOSING_EVENT = 'veskarune:window-closing';

export interface WindowClosing {
  /** The window stays until this has settled, at most a few seconds. */
  waitUntil(done: Promise<unknown>): void;
}
