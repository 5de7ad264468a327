// What the responses screen is open on: a page, a folder, the workspace, or the reason why there is nothing to show.
// While it is open, the address says so, and Back closes it.
import { parentOf } from '#shared/files/drive-path.ts';
import { stampResponsesViewOnUrl, stripResponsesViewFromUrl } from '../../core/address/page-address.ts';
import { loadScreen } from '../../core/host/lazy-named.ts';
import { overlayScreen } from '../../core/overlays/known-screens.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { responsesDock } from './data-place.ts';

/** "no-answers": the page collects them and has none yet. "no-form": it collects none. */
export type ResponsesEmpty = 'no-access' | 'no-answers' | 'no-form';

export interface ResponsesPage {
  id: string;
  filePath?: string;
  folderPath?: string;
}

export type ResponsesView =
  | ({ type: 'page' } & ResponsesPage)
  | { type: 'folder'; id: string; folderPath: string; name?: string }
  | { type: 'workspace'; id: string }
  | { type: 'empty'; responsesEmpty: ResponsesEmpty; filePath: string };

export const responsesOverlay = namedOverlay<ResponsesView>('responses');

export function showResponses(view: ResponsesView): void {
  const wasOpen = responsesOverlay.get() !== null;
  // At the data place the answers are the place: Back leaves it.
  if (responsesDock.get()) stampResponsesViewOnUrl();
  responsesOverlay.open(view);
  if (wasOpen) return;
  const stop = openOverlays.subscribe(() => {
    if (responsesOverlay.get()) return;
    stop();
    stripResponsesViewFromUrl();
  });
}

export function openResponsesForPage({ id }: { id: string }, filePath: string): void {
  showResponses({ type: 'page', id, filePath, folderPath: parentOf(filePath) });
}

export function openWorkspaceResponses(): void {
  const workspace = activeWorkspace.get();
  if (workspace) showResponses({ type: 'workspace', id: workspace.id });
}

/** The page whose answers are shown, if it is a page's. */
export function responsesOverlayPage(): ResponsesPage | null {
  const view = responsesOverlay.get();
  return view?.type === 'page' ? view : null;
}

let isWarm = false;

/** Fetches the screen's code while there is nothing else to do. After a failure, the next call tries again. */
export function warmPublishAnalyticsChunk(): void {
  const screen = overlayScreen('responses');
  if (isWarm || !screen) return;
  isWarm = true;
  const load = (): void =>
    void loadScreen(screen).catch(() => {
      isWarm = false;
    });
  if (typeof requestIdleCallback === 'function') requestIdleCallback(load, { timeout: 4000 });
  else setTimeout(load, 1200);
}
