// Draws the open overlays, the one opened last on top.
import { type ReactNode, Suspense, useCallback } from 'react';
import { overlayScreen } from '../../core/overlays/known-screens.ts';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { useStore } from '../../core/store.ts';

export function OverlayHost(): ReactNode {
  return [...useStore(openOverlays)].map(([name, about]) => (
    <OpenOverlay key={name} name={name} about={about} />
  ));
}

/** Work that ends after its screen was closed doesn't close the one that was opened anew. */
function OpenOverlay({ name, about }: { name: string; about: unknown }): ReactNode {
  const isShown = useIsShown();
  const close = useCallback(() => {
    if (isShown()) closeOverlay(name);
  }, [name, isShown]);
  const Screen = overlayScreen(name);
  return (
    Screen && (
      <Suspense fallback={null}>
        <Screen about={about as never} onClose={close} />
      </Suspense>
    )
  );
}
