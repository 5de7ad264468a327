// Keeps the open page in step with everybody who is on it, over one socket of the window. The page is a room: joining
// it brings its state, and from then on each change goes out and comes in as it is made. Every loss of the connection
// ends in the same text on all sides.
import type {
  ExternalChange,
  PagePresence,
  PageRef,
  PresenceCursor,
  RemoteOperation,
  ServiceToShell,
  YjsUpdate,
} from '#shared/service/sync-events.ts';
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import { createLogger } from '../../core/log/logger.ts';
import { construct } from '../../page-copy/source-document.ts';
import { textWithTagIds } from '../../page-copy/write-page.ts';
import { createOperatorRoom, type OperatorRoom } from './operator-room.ts';
import { createCursorSender } from './presence-cursor.ts';
import { type Reapplied, RoomText } from './room-text.ts';
import { openSyncSocket, type SyncSocket } from './sync-socket.ts';
import { createTeammateLine, type TeammateLine } from './teammate-line.ts';

export type SyncRoom = PageRef;

/** What the application shell does with what it hears. */
export interface SyncHandlers {
  onConnect?(): void;
  onDisconnect?(reason: string): void;
  /** The page as the shell has it now; asked on a reconnect. */
  getReseedContent?(): string | null | undefined;
  /** Where the person is in the page: the room hears it whenever it is joined. */
  getCursor?(): PresenceCursor | null;
  /** The page is being saved without its room, which must hold that before it tells what it holds. */
  getSaving?(): Promise<unknown> | null;
  /** The texts that the page's file may hold by now, where it has been saved without its room. */
  getSavedTexts?(): readonly string[];
  /** Somebody else's change is about to be taken in: the last chance to hand over what was changed here before. */
  beforeRemoteChange?(): void;
  /** Nobody has done anything in the page yet: what changes in it is its scripts' doing. */
  isUntouched?(): boolean;
  /** The page shows cells that others have told of ahead of its text. */
  isAhead?(): boolean;
  /** The service is being updated, until the next connection. */
  onServiceUpdating?(): void;
  /** The connection is back after a loss. */
  onReconnected?(): void;
  /**
   * `fromReconcile`: the room's text and this window's, put together after a join. `kept`: the letters that are still there of what
   * this window had. `isFromFile`: nobody has typed it, as when a version is brought back.
   */
  onRemoteContentChange?(
    text: string,
    fromReconcile: boolean,
    kept?: readonly KeptLetters[],
    isFromFile?: boolean,
  ): void;
  onRemoteOperation?(op: RemoteOperation): void;
  onExternalChange?(change: ExternalChange): void;
  onSubmissionNew?(submission: { pageId?: string }): void;
  /** What is said about the open page has changed. */
  onCommentsChanged?(): void;
  onShareReceived?(share: { folderPath?: string; role?: string }): void;
  onAccessRevoked?(access: { resourceKey: string }): void;
  /** Everyone who is on the page, this window too; nobody once it is left or the connection is lost. */
  onPresence?(people: PagePresence[], windowId: string | undefined): void;
}

/** How the room stands to a page that is to be saved. */
export type RoomKeeping =
  /** The service has stored all that this window has changed. */
  | 'stored'
  /** The room has the page, but can't be reached now. */
  | 'unreachable'
  /** There is no room for this page: it is saved by itself. */
  | 'no-room';

export interface SyncClient extends OperatorRoom, TeammateLine {
  connectSync(handlers: SyncHandlers): void;
  disconnectSync(): void;
  /** Connects a dropped socket again at once, at most once a second; tells whether it did. */
  kickSync(why: string, now?: number): boolean;

  joinPageRoom(room: SyncRoom): void;
  /** The open page has another id now, as after a rename. All that was written in it goes along. */
  followPageRoom(room: SyncRoom): void;
  leavePageRoom(): void;
  /** Tells what the page holds before its room has answered. */
  seedContent(html: string): void;
  /** The person's page now, and the text that it was made from, where that may be an older one. */
  updateContent(newHtml: string, baseHtml?: string | null): void;
  reapplyOnRoom(base: string | null, wanted: string, roomText: string, allowReplace?: boolean): Reapplied;
  /** Settles when it is clear who keeps the page as it is at this moment. */
  keptByRoom(): Promise<RoomKeeping>;
  /** Each change goes to the room as it is made. */
  isInRoom(): boolean;
  /** What the room held when it last had all that was changed here; null when nobody knows. */
  textInRoom(): string | null;

  updatePresence(cursor: PresenceCursor | null): void;
  /** The elements that Vyr is changing in this window. */
  holdElements(elementIds: string[]): void;
  sendPageOperation(op: RemoteOperation): void;
}

