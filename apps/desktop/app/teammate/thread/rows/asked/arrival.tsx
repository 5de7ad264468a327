// A file that came, with what can be done with it.
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import { FileLook } from '../../peek/file-look.tsx';
import type { ArrivalItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';

export function Arrival({ item: { key, ask, target }, env, live }: RowProps<ArrivalItem>): ReactNode {
  const { t, tm } = env;
  const slot = target.delivery ? tm.state.files[target.delivery.id] : undefined;
  const file = slot?.state === 'ready' ? slot.file : null;
  const saving = useAction(
    'teammate-save',
    async () => {
      const opened = file ?? (await tm.actions.openFile(ask, target.id));
      if (!opened) throw new Error('not opened');
      await tm.actions.saveFile(opened);
    },
    t('teammate.file.saveFailed'),
    { inNotice: true },
  );
  return (
    <Row k={key} side="theirs" live={live} testId="teammate-arrival">
      <div className="tt-card">
        <FileLook
          file={file}
          host={env.host}
          from={target.ownerName}
          ask={ask}
          onSave={() => void saving.run()}
        />
        <span>
          <strong>
            <bdi>{file?.name ?? ask.text}</bdi>
          </strong>
          <span className="tt-quiet">{target.ownerName}</span>
        </span>
        <Button look="outline" busy={saving.isBusy} onClick={() => void saving.run()}>
          {t('teammate.thread.save')}
        </Button>
      </div>
    </Row>
  );
}
