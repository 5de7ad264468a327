/**
 * The widget's line to the runtime. This must stay the first file that the widget loads: the runtime answers only once,
 * and only while nothing but the widget has run since its script began.
 */
import type { CommentAccess } from '../core/comments/comment-widget.ts';
import type { CommentWidget } from '../core/comments/loaded-widget.ts';

/** What the runtime may ask; filled in when the widget starts. */
export const widget: CommentWidget = {
  commentOnText: () => false,
  commentOnElements: () => {},
  openThreadsOf: () => {},
  takeKeyboard: () => {},
};

/** Null when the script was not loaded by the runtime. */
export const runtime = (
  globalThis as { lxConnectComments?: (widget: CommentWidget) => CommentAccess | null }
).lxConnectComments?.(widget);
