// The profile step over the app. Closing it keeps the name that the person has.
import type { ReactNode } from 'react';
import { personalHandleOf } from '../../core/account/handle.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { AuthStep } from '../frame/auth-page.tsx';
import { ProfileStep, type ProfileStepProps } from './profile-step.tsx';

export interface TellUsAboutYouOverlayProps extends Pick<ProfileStepProps, 'onDone' | 'whileMoving'> {
  /** Where the app doesn't know the person's workspaces. */
  handle?: string | null;
}

export function TellUsAboutYouOverlay({ handle, ...props }: TellUsAboutYouOverlayProps): ReactNode {
  const { t } = useTranslation();
  const displayName = session.get().user?.displayName ?? '';
  const known = personalHandleOf(useStore(allWorkspaces));
  return (
    <QuietDialog
      title={t('profileStep.title')}
      subtitle={t('profileStep.body')}
      testId="profile-step"
      width={420}
      onClose={() => props.onDone({ skipped: true, name: displayName })}
    >
      <AuthStep depth={3}>
        <ProfileStep
          {...props}
          apiRoot={apiBase()}
          headers={credentialHeaders()}
          displayName={displayName}
          handle={handle ?? known}
        />
      </AuthStep>
    </QuietDialog>
  );
}
