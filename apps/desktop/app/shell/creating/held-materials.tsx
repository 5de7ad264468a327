// The bar over a page shows what is held for the next request. This computer's own model takes no materials.
import { lazy, type ReactNode, Suspense } from 'react';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { getHeldItems, subscribeHeld } from '../../create/materials/held.ts';
import { installMaterials } from '../../generation/change-bar/ask-attach.tsx';

const MaterialsBar = lazy(async () => ({
  default: (await import('../../create/materials/materials-bar.tsx')).MaterialsBar,
}));

installMaterials({
  Bar: ({ className, onPickStart }): ReactNode =>
    inPrivateMode() ? null : (
      <Suspense>
        <MaterialsBar
          variant="compact"
          holdMode
          showOnlySelected
          triggerClassName={className}
          onPickStart={onPickStart}
        />
      </Suspense>
    ),
  heldCount: () => getHeldItems().length,
  subscribe: subscribeHeld,
});
