// The files that somebody gives along with a request on the feed. They wait in the page until it is sent, and go ahead of it into a
// workspace of the person's own, where the application finds them.
import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { createPortal } from 'react-dom';
import { ask } from '../../core/service/ask.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone } from '../../core/words/translate.ts';
import { ownWorkspace } from '../../core/workspace/own-workspace.ts';
import { flushHeldMaterials, getHeldItems, heldProgress, holdAgain } from '../../create/materials/held.ts';
import { MaterialsBar } from '../../create/materials/materials-bar.tsx';
import { ensureToken } from './guest-token.ts';

export interface FilesAhead {
  /** Answers their ids there. Rejects when one of them can't be brought: all wait for the next attempt then, which goes on from there. */
  send(): Promise<readonly string[]>;
  /** The request that they went with didn't go, or stands in its field again. */
  takeBack(): void;
}

/** A button for the box, and what was chosen in `slot`. */
export function GivenFiles({ slot, ahead }: { slot: HTMLElement | null; ahead: Ref<FilesAhead> }): ReactNode {
  const { t } = useTranslation();
  const sent = useRef<readonly string[]>([]);
  const sending = useStore(heldProgress);
  useImperativeHandle(
    ahead,
    () => ({
      async send() {
        sent.current = [];
        sent.current = await sendHeld();
        return sent.current;
      },
      takeBack: () => void holdAgain(sent.current),
    }),
    [],
  );
  return (
    <>
      <MaterialsBar variant="compact" holdMode triggerClassName="fp-files" chipsSlot={slot} />
      {sending &&
        slot &&
        createPortal(
          <small className="fp-sending" role="status">
            {t('materials.sending', { name: sending.name, at: sending.fileIndex, count: sending.fileCount })}
          </small>,
          slot,
        )}
    </>
  );
}

async function sendHeld(): Promise<readonly string[]> {
  if (getHeldItems().length === 0) return [];
  await ensureToken();
  const workspace = ownWorkspace(await ask('GET /workspaces', {}, { silent: true }));
  const { ids, failed } = workspace ? await flushHeldMaterials(workspace.slug) : { ids: [], failed: 1 };
  if (failed === 0) return ids;
  holdAgain(ids);
  throw new Error(translateStandalone('materials.uploadFailed'));
}
