// Follows the signed-in person: their open page has a room on the service, where others may write in it, too. What happens there
// comes with the line to the service, after the page. The workspace on this computer has no rooms.
import type { PresenceCursor } from '#shared/service/sync-events.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { session } from '../../../core/session/session.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import type { SyncClient, SyncHandlers } from '../../../editor/sync/sync-client.ts';
import { type LivePage, livePage } from '../live-page.ts';
import { comingPageStands } from '../page-stands.ts';
import { connectionMade, installConnectionFacts, installSavingFacts } from './connection-facts.ts';

/** The line to the service, and what passes between a room and the page that is open. */
type Line = [client: SyncClient, room: Pick<typeof import('./page-room.ts'), 'followOpenPage'>];

/** Follows the signed-in person from now on. */
export function installPageRoom(
  loadLine: () => Promise<Line> = () =>
    Promise.all([import('../../../editor/sync/sync-client.ts'), import('./page-room.ts')]),
): void {
  if (isLocalContext()) {
    installSavingFacts();
    return;
  }
  installConnectionFacts();
  let isLoading = false;
  let sync: SyncClient | null = null;
  let handlers: SyncHandlers = {};
  let isHearing = false;

  const onConnect = () => {
    handlers.onConnect?.();
    if (!isHearing) void catchUp();
    isHearing = true;
  };
  const follow = () => {
    const isSignedIn = session.get().user !== null;
    // Nobody needs the socket before there is somebody.
    if (isSignedIn && !sync) void load();
    else if (isSignedIn) sync?.connectSync({ ...handlers, getCursor, onConnect });
    else {
      sync?.disconnectSync();
      isHearing = false;
      connectionMade();
    }
  };
  const load = async () => {
    if (isLoading) return;
    isLoading = true;
    try {
      const [client, { followOpenPage }] = await loadLine();
      handlers = followOpenPage(client);
      sync = client;
    } catch (error) {
      // Where the service has newer code, the window loads itself anew.
      if (navigator.onLine !== false) throw error;
      window.addEventListener('online', follow, { once: true });
    }
    isLoading = false;
    if (sync) follow();
  };
  session.subscribe(follow);
  follow();
  // Also before there is a line: whoever writes at once would be seen by nobody until their next press.
  const goTo = (elementId: string | null | undefined) => {
    const page = livePage();
    // Told at each letter, and all windows on the page would draw everybody anew.
    if (elementId && place.page === page && place.cursor?.elementId === elementId) return;
    place = { page, cursor: elementId ? { elementId } : null };
    sync?.updatePresence(place.cursor);
  };
  let hasNewColumn = false;
  // Heard before the shell takes the cells in itself: others need them ahead of the page's text.
  onFrameReport('operation', ({ collab: _, ...op }) => {
    // Others get a new column with the page's text, and so what was typed to begin it: they may have begun another one there.
    const isInNewColumn = hasNewColumn;
    hasNewColumn = op.type === 'sheetCells' && (op.width?.come ?? 0) > 0;
    if (op.type === 'sheetCells' && !op.width && !isInNewColumn) sync?.sendPageOperation(op);
    if (op.type === 'textEdit' && op.elementId) goTo(op.elementId);
  });
  onFrameReport('element-selected', ({ veskaruneId }) => goTo(veskaruneId));
  onFrameReport('cursor-position', ({ elementId }) => goTo(elementId));
  onFrameReport('element-deselected', () => goTo(null));
}

/** Before its first line stands, nobody tells a window what others do. It may have read its page by then. */
async function catchUp(): Promise<void> {
  await comingPageStands();
  const { catchUpOnPage } = await import('../changes/page-access.ts');
  await catchUpOnPage();
}

/** Where the person is in the open page. */
let place: { page: LivePage | null; cursor: PresenceCursor | null } = { page: null, cursor: null };

function getCursor(): PresenceCursor | null {
  return place.page === livePage() ? place.cursor : null;
}
