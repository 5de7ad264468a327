import { type FocusEvent, type PointerEvent, useState } from 'react';

/** Whether the pointer or the keyboard is within the element that gets `whileWithin`. */
export function useWithin() {
  const [isPointed, setPointed] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const whileWithin = {
    // A finger leaves nothing behind that would ever go away.
    onPointerEnter: ({ pointerType }: PointerEvent) => setPointed(pointerType === 'mouse'),
    onPointerLeave: () => setPointed(false),
    onFocus: () => setFocused(true),
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => setFocused(currentTarget.contains(relatedTarget)),
  };
  return { isWithin: isPointed || isFocused, whileWithin };
}
