// When the insert menu above the page closes, the person goes on writing where they were.
import { type RefObject, useEffect, useRef } from 'react';
import { DOC_INSERT_CLOSED_EVENT, DOC_INSERT_RETURN_EVENT } from '../../core/window-events.ts';
import { pickEditorFrame } from '../frame/editor-frame.ts';
import type { SendToFrame } from '../frame/frame-target.ts';

/** Offered by a frame of the shell's own origin: puts the caret back without a message. */
type CaretReturn = { __lxReturnCaretFromInsertMenu?: () => void };

export function useDocInsertReturn(container: RefObject<HTMLElement | null>, send: SendToFrame): void {
  const latest = useRef(send);
  latest.current = send;
  useEffect(() => {
    const giveBack = () => {
      const frame = pickEditorFrame(container.current);
      const returnCaret = caretReturnOf(frame);
      if (returnCaret) returnCaret();
      else latest.current('doc:caret-return');
    };
    const tellClosed = () => latest.current('doc:insert-menu-closed');
    window.addEventListener(DOC_INSERT_RETURN_EVENT, giveBack);
    window.addEventListener(DOC_INSERT_CLOSED_EVENT, tellClosed);
    return () => {
      window.removeEventListener(DOC_INSERT_RETURN_EVENT, giveBack);
      window.removeEventListener(DOC_INSERT_CLOSED_EVENT, tellClosed);
    };
  }, [container]);
}

function caretReturnOf(frame: HTMLIFrameElement | null): (() => void) | null {
  try {
    frame?.focus();
    frame?.contentWindow?.focus();
    const view = frame?.contentWindow as (Window & CaretReturn) | null | undefined;
    return view?.__lxReturnCaretFromInsertMenu?.bind(view) ?? null;
  } catch {
    // The page has an origin of its own.
    return null;
  }
}
