// When the insert menu above the page closes, the person goes on writing where they were.
import { useEffect } from 'react';
import { DOC_INSERT_CLOSED_EVENT, DOC_INSERT_RETURN_EVENT } from '../../core/window-events.ts';
import { toEditorFrame } from '../frame/frame-target.ts';
import { returnKeyboard } from './keyboard-return.ts';

export function useDocInsertReturn(): void {
  useEffect(() => {
    const tellClosed = () => toEditorFrame('doc:insert-menu-closed');
    window.addEventListener(DOC_INSERT_RETURN_EVENT, returnKeyboard);
    window.addEventListener(DOC_INSERT_CLOSED_EVENT, tellClosed);
    return () => {
      window.removeEventListener(DOC_INSERT_RETURN_EVENT, returnKeyboard);
      window.removeEventListener(DOC_INSERT_CLOSED_EVENT, tellClosed);
    };
  }, []);
}
