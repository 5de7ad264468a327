// Whoever has only their workspace searched is offered the folders in which most people keep their files.
import { type ReactNode, useState } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import type { Translate } from '../../../../core/words/translate.ts';

export function MoreFolders({ t, mine }: { t: Translate; mine: MineHost }): ReactNode {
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
      if (await mine.add!(path)) setAdded(true);
      await offer.again();
    },
    t('teammate.w3.summon.home.addFailed'),
    { inNotice: true },
  );
  const { known = 0, folders = [] } = offer.answer ?? {};
  if (!offer.answer || (known > 1 && !hasAdded)) return null;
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
