// What was typed or chosen in an overlay and isn't saved yet: whoever closes it, by its own buttons or by Back, is asked.
import { useEffect, useEffectEvent } from 'react';
import { askBeforeClosing } from './open-overlays.ts';

/** `ask` answers whether the work may go. Every button that leaves the overlay runs through the function that this answers. */
export function useUnsaved(
  isChanged: boolean,
  ask: () => Promise<boolean>,
): (leave: () => void) => Promise<void> {
  const onBack = useEffectEvent(ask);
  useEffect(() => (isChanged ? askBeforeClosing(() => onBack()) : undefined), [isChanged]);
  return async (leave) => {
    if (!isChanged || (await ask())) leave();
  };
}
