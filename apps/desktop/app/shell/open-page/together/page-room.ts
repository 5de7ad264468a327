// The open page in its room on the service. Every change that the shell takes in goes there at once, and what others change
// comes back into the shell's copy and the page's frame.
import type { PagePresence } from '#shared/service/sync-events.ts';
import { session } from '../../../core/session/session.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { isUntouched } from '../../../editor/frame/touched-page.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { presenceColor } from '../../../editor/status/presence-color.ts';
import type { RoomKeeping, SyncClient, SyncHandlers } from '../../../editor/sync/sync-client.ts';
import { onSourceDocChanged } from '../../../page-copy/source-document.ts';
import { onAccessRevoked, onReconnected } from '../changes/page-access.ts';
import { lastingPageId, pageIdentity } from '../changes/page-identity.ts';
import { cellsAhead, onRemoteContentChange, onRemoteOperation } from '../changes/remote-content.ts';
import { onExternalChange, onShareReceived, onSubmissionNew } from '../changes/workspace-events.ts';
import { readCommentsAgain } from '../comments/comment-widget.ts';
import { isUnsaved, type LivePage, livePage } from '../live-page.ts';
import { openFile } from '../open-file.ts';
import { saveAgain } from '../saving/flush-save.ts';
import { fileWriteOf, noteBroughtTogether, textsInFile } from '../saving/write-page.ts';
import { connectionLost, connectionMade, serviceUpdating } from './connection-facts.ts';
import { NO_REVISION, setRoomKeeper } from './kept-by-room.ts';
import { peopleOnPage } from './people-on-page.ts';

/** Joins the room of each page that is opened from now on. Answers what is to be done when something comes from there. */
export function followOpenPage(sync: SyncClient): SyncHandlers {
  let joined: { page: LivePage; pageId: string } | null = null;
  /** How the last changes of pages that were left have fared. */
  const left = new WeakMap<LivePage, Promise<RoomKeeping>>();
  /** Those that were left with all of their changes sent to their rooms. */
  const given = new WeakSet<LivePage>();

  const leave = () => {
    if (!joined) return;
    const { page } = joined;
    handOverChanges(sync, page);
    if (sync.isInRoom()) given.add(page);
    const text = sync.textInRoom();
    if (text !== null) page.saved = { text, revision: NO_REVISION };
    cellsAhead.reset();
    left.set(page, sync.keptByRoom());
    joined = null;
    sync.leavePageRoom();
  };
  const join = () => {
    const page = livePage();
    const pageId = lastingPageId();
    if (!page || !pageId || (joined?.page === page && joined.pageId === pageId)) return;
    if (joined?.page === page) {
      joined = { page, pageId };
      sync.followPageRoom({ pageId });
      return;
    }
    leave();
    joined = { page, pageId };
    sync.joinPageRoom({ pageId });
    sync.seedContent(page.saved.text);
    sync.updateContent(page.text());
  };

  // Another page's id can only be known after that page is open.
  pageIdentity.subscribe(join);
  openFile.subscribe(() => {
    if (livePage() !== joined?.page) leave();
  });
  // One key can be several changes: Enter takes words from one paragraph and puts them into another. Handed over
  // together, they only say that a paragraph ends there.
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const handOver = () => {
    clearTimeout(waiting);
    waiting = undefined;
    if (joined && livePage() === joined.page) handOverChanges(sync, joined.page);
  };
  onSourceDocChanged(() => {
    waiting ??= setTimeout(handOver);
  });
  const keeper = async (page: LivePage) => {
    if (page === joined?.page) {
      handOver();
      return sync.keptByRoom();
    }
    const kept = (await left.get(page)) ?? 'no-room';
    if (kept === 'unreachable') left.delete(page);
    return kept;
  };
  const give = (page: LivePage) => {
    if (page !== joined?.page) return given.has(page);
    handOver();
    return sync.isInRoom();
  };
  setRoomKeeper(keeper, (page) => (page === joined?.page ? sync.textInRoom() : null), give);

  // The cut is one change, and the paste another, however quickly they follow each other.
  onFrameReport('change:begins', handOver);

  // By the run that holds each of them.
  const held = new Map<string, string>();
  onFrameReport('ai-lock-acquired', ({ sessionId, elementId }) => {
    if (elementId) sync.holdElements([...held.set(sessionId, elementId).values()]);
  });
  onFrameReport('ai-lock-released', ({ sessionId }) => {
    if (held.delete(sessionId)) sync.holdElements([...held.values()]);
  });
  onFrameReport('frame:ready', () => {
    // Its page has loaded anew, and what was held there is free.
    if (held.size > 0) sync.holdElements([]);
    held.clear();
    shownLocks = '[]';
    showCursors();
  });
  window.addEventListener('online', () => sync.kickSync('online'));
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') sync.kickSync('shown');
  });
  join();
  return { ...HANDLERS, ...handingOver(handOver) };
}

