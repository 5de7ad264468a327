// By the password, or by a code to the person's own address or number.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { digitsOf } from '../../../../accounts/codes/code-complete.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../../../core/kit/dialogs/quiet-dialog.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import { session } from '../../../../core/session/session.ts';
import { useStore } from '../../../../core/store.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { errorWords } from '../../stack/error-words.ts';
import { CodeStep } from '../code-step.tsx';
import { AgainProblem, byCode, byPassword, sendCode } from './again-requests.ts';

export function SignInAgain({ onDone }: { onDone(): void }): ReactNode {
  const { t, locale } = useTranslation();
  const email = useStore(session, ({ user }) => user?.email ?? null);
  const [code, setCode] = useState<string | null>(null);
  const send = useAction('tm-again', () => sendCode(email, locale), wordsIn(t));
  const check = useAction('tm-again', (typed: string) => byCode(email, typed), wordsIn(t));
  if (code !== null) {
    return (
      <CodeStep
        code={code}
        onCode={setCode}
        busy={check.isBusy}
        problem={check.failure}
        onSubmit={async () => {
          if (await check.run(digitsOf(code) ?? '')) onDone();
        }}
      />
    );
  }
  return (
    <>
      {email && <PasswordForm email={email} onDone={onDone} />}
      <p role="alert" className="cd-problem">
        {send.failure}
      </p>
      <Button
        look={email ? 'plain' : 'primary'}
        busy={send.isBusy}
        testId="again-code"
        onClick={async () => {
          if (await send.run()) setCode('');
        }}
      >
        {email ? t('teammateStandalone.again.code', { email }) : t('phoneSignIn.sendCode')}
      </Button>
    </>
  );
}

function PasswordForm({ email, onDone }: { email: string; onDone(): void }): ReactNode {
  const { t } = useTranslation();
  const [password, setPassword] = useState('');
  const id = useId();
  const enter = useAction('tm-again', () => byPassword(email, password), wordsIn(t));
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (password && (await enter.run())) onDone();
  };
  return (
    <form className="cd-form" onSubmit={submit}>
      <input type="email" name="email" autoComplete="username" value={email} readOnly hidden />
      <QuietField label={t('teammateStandalone.again.password')} htmlFor={id}>
        <input
          id={id}
          type="password"
          autoComplete="current-password"
          className={quietInputClass}
          data-autofocus=""
          value={password}
          onChange={({ target }) => setPassword(target.value)}
        />
      </QuietField>
      <p role="alert" className="cd-problem">
        {enter.failure}
      </p>
      <Button type="submit" look="primary" busy={enter.isBusy} testId="again-password">
        {t('teammateStandalone.again.go')}
      </Button>
    </form>
  );
}

const wordsIn = (t: Translate) => (error: unknown) =>
  error instanceof AgainProblem ? t(error.message) : errorWords(t, error);
