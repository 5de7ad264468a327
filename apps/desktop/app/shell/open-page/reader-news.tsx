// Whoever only reads a page has it without an editor, which would bring others' changes into it: they are a press away.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { changedSinceOpening, type OpenFile } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { readOnAfter } from './reading-place.ts';

export function ReaderNews({ file }: { file: OpenFile }): ReactNode {
  const { t } = useTranslation();
  const changed = useStore(changedSinceOpening);
  if (changed !== file.opening) return null;
  return (
    <Button
      testId="reader-news"
      onClick={() => void readOnAfter(() => handleOpenFilePath(file.filePath, { keepAddress: true }))}
    >
      {t('permissions.showChanges')}
    </Button>
  );
}
