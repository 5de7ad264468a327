// Several files that somebody has sent together, each with its own card.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { ThreadEnv } from '../../thread-env.ts';
import type { ArrivalItem, GiftPart } from '../../view-model/thread.ts';
import { arrivedParts } from './arrived-parts.ts';
import { FileCard } from './file-card.tsx';

export interface GiftSetProps {
  env: ThreadEnv;
  item: ArrivalItem;
  parts: readonly GiftPart[];
}

/** So many are shown at first. */
const MOST = 5;

export function GiftSet({ env, item, parts }: GiftSetProps): ReactNode {
  const { t, tm, say } = env;
  const [isWhole, setWhole] = useState(false);
  const [isBusy, setBusy] = useState(false);
  // Six files are all shown. From seven on it is the first five and a button, so the button never
  // stands for just one file.
  const shown = isWhole || parts.length <= MOST + 1 ? parts : parts.slice(0, MOST);
  const count = parts.length;
  // A part that isn't here yet counts as unsaved, and so does a held one. Parts that aren't shown
  // are counted, too.
  const unsaved = parts.filter(({ target }) => {
    const [file] = arrivedParts(target, tm.state.files).files;
    return !file?.savedPath || file.isHeld;
  });

  async function saveAll(): Promise<void> {
    setBusy(true);
    let failed = 0;
    // One after the other. A part that fails is counted and the rest still get their turn.
    for (const { ask, target } of unsaved) {
      try {
        const [here] = arrivedParts(target, tm.state.files).files;
        const file = here ?? (await tm.actions.openFile(ask, target.id));
        // Opening can end without a file and without an error. Throwing puts that in the same
        // count as a rejected save.
        if (!file) throw new Error('[teammate-save] not opened');
        await tm.actions.saveFile(file);
      } catch {
        failed++;
      }
    }
    setBusy(false);
    // Measured against what was to be saved, not the whole set: 1 of 3, if two of five were saved
    // before.
    if (failed > 0) say(t('teammate.gift.setNotSaved', { failed, count: unsaved.length }));
  }

  return (
    <div className="tt-set">
      <div className="tt-set-head">
        <span>{t('teammate.file.several', { count })}</span>
        {unsaved.length > 0 && (
          <Button busy={isBusy} onClick={() => void saveAll()}>
            {t('teammate.file.saveAll')}
          </Button>
        )}
      </div>
      {shown.map(({ ask, target }) => {
        const { files, slot } = arrivedParts(target, tm.state.files);
        // FileCard reads the ask and the target from its item, so each part needs a copy with its
        // own two.
        const own = { ...item, ask, target };
        return <FileCard key={target.id} env={env} item={own} file={files[0] ?? null} slot={slot} />;
      })}
      {shown.length < count && (
        <Button onClick={() => setWhole(true)}>{t('teammate.file.showAll', { count })}</Button>
      )}
    </div>
  );
}
