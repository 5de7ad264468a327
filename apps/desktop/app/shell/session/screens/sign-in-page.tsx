// Stands in the window while nobody is signed in: the way in, in the visitor's own language.
import type { ReactNode } from 'react';
import { useBranding } from '../../../core/account/branding.ts';
import { LanguageList } from '../../../core/kit/controls/language-list.tsx';
import { BrandStar } from '../../../core/kit/marks/ai-mark.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { SignInForm } from './sign-in-form.tsx';
import './sign-in.css';

export function SignInPage({ onSignedIn }: { onSignedIn(): unknown }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  return (
    <main className="si-page" data-testid="signed-out">
      <div className="si-card">
        <BrandStar size={32} />
        <h1>{t('auth.title', { brand: name })}</h1>
        <SignInForm onSignedIn={onSignedIn} />
      </div>
      <LanguageList />
    </main>
  );
}
