// On a phone, a guest is reminded here that their work can be kept.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { usePhone } from '../../core/kit/use-phone.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './composer.css';

export interface GuestSaveStripProps {
  /** "saved", "continue" or another moment; null while there is nothing to keep. */
  stage: string | null;
  testId: string;
  onSave(): void;
}

export function GuestSaveStrip({ stage, testId, onSave }: GuestSaveStripProps): ReactNode {
  const { t } = useTranslation();
  const isPhone = usePhone();
  if (!isPhone || !stage) return null;
  const line = stage === 'saved' ? 'stripSaved' : stage === 'continue' ? 'stripContinue' : 'stripStart';
  return (
    <section
      className={`gss-strip is-${stage}`}
      aria-label={t('guestSave.tooltip')}
      data-testid={`${testId}-strip`}
    >
      <span>{t(`guestSave.${line}`)}</span>
      <Button look="primary" testId={testId} onClick={onSave}>
        {t('guestSave.save')}
      </Button>
    </section>
  );
}
