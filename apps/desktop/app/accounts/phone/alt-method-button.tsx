// Offers the other way than the one on screen: a phone number in place of an email address, or the reverse.
import { Mail, Smartphone } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export interface AltMethodOffer {
  to: 'phone' | 'email';
  onPick(): void;
}

export function AltMethodButton({ to, onPick, disabled }: AltMethodOffer & { disabled?: boolean }): ReactNode {
  const { t } = useTranslation();
  const Icon = to === 'phone' ? Smartphone : Mail;
  return (
    <Button look="outline" disabled={disabled} testId={`method-${to}`} onClick={onPick}>
      <Icon size={18} aria-hidden="true" />
      {t(to === 'phone' ? 'phoneSignIn.continuePhone' : 'phoneSignIn.continueEmail')}
    </Button>
  );
}
