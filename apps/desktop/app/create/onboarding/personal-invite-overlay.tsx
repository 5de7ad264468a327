// Somebody wants to invite people to the workspace that is theirs alone: they can share a project, or begin with a team.
import { Folder, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ShareableProject } from './invite-routing.tsx';
import './onboarding.css';

/**
 * `onShare` and `onTeamSpace` are called alone, without `onClose` after them: whoever passes them
 * in has to take the overlay away as well.
 */
interface PersonalInviteOverlayProps {
  projects: readonly ShareableProject[];
  onShare(project: ShareableProject): void;
  onTeamSpace(): void;
  onClose(): void;
}

/**
 * Without projects the list is left out altogether and the subtitle changes with it, so that no
 * empty list is announced; the team remains as the one thing to do. Projects appear in the order
 * in which they come, so sorting and the check of rights must have happened before. Cancelling and
 * the dialog's own closing both end in `onClose`.
 */
export function PersonalInviteOverlay(props: PersonalInviteOverlayProps): ReactNode {
  const { projects, onShare, onTeamSpace, onClose } = props;
  const { t } = useTranslation();
  return (
    <QuietDialog
      title={t('personalInvite.title')}
      subtitle={t(projects.length > 0 ? 'personalInvite.lede' : 'personalInvite.ledeWithout')}
      testId="personal-invite"
      width={480}
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary onClick={onTeamSpace}>
            <Users size={16} aria-hidden="true" /> {t('personalInvite.team')}
          </QuietPrimary>
        </>
      }
    >
      {projects.length > 0 && (
        <ul className="ob-choices" aria-label={t('personalInvite.projects')}>
          {projects.map((project) => (
            <li key={project.id}>
              <button type="button" onClick={() => onShare(project)}>
                <Folder size={19} strokeWidth={1.6} aria-hidden="true" />
                <span>{project.name}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </QuietDialog>
  );
}
