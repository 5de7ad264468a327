// Asks who sees the folder of what is about to be built.
import type { ReactNode } from 'react';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { recordFlowAction } from '../../create/run-log/run-log.ts';
import { ScopeStep } from '../../drive/files/new-folder/scope-rows.tsx';
import type { ScopeQuestion } from './ask-scope.ts';

/**
 * Whoever asks the question supplies `onConfirm` in `about`, and it is handed to the step as it
 * came. Closing the dialog goes through `onClose` alone and doesn't call `onConfirm` from here, so
 * a question that is dismissed gets no answer from this component.
 */
export function ScopeQuestionScreen({ about, onClose }: OverlayProps<ScopeQuestion>): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog title={t('scopeChoice.title')} testId="scope-question" onClose={onClose}>
      <ScopeStep
        workspaceName={shownWorkspaceName(about.workspaceName, t)}
        onConfirm={about.onConfirm}
        recordFlowAction={recordFlowAction}
      />
    </QuietDialog>
  );
}
