// What is held for the next request: the bar over a page shows it, and the run that begins takes it along. This computer's own
// model takes no materials.
import { lazy, type ReactNode, Suspense } from 'react';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { flushHeldMaterials, getHeldItems, subscribeHeld } from '../../create/materials/held.ts';
import { installMaterials } from '../../generation/change-bar/ask-attach.tsx';
import { attachments, setAttachments } from './flow/attachments.ts';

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

subscribeHeld(() => {
  const count = getHeldItems().length;
  setAttachments({ held: count ? { count, moveInto } : null });
});

/** What could not be moved stays held, and the person is told. */
async function moveInto(wsSlug: string): Promise<void> {
  const { ids, failed } = await flushHeldMaterials(wsSlug);
  const known = attachments.get().ids;
  setAttachments({ ids: [...known, ...ids.filter((id) => !known.includes(id))], wsSlug });
  if (failed)
    showToast(translateStandalone('materials.uploadFailed'), { kind: 'error', code: 'upload_failed' });
}
