// The workspace's data place: the answers to all its pages, and the way to its figures.
import { type ReactNode, useCallback } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { DataPlaceHeader } from '../../drive/browser/folder/data-place-header.tsx';
import { workspaceRights } from '../../workspaces/rights.ts';
import { showDrive } from '../place/landing.ts';
import { BookingLists } from './booking-lists.tsx';
import { responsesDock, useDataPlace } from './data-place.ts';
import { openAddressedResponses } from './reopen-responses.ts';
import { openWorkspaceResponses, responsesOverlay } from './responses-view.ts';
import './data-screen.css';

/**
 * The right to read decides both halves: with it, the dock is rendered and the hook opens the
 * answers; without it, an empty state stands there instead.
 */
export function DataScreen(): ReactNode {
  const { t } = useTranslation();
  const workspace = useStore(activeWorkspace);
  // Whoever only reads here may have come by an address.
  const mayRead = workspace !== null && workspaceRights(workspace).seeSubmissions;
  const name = useShownWorkspaceName(workspace?.name ?? '');
  // A workspace the person may not read counts as not being at the data place, so nothing is
  // opened for it.
  useDataPlace({
    atData: mayRead,
    workspaceId: workspace?.id,
    close: responsesOverlay.close,
    open() {
      // React attaches the ref below before it runs the hook's effect, so the dock is already set
      // when this is called.
      if (!openAddressedResponses()) openWorkspaceResponses();
    },
  });
  // Must stay the same function between renders, or React would call the old one with null each
  // time and so close the answers. That null is also what closes them when the screen goes, as the
  // hook's effect has no cleanup.
  const dock = useCallback((element: HTMLDivElement | null) => {
    responsesDock.set(element);
    if (!element) responsesOverlay.close();
  }, []);
  return (
    <div className="data-place">
      <DataPlaceHeader
        wsName={name}
        current="responses"
        onResponses={mayRead ? openWorkspaceResponses : () => {}}
        onAnalytics={() => void showDrive('analytics')}
        local={isLocalContext()}
      >
        {mayRead && !isLocalContext() && <BookingLists workspaceId={workspace.id} />}
      </DataPlaceHeader>
      {mayRead ? (
        <div ref={dock} />
      ) : (
        <div>
          <EmptyState art="people" big title={t('answers.empty.no-access')}>
            {t('answers.empty.no-access.inWorkspace')}
          </EmptyState>
        </div>
      )}
    </div>
  );
}
