// Asks in which workspace something new belongs. Back closes the question, too.
import type { ReactNode } from 'react';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { allWorkspaces, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { WsAvatar } from '../../drive/tree/workspace-switcher.tsx';
import '../../create/onboarding/onboarding.css';
import { takesNew } from './ask-workspace.ts';
import { cancelWorkspacePicker, workspacePicker } from './flow/flow-state.ts';

export function WorkspaceQuestion(): ReactNode {
  const { t } = useTranslation();
  const asked = useStore(workspacePicker);
  const workspaces = useStore(allWorkspaces);
  if (!asked) return null;
  const pick = (workspace: WorkspaceSummary) => {
    workspacePicker.set(null);
    asked.onPick(workspace);
  };
  return (
    <QuietDialog
      title={t('workspace.whereTitle')}
      testId="workspace-question"
      width={440}
      onClose={cancelWorkspacePicker}
    >
      <ul className="ob-choices" aria-label={t('workspace.whereTitle')}>
        {workspaces.filter(takesNew).map((workspace) => (
          <li key={workspace.id}>
            <button type="button" onClick={() => pick(workspace)}>
              <WsAvatar workspace={workspace} />
              <span>{shownWorkspaceName(workspace.name, t)}</span>
            </button>
          </li>
        ))}
      </ul>
    </QuietDialog>
  );
}
