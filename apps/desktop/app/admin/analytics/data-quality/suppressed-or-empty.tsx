// Why a panel shows nothing: small groups are withheld, and that is no failure.
import type { ReactNode } from 'react';
import type { KAnon } from '#shared/service/admin/analytics/data-quality.ts';
import { fmtInt } from '../sheet/numbers.ts';

export interface MayBeWithheld {
  kAnon: KAnon | undefined;
}

/**
 * Tells two kinds of emptiness apart, so that a withheld figure isn't taken for missing data.
 */
export function SuppressedOrEmpty({ kAnon }: MayBeWithheld): ReactNode {
  const { totalCaptured = 0, distinctWorkspaces = 0, kAnonMinWorkspaces = 0 } = kAnon ?? {};
  // With a minimum of 5, three records from two workspaces are withheld, while nine from five are
  // past the limit and the panel is plainly empty. Without `kAnon` all three numbers are 0, which
  // also ends here.
  if (totalCaptured <= 0 || distinctWorkspaces >= kAnonMinWorkspaces)
    return <p className="sh-empty">Nothing to show in this range yet.</p>;
  return (
    <p className="dq-withheld">
      Suppressed by design — this k-anonymized aggregate appears only once a bucket spans{' '}
      <b>≥ {kAnonMinWorkspaces}</b> distinct workspaces. You have <b>{fmtInt(distinctWorkspaces)}</b>{' '}
      workspace(s) of activity (<b>{fmtInt(totalCaptured)}</b> record(s) captured), so it stays empty — not a
      failure.
    </p>
  );
}