/** An answer counts for the newest join that is no older than this. It stays below the time after which we ask again. */
export const JOIN_SYNC_WINDOW_MS = 4000;
const KICK_EVERY_MS = 1000;
const JOINS_AGAIN = 2;
/** Saving waits this long for the service to say that it has stored a change. */
const STORED_WITHIN_MS = 10_000;

/** Taking in others' changes of a huge page may fill this part of the window's time, and comes in larger steps then. */
const TAKING_SHARE = 1 / 4;
const LONG_MS = 16;

const log = createLogger('sync');

/** The time in a room from joining it until it is left or the connection drops. */
interface Stay {
  /** Changes that went to the service, and how many of them it has stored. */
  sent: number;
  stored: number;
  isSynced: boolean;
  /** The room is going to tell what it holds, as far as we know. */
  isAwaited: boolean;
}

function newStay(): Stay {
  return { sent: 0, stored: 0, isSynced: false, isAwaited: false };
}

function isStored({ sent, stored }: Stay): boolean {
  return sent === stored;
}

export function syncWatchdogMs(): number {
  return 5000;
}

export function createSyncClient(
  openSocket: () => SyncSocket = openSyncSocket,
  clock: () => number = () => performance.now(),
): SyncClient {
  let socket: SyncSocket | null = null;
  let handlers: SyncHandlers = {};
  /** The room on the live connection, and the one to join after the next connect. */
  let currentRoom: SyncRoom | null = null;
  let lastRoom: SyncRoom | null = null;
  let hasConnectedBefore = false;
  let joinsInFlight: { pageId: string; sentAt: number }[] = [];
  let watchdog: ReturnType<typeof setTimeout> | undefined;
  let lastKick = -Infinity;
  /** Others' changes that wait to be taken in, and when that may be. */
  let arrived: Uint8Array[] = [];
  /** One of them has come from the page's file. */
  let isFromFile = false;
  let taking: ReturnType<typeof setTimeout> | undefined;
  let nextTaking = 0;
  /** How long that took the last time. */
  let lastTook = 0;
  /** Those that are being taken in have waited: what was done here meanwhile was done beside them. */
  let isLate = false;
  let stay = newStay();
  /** How many are on the page, this window too; 0 while nobody has said so. */
  let people = 0;
  let timesCut = 0;
  /** The time on one page, whatever id it has meanwhile. */
  let visit = {};
  const waiting = new Set<() => void>();

  const text = new RoomText({
    send(update) {
      // Before the room has answered nobody would confirm it. It goes there with the answer.
      if (!socket?.connected || !text.isSynced) return;
      const sentIn = stay;
      const which = ++sentIn.sent;
      const change = { update: update.toBase64(), ...(handlers.isUntouched?.() && { isUntouched: true }) };
      socket.emit('yjs:update', change, () => {
        // The page is stored as a whole. What came before may never be confirmed by itself, as after a full disk.
        sentIn.stored = Math.max(sentIn.stored, which);
        if (sentIn === stay && isStored(stay)) text.noteStored();
        settleWaiting();
      });
    },
    isSending: () => isLate || !isStored(stay),
    hasOthers: () => people !== 1,
    isAhead: () => handlers.isAhead?.() === true,
    withIds: (html) => textWithTagIds(construct(html)),
    savedTexts: () => handlers.getSavedTexts?.() ?? [],
    changed: (...[text, fromReconcile, kept]) =>
      handlers.onRemoteContentChange?.(text, fromReconcile, kept, isFromFile),
  });
  const cursor = createCursorSender((at) => {
    if (socket?.connected && currentRoom) socket.emit('presence:set', { cursor: at });
  });
  const teammate = createTeammateLine();
  const operators = createOperatorRoom(() => socket);

  function join(room: SyncRoom): void {
    currentRoom = room;
    const saving = text.hasMetRoom ? null : handlers.getSaving?.();
    const mine = stay;
    const ask = () => {
      if (stay !== mine) return;
      sendJoin(room);
      armSyncWatchdog(room, JOINS_AGAIN);
    };
    stay.isAwaited = true;
    if (saving) void saving.then(ask, ask);
    else ask();
  }

  function sendJoin(room: SyncRoom): void {
    joinsInFlight.push({ pageId: room.pageId, sentAt: Date.now() });
    socket!.emit('page:join', room);
  }

  function armSyncWatchdog(room: SyncRoom, attemptsLeft: number): void {
    clearTimeout(watchdog);
    watchdog = setTimeout(() => {
      watchdog = undefined;
      if (text.isSynced || !socket?.connected || currentRoom?.pageId !== room.pageId) return;
      if (attemptsLeft === 0) {
        stay.isAwaited = false;
        log.warn('[sync-watchdog] no yjs:sync after retries — giving up (will resync on next reconnect/join)');
        settleWaiting();
        return;
      }
      log.debug('[sync-watchdog] no yjs:sync within window — re-requesting state', attemptsLeft);
      sendJoin(room);
      armSyncWatchdog(room, attemptsLeft - 1);
    }, syncWatchdogMs());
  }

  function connected(): void {
    handlers.onConnect?.();
    const isReconnect = hasConnectedBefore;
    hasConnectedBefore = true;
    if (lastRoom) {
      const content = isReconnect ? handlers.getReseedContent?.() : null;
      if (content) {
        text.updateContent(content);
        log.debug('[sync-reconnect] re-seeded offline content', content.length);
      }
      join(lastRoom);
    }
    if (isReconnect) handlers.onReconnected?.();
  }

  function disconnected(reason: string): void {
    joinsInFlight = [];
    timesCut++;
    dropRoom();
    handlers.onDisconnect?.(reason);
    handlers.onPresence?.([], undefined);
  }

  function dropRoom(): void {
    clearTimeout(watchdog);
    watchdog = undefined;
    currentRoom = null;
    clearTimeout(taking);
    taking = undefined;
    arrived = [];
    stay = newStay();
    people = 0;
    cursor.forget();
    text.drop();
    settleWaiting();
  }

  function takeState({ pageId, update }: YjsUpdate): void {
    if (!isOfOpenPage(pageId)) return;
    // We had given it up, and the page may have been saved since.
    if (!stay.isAwaited) {
      join(currentRoom!);
      return;
    }
    clearTimeout(watchdog);
    watchdog = undefined;
    const state = fromBase64(update);
    if (!state) {
      log.warn('[sync] yjs:sync payload undecodable — ignored');
      return;
    }
    const oldest = Date.now() - JOIN_SYNC_WINDOW_MS;
    joinsInFlight = joinsInFlight
      .filter((join) => join.sentAt >= oldest && (!pageId || join.pageId === pageId))
      .slice(1);
    if (joinsInFlight.length > 0) {
      log.debug('[sync] yjs:sync for an older join ignored', joinsInFlight.length);
      return;
    }
    handlers.beforeRemoteChange?.();
    try {
      text.applyRoomState(state);
      stay.isSynced = true;
      const at = handlers.getCursor?.();
      if (at) cursor.update(at);
    } catch {
      log.warn('[sync] yjs:sync payload undecodable — ignored');
    }
    settleWaiting();
  }

  function takeUpdate({ pageId, update, ...change }: YjsUpdate): void {
    const bytes = isOfOpenPage(pageId) ? fromBase64(update) : null;
    if (!bytes) return;
    arrived.push(bytes);
    isFromFile ||= change.isFromFile === true;
    const wait = nextTaking - clock();
    if (wait <= 0) takeArrived();
    else taking ??= setTimeout(takeArrived, wait);
  }

  function takeArrived(): void {
    isLate = taking !== undefined;
    clearTimeout(taking);
    taking = undefined;
    const began = clock();
    const changes = arrived;
    arrived = [];
    handlers.beforeRemoteChange?.();
    try {
      if (changes.length > 0) text.applyUpdate(changes);
    } catch {
      log.debug('[sync] yjs:update not applied', changes.length);
    }
    isFromFile = false;
    const took = clock() - began;
    // The first change of a page can name ten thousand paragraphs. What comes next is as small as ever.
    const usual = Math.min(took, lastTook);
    lastTook = took;
    nextTaking = usual > LONG_MS ? clock() + usual / TAKING_SHARE : 0;
  }

  /** What was on its way when the person left a page comes after they have joined another. */
  function isOfOpenPage(pageId: string | undefined): boolean {
    return currentRoom !== null && (pageId === undefined || pageId === currentRoom.pageId);
  }

  function keeping(): RoomKeeping | null {
    // A line that was there comes back, and with it the room: it asks nobody which version they want, as a changed file does.
    const isCut = hasConnectedBefore && !socket?.connected;
    if (!lastRoom || !(text.hasMetRoom || stay.isAwaited || isCut)) return 'no-room';
    if (text.isSynced) return isStored(stay) ? 'stored' : null;
    return currentRoom ? null : 'unreachable';
  }

  /** What was sent before the person left the page is stored all the same. */
  function keepingLeft(left: Stay, isCut: boolean): RoomKeeping | null {
    if (isCut) return 'unreachable';
    if (!left.isSynced) return 'no-room';
    return isStored(left) ? 'stored' : null;
  }

  function leavePageRoom(): void {
    if (currentRoom && socket?.connected) socket.emit('page:leave', { pageId: currentRoom.pageId });
    lastRoom = null;
    visit = {};
    dropRoom();
    text.close();
    handlers.onPresence?.([], undefined);
  }

  function settleWaiting(): void {
    for (const look of [...waiting]) look();
  }

  return {
    ...operators,
    onTeammateEvent: teammate.onTeammateEvent,

    connectSync(given) {
      if (socket) return;
      handlers = given;
      const line = openSocket();
      socket = line;
      const hear = <E extends keyof ServiceToShell>(event: E, listener: ServiceToShell[E]) =>
        line.on(event, listener as never);
      line.on('connect', connected);
      line.on('disconnect', disconnected);
      hear('yjs:sync', takeState);
      hear('yjs:update', takeUpdate);
      hear('page:operation', (op) => handlers.onRemoteOperation?.(op));
      hear('files:changed', (change) => handlers.onExternalChange?.(change));
      hear('service:updating', () => handlers.onServiceUpdating?.());
      hear('submission:new', (submission) => handlers.onSubmissionNew?.(submission));
      hear('comments:changed', ({ pageId }) => {
        if (isOfOpenPage(pageId)) handlers.onCommentsChanged?.();
      });
      hear('share:received', (share) => handlers.onShareReceived?.(share));
      hear('access:revoked', (access) => handlers.onAccessRevoked?.(access));
      hear('presence:list', ({ pageId, people: all }) => {
        if (!isOfOpenPage(pageId)) return;
        people = all.length;
        handlers.onPresence?.(all, (line as { id?: string }).id);
      });
      teammate.listen(line);
    },

    disconnectSync() {
      if (!socket) return;
      socket.disconnect();
      socket = null;
      visit = {};
      dropRoom();
      text.close();
      lastRoom = null;
      hasConnectedBefore = false;
      teammate.forget();
    },

    kickSync(why, now = performance.now()) {
      if (!socket || socket.connected || now - lastKick < KICK_EVERY_MS) return false;
      lastKick = now;
      log.debug('[sync-kick] reconnecting now', why);
      socket.disconnect();
      socket.connect();
      return true;
    },

    joinPageRoom(room) {
      leavePageRoom();
      lastRoom = room;
      text.open();
      if (socket?.connected) join(room);
    },

    followPageRoom(room) {
      lastRoom = room;
      if (!socket?.connected) return;
      dropRoom();
      join(room);
    },

    leavePageRoom,
    seedContent: (html) => text.seedContent(html),
    updateContent: (newHtml, baseHtml) => text.updateContent(newHtml, baseHtml),
    reapplyOnRoom: (...given) => text.reapplyOnRoom(...given),

    async keptByRoom() {
      const until = Date.now() + STORED_WITHIN_MS;
      const [askedOn, asked, cutBefore] = [visit, stay, timesCut];
      for (;;) {
        const kept = visit === askedOn ? keeping() : keepingLeft(asked, timesCut > cutBefore);
        if (kept) return kept;
        if (Date.now() >= until) return 'unreachable';
        await new Promise<void>((resolve) => {
          const timer = setTimeout(look, until - Date.now());
          function look(): void {
            clearTimeout(timer);
            waiting.delete(look);
            resolve();
          }
          waiting.add(look);
        });
      }
    },

    isInRoom: () => socket?.connected === true && text.isSynced,
    textInRoom: () => text.inRoom,

    updatePresence(at) {
      if (socket?.connected && currentRoom) cursor.update(at);
    },
    holdElements(held) {
      if (socket?.connected && currentRoom) socket.emit('presence:hold', { held });
    },
    sendPageOperation(op) {
      if (socket?.connected && text.isSynced) socket.emit('page:operation', op);
    },
  };
}

/** The one of this window. */
export const {
  connectSync,
  disconnectSync,
  kickSync,
  joinPageRoom,
  followPageRoom,
  leavePageRoom,
  seedContent,
  updateContent,
  reapplyOnRoom,
  keptByRoom,
  isInRoom,
  textInRoom,
  updatePresence,
  holdElements,
  sendPageOperation,
  joinSysAdminDashboard,
  leaveSysAdminDashboard,
  onTeammateEvent,
} = createSyncClient();

function fromBase64(text: unknown): Uint8Array | null {
  try {
    return Uint8Array.fromBase64(text as string);
  } catch {
    return null;
  }
}
