// Below what has been made stands a field for the next request, and the other ways to something new.
import type { ReactNode } from 'react';
import { hasScreen } from '../../../core/overlays/known-screens.ts';
import { useStore } from '../../../core/store.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { EmptyState } from '../../../create/composer/empty-state.tsx';
import { keepStreamRequest } from '../../../create/composer/request-recall.ts';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { askForUpload } from '../../files/uploads/ask-for-upload.ts';
import { openQuickOpen } from '../../place/screen-aids.tsx';
import { composerCreate } from '../composer-create.ts';
import { endCreateFlow } from '../end-create-flow.ts';
import { openTemplates } from '../open-templates.ts';

export function NextRequest(): ReactNode {
  const isBusy = useStore(aiRunning, ({ active }) => active);
  const ask = (text: string): void => {
    // Whoever leaves the questions finds it in the composer.
    keepStreamRequest({ text });
    endCreateFlow({ reason: 'next-request' });
    composerCreate(text);
  };
  return (
    <EmptyState
      composerEmbedded
      canAsk
      aiBusy={isBusy}
      kinds={[]}
      onAICreate={ask}
      onOpenFile={leaving('to-file', openQuickOpen)}
      onBrowseTemplates={hasScreen('templates') ? leaving('to-templates', () => openTemplates()) : undefined}
      onImportProject={leaving('to-import', () => askForUpload(activeWorkspace.get()?.slug ?? ''))}
    />
  );
}

function leaving(reason: string, go: () => void): () => void {
  return () => {
    endCreateFlow({ reason });
    go();
  };
}
