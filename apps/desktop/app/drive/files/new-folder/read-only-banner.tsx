// Tells a person that they may look at something and not change it.
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import './frame-pieces.css';

export interface ReadOnlyBannerProps {
  artifact: { permissions?: { write?: boolean } | null; effectiveRole?: string | null } | null | undefined;
  reason?: string;
  /** What readers can do all the same. */
  children?: ReactNode;
}

export function ReadOnlyBanner({ artifact, reason, children }: ReadOnlyBannerProps): ReactNode {
  const { t } = useTranslation();
  if (!artifact?.effectiveRole || artifact.permissions?.write === true) return null;
  return (
    <div className="fp-read-only" role="status" aria-live="polite">
      <Info size={16} aria-hidden="true" />
      <span>
        {reason
          ? t('permissions.readOnlyWithReason', { reason, defaultValue: `View-only access — ${reason}` })
          : t('permissions.readOnly', { defaultValue: 'You have view-only access to this content.' })}
      </span>
      {children}
    </div>
  );
}
