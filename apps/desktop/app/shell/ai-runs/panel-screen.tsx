// Joins Vyr's panel to the open page and to the runs of the shell.
import type { ReactNode } from 'react';
import { AIPanel } from '../../ai-partner/panel/ai-panel.tsx';
import { type PanelOwner, unsentWords } from '../../ai-partner/panel/conversation.ts';
import type { SelectionSnapshot } from '../../ai-partner/panel/element-now.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { isElectron } from '../../core/host/host.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { selectionEditCallId } from '../../generation/change-bar/sending.ts';
import { consumeHeldMaterials, giveBackMaterials } from '../creating/attached-materials.ts';
import { openCreatePanel } from '../creating/create-panel.ts';
import { HeldMaterials } from '../creating/held-materials.tsx';
import { EDIT_CALL } from '../creating/panel-calls.ts';
import { openFile } from '../open-page/open-file.ts';
import { pageViewer } from '../open-page/page-viewer.ts';
import { place } from '../place/place.ts';
import { addAILogEntry, aiActivityLog } from './activity-log.ts';
import { readElement } from './element/edited-element.ts';
import { onAIPromptRun } from './element/prompt-run.ts';
import { runOnTarget } from './element/target-run.ts';
import { sendPageChange } from './page-change.ts';
import { unpinElement, usePinnedElement } from './pinned-element.ts';
import { statusBeside } from './run-status.ts';

export function AIPanelScreen({ onClose }: OverlayProps<unknown>): ReactNode {
  const filePath = useStore(openFile, (file) => file?.filePath ?? null);
  const opening = useStore(openFile, (file) => file?.opening ?? null);
  const folderPath = useStore(place, ({ driveFolderPath }) => driveFolderPath);
  const pinned = usePinnedElement();
  const workspaceId = useStore(activeWorkspace, (workspace) => workspace?.id ?? '');
  const activity = useStore(aiActivityLog, (log) => log.get(workspaceId));
  return (
    <AIPanel
      {...OWNER}
      filePath={filePath}
      opening={opening}
      // The workspace itself is no folder that could be changed as one.
      folderPath={!filePath && folderPath?.includes('/') ? folderPath : null}
      pinned={pinned}
      onUnpin={unpinElement}
      activity={activity}
      hasOwnKeys={isElectron()}
      materials={<HeldMaterials className="vyp-materials" />}
      isRefused={() => guardAiCall(selectionEditCallId())}
      onPageChange={sendPageChange}
      onElementsChange={inPrivateMode() ? changeElements : undefined}
      onWordsChange={(prompt) => runOnTarget(prompt, () => unsentWords.set(prompt))}
      onAIFolderWork={(folder, prompt) => void changeFolder(folder, prompt)}
      onClose={() => {
        unpinElement();
        onClose();
      }}
    />
  );
}

async function changeFolder(folderPath: string, prompt: string): Promise<void> {
  if (inPrivateMode()) {
    openCreatePanel(EDIT_CALL, { folderPath, changesFolder: true, initialPrompt: prompt });
    return;
  }
  const { isRequestRefused, sendRequest } = await import('../creating/panel/send-request.ts');
  const about = { folderPath, changesFolder: true };
  if (isRequestRefused(about)) unsentWords.set(prompt);
  else await sendRequest(about, prompt);
}

/** This computer changes them in the page's file. */
function changeElements(prompt: string, selected: readonly SelectionSnapshot[]): void {
  const elements = selected.map(({ cssSelector, outerHTML, tagName }) => ({ cssSelector, outerHTML, tagName }));
  const context = {
    cssSelector: '',
    outerHTML: '',
    textContent: '',
    tagName: '',
    multi: true as const,
    elements,
  };
  onAIPromptRun(prompt, context).catch(() => unsentWords.set(prompt));
}

const OWNER: PanelOwner = {
  readFresh: async (selector) => (pageViewer.current ? readElement(pageViewer.current, selector) : null),
  onAIStatusChange: statusBeside(),
  async applyHtml(selector, html) {
    const viewer = pageViewer.current;
    if (!viewer) return false;
    const sessionId = crypto.randomUUID();
    try {
      await viewer.acquireLock(selector, sessionId);
    } catch {
      return false;
    }
    viewer.applyEdit(selector, html, sessionId);
    viewer.finalizeAIEdit(sessionId);
    return true;
  },
  onApplyMultiEdits(edits, sessionId) {
    pageViewer.current?.applyMultiEdits(edits, sessionId);
    pageViewer.current?.finalizeAIEdit(sessionId);
  },
  onAddLogEntry: addAILogEntry,
  async takeMaterials(isWanted) {
    const { materialIds = [], heldNames = [] } = await consumeHeldMaterials([], isWanted);
    return { ids: materialIds, names: heldNames };
  },
  giveBackMaterials,
};
