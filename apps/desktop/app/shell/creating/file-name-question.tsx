// Asks what the page is called that is about to be built.
import type { ReactNode } from 'react';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { FileNameCard } from '../../generation/cards/file-name-card.tsx';
import type { FileNameQuestion } from './ask-file-name.ts';

/**
 * Wraps `FileNameCard` in a dialog and hands on `request`, `taken` and `onConfirm` from the
 * question unchanged. Cancelling the card and closing the dialog both run `onClose`. Confirming
 * runs only `about.onConfirm`, so this screen does not close itself on that path.
 */
export function FileNameQuestionScreen({ about, onClose }: OverlayProps<FileNameQuestion>): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog title={t('genStream.fileName.title')} testId="file-name-question" onClose={onClose}>
      <FileNameCard
        request={about.request}
        taken={about.taken}
        onConfirm={about.onConfirm}
        onCancel={onClose}
      />
    </QuietDialog>
  );
}
