import { useEffect, useRef, useState } from 'react';

/** Tells whether the component is still on the screen, for an answer that may come later. What it gives is always the same function. */
export function useIsShown(): () => boolean {
  const shown = useRef(true);
  useEffect(() => {
    shown.current = true;
    return () => {
      shown.current = false;
    };
  }, []);
  const [isShown] = useState(() => () => shown.current);
  return isShown;
}
