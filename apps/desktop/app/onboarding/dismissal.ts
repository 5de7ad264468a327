// How a card that points at a control goes: by Escape, here or in the open page, and when the control is used.
import { useEffect, useEffectEvent } from 'react';
import { onFrameReport } from '../editor/reports/frame-reports.ts';
import { findAnchor } from './find-anchor.ts';
import { isAnythingOver } from './moment-host.ts';

export function useDismissal(anchor: string, onEscape: () => void, onUse: () => void): void {
  const dismiss = useEffectEvent(() => {
    // A menu or dialog that is open takes it for itself.
    if (!isAnythingOver()) onEscape();
  });
  const onKey = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === 'Escape') dismiss();
  });
  const onPress = useEffectEvent(({ target }: MouseEvent) => {
    if (target instanceof Node && findAnchor(anchor)?.contains(target)) onUse();
  });
  useEffect(() => {
    // Before a menu hears it, and is gone.
    addEventListener('keydown', onKey, true);
    addEventListener('click', onPress, true);
    const end = onFrameReport('person:escape', () => dismiss());
    return () => {
      removeEventListener('keydown', onKey, true);
      removeEventListener('click', onPress, true);
      end();
    };
  }, []);
}
