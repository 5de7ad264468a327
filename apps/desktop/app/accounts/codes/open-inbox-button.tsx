// Leads to the mail that has just been sent, where the address tells its inbox.
import { Mail } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { inboxFor } from './inboxes.ts';
import './codes.css';

export function OpenInboxButton({ email, className }: { email: string; className?: string }): ReactNode {
  const { t } = useTranslation();
  const inbox = inboxFor(email);
  return (
    inbox && (
      <a
        className={className ?? 'ds-button cd-inbox'}
        data-look={className ? undefined : 'outline'}
        href={inbox.href}
        target="_blank"
        rel="noopener noreferrer"
      >
        <Mail size={16} aria-hidden="true" />
        {t('auth.openInbox', { inbox: inbox.name })}
      </a>
    )
  );
}
