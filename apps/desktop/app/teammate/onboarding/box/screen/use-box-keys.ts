// Whoever simply starts to type, types into the field of the box.
import { useEffect, useRef } from 'react';
import type { BoxStage } from '../stage/box-stage.ts';

/**
 * Buttons are among them, so that a space still presses the one in focus.
 */
const TAKES_LETTERS = 'input,textarea,button,[contenteditable]:not([contenteditable="false"])';

export function useBoxKeys(stage: BoxStage | null, type: (letter: string) => void): void {
  const hear = useRef(type);
  // Renewed at each render, so the listener calls the latest function without being bound again.
  hear.current = type;
  useEffect(() => {
    if (!stage) return;
    const onKey = (event: KeyboardEvent): void => {
      const { key } = event;
      if (key === 'Escape' || event.isComposing) return;
      // Named keys such as Tab, and shortcuts, are no letters; they end what is in flight. Shift
      // does not, as it may begin a capital.
      if ([...key].length !== 1 || event.metaKey || event.ctrlKey || event.altKey) {
        if (stage.inFlight && key !== 'Shift') stage.finishNow();
        return;
      }
      if (document.activeElement?.matches(TAKES_LETTERS)) return;
      if (stage.scene !== 'read' && stage.scene !== 'land') return;
      // The letter is passed on by hand; without this it could arrive twice.
      event.preventDefault();
      hear.current(key);
    };
    window.addEventListener('keydown', onKey);
    return () => window.removeEventListener('keydown', onKey);
  }, [stage]);
}
