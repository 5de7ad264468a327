// Examples that type themselves into the empty field. While it has the keyboard one of them stands there whole, to be read
// and taken with Tab.
import { type RefObject, useEffect } from 'react';
import type { Loop } from '../../marketing/motion/loop-clock.ts';
import { type PlaceholderSnapshot, usePlaceholderLoop } from '../../marketing/motion/placeholder-loop.ts';

export function useTypedPlaceholder(
  field: RefObject<HTMLTextAreaElement | null>,
  examples: readonly string[],
  inUse: boolean,
): Loop<PlaceholderSnapshot> {
  const loop = usePlaceholderLoop(examples, field);
  useEffect(() => loop.hold('use', inUse), [loop, inUse]);
  useEffect(() => {
    const element = field.current;
    if (!element) return;
    // Written past the screen's own drawing: it changes with every letter.
    const show = (): void => {
      element.placeholder = loop.snapshot().ghost;
    };
    const look = (): void => loop.hold('focus', document.activeElement === element);
    show();
    look();
    const end = loop.subscribe(show);
    element.addEventListener('focus', look);
    element.addEventListener('blur', look);
    return () => {
      end();
      element.removeEventListener('focus', look);
      element.removeEventListener('blur', look);
    };
  }, [loop, field]);
  return loop;
}
