// Draws the open overlays, the one opened last on top.
import { type ReactNode, Suspense } from 'react';
import { overlayScreen } from '../../core/overlays/known-screens.ts';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';

export function OverlayHost(): ReactNode {
  return [...useStore(openOverlays)].map(([name, about]) => {
    const Screen = overlayScreen(name);
    return (
      Screen && (
        <Suspense key={name} fallback={null}>
          <Screen about={about as never} onClose={() => closeOverlay(name)} />
        </Suspense>
      )
    );
  });
}
