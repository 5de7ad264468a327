// Invites people to the whole workspace: by email, or by a link that lets everybody in who has it.
import { Link2 } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { CopyLinkButton } from '../../workspaces/settings/access/copy-button.tsx';
import { InviteForm } from '../../workspaces/settings/members/invite-form.tsx';
import { createJoinLink, type JoinSettings } from './join-link.ts';
import './invite-to-workspace.css';

/**
 * The roles go straight to the email form and play no part in the join link, which is made from
 * the workspace id alone.
 */
export interface InviteToWorkspaceOverlayProps {
  workspaceId: string;
  /** As people read it. */
  name: string;
  /** What the person may give, the usual one first. */
  roles: readonly WorkspaceRole[];
  onClose(): void;
}

const log = createLogger('InviteToWorkspace');

/**
 * Offers two independent ways in: the form for email addresses, and a join link that is made only
 * when the button is pressed. The lower section depends on join alone: as long as it holds no
 * joinUrl the hint and the button stand there, afterwards the address and its copy button. The
 * link is kept in local state, so a newly mounted overlay starts with the button again.
 */
export function InviteToWorkspaceOverlay(props: InviteToWorkspaceOverlayProps): ReactNode {
  const { workspaceId, name, roles, onClose } = props;
  const { t } = useTranslation();
  const [join, setJoin] = useState<JoinSettings | null>(null);
  const [busy, setBusy] = useState(false);
  // A ref changes at once, while busy is seen only with the next render. Two quick clicks would
  // otherwise both pass the check and enable the link twice.
  const isRunning = useRef(false);

  const makeLink = async (): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      // Rejects only when enabling fails. If the automatic acceptance can't be switched on, that
      // comes back as joinCodeAutoAccept false, and the link is shown all the same, with a
      // warning.
      const made = await createJoinLink(workspaceId);
      setJoin(made);
      if (!made.joinCodeAutoAccept) showToast(t('inviteWs.linkNeedsApproval'), { kind: 'warning' });
    } catch (error) {
      log.warn('[invite] join link failed', { status: statusOf(error) });
      showToast(t('inviteWs.linkFailed'), { kind: 'error', code: 'invite_failed' });
    } finally {
      // Released after a failure too, so that the button can be pressed again.
      isRunning.current = false;
      setBusy(false);
    }
  };

  return (
    <QuietDialog
      title={t('inviteWs.title', { name })}
      subtitle={t('inviteWs.lede')}
      width={520}
      testId="invite-to-workspace"
      onClose={onClose}
    >
      <InviteForm workspaceId={workspaceId} roles={roles} onSent={() => {}} />
      <section className="inw-link">
        <h3>{t('inviteWs.linkTitle')}</h3>
        {join?.joinUrl ? (
          <>
            <output dir="ltr">{join.joinUrl}</output>
            <CopyLinkButton link={join.joinUrl} />
          </>
        ) : (
          <>
            <p>{t('inviteWs.linkHint')}</p>
            <Button look="outline" busy={busy} testId="make-join-link" onClick={() => void makeLink()}>
              <Link2 size={16} aria-hidden="true" />
              {t('inviteWs.makeLink')}
            </Button>
          </>
        )}
      </section>
    </QuietDialog>
  );
}
