// Whoever has only their workspace searched is offered the folders in which most people keep their files.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { pickFailure } from '../../../hosts/pick-failure.ts';
import './more-folders.css';

export interface MoreFoldersProps {
  t: Translate;
  mine: MineHost;
  /** A folder was chosen, or none after all: the pressed button may be gone, and with it the keyboard. */
  onLeft(): void;
  /** Nothing was found: it may lie in one of these, however many are searched. */
  isMissed?: boolean;
  onAdded?(): void;
}

export function MoreFolders({ t, mine, onLeft, isMissed = false, onAdded }: MoreFoldersProps): ReactNode {
  const [hasAdded, setAdded] = useState(false);
  const offer = useAnswer(
    'own folders',
    mine.suggestions && mine.folders && mine.add ? 'offered' : null,
    async () => ({ known: (await mine.folders!()).length, folders: await mine.suggestions!() }),
    t('teammate.w3.summon.home.addFailed'),
  );
  const add = useAction(
    'add own folder',
    async (path?: string) => {
      if (await mine.add!(path)) {
        setAdded(true);
        onAdded?.();
      }
      await offer.again();
    },
    (error) => t(pickFailure(error, 'teammate.w3.summon.home.addFailed')),
    { inNotice: true },
  );
  const { known = 0, folders = [] } = offer.answer ?? {};
  const wasBusy = useRef(false);
  const left = useRef(onLeft);
  left.current = onLeft;
  useEffect(() => {
    if (wasBusy.current && !add.isBusy) left.current();
    wasBusy.current = add.isBusy;
  }, [add.isBusy]);
  const isOffered = known < 2 || hasAdded || (isMissed && folders.length > 0);
  if (!offer.answer || !isOffered) return null;
  return (
    <section
      className="sm-folders"
      aria-label={t('teammate.w3.summon.home.folders')}
      data-testid="summon-folders"
    >
      <span>{t('teammate.w3.summon.home.folders')}</span>
      {folders.map(({ path, name }) => (
        <Chip key={path} small disabled={add.isBusy} onClick={() => void add.run(path)}>
          {name}
        </Chip>
      ))}
      <Chip small disabled={add.isBusy} onClick={() => void add.run()}>
        {t('teammate.w3.summon.home.otherFolder')}
      </Chip>
    </section>
  );
}
