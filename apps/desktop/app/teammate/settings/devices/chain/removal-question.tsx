// Asks before a device leaves the person's log: what it has brought in leaves with it, but for those to keep.
import type { ReactNode } from 'react';
import type { ChainDevice } from '#shared/teammate/chain/chain-ui.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { ChainSheet, Removal } from './use-chain-sheet.ts';

export interface RemovalQuestionProps {
  t: Translate;
  sheet: ChainSheet;
  removal: Removal;
  nameOf(device: ChainDevice): string;
  onCancel(): void;
}

export function RemovalQuestion({ t, sheet, removal, nameOf, onCancel }: RemovalQuestionProps): ReactNode {
  const { name, isThis, added, keep } = removal;
  const remove = useAction('my-devices-remove', sheet.remove, t('teammate.mydev.removeFailed'));
  const toggle = (id: string): void => {
    const next = new Set(keep);
    if (!next.delete(id)) next.add(id);
    sheet.setRemoval({ ...removal, keep: next });
  };
  return (
    <div className="td-confirm">
      <h3 dir="auto">{t('teammate.mydev.removeTitle', { name })}</h3>
      <p>{t(isThis ? 'teammate.mydev.removeHere' : 'teammate.mydev.removeLede')}</p>
      {added.length > 0 && (
        <fieldset className="td-keep">
          <legend>{t('teammate.mydev.keep')}</legend>
          {added.map((device) => (
            <label key={device.deviceId}>
              <input
                type="checkbox"
                checked={keep.has(device.deviceId)}
                onChange={() => toggle(device.deviceId)}
              />
              <bdi>{nameOf(device)}</bdi>
            </label>
          ))}
        </fieldset>
      )}
      <div className="qd-foot">
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
        <Button look="danger" busy={remove.isBusy} testId="my-devices-remove" onClick={() => void remove.run()}>
          {t('teammate.mydev.remove')}
        </Button>
      </div>
    </div>
  );
}