const HANDLERS: SyncHandlers = {
  onConnect: connectionMade,
  onDisconnect: connectionLost,
  onServiceUpdating: serviceUpdating,
  getSaving: () => forLivePage(fileWriteOf),
  getSavedTexts: () => forLivePage(textsInFile) ?? [],
  isUntouched,
  isAhead: () => cellsAhead.handedOver() !== null,
  onReconnected() {
    // A save that failed meanwhile may wait for another minute.
    void saveAgain();
    void onReconnected();
  },
  onExternalChange,
  onSubmissionNew,
  onCommentsChanged: readCommentsAgain,
  onShareReceived,
  onAccessRevoked,
  onRemoteContentChange(text, fromReconcile, kept, isFromFile) {
    const page = livePage();
    // What others write is in the file already.
    if (page && (fromReconcile || !isUnsaved(page))) page.saved = { text, revision: NO_REVISION };
    onRemoteContentChange(text, fromReconcile, kept, isFromFile);
    if (page && fromReconcile) void noteBroughtTogether(page);
  },
  onPresence: showPeople,
};

/** What was changed here must not be taken for somebody else's, nor theirs for ours. */
function handingOver(handOver: () => void): SyncHandlers {
  return {
    beforeRemoteChange: handOver,
    onRemoteOperation(op) {
      handOver();
      onRemoteOperation(op);
    },
    getReseedContent() {
      handOver();
      return cellsAhead.handedOver() === null ? livePage()?.text() : null;
    },
  };
}

function forLivePage<T>(read: (page: LivePage) => T): T | null {
  const page = livePage();
  return page && read(page);
}

function handOverChanges(sync: SyncClient, page: LivePage): void {
  const text = page.text();
  const before = cellsAhead.handedOver();
  if (text === before) return;
  sync.updateContent(text, before);
  cellsAhead.noteHandedOver(text);
}

function showPeople(people: PagePresence[], windowId: string | undefined): void {
  const me = session.get().user?.id;
  peopleOnPage.set(
    people.map((person) => ({ ...person, isSelf: person.userId === me, isHere: person.windowId === windowId })),
  );
  showCursors();
}

/** What the page's frame marks as held by others. */
let shownLocks = '[]';

/** In the page's frame, which forgets them when it loads again. */
function showCursors(): void {
  const cursors = peopleOnPage
    .get()
    .flatMap(({ isHere, cursor, userId, displayName }) =>
      cursor && !isHere ? [{ elementId: cursor.elementId, color: presenceColor(userId), displayName }] : [],
    );
  toEditorFrame('collab:cursors', cursors);
  const locks = peopleOnPage
    .get()
    .flatMap(({ isHere, held = [], displayName }) =>
      isHere ? [] : held.map((elementId) => ({ elementId, displayName })),
    );
  // Cursors move all the time, and the marks stand in the page.
  if (JSON.stringify(locks) === shownLocks) return;
  shownLocks = JSON.stringify(locks);
  toEditorFrame('lock:indicators', locks);
}
