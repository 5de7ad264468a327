// Who has sent an answer, and how that is known.
import type { ReactNode } from 'react';
import type { FormSubmission } from '#shared/responses/submission.ts';
import type { Translate } from '../../core/words/translate.ts';
import './table.css';

/** The service may tell more of whoever has answered. */
export type ShownSubmission = FormSubmission & { respondent?: { displayName?: string | null } | null };

/** What the service knows comes before what the answer says. */
export function nameIn({ respondent, submitterUserDisplayName, data }: ShownSubmission): string | null {
  const typed = Object.hasOwn(data, 'userFullName') ? data.userFullName : null;
  const own = typeof typed === 'string' ? typed.trim() : '';
  return respondent?.displayName || submitterUserDisplayName || own || null;
}

const METHODS: Partial<Record<string, string>> = {
  EMAIL_OTP: 'publish.verifiedEmail',
  ROSTER: 'publish.verifiedRoster',
};

export function VerifiedBadge({ row, t }: { row: FormSubmission; t: Translate }): ReactNode {
  if (row.identityVerified !== true) return null;
  const method = Object.hasOwn(METHODS, row.identityMethod ?? '') ? METHODS[row.identityMethod!] : undefined;
  return (
    <span className="at-tag" data-good="" title={t(method ?? 'publish.verifiedAccount')}>
      ✓ {t('publish.verified')}
    </span>
  );
}

export function TestBadge({ row, t }: { row: FormSubmission; t: Translate }): ReactNode {
  return row.isTest ? <span className="at-tag">{t('answers.test')}</span> : null;
}
