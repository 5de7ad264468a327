// Asks before the person's whole account ends, that of the suite with it.
import type { ReactNode } from 'react';
import { DangerSection } from '../../../accounts/settings/danger-section.tsx';
import '../../../accounts/settings/settings.css';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import { accountEnd } from './account-end.ts';

/**
 * Builds the settings step that asks before an account is deleted: an explanation, then the
 * section that carries it out. That section needs the person from the session and the function
 * that the application puts into a shared store.
 */
export const ConfirmDeleteAccountStep: BuildStep = (ctx) => ({
  title: ctx.t('teammateStandalone.account.title'),
  youStep: true,
  body: <ConfirmDeleteAccount ctx={ctx} />,
});

export function ConfirmDeleteAccount({ ctx: { t } }: { ctx: StepContext }): ReactNode {
  const person = useStore(session, ({ user }) => user);
  // Null until a function was handed over; then only the explanation is shown.
  const endAccount = useStore(accountEnd);
  return (
    <>
      <p>{t('teammateStandalone.account.whole')}</p>
      {endAccount && <DangerSection person={person} host={{ endAccount }} />}
    </>
  );
}
