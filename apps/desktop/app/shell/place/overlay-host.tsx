// Draws the open overlays, the one opened last on top.
import { type ReactNode, Suspense } from 'react';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { OVERLAY_SCREENS } from '../../overlay-screens.ts';

export function OverlayHost(): ReactNode {
  return [...useStore(openOverlays)].map(([name, about]) => {
    const Screen = OVERLAY_SCREENS[name];
    return (
      Screen && (
        <Suspense key={name} fallback={null}>
          <Screen about={about as never} onClose={() => closeOverlay(name)} />
        </Suspense>
      )
    );
  });
}
