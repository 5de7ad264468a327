// The bar above the open page while it is previewed alone. A presentation has the screen to itself.
import { type ReactNode, Suspense, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { friendlyDataViewName } from '../../../drive/files/readable-names.ts';
import { paneTitle } from '../../../editor/frame/pane-title.ts';
import { FullscreenPreviewBar } from '../../../editor/preview/preview-bar.tsx';
import { useWayBackToChat } from '../../chat/way-back-to-chat.ts';
import { useWindowTitle } from '../../header/window-title.ts';
import { showDrive } from '../../place/landing.ts';
import { place } from '../../place/place.ts';
import { openFile } from '../open-file.ts';
import { closeFullscreenPreview, startPresenting } from './preview-mode.ts';

/**
 * The drawing code is imported when the component is first rendered, which happens once isDrawing
 * is no longer null.
 */
const DrawnPreview = lazyNamed(() => import('./drawn-preview.tsx'), 'DrawnPreview');

/**
 * A deck gets a button to present, any other page one to draw. isDrawing goes from null to true at
 * the first press, since !null is true, and then switches between false and true. DrawnPreview
 * stays mounted from the first press on: it holds the ink in its own state, so unmounting it when
 * the tools are put away would lose the drawing.
 */
export function OpenPreviewBar({ filePath, isDeck }: { filePath: string; isDeck: boolean }): ReactNode {
  const { t } = useTranslation();
  const isPresented = useStore(place, (now) => now.presentMode);
  const workspace = useStore(activeWorkspace);
  const backToChat = useWayBackToChat(filePath);
  const viewName = useStore(openFile, (file) => friendlyDataViewName(filePath, file?.content));
  useWindowTitle(viewName ?? paneTitle(filePath, t).leaf);
  /** Null before the first time. */
  const [isDrawing, setDrawing] = useState<boolean | null>(null);
  // This must stay below the hooks, which React needs in the same order at each render. While a
  // deck is presented the bar itself remains mounted, so the window title is still kept up to
  // date.
  if (isPresented) return null;
  return (
    <>
      <FullscreenPreviewBar
        filePath={filePath}
        title={viewName}
        workspace={{ name: workspace?.name ?? '', slug: workspace?.slug ?? '' }}
        onOpenFolder={(folder) => void showDrive('files', folder)}
        onBackToChat={backToChat ?? undefined}
        onPresent={isDeck ? startPresenting : undefined}
        onDraw={isDeck ? undefined : () => setDrawing(!isDrawing)}
        isDrawing={isDrawing === true}
        onClose={closeFullscreenPreview}
      />
      <Suspense>{isDrawing !== null && <DrawnPreview isDrawing={isDrawing} />}</Suspense>
    </>
  );
}
