import type { ReactNode, Ref } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { MissingEntry } from './missing-entries.ts';

export interface OutcomeProps {
  ref: Ref<HTMLDivElement>;
  missing: readonly MissingEntry[];
  /** Why the service has refused it. */
  failure: string | null;
}

/** Why an application wasn't sent. */
export function Outcome({ ref, missing, failure }: OutcomeProps): ReactNode {
  const { t } = useTranslation();
  return (
    <div ref={ref} role="alert" className="pk-outcome">
      {missing.length > 0 ? (
        <>
          <strong>{t('contractor.form.missing')}</strong>
          <ul>
            {missing.map(({ key, label }) => (
              <li key={key}>{label}</li>
            ))}
          </ul>
        </>
      ) : (
        failure && <p>{failure}</p>
      )}
    </div>
  );
}
