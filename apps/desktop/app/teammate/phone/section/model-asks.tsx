// While the phone can't tell yet what pictures show: how far its model is, or whether it may come all the same.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { mbWords } from '../../settings/this-device/phone-model-row.tsx';
import { type ModelAsk, modelLineKey } from '../model/model-facts.ts';
import type { PhoneModel } from '../model/model-keeper.ts';
import { pageModelKeeper } from '../model/use-phone-model.ts';

/**
 * Shows the model's current line, and nothing at all when there is none. It keeps no state of its
 * own: a press is handed to the keeper, and what to draw comes back in through model.
 */
export function ModelAsks({ model, device }: { model: PhoneModel; device: string }): ReactNode {
  const { t } = useTranslation();
  const { line, bytes } = model;
  if (!line) return null;
  // Builds a handler and does nothing yet; the keeper is looked up only when the button is
  // pressed.
  const say = (why: ModelAsk, answer: 'yes' | 'no') => () => pageModelKeeper().answer(why, answer);
  // The share is 0 for lines that aren't progress, and also for progress whose share isn't known
  // yet, so pct is a number in either case.
  const facts = { device, size: mbWords(bytes), pct: line.kind === 'progress' ? (line.pct ?? 0) : 0 };
  return (
    <div className="ph-ask">
      <p role="status">{t(`teammatePhoneMedia.${modelLineKey(line)}`, facts)}</p>
      {line.kind === 'ask' && (
        <>
          <Button onClick={say(line.why, 'no')}>{t('teammatePhoneMedia.ready.no')}</Button>
          <Button look="outline" onClick={say(line.why, 'yes')}>
            {t('teammatePhoneMedia.ready.yes')}
          </Button>
        </>
      )}
      {line.kind === 'progress' && line.change && (
        <Button onClick={say(line.change, 'yes')}>{t('teammatePhoneMedia.ready.change')}</Button>
      )}
    </div>
  );
}
