// On a phone a guest who has made something is reminded, below the screen, that it can be kept.
import type { ReactNode } from 'react';
import { guestHasWork, guestPageCount } from '../../../core/account/guest-save.ts';
import { useStore } from '../../../core/store.ts';
import { GuestSaveStrip } from '../../../create/composer/guest-save-strip.tsx';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { createFlow } from '../../creating/flow/flow-state.ts';
import { folderTree } from '../../files/tree/folder-tree.ts';
import { openFile } from '../../open-page/open-file.ts';
import { guestSave, guestSaveStage } from './guest-save.ts';

export function GuestStrip(): ReactNode {
  const stage = useStore(guestSaveStage);
  const { run, done, kitSearch, kitPicker } = useStore(createFlow);
  const hasWork = guestHasWork({
    isGuest: true,
    pagesMade: useStore(folderTree, ({ folders }) => guestPageCount(folders)),
    streamOpen: run !== null,
    streamBuilding: useStore(aiRunning, ({ active }) => active),
    choosingDesign: kitSearch !== null || kitPicker !== null,
    streamDone: done,
    fileOpen: useStore(openFile, (file) => file !== null),
  });
  return (
    <GuestSaveStrip
      stage={hasWork ? stage : null}
      testId="guest-save"
      onSave={() => guestSave.save('guest-strip')}
    />
  );
}
