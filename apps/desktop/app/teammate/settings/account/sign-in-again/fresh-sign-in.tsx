// Where the service wants to know again that it is the person: they say so in a sheet, and what they wanted goes on.
import { type ReactNode, useCallback, useRef, useState } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { Sheet } from '../../sheets/sheet.tsx';
import { needsReauth } from './needs-reauth.ts';
import { SignInAgain } from './sign-in-again.tsx';

export interface FreshSignIn {
  /** Runs it, and once more after a fresh sign-in where it needs one. Given up, it fails as what needs no words. */
  run<Answer>(act: () => Promise<Answer>): Promise<Answer>;
  /** To be drawn; null while nobody has to sign in. */
  sheet: ReactNode;
}

export function useFreshSignIn(): FreshSignIn {
  const { t } = useTranslation();
  const [isAsking, setAsking] = useState(false);
  const answered = useRef((_isDone: boolean): void => {});
  const run = useCallback(async <Answer,>(act: () => Promise<Answer>): Promise<Answer> => {
    try {
      return await act();
    } catch (error) {
      if (!needsReauth(error)) throw error;
    }
    const { promise, resolve } = Promise.withResolvers<boolean>();
    answered.current = resolve;
    setAsking(true);
    const isDone = await promise;
    setAsking(false);
    if (!isDone) throw new DOMException('not signed in again', 'AbortError');
    return act();
  }, []);
  const sheet = isAsking && (
    <Sheet
      title={t('teammateStandalone.again.title')}
      lede={t('teammateStandalone.again.lede')}
      testId="sign-in-again"
      onClose={() => answered.current(false)}
    >
      <SignInAgain onDone={() => answered.current(true)} />
    </Sheet>
  );
  return { run, sheet };
}
