// Any site can lead a tab behind its own window to a question of ours, and have somebody double-click in front of it: as the window closes
// itself at the first click, the second one lands on our answer.
import { useEffect, useState } from 'react';

/** In milliseconds: longer than between the two clicks of a double click. */
export const IN_FRONT_MS = 1000;

/** Whether the page has been in front for a moment. Until then, the button that lets somebody in takes no click. */
export function useIsInFront(): boolean {
  const [isInFront, setInFront] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const look = () => {
      clearTimeout(timer);
      setInFront(false);
      if (document.hasFocus()) timer = setTimeout(() => setInFront(true), IN_FRONT_MS);
    };
    look();
    const over = new AbortController();
    for (const type of ['focus', 'blur', 'visibilitychange'])
      window.addEventListener(type, look, { signal: over.signal });
    return () => {
      clearTimeout(timer);
      over.abort();
    };
  }, []);
  return isInFront;
}
