// The form for a six-digit code that was sent to somebody.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { codeProblem } from './code-problem.ts';
import './sign-in.css';

/** `check` rejects with the service's refusal. */
export function CodeForm({ check }: { check(code: string): Promise<unknown> }): ReactNode {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [fieldId, problemId] = [useId(), useId()];

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    const code = typed.replace(/\s/g, '');
    if (!/^\d{6}$/.test(code)) return setProblem(t('auth.verifyCodeFormat'));
    setProblem('');
    setBusy(true);
    try {
      await check(code);
    } catch (error) {
      setProblem(codeProblem(error, t));
      setBusy(false);
    }
  };
  return (
    <form className="si-form" onSubmit={(event) => void submit(event)}>
      <QuietField label={t('signupConvert.codeField')} htmlFor={fieldId}>
        <input
          id={fieldId}
          className={`${quietInputClass} si-code`}
          inputMode="numeric"
          autoComplete="one-time-code"
          data-autofocus=""
          value={typed}
          aria-invalid={problem ? true : undefined}
          aria-describedby={problemId}
          onChange={(event) => setTyped(event.target.value)}
        />
      </QuietField>
      <p id={problemId} role="alert" className="si-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="code-submit">
        {t('signupConvert.continue')}
      </Button>
    </form>
  );
}
