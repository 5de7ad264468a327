// A guest who has made something is reminded that it can be kept: on a phone by a strip below the screen, everywhere when
// they are about to leave.
import type { ReactNode } from 'react';
import { guestHasWork, guestPageCount } from '../../../core/account/guest-save.ts';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { openOverlays } from '../../../core/overlays/open-overlays.ts';
import { useStore } from '../../../core/store.ts';
import { GuestSaveStrip } from '../../../create/composer/guest-save-strip.tsx';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { createFlow } from '../../creating/flow/flow-state.ts';
import { folderTree } from '../../files/tree/folder-tree.ts';
import { openFile } from '../../open-page/open-file.ts';
import { guestSave, guestSaveStage } from './guest-save.ts';
import { useLeaveOffer } from './leave-offer.ts';
import { signUpAsk } from './sign-up-ask.ts';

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
  useLeaveOffer({
    armed: hasWork && stage === 'start',
    busy: isElsewhere,
    offer: () => guestSave.save('leaving'),
  });
  return (
    <GuestSaveStrip
      stage={hasWork ? stage : null}
      testId="guest-save"
      onSave={() => guestSave.save('guest-strip')}
    />
  );
}

/** A dialog is open, a page is being made, or the person is writing. */
function isElsewhere(): boolean {
  return (
    signUpAsk.get() !== null ||
    openOverlays.get().size > 0 ||
    currentNotices().questions.length > 0 ||
    aiRunning.get().active ||
    openFile.get()?.isDirty === true
  );
}
