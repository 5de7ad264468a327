import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { StepContext } from '../stack/step-context.ts';
import './account.css';

/** Apart from the rest, so that nobody presses it in passing. */
export function DeleteAccountRow({ ctx: { t, go } }: { ctx: StepContext }): ReactNode {
  return (
    <div className="tt-account-ends">
      <Button look="danger" testId="delete-account" onClick={() => go('confirm-delete-account')}>
        {t('teammateStandalone.account.delete')}
      </Button>
    </div>
  );
}
