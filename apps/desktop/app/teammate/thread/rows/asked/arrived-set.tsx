// Several files that came together. Of alternatives, the person keeps one.
import { type ReactNode, useState } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import type { ArrivalItem } from '../../view-model/thread.ts';
import type { ArrivedParts } from './arrived-parts.ts';
import { FileCard } from './file-card.tsx';
import { ListArrival } from './list-arrival.tsx';
import { useSave } from './use-save.ts';

/**
 * Draws a card for each of several files, and lets the person either keep one alternative or save
 * them all. Keeping goes through the host, and the kept delivery's id then narrows the cards to
 * that delivery. Where there is no choice to make, a long list is cut until the person asks for
 * the rest. The list part at the end gets all the files, whatever the cards show.
 */
export interface ArrivedSetProps {
  env: ThreadEnv;
  item: ArrivalItem;
  parts: ArrivedParts;
}

/** So many of a set are shown at first. */
const MOST = 5;

export function ArrivedSet({ env, item, parts: { files, isChoice } }: ArrivedSetProps): ReactNode {
  const { t, host } = env;
  const { save, isBusy } = useSave(env, item);
  const [kept, setKept] = useState<string | null>(null);
  const keeping = useAction(
    'teammate-pick',
    async (file: ReceivedFile) => {
      // The button that leads here is drawn only where the host has `pickOption`. `kept` is set
      // after the host is done, so a failure leaves all alternatives standing.
      await host.pickOption!(item.ask.id, file.deliveryId, file.index ?? 0);
      setKept(file.deliveryId);
    },
    t('teammate.file.keepFailed'),
    { inNotice: true },
  );
  const [isWhole, setWhole] = useState(false);
  const left = kept ? files.filter(({ deliveryId }) => deliveryId === kept) : files;
  // One file over the limit is shown rather than hidden behind a button: 6 files all show, 7 show
  // as 5 with the button. Alternatives are never cut.
  const shown = isWhole || isChoice || left.length <= MOST + 1 ? left : left.slice(0, MOST);
  const mayKeep = isChoice && !kept && host.pickOption;
  // A held file counts as unsaved even when it has a path.
  const unsaved = files.some(({ savedPath, isHeld }) => !savedPath || isHeld);
  const saveAll = async (): Promise<void> => {
    // One entry for each delivery, in order of first appearance; a later file of the same delivery
    // replaces the earlier one as its value.
    const deliveries = new Map(files.map((file) => [file.deliveryId, file]));
    for (const [deliveryId, first] of deliveries) {
      const entries = files.filter((file) => file.deliveryId === deliveryId);
      // Files of one delivery go in a single save, and the next waits for it: two files of one
      // delivery and one of another make two saves.
      await save(entries.length > 1 ? { ...first, entries } : first);
    }
  };
  return (
    <div className="tt-set">
      {left.length > 1 && (
        <div className="tt-set-head">
          <span>
            {t(isChoice ? 'teammate.file.keepOneQ' : 'teammate.file.several', { count: left.length })}
          </span>
          {!isChoice && unsaved && (
            <Button busy={isBusy} onClick={() => void saveAll()}>
              {t('teammate.file.saveAll')}
            </Button>
          )}
        </div>
      )}
      {shown.map((file) => (
        <FileCard key={`${file.deliveryId}#${file.index ?? ''}`} env={env} item={item} file={file}>
          {mayKeep && (
            <button
              type="button"
              className="tt-link"
              disabled={keeping.isBusy}
              onClick={() => void keeping.run(file)}
            >
              {t('teammate.file.keepThis')}
            </button>
          )}
        </FileCard>
      ))}
      {shown.length < left.length && (
        <Button onClick={() => setWhole(true)}>{t('teammate.file.showAll', { count: left.length })}</Button>
      )}
      <ListArrival t={t} askText={item.ask.text} entries={files} />
    </div>
  );
}
