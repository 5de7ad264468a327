import { type FocusEvent, type PointerEvent, useEffect, useRef, useState } from 'react';

/** Whoever has pressed no key for so long is only looking on. */
const RESTS_MS = 15_000;

/** Whether the pointer or somebody at the keyboard is within the element that gets `whileWithin`. */
export function useWithin() {
  const [isPointed, setPointed] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(rest.current), []);
  const stay = (isHere: boolean): void => {
    clearTimeout(rest.current);
    setFocused(isHere);
    if (isHere) rest.current = setTimeout(setFocused, RESTS_MS, false);
  };
  const whileWithin = {
    // A finger leaves nothing behind that would ever go away.
    onPointerEnter: ({ pointerType }: PointerEvent) => setPointed(pointerType === 'mouse'),
    onPointerLeave: () => setPointed(false),
    onFocus: () => stay(true),
    onKeyDown: () => stay(true),
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => stay(currentTarget.contains(relatedTarget)),
  };
  return { isWithin: isPointed || isFocused, whileWithin };
}
