// The one form for a six-digit code, whatever brought it: an email or a text message. It holds what is typed as long as
// the screen does; checking it is the screen's part.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { submitWhenComplete } from './code-complete.ts';
import './codes.css';

export interface CodeFormProps {
  code: string;
  onCode(code: string): void;
  /** As typed: `digitsOf` reads it. */
  onSubmit(): void;
  busy: boolean;
  /** Empty or null: there is none. */
  problem: string | null;
  /** The button's; "Continue" by default. */
  label?: string;
}

export function CodeForm({ code, onCode, onSubmit, busy, problem, label }: CodeFormProps): ReactNode {
  const { t } = useTranslation();
  const [fieldId, problemId] = [useId(), useId()];
  const submit = (event: FormEvent): void => {
    event.preventDefault();
    if (!busy) onSubmit();
  };
  return (
    <form className="cd-form" onSubmit={submit} noValidate>
      <QuietField label={t('signupConvert.codeField')} htmlFor={fieldId}>
        <input
          id={fieldId}
          className={`${quietInputClass} cd-code`}
          dir="ltr"
          inputMode="numeric"
          autoComplete="one-time-code"
          data-autofocus=""
          value={code}
          aria-invalid={problem ? true : undefined}
          aria-describedby={problemId}
          onChange={({ target }) => {
            submitWhenComplete(target, code, target.value);
            onCode(target.value);
          }}
        />
      </QuietField>
      <p id={problemId} role="alert" className="cd-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={busy} testId="code-submit">
        {label ?? t('signupConvert.continue')}
      </Button>
    </form>
  );
}
