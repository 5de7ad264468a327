// A card that comes up by itself never takes the keyboard. Whoever has gone to it by key goes on where they were as it closes.
import { type RefObject, useLayoutEffect, useState } from 'react';
import { goBackTo, keyboardPlace } from '../core/kit/dialogs/keyboard-place.ts';
import { returnKeyboard } from '../editor/view/keyboard-return.ts';

export function useWayBack(card: RefObject<HTMLElement | null>): void {
  const [from] = useState(keyboardPlace);
  useLayoutEffect(() => {
    const own = card.current;
    return () => {
      if (own?.contains(document.activeElement)) goBackTo(from, own, returnKeyboard);
    };
  }, [card, from]);
}
