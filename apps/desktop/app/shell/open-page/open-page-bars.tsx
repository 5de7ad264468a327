// Joins the bars over an open page to the shell. What they send belongs to this opening of the page: an upload that ends
// later never lands in another one.
import { type ReactNode, useCallback, useMemo } from 'react';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { motionDoors } from '../../motion/flags.ts';
import type { ToolbarShell } from '../../toolbars/insert/toolbar.tsx';
import { PageBars } from '../../toolbars/page-bars.tsx';
import { mobileEditing, multiSelectMode, setMobileEditing } from '../commands/editor-selection.ts';
import { onTogglePreview, onToolbarAction } from '../commands/toolbar-commands.ts';
import { platformSwitches } from '../desktop/platform-switches.ts';
import { chooseExplainer } from '../explainers/explainer-doors.ts';
import { isTouchDevice } from './preview/full-screen.ts';
import { tellPageLeft } from './put-into.ts';
import { SuggestingSign } from './suggesting-sign.tsx';

/**
 * Its three stores and the page's own fields are gathered into one shell object, and every toolbar
 * action goes back through `send`, which is bound to the page of this render.
 */
export function OpenPageBars({ page }: { page: DeskPage }): ReactNode {
  // An upload may call this long after the click, so the page is asked at that moment whether it
  // is still open. If it isn't, an action whose command starts with "insert" leads to a notice
  // with that page's path, and other actions are dropped silently.
  const send = useCallback(
    (action: ToolbarAction) => {
      if (page.isOpen()) void onToolbarAction(action);
      // An upload has taken longer than its person stayed.
      else if (action.command.startsWith('insert')) tellPageLeft(page.filePath);
    },
    [page],
  );
  const workspace = useStore(activeWorkspace);
  const mobileEditingEngaged = useStore(mobileEditing);
  const hasExplainers = useStore(motionDoors, ({ explainers }) => explainers);
  // Null alone means that the mode is off: an empty selection still counts as active.
  const editActive = useStore(multiSelectMode) !== null;
  // The object stays the same until a dependency changes. The device, platform and screen checks
  // aren't among them, so they are asked again only when something else rebuilds it.
  const shell = useMemo<ToolbarShell>(
    () => ({
      currentWorkspaceId: workspace?.id,
      isDocShell: page.kind === 'doc' && platformSwitches().docShell,
      insertEnabled: page.canEdit,
      isTouchDevice: isTouchDevice(),
      mobileEditingEngaged,
      editActive,
      previewMode: false,
      onToolbarAction: send,
      onTogglePreview,
      // Reads the store at the click instead of the rendered value, so two quick clicks turn it on
      // and off again.
      onToggleMobileEditing: () => setMobileEditing(!mobileEditing.get()),
      ...(hasExplainers && { onChooseExplainer: chooseExplainer }),
      ...(hasScreen('mediaGallery') && {
        // Without a registered gallery screen the key is missing altogether, not undefined.
        onOpenMediaGallery: (mediaType) => openOverlay('mediaGallery', { mediaType, intent: 'insert' }),
      }),
    }),
    [workspace?.id, page.kind, page.canEdit, mobileEditingEngaged, editActive, hasExplainers, send],
  );
  return (
    <PageBars page={page} shell={shell}>
      <SuggestingSign />
    </PageBars>
  );
}
