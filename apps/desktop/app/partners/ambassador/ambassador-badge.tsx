// The mark of an ambassador, beside their name.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';

export function AmbassadorBadge({ size = 18 }: { size?: number }): ReactNode {
  const { t } = useTranslation();
  const name = t('ambassador.badge');
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      role="img"
      aria-label={name}
      style={{ verticalAlign: 'text-bottom' }}
    >
      <title>{name}</title>
      {/* A rosette of eight leaves, and a voice that carries. */}
      <path
        fill="var(--ds-accent)"
        d="M12 1l2.6 2.2 3.4-.3.9 3.3 3 1.6-1.3 3.2 1.3 3.2-3 1.6-.9 3.3-3.4-.3L12 21l-2.6-2.2-3.4.3-.9-3.3-3-1.6L3.4 11 2.1 7.8l3-1.6.9-3.3 3.4.3z"
      />
      <path
        fill="none"
        stroke="var(--ds-on-accent)"
        strokeWidth="1.7"
        strokeLinecap="round"
        strokeLinejoin="round"
        d="M7.5 9.7v2.6h1.8l3.7 2.4V7.3L9.3 9.7zM15.3 9.2a2.6 2.6 0 0 1 0 3.6"
      />
    </svg>
  );
}
