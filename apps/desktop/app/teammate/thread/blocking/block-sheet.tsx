/*
 * Puts the block form into a sheet with a title and a lede, and ends the matter once the block has
 * gone through. Cancelling and closing the sheet take the same path, `onClose`, and change
 * nothing. After a block, the result passes from the form to `onBlocked`, then to a short message,
 * and then the sheet closes.
 */
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import { firstOf } from '../people/names.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { BlockForm } from './block-form.tsx';
import type { BlocksStore, PersonToBlock } from './blocks-store.ts';

export interface BlockSheetProps {
  person: PersonToBlock;
  store: BlocksStore;
  onClose(): void;
  onBlocked(userId: string, result: { reported: boolean }): void;
  say: ThreadEnv['say'];
}

export function BlockSheet({ person, store, onClose, onBlocked, say }: BlockSheetProps): ReactNode {
  const { t } = useTranslation();
  const name = firstOf(person.displayName);
  // `hasHeading` is left out below, since the sheet's title already says whom it is about.
  return (
    <Sheet
      title={t('teammate.block.title', { name })}
      lede={t('teammate.block.lede', { name })}
      testId="teammate-block-sheet"
      onClose={onClose}
    >
      <BlockForm
        person={person}
        store={store}
        onCancel={onClose}
        onDone={(result) => {
          // The owner hears of the block before the sheet closes. The message follows
          // `result.reported`, so a report is only mentioned when the service says that there was
          // one.
          onBlocked(person.userId, result);
          say(t(result.reported ? 'teammate.block.doneReported' : 'teammate.block.done', { name }));
          onClose();
        }}
      />
    </Sheet>
  );
}
