// How applications, partners and payouts stand, as staff see it.
import type { ReactNode } from 'react';
import { StatusBadge, statusText, type Tone } from '../../kit/status-badge.tsx';

/**
 * Turns status words into coloured badges, with one table of tones for each kind of record. A
 * status is looked up through toneIn, and each badge has its own fallback for a word that its
 * table lacks: amber for applications and payouts, light for partners.
 */
type Tones = Readonly<Record<string, Tone>>;

const APPLICATIONS: Tones = { APPROVED: 'green', DECLINED: 'red', REVOKED: 'light' };
const PARTNERS: Tones = { ELIGIBLE: 'green', APPROVED: 'blue', SUSPENDED: 'amber', REVOKED: 'light' };
const PAYOUTS: Tones = { COMPLETED: 'green', PAID: 'green', COMPUTED: 'blue', CLAWED_BACK: 'red' };

/** Whatever isn't decided is pending, also what was sent back. */
export function AppStatusBadge({ status }: { status: string }): ReactNode {
  const tone = toneIn(APPLICATIONS, status);
  return <StatusBadge tone={tone ?? 'amber'}>{tone ? status : 'PENDING'}</StatusBadge>;
}

export function PartnerStatusBadge({ status }: { status: string }): ReactNode {
  return <StatusBadge tone={toneIn(PARTNERS, status) ?? 'light'}>{status}</StatusBadge>;
}

export function PayoutStatusBadge({ status }: { status?: string }): ReactNode {
  const given = (status ?? '').toUpperCase();
  // Two spellings count as one: 'clawedBack' becomes 'CLAWEDBACK' and then 'CLAWED_BACK', which is
  // red.
  const known = given === 'CLAWEDBACK' ? 'CLAWED_BACK' : given;
  const tone = toneIn(PAYOUTS, known);
  // A missing status shows as PENDING, an unknown one as its own word in capitals.
  return <StatusBadge tone={tone ?? 'amber'}>{tone ? statusText(known) : given || 'PENDING'}</StatusBadge>;
}

function toneIn(tones: Tones, status: string): Tone | undefined {
  // Own keys only: a word such as 'constructor' would otherwise find what objects inherit, and
  // that isn't a tone.
  return Object.hasOwn(tones, status) ? tones[status] : undefined;
}
