// The bar over a page, its menus and Vyr's panel show what is held for the next request. This computer's own model takes no materials.
import type { ReactNode } from 'react';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { getHeldItems, subscribeHeld } from '../../create/materials/held.ts';
import { installMaterials } from '../../generation/change-bar/ask-attach.tsx';

const MaterialsBar = lazyNamed(() => import('../../create/materials/materials-bar.tsx'), 'MaterialsBar');

export interface HeldMaterialsProps {
  className?: string;
  onPickStart?(): void;
}

/** Nothing in Private Mode. */
export function HeldMaterials({ className, onPickStart }: HeldMaterialsProps): ReactNode {
  if (inPrivateMode()) return null;
  return (
    <MaterialsBar
      variant="compact"
      holdMode
      showOnlySelected
      triggerClassName={className}
      onPickStart={onPickStart}
    />
  );
}

installMaterials({
  Bar: HeldMaterials,
  heldCount: () => getHeldItems().length,
  subscribe: subscribeHeld,
});
