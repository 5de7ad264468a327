// Why an ask didn't go out, and what to do about it.
import type { ReactNode } from 'react';
import '../docks/pieces/docks.css';
import type { ThreadEnv } from '../thread-env.ts';
import type { Asking } from './use-asking.ts';

export interface AskedNotesProps {
  env: Pick<ThreadEnv, 't' | 'openYou'>;
  asking: Pick<Asking, 'failure' | 'refusal'>;
  /** The words that were held back still stand in the field. */
  isStanding: boolean;
}

export function AskedNotes({
  env: { t, openYou },
  asking: { failure, refusal },
  isStanding,
}: AskedNotesProps): ReactNode {
  if (isStanding) {
    return (
      <p className="tt-composer-note" role="status">
        {t('teammate.ask.standing')}
      </p>
    );
  }
  const words = refusal ? t(`teammate.ask.self.${refusal}`) : failure;
  if (!words) return null;
  return (
    <p className="tt-composer-note" data-look="failure" role="alert">
      {words}{' '}
      {refusal === 'notConfirmed' && openYou && (
        <button type="button" className="tt-link" onClick={() => openYou('devices')}>
          {t('teammate.ask.self.devices')}
        </button>
      )}
    </p>
  );
}
