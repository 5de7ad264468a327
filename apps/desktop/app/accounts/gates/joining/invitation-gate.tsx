// Stands in front of the app while the service admits people by invitation, and takes the code of one.
import {
  type ChangeEvent,
  type FormEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useBranding } from '../../../core/account/branding.ts';
import { addressQuery, editQuery } from '../../../core/address/address-bar.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { LanguageList } from '../../../core/kit/controls/language-list.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { BrandStar } from '../../../core/kit/marks/ai-mark.tsx';
import { BrandWordmark } from '../../../core/kit/marks/wordmark.tsx';
import { INVITATION_CLEARED_EVENT } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { canonicalise, GATE_PASSED_KEY, groupedCode, type RedeemError, redeem } from './invitation-code.ts';
import './invitation-gate.css';

/** People who have an account already sign in instead. */
export function InvitationGate({ onHasAccount }: { onHasAccount(): void }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  const [code, setCode] = useState(() => canonicalise(addressQuery().get('invite') ?? ''));
  const [problem, setProblem] = useState<RedeemError | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [fieldId, problemId] = [useId(), useId()];
  const isSending = useRef(false);
  const { field, noteCaret } = useCaretInGroups(code);

  const type = (event: ChangeEvent<HTMLInputElement>): void => {
    noteCaret(event.target);
    setCode(canonicalise(event.target.value));
  };
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isSending.current) return;
    isSending.current = true;
    setProblem(null);
    setBusy(true);
    const error = await redeem(code);
    isSending.current = false;
    setBusy(false);
    setProblem(error);
    if (error) field.current?.focus();
    else letIn();
  };
  return (
    <main className="ig-page" data-testid="invitation-gate">
      <div className="ig-card">
        <BrandStar size={32} />
        <BrandWordmark />
        <h1>{t('invitationGate.title', { brand: name })}</h1>
        <p>{t('invitationGate.body')}</p>
        <form onSubmit={(event) => void submit(event)}>
          <QuietField label={t('invitationGate.field')} htmlFor={fieldId}>
            <input
              ref={field}
              id={fieldId}
              className={`${quietInputClass} ig-code`}
              dir="ltr"
              autoComplete="off"
              autoCapitalize="characters"
              spellCheck={false}
              placeholder="XXXX-XXXX-XXXX"
              value={groupedCode(code)}
              aria-invalid={problem ? true : undefined}
              aria-describedby={problemId}
              onChange={type}
            />
          </QuietField>
          <p id={problemId} role="alert" className="ig-problem">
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

/** The field groups what is typed, and the caret stays behind the letter that was typed last. */
function useCaretInGroups(code: string) {
  const field = useRef<HTMLInputElement>(null);
  const lettersBefore = useRef<number | null>(null);
  useLayoutEffect(() => {
    const letters = lettersBefore.current;
    lettersBefore.current = null;
    if (letters === null || document.activeElement !== field.current) return;
    const at = groupedCode(code.slice(0, letters)).length;
    field.current?.setSelectionRange(at, at);
  });
  const noteCaret = ({ value, selectionStart }: HTMLInputElement): void => {
    lettersBefore.current = canonicalise(value.slice(0, selectionStart ?? value.length)).length;
  };
  return { field, noteCaret };
}

/** This tab, until its session store is emptied. */
function letIn(): void {
  try {
    sessionStorage.setItem(GATE_PASSED_KEY, '1');
  } catch {
    // The service remembers this browser too.
  }
  editQuery((params) => {
    const there = params.has('invite');
    params.delete('invite');
    return there;
  });
  try {
    window.dispatchEvent(new Event(INVITATION_CLEARED_EVENT));
  } catch {
    location.reload();
  }
}
