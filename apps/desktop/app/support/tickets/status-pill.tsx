// How a ticket stands.
import type { ReactNode } from 'react';
import type { TicketStatus } from '#shared/service/support.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * Shows a label its caller has already worded, and sets the raw status as data-status. The two are
 * separate so that a caller can word the same status differently, as ThreadView does.
 */
export interface StatusPillProps {
  status: TicketStatus;
  label: string;
  small?: boolean;
}

export function StatusPill({ status, label, small }: StatusPillProps): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="hc-status" data-status={status} style={{ fontSize: small ? 12 : 13 }}>
      {t('support.statusLabel')}: <strong>{label}</strong>
    </span>
  );
}
