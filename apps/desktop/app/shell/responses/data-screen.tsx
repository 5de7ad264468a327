// The workspace's data place: the answers to all its pages, and the way to its figures.
import { type ReactNode, useCallback } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { DataPlaceHeader } from '../../drive/browser/folder/data-place-header.tsx';
import { showDrive } from '../place/landing.ts';
import { responsesDock, useDataPlace } from './data-place.ts';
import { openAddressedResponses } from './reopen-responses.ts';
import { openWorkspaceResponses, responsesOverlay } from './responses-view.ts';
import './data-screen.css';

export function DataScreen(): ReactNode {
  const workspace = useStore(activeWorkspace);
  const name = useShownWorkspaceName(workspace?.name ?? '');
  useDataPlace({
    ...{ atData: true, workspaceId: workspace?.id, close: responsesOverlay.close },
    open() {
      if (!openAddressedResponses()) openWorkspaceResponses();
    },
  });
  const dock = useCallback((element: HTMLDivElement | null) => {
    responsesDock.set(element);
    if (!element) responsesOverlay.close();
  }, []);
  return (
    <div className="data-place">
      <DataPlaceHeader
        wsName={name}
        current="responses"
        onResponses={openWorkspaceResponses}
        onAnalytics={() => void showDrive('analytics')}
        local={isLocalContext()}
      />
      <div ref={dock} />
    </div>
  );
}
