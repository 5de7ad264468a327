// The ways in through an account that the person has elsewhere, and the other way than the form below.
import { Apple } from 'lucide-react';
import type { ReactNode } from 'react';
import { isElectron } from '../../core/host/host.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { nativeAppleAvailable, type ProviderId } from '../../core/sign-in/native-sign-in.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { AltMethodButton, type AltMethodOffer } from '../phone/alt-method-button.tsx';
import './frame.css';

export interface ProviderButtonsProps {
  /** The provider whose sign-in is on its way. */
  busy: ProviderId | null;
  disabled?: boolean;
  onPick(provider: ProviderId): void;
  omitGoogle?: boolean;
  alt?: AltMethodOffer;
}

export function ProviderButtons(props: ProviderButtonsProps): ReactNode {
  const { busy, disabled, onPick, omitGoogle, alt } = props;
  const { t } = useTranslation();
  const offered = offeredProviders({ omitGoogle });
  if (offered.length === 0 && !alt) return null;
  const isOff = disabled || busy !== null;
  return (
    <div className="au-providers">
      {offered.map((provider) => (
        <Button
          key={provider}
          look="outline"
          busy={busy === provider}
          disabled={isOff && busy !== provider}
          testId={`provider-${provider}`}
          onClick={() => onPick(provider)}
        >
          {busy !== provider && <Logo provider={provider} />}
          {t('signup.continueWith', { provider: NAMES[provider] })}
        </Button>
      ))}
      {alt && <AltMethodButton {...alt} disabled={isOff} />}
    </div>
  );
}

/** The desktop program has a road of its own. */
export function offeredProviders({ omitGoogle = false } = {}): ProviderId[] {
  if (isElectron()) return [];
  return [...(omitGoogle ? [] : ['google' as const]), ...(nativeAppleAvailable() ? ['apple' as const] : [])];
}

/** Between the providers and the form. */
export function OrDivider(): ReactNode {
  const { t } = useTranslation();
  return <p className="au-or">{t('signup.or')}</p>;
}

const NAMES: Record<ProviderId, string> = { google: 'Google', facebook: 'Facebook', apple: 'Apple' };

function Logo({ provider }: { provider: ProviderId }): ReactNode {
  if (provider !== 'google') return <Apple size={18} aria-hidden="true" />;
  return (
    <svg width="18" height="18" viewBox="0 0 24 24" aria-hidden="true">
      <path
        fill="#4285F4"
        d="M22.56 12.25c0-.78-.07-1.53-.2-2.25H12v4.26h5.92a5.06 5.06 0 0 1-2.21 3.31v2.77h3.57c2.08-1.92 3.28-4.74 3.28-8.09z"
      />
      <path
        fill="#34A853"
        d="M12 23c2.97 0 5.46-.98 7.28-2.66l-3.57-2.77c-.98.66-2.23 1.06-3.71 1.06-2.86 0-5.29-1.93-6.16-4.53H2.18v2.84A11 11 0 0 0 12 23z"
      />
      <path fill="#FBBC05" d="M5.84 14.09a6.6 6.6 0 0 1 0-4.18V7.07H2.18a11 11 0 0 0 0 9.86l3.66-2.84z" />
      <path
        fill="#EA4335"
        d="M12 5.38c1.62 0 3.06.56 4.21 1.64l3.15-3.15A11 11 0 0 0 2.18 7.07l3.66 2.84C6.71 7.31 9.14 5.38 12 5.38z"
      />
    </svg>
  );
}
