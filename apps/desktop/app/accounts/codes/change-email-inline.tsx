// "Not your address?": it is put right where the code is awaited, without going back.
import { Pencil } from 'lucide-react';
import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { EMAIL_SHAPE } from '../frame/email-shape.ts';
import { suggestEmailCorrection } from './email-typos.ts';
import './codes.css';

export type EmailChanged =
  /** `email` as it was accepted. */
  { ok: true; email?: string } | { ok: false; message: string };

export interface ChangeEmailInlineProps {
  email: string;
  /** It may show another screen. A rejection reads as a failed connection. */
  onChange(email: string): Promise<EmailChanged>;
  disabled?: boolean;
}

/** The look of a button that reads as a link. */
export const CHANGE_EMAIL_LINK_CLASS = 'cd-link';

export function PencilIcon(): ReactNode {
  return <Pencil size={14} aria-hidden="true" />;
}

export function ChangeEmailInline({ email, onChange, disabled }: ChangeEmailInlineProps): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);
  const wasOpen = useRef(false);
  useEffect(() => {
    if (wasOpen.current && !isOpen) opener.current?.focus();
    wasOpen.current = isOpen;
  }, [isOpen]);
  if (isOpen) return <AddressField email={email} onChange={onChange} onEnd={() => setOpen(false)} />;
  return (
    <button
      ref={opener}
      type="button"
      className={CHANGE_EMAIL_LINK_CLASS}
      disabled={disabled}
      data-testid="change-email"
      onClick={() => setOpen(true)}
    >
      <PencilIcon />
      {t('auth.changeEmail.open')}
    </button>
  );
}

interface AddressFieldProps extends ChangeEmailInlineProps {
  onEnd(): void;
}

function AddressField({ email, onChange, onEnd }: AddressFieldProps): ReactNode {
  const { t } = useTranslation();
  const [typed, setTyped] = useState(email);
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const [fieldId, problemId] = [useId(), useId()];
  const meant = suggestEmailCorrection(typed);
  useEffect(() => field.current?.select(), []);

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    const address = typed.trim();
    if (isBusy) return;
    if (address === email) return onEnd();
    if (!EMAIL_SHAPE.test(address)) return setProblem(t('auth.emailInvalid'));
    setProblem('');
    setBusy(true);
    const changed = await onChange(address).catch(() => ({ ok: false, message: t('auth.verifyNetworkError') }));
    setBusy(false);
    if (changed.ok) onEnd();
    else setProblem((changed as { message: string }).message);
  };
  return (
    <form className="cd-change" onSubmit={(event) => void submit(event)} noValidate>
      <label htmlFor={fieldId}>{t('auth.changeEmail.label')}</label>
      <input
        ref={field}
        id={fieldId}
        type="email"
        dir="ltr"
        autoComplete="email"
        className={quietInputClass}
        value={typed}
        readOnly={isBusy}
        aria-invalid={problem ? true : undefined}
        aria-describedby={problemId}
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Escape' || isBusy) return;
          event.stopPropagation();
          onEnd();
        }}
      />
      {meant && (
        <button type="button" className={CHANGE_EMAIL_LINK_CLASS} onClick={() => setTyped(meant)}>
          {t('auth.didYouMean', { email: meant })}
        </button>
      )}
      <p id={problemId} role="alert" className="cd-problem">
        {problem}
      </p>
      <div className="cd-row">
        <Button type="submit" look="outline" busy={isBusy} testId="change-email-save">
          {t('auth.changeEmail.save')}
        </Button>
        <Button disabled={isBusy} onClick={onEnd}>
          {t('common.cancel')}
        </Button>
      </div>
    </form>
  );
}
