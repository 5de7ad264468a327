// What phones add to the teammate's screen. Computers fetch none of it, unless a notification's button has brought somebody.
import { type ReactNode, useEffect, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { isNativeShell } from '../../core/phone/bridge.ts';
import type { LayerProps, SlotProps } from '../thread/extensions/extension.ts';
import { parkAsk } from './layer/service-worker-asks.ts';

const PhoneW3Layer = lazyNamed(() => import('./layer/phone-layer.tsx'), 'PhoneW3Layer');
const PhoneRunDoor = lazyNamed(() => import('./first-run/phone-run-layer.tsx'), 'PhoneRunDoor');
const RecentSlot = lazyNamed(() => import('./recent/recent-slot.tsx'), 'RecentSlot');

export function PhoneLayerDoor(props: LayerProps): ReactNode {
  const [isWanted, setIsWanted] = useState(() => isNativeShell() || /[?&]act=/.test(location.search));
  useEffect(() => {
    if (isWanted) return;
    // What was pressed stands in the address until the layer is here.
    const hear = ({ data }: MessageEvent): void => {
      if (parkAsk(data)) setIsWanted(true);
    };
    navigator.serviceWorker?.addEventListener('message', hear);
    return () => navigator.serviceWorker?.removeEventListener('message', hear);
  }, [isWanted]);
  return isWanted && <PhoneW3Layer {...props} />;
}

export function PhoneSetupDoor(props: SlotProps): ReactNode {
  return isNativeShell() && <PhoneRunDoor {...props} />;
}

export function PhoneRecentDoor(props: SlotProps): ReactNode {
  return props.env.narrow && <RecentSlot {...props} />;
}
