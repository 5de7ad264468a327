import { useEffect, useRef, useState } from 'react';

/** The value, which doesn't change while a button of the mouse is down: what is pressed stays what it was. */
export function useStillWhilePressed<Value>(value: Value): Value {
  const [isDown, setDown] = useState(false);
  const still = useRef(value);
  useEffect(() => {
    const press = () => setDown(true);
    // The press itself comes after it, and belongs to what was there.
    const release = () => setTimeout(() => setDown(false));
    window.addEventListener('pointerdown', press, true);
    window.addEventListener('pointerup', release, true);
    window.addEventListener('pointercancel', release, true);
    window.addEventListener('dragend', release, true);
    return () => {
      window.removeEventListener('pointerdown', press, true);
      window.removeEventListener('pointerup', release, true);
      window.removeEventListener('pointercancel', release, true);
      window.removeEventListener('dragend', release, true);
    };
  }, []);
  if (!isDown) still.current = value;
  return still.current;
}
