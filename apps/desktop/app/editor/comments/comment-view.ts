// How comments show beside a page: whole, as small marks, or not at all. One choice holds for the window, and every
// page's frame is told of it.
import { useEffect } from 'react';
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import type { SendToFrame } from '../frame/frame-target.ts';
import { onDocUi, onFrameReport } from '../reports/frame-reports.ts';

export type CommentView = NonNullable<DocUiMessage['mode']>;

const VIEWS: readonly CommentView[] = ['expand', 'minimize', 'hide'];
/** By physical key, with Ctrl or Command, Alt and Shift. */
const VIEW_OF_KEY: Readonly<Record<string, CommentView>> = {
  KeyE: 'expand',
  KeyA: 'expand',
  KeyM: 'minimize',
  KeyJ: 'hide',
};

let view: CommentView = 'expand';
const listeners = new Set<(view: CommentView) => void>();

export function commentView(): CommentView {
  return view;
}

export function setCommentView(next: CommentView): void {
  view = next;
  for (const hear of [...listeners]) hear(next);
}

/** Hears every choice, until the function that it answers is called. */
export function onCommentView(hear: (view: CommentView) => void): () => void {
  listeners.add(hear);
  return () => listeners.delete(hear);
}

/** Connects a page's frame to the choice. The menus and the shortcuts change it meanwhile, on every kind of page. */
export function useDocCommentViewBridge(send: SendToFrame): void {
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const { code, ctrlKey, metaKey, altKey, shiftKey } = event;
      const next = VIEW_OF_KEY[code];
      if (!next || !(ctrlKey || metaKey) || !altKey || !shiftKey) return;
      event.preventDefault();
      setCommentView(next);
    };
    const ends = [
      onCommentView((next) => send('comment:set-view', next)),
      // A frame that has just started shows comments whole.
      onFrameReport('frame:ready', () => {
        if (view !== 'expand') send('comment:set-view', view);
      }),
      onDocUi(({ open, mode }) => {
        if (open === 'commentView' && mode && VIEWS.includes(mode)) setCommentView(mode);
      }),
      () => window.removeEventListener('keydown', onKey),
    ];
    window.addEventListener('keydown', onKey);
    return () => {
      for (const end of ends) end();
    };
  }, [send]);
}
