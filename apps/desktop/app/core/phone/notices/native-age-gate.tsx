// Shown while the phone's store doesn't say that the person may use the app: what is missing, and where to put it right.
import { ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { translateStandalone as t } from '../../words/translate.ts';
import type { AgeOutcome } from '../age.ts';
import { NativeNotice } from './native-notice.tsx';

export interface NativeAgeGateProps {
  outcome: Exclude<AgeOutcome, 'pass'>;
  /** The store is being asked again. */
  busy: boolean;
  onRetry(): void;
  onOpenStore(): void;
}

const WORDS = { 'verify-in-store': 'verify', 'share-age': 'share', 'adults-only': 'adults' } as const;

export function NativeAgeGate({ outcome, busy, onRetry, onOpenStore }: NativeAgeGateProps): ReactNode {
  const word = WORDS[outcome];
  const retry = (
    <Button
      look={word === 'verify' ? 'plain' : 'primary'}
      busy={busy}
      onClick={onRetry}
      testId="native-age-retry"
    >
      {t('nativeShell.ageRetry')}
    </Button>
  );
  return (
    <NativeNotice
      testId="native-age-gate"
      icon={<ShieldCheck size={32} strokeWidth={1.6} />}
      title={t(`nativeShell.age.${word}Title`)}
      body={t(`nativeShell.age.${word}Body`)}
      actions={
        word === 'verify' ? (
          <>
            <Button look="primary" onClick={onOpenStore} testId="native-age-store">
              {t('nativeShell.ageOpenStore')}
            </Button>
            {retry}
          </>
        ) : (
          retry
        )
      }
    />
  );
}
