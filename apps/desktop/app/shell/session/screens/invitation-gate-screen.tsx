// Stands in front of the app while the service admits people by invitation, and takes the code of one.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useBranding } from '../../../core/account/branding.ts';
import { addressQuery, editQuery } from '../../../core/address/address-bar.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { LanguageList } from '../../../core/kit/controls/language-list.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { BrandStar } from '../../../core/kit/marks/ai-mark.tsx';
import { INVITATION_CLEARED_EVENT } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { GATE_PASSED_KEY } from '../invitation-gate.ts';
import { canonicalise, groupedCode, type RedeemError, redeem } from './invitation-code.ts';
import './sign-in.css';

/** People who have an account already sign in instead. */
export function InvitationGate({ onHasAccount }: { onHasAccount(): void }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // State holds what `canonicalise` returns, for a code from the address as for a typed one.
  // `groupedCode` is applied only to what the input shows, so `redeem` gets the ungrouped state.
  // The address is read at the first render alone; later changes to it don't touch the field.
  const [code, setCode] = useState(() => canonicalise(addressQuery().get('invite') ?? ''));
  const [problem, setProblem] = useState<RedeemError | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [fieldId, problemId] = [useId(), useId()];

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    // The form can also be submitted from the keyboard, so a second submit is turned away here
    // while a code is being redeemed.
    if (isBusy) return;
    setProblem(null);
    setBusy(true);
    // A refusal comes back as a value, which also picks the words under `invitationGate.error.`; a
    // falsy one means that the code was taken.
    const error = await redeem(code);
    setBusy(false);
    setProblem(error);
    if (!error) letIn();
  };
  return (
    <main className="si-page" data-testid="invitation-gate">
      <div className="si-card">
        <BrandStar size={32} />
        <h1>{t('invitationGate.title', { brand: name })}</h1>
        <p>{t('invitationGate.body')}</p>
        <form className="si-form" onSubmit={(event) => void submit(event)}>
          <QuietField label={t('invitationGate.field')} htmlFor={fieldId}>
            <input
              id={fieldId}
              className={`${quietInputClass} si-code`}
              autoComplete="off"
              autoCapitalize="characters"
              spellCheck={false}
              placeholder="XXXX-XXXX-XXXX"
              value={groupedCode(code)}
              aria-invalid={problem ? true : undefined}
              aria-describedby={problemId}
              onChange={(event) => setCode(canonicalise(event.target.value))}
            />
          </QuietField>
          <p id={problemId} role="alert" className="si-problem">
            {problem && t(`invitationGate.error.${problem}`)}
          </p>
          <Button type="submit" look="primary" busy={isBusy} testId="invitation-enter">
            {t('invitationGate.enter')}
          </Button>
        </form>
        <Button onClick={onHasAccount}>{t('invitationGate.signIn')}</Button>
      </div>
      <LanguageList />
    </main>
  );
}

/** This tab, until its session store is emptied. */
function letIn(): void {
  // Writing throws where the browser blocks the store, and that mustn't stop the steps below. The
  // flag goes in first, so that it is there for whoever hears the event and after a reload.
  try {
    sessionStorage.setItem(GATE_PASSED_KEY, '1');
  } catch {
    // The service remembers this browser too.
  }
  // Takes the used code out of the address. Whether there was one is read before the delete, since
  // `has` would be false afterwards in every case.
  editQuery((params) => {
    const there = params.has('invite');
    params.delete('invite');
    return there;
  });
  // Listeners run within `dispatchEvent`, so they are through when this function returns. An error
  // thrown inside a listener is reported to the window and doesn't land in the catch.
  try {
    window.dispatchEvent(new Event(INVITATION_CLEARED_EVENT));
  } catch {
    // The session store outlives a reload of its tab, so the fresh start finds the flag if it
    // could be written.
    location.reload();
  }
}
