// In place of a step about somebody who isn't in the team any more, or about a team that nobody has read yet.
import type { ReactNode } from 'react';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Waiting } from '../devices/confirm-sign-out.tsx';
import type { StepContext, StepRecord } from '../stack/step-context.ts';

export function goneStep(ctx: StepContext): StepRecord {
  const { t, sa } = ctx;
  // They may only not have been read yet, as after a reload.
  if (!sa.people && sa.available !== false) return { title: '', body: <NotReadYet {...ctx} /> };
  return { title: t('teammateStandalone.err.gone'), body: <p>{t('teammateStandalone.people.mayHaveLeft')}</p> };
}

export function NotReadYet({ t, sa }: Pick<StepContext, 't' | 'sa'>): ReactNode {
  return sa.hasFailed ? (
    <Unread failure={t('teammateStandalone.credits.failed')} again={sa.reload} />
  ) : (
    <Waiting />
  );
}
