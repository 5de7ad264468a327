// The invitations that nobody has accepted yet: each can be sent again or taken back.
import { Mail } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { WorkspaceInvite, WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showConfirmOverlay, showToast } from '../../../core/kit/notices/notices.ts';
import { Row } from '../../../core/kit/rows/rows.tsx';
import { ask } from '../../../core/service/ask.ts';
import { reasonFor } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { roleLabel } from '../role-select.tsx';
import { formatRelativeTime } from '../sent-time.ts';
import '../forms.css';

/**
 * Draws a row for each open invitation, with its role and when it was last sent. Sending again and
 * taking back are offered only for roles that the person may give. Both go through one helper,
 * which shows a failure as a toast and then waits for the parent to read the lists again. The ids
 * being sent are kept here, so that each row blocks its own button and leaves the others usable.
 */
export interface PendingInvitesProps {
  workspaceId: string;
  invites: readonly WorkspaceInvite[];
  /** Invitations with another role are somebody else's to change. */
  roles: readonly WorkspaceRole[];
  /**
   * The promise matters: a row stays marked as sending until it has settled.
   */
  onChanged(): Promise<void>;
}

export function PendingInvites({ workspaceId, invites, roles, onChanged }: PendingInvitesProps): ReactNode {
  const { t } = useTranslation();
  // A set of ids, as several invitations can be on their way at once. It is replaced and never
  // altered in place, since React tells a new state by its identity.
  const [resending, setResending] = useState<ReadonlySet<string>>(new Set());
  const named = ({ id }: WorkspaceInvite) => ({ workspace: workspaceId, invite: id });
  // The fallback is a key for the words shown when the error brings no reason of its own.
  const change = async (act: () => Promise<unknown>, fallback: string): Promise<void> => {
    try {
      await act();
    } catch (error) {
      showToast(reasonFor(error, t(fallback)), { kind: 'error' });
    }
    // Outside the try, so the lists are read again whether or not the change succeeded.
    await onChanged();
  };
  const resend = async (invite: WorkspaceInvite): Promise<void> => {
    // A second press would send the same person another mail.
    if (resending.has(invite.id)) return;
    // Builds on the latest set, so sendings that overlap don't undo each other: with "a" under
    // way, pressing "b" gives both, and when "a" is done "b" remains.
    setResending((now) => new Set(now).add(invite.id));
    await change(
      () => ask('POST /workspaces/:workspace/invites/:invite/resend', named(invite), { noRetry: true }),
      'wss.members.resendFailed',
    );
    // Comes after the new reading, so the button is free again only once that has ended. The set
    // from the time of the click may be old by now, hence the updater.
    setResending((now) => new Set([...now].filter((id) => id !== invite.id)));
  };
  const revoke = async (invite: WorkspaceInvite): Promise<void> => {
    const isSure = await showConfirmOverlay(t('wss.members.revokeBody', { email: invite.email }), {
      title: t('wss.members.revokeTitle'),
      confirmLabel: t('workspaceSettings.revokeInvite'),
      danger: true,
    });
    // Without a yes, nothing is sent and nothing is read again.
    if (isSure)
      await change(
        () => ask('DELETE /workspaces/:workspace/invites/:invite', named(invite)),
        'wss.members.revokeFailed',
      );
  };

  return invites.map((invite) => (
    <Row
      key={invite.id}
      face={
        <span className="wss-mail">
          <Mail size={18} aria-hidden="true" />
        </span>
      }
      title={invite.email}
      sub={sentLine(invite, t)}
      control={
        <>
          <span className="wss-quiet">{t(roleLabel(invite.role))}</span>
          {roles.includes(invite.role) && (
            <>
              <Button
                title={t('workspaceSettings.resendInviteTitle')}
                disabled={resending.has(invite.id)}
                onClick={() => void resend(invite)}
              >
                {t(
                  resending.has(invite.id)
                    ? 'workspaceSettings.resendingInvite'
                    : 'workspaceSettings.resendInvite',
                )}
              </Button>
              <Button
                className="wss-quiet-danger"
                title={t('workspaceSettings.revokeInviteTitle')}
                onClick={() => void revoke(invite)}
              >
                {t('workspaceSettings.revokeInvite')}
              </Button>
            </>
          )}
        </>
      }
    />
  ));
}

/**
 * An invitation without a count is taken as sent once, and one without a last sending is dated by
 * its creation. Created two hours ago and nothing more, it reads "Email sent 2 hours ago"; with a
 * count of 3 and a last sending five minutes ago, "Sent 3 times, last 5 minutes ago".
 */
export function sentLine({ createdAt, lastSentAt, sendCount = 1 }: WorkspaceInvite, t: Translate) {
  // A function and not a finished text: the time is put into words only when a locale is passed
  // in, so it can match the sentence around it.
  const when = (locale: string) => formatRelativeTime(lastSentAt ?? createdAt, t, locale);
  return sendCount > 1
    ? t('workspaceSettings.inviteResentBadge', { count: sendCount, when })
    : t('wss.members.emailSentWhen', { when });
}
