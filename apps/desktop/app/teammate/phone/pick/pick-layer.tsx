// Photo links over the teammate's screen: the sheet, and its door in one's own thread.
import { Link } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useStore } from '../../../core/store.ts';
import type { LayerProps, SlotProps } from '../../thread/extensions/extension.ts';
import { nativeBridge } from '../native/capabilities.ts';
import { openPhotoLink, pickOpening } from './opening.ts';

const OpenedPickSheet = lazyNamed(() => import('./sheet/pick-sheet.tsx'), 'OpenedPickSheet');

export function PickLayer({ over }: LayerProps): ReactNode {
  const opening = useStore(pickOpening);
  const isOpen = opening !== null;
  useEffect(() => {
    // Over the search panel, Back belongs to that.
    if (isOpen && !location.hash) return over?.(() => pickOpening.set(null));
  }, [isOpen, over]);
  useEffect(() => {
    // Nobody else keeps photos that were promised.
    if (nativeBridge.has('photos.export'))
      void import('./resume.ts').then(({ resumeOnPhone }) => resumeOnPhone());
    return () => pickOpening.set(null);
  }, []);
  return opening && <OpenedPickSheet {...opening} onClose={() => pickOpening.set(null)} />;
}

/** There is no link without a service. */
export function PickDoor({ env: { t, th } }: SlotProps): ReactNode {
  if (th.kind !== 'self' || isLocalContext()) return null;
  return (
    <p className="tt-pick-door">
      <Button testId="photo-link-door" onClick={() => openPhotoLink()}>
        <Link size={16} aria-hidden="true" />
        {t('teammate.pickLink.door')}
      </Button>
    </p>
  );
}
