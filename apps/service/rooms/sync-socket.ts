// The sync socket: who is on which page, what each of them changes there, and what happens in their workspaces.
import { randomUUID } from 'node:crypto';
import type { Server as HttpServer } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { type DefaultEventsMap, type Namespace, Server, type Socket } from 'socket.io';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import {
  type ExternalChange,
  type PagePresence,
  type ServiceToShell,
  type ShellToService,
  SYNC_NAMESPACE,
  type TeamChanged,
  type TeamJoined,
} from '#shared/service/sync-events.ts';
import { type Person, staffRolesOf } from '../accounts/people.ts';
import type { Sessions } from '../accounts/sessions.ts';
import { mayOpenSocket } from '../serving/asking-pages.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import { givenAround, sharesIn } from '../sharing/stored-shares.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import { placeOfPage } from '../workspaces/renamed-items.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import type { PageRoom } from './page-room.ts';
import type { PageRooms } from './page-rooms.ts';
import { isToBeTried, tryChange } from './tried-change.ts';

export interface SyncSocketOptions {
  workspaces: Workspace[];
  rooms: PageRooms;
  sessions: Sessions;
}

export interface SyncSockets {
  /** Tells everybody in the workspace who sees the place where the item is now, and whoever has a page of it open. */
  changed(workspace: Workspace, change: ExternalChange, now?: string): void;
  /** Tells those who may read its answers that a page has a new one. `mayRead` is asked for each person's id. */
  answered(workspace: Workspace, pageId: string, mayRead: (person: string) => boolean): void;
  /** Tells everybody on the page with that drive path that its comments are others now. */
  commented(workspace: Workspace, path: string): void;
  /** To be called after whatever may have given somebody access, or taken it from them: they hear of it at once. */
  accessChanged(): void;
  /** Tells every window that the service is about to end, and comes back. */
  updating(): void;
  /** Ends each window's line once it has taken what was said on it; closing the server would drop that. */
  endLines(): Promise<void>;
  /** To every window and computer of the person. Events are numbered for each person, so that a gap shows. */
  tellTeammate(userId: string, type: 'ask' | 'update' | 'choice', data: Record<string, unknown>): void;
  /** To every window of the person. */
  tellTeam(userId: string, news: TeamChanged | TeamJoined): void;
  /** The person's computers that are connected now, by the ids that they say they have. */
  devicesOnline(userId: string): ReadonlySet<string>;
  /** One of their computers is connected, or a window is open. */
  isThere(userId: string): boolean;
  /** A device of theirs has to come anew, and is told then whether it still may. */
  hangUp(userId: string, deviceId: string): void;
  /** To all who have the command center open. */
  tellOperators(kind: 'error' | 'incident' | 'alert'): void;
  hasOperators(): boolean;
  /** Another namespace on the same line. */
  namespace(name: string): Namespace;
  close(): Promise<void>;
}

interface PlaceOfWindow {
  pageId: string;
  workspace: Workspace;
  room: PageRoom;
  mayWrite: boolean;
  /** The last of its changes that are being tried, or were refused. */
  tried?: Promise<unknown> | undefined;
}

interface Window {
  /** The id of the session that it was opened in. */
  session: string;
  person: Person;
  /** What is shared with the person, and what they may do there. */
  shares: ReadonlyMap<string, Role>;
  /** The page that the window asked for last. */
  wanted: string | null;
  /** The page that it is on. */
  at: PlaceOfWindow | null;
  cursor: PagePresence['cursor'];
  /** The elements that Vyr is changing there. */
  held: string[];
  /** Of a computer's own program, which has no window. */
  deviceId: string | null;
  /** It shows the command center. */
  isOperator: boolean;
}
type WindowSocket = Socket<ShellToService, ServiceToShell, DefaultEventsMap, Window>;

/** A line that was cut without a word is closed after both: until then, others still see whoever was on it. */
const ASKED_EVERY_MS = 25_000;
const SILENT_MS = 20_000;
/** More than that, no window changes at once. */
const MOST_HELD = 100;
/** Of an element's id. Everybody on the page is sent it with each step of the cursor. */
const ID_MAX = 200;
/** Telling a crowd who is there takes no more than a tenth of the service's time. */
const REST_PER_TELLING = 9;
const NOTHING: ReadonlyMap<string, Role> = new Map();

export function serveSync(server: HttpServer, { workspaces, rooms, sessions }: SyncSocketOptions): SyncSockets {
  const io = new Server<ShellToService, ServiceToShell, DefaultEventsMap, Window>(server, {
    maxHttpBufferSize: 64 * 1024 * 1024,
    pingInterval: ASKED_EVERY_MS,
    pingTimeout: SILENT_MS,
    allowRequest: ({ headers }, allow) => allow(null, mayOpenSocket(headers)),
  });
  const sockets = io.of(SYNC_NAMESPACE);
  // The person's other computers stay connected.
  sessions.onEnd((id) => {
    for (const { data, conn } of sockets.sockets.values()) if (data.session === id) conn.close();
  });
  const epoch = randomUUID();
  const told = new Map<string, number>();
  const nextOf = (userId: string) => (told.get(userId) ?? 0) + 1;
  const heard = new WeakSet<PageRoom>();
  const onPage = (room: PageRoom) =>
    [...sockets.sockets.values()].filter(({ data }) => data.at?.room === room) as WindowSocket[];

  const operators = () => [...sockets.sockets.values()].filter(({ data }) => data.isOperator);

  /** A page's changes go to everybody on it but the one who made them. */
  function follow(room: PageRoom): void {
    if (heard.has(room)) return;
    heard.add(room);
    room.onChange((change, from) => {
      const update = Buffer.from(change).toString('base64');
      for (const socket of onPage(room)) {
        if (socket !== from && mayStillRead(socket))
          socket.emit('yjs:update', {
            pageId: socket.data.at!.pageId,
            update,
            ...(!from && { isFromFile: true }),
          });
      }
    });
  }

  /** The pages whose people were told just now, and whether there is more to tell by now. */
  const telling = new Map<PageRoom, boolean>();

  /** Everybody is told of each step of everybody's cursor. In a crowd, the steps of a while are told together. */
  function tellWhoIsThere(room: PageRoom): void {
    if (telling.has(room)) {
      telling.set(room, true);
      return;
    }
    telling.set(room, false);
    const began = performance.now();
    sendWhoIsThere(room);
    const pause = (performance.now() - began) * REST_PER_TELLING;
    void setTimeout(pause, undefined, { ref: false }).then(() => {
      const hasMore = telling.get(room);
      telling.delete(room);
      if (hasMore) tellWhoIsThere(room);
    });
  }

  function sendWhoIsThere(room: PageRoom): void {
    const present = onPage(room).filter(mayStillRead);
    const people = present.map(({ id, data: { person, cursor, held } }) => ({
      windowId: id,
      userId: person.id,
      displayName: person.displayName,
      avatarUrl: null,
      cursor,
      ...(held.length > 0 && { held }),
    }));
    for (const socket of present) socket.emit('presence:list', { pageId: socket.data.at!.pageId, people });
  }

  function leave({ data }: WindowSocket): void {
    const room = data.at?.room;
    data.at = null;
    data.cursor = null;
    data.held = [];
    if (room) tellWhoIsThere(room);
  }

  /** Access may have been changed or taken back since the window came to the page. */
  function mayStillRead(socket: WindowSocket): boolean {
    const { at, person } = socket.data;
    if (!at) return false;
    if (at.room.isMoving) return true;
    const path = at.workspace.store.keyOf(at.room.rel);
    const role = roleAt(at.workspace, path, person);
    if (!role) {
      leave(socket);
      // As the window knows it: where the page has gone is no longer theirs to hear.
      socket.emit('access:revoked', { resourceKey: `file:${pathOfPageId(at.pageId)}` });
    } else if (at.mayWrite !== (role !== 'VIEWER')) {
      at.mayWrite = !at.mayWrite;
      // It connects anew, and asks what the person may do.
      socket.conn.close();
    }
    return role !== undefined;
  }
  const mayStillWrite = (socket: WindowSocket) => mayStillRead(socket) && socket.data.at?.mayWrite === true;

  /** What each of these people is given, by the paths. A workspace that they belong to is there as a whole. */
  function sharesOf(people: Iterable<string>): ReadonlyMap<string, ReadonlyMap<string, Role>> {
    const all = new Map([...people].map((person) => [person, new Map<string, Role>()]));
    const give = (person: string, path: string, role: Role) => all.get(person)?.set(path, role);
    for (const workspace of workspaces) {
      for (const { person, rel, role } of sharesIn(workspace).people)
        if (all.has(person)) give(person, workspace.store.keyOf(rel), role);
      for (const person in workspace.roles) {
        const role = workspace.roles[person];
        if (role) give(person, workspace.slug, role);
      }
    }
    return all;
  }

  async function join(socket: WindowSocket, pageId: string): Promise<void> {
    socket.data.wanted = pageId;
    const named = pathOfPageId(pageId);
    const workspace = workspaces.find(({ slug }) => named.startsWith(`${slug}/`));
    if (!workspace) return;
    const rel = await placeOfPage(workspace, pageId);
    if (isInTrash(rel)) return;
    const roleIn = (place: string) => roleAt(workspace, workspace.store.keyOf(place), socket.data.person);
    if (!roleIn(rel)) return;
    const room = await rooms.open(workspace, rel);
    follow(room);
    await room.followFile();
    // Meanwhile it may have been taken from them.
    const role = roleIn(room.rel);
    if (!role || socket.data.wanted !== pageId) return;
    if (socket.data.at?.room !== room) leave(socket);
    socket.data.at = { pageId, workspace, room, mayWrite: role !== 'VIEWER' };
    socket.emit('yjs:sync', { pageId, update: asBase64(room.state()) });
    tellWhoIsThere(room);
  }

  /** Takes somebody's change of the page that they are on. `stored` settles once its file holds it. */
  function take(socket: WindowSocket, change: Uint8Array, isUntouched: boolean): { stored: Promise<void> } {
    const { person } = socket.data;
    const at = socket.data.at!;
    const { room, workspace, tried: before } = at;
    const bring = async () => {
      const within = givenAround(workspace, room.rel, person.id);
      if (workspace.roles[person.id]) room.noteColleague(person.id, within);
      else await room.noteGuest(within);
      await room.take(change, socket, person.id, isUntouched);
    };
    if (!before && !isToBeTried(change)) return { stored: bring() };
    const tryFirst = async () => {
      // Without what a refused one has brought, nothing that comes behind it has a place. The window still has it all.
      await before;
      await tryChange(room.state(), change);
      const role = roleAt(workspace, workspace.store.keyOf(room.rel), person);
      if (!role || role === 'VIEWER') throw new Error('No right to write any more');
      if (at.tried === tried) at.tried = undefined;
      return { stored: bring() };
    };
    const tried = tryFirst();
    at.tried = tried;
    return { stored: tried.then(({ stored }) => stored) };
  }

  sockets.use((socket, next) => {
    const session = sessions.spendTicket(socket.handshake.auth.ticket);
    if (!session) return next(new Error('Not signed in'));
    const { id, person } = session;
    const shares = sharesOf([person.id]).get(person.id) ?? NOTHING;
    const { deviceId } = socket.handshake.auth;
    Object.assign(socket.data, {
      session: id,
      person,
      shares,
      wanted: null,
      at: null,
      cursor: null,
      held: [],
      deviceId: typeof deviceId === 'string' ? deviceId : null,
      isOperator: false,
    });
    next();
  });

  sockets.on('connection', (socket) => {
    socket.emit('teammate:ready', { epoch, seq: nextOf(socket.data.person.id) });
    /** What a window sends can be anything: a message that can't be read fails alone. */
    function hear<Event extends keyof ShellToService>(
      event: Event,
      take: (...said: Parameters<ShellToService[Event]>) => unknown,
    ): void {
      const listener = async (...said: Parameters<ShellToService[Event]>) => {
        try {
          await take(...said);
        } catch (error) {
          console.warn('[sync] refused:', String(error).slice(0, 120));
        }
      };
      socket.on(event, listener as never);
    }

    hear('page:join', ({ pageId }) => join(socket, pageId));
    hear('page:leave', ({ pageId }) => {
      if (socket.data.wanted === pageId) socket.data.wanted = null;
      if (socket.data.at?.pageId === pageId) leave(socket);
    });
    hear('yjs:update', async ({ update, isUntouched }, stored) => {
      if (!mayStillWrite(socket)) return;
      await take(socket, Buffer.from(update, 'base64'), isUntouched === true).stored;
      stored?.();
    });
    hear('presence:set', ({ cursor }) => {
      socket.data.cursor = cursor && { elementId: idOf(cursor.elementId) };
      if (socket.data.at) tellWhoIsThere(socket.data.at.room);
    });
    hear('presence:hold', ({ held }) => {
      socket.data.held = mayStillWrite(socket) ? held.slice(0, MOST_HELD).map(idOf) : [];
      if (socket.data.at) tellWhoIsThere(socket.data.at.room);
    });
    hear('page:operation', (op) => {
      if (!mayStillWrite(socket)) return;
      for (const other of onPage(socket.data.at!.room)) {
        if (other !== socket && mayStillRead(other)) other.emit('page:operation', op);
      }
    });
    hear('sys-admin:join', () => {
      socket.data.isOperator = staffRolesOf(socket.data.person).isAdmin === true;
    });
    hear('sys-admin:leave', () => {
      socket.data.isOperator = false;
    });
    socket.on('disconnect', () => leave(socket));
  });

  return {
    changed(workspace, change, now = change.newPath ?? change.filePath) {
      const place = change.newPath ?? change.filePath;
      const around = parentOf(change.filePath);
      const arrived: ExternalChange = { type: 'created', filePath: place };
      /** Who doesn't know the place that it comes from, such as a private folder, doesn't hear of it now. The shares are those of before. */
      const hasSeen = (person: Person, shares: ReadonlyMap<string, Role>) =>
        !change.newPath ||
        roleAt(workspace, change.filePath, person) !== undefined ||
        [...shares.keys()].some((path) => path !== workspace.slug && isInside(change.filePath, path));
      for (const socket of sockets.sockets.values()) {
        const { person, at, shares } = socket.data;
        // Guests hear of the page that they are on: they would write on in one that is gone.
        const isOnIt = at?.workspace === workspace && isInside(workspace.store.keyOf(at.room.rel), place);
        const isGone = isOnIt && change.type === 'deleted';
        if (isGone || ((workspace.roles[person.id] || isOnIt) && roleAt(workspace, now, person)))
          socket.emit('files:changed', isOnIt || hasSeen(person, shares) ? change : arrived);
        // Somebody has put it where this person doesn't see it: it goes from the folder that it was in.
        else if (change.newPath && workspace.roles[person.id] && roleAt(workspace, around, person))
          socket.emit('files:changed', { type: 'created', filePath: around });
      }
    },
    answered(workspace, pageId, mayRead) {
      for (const socket of sockets.sockets.values()) {
        const { person } = socket.data;
        const isWorking = (workspace.roles[person.id] ?? 'VIEWER') !== 'VIEWER';
        if (isWorking && mayRead(person.id) && roleAt(workspace, pathOfPageId(pageId), person))
          socket.emit('submission:new', { pageId });
      }
    },
    commented(workspace, path) {
      for (const socket of sockets.sockets.values() as Iterable<WindowSocket>) {
        const { at } = socket.data;
        if (at?.workspace === workspace && workspace.store.keyOf(at.room.rel) === path && mayStillRead(socket))
          socket.emit('comments:changed', { pageId: at.pageId });
      }
    },
    accessChanged() {
      // Once for all windows: there are thousands of them, and of workspaces.
      const all = sharesOf(Array.from(sockets.sockets.values(), ({ data }) => data.person.id));
      for (const socket of sockets.sockets.values()) {
        mayStillRead(socket);
        const before = socket.data.shares;
        socket.data.shares = all.get(socket.data.person.id) ?? NOTHING;
        for (const [folderPath, role] of socket.data.shares) {
          if (before.get(folderPath) !== role) socket.emit('share:received', { folderPath, role });
        }
      }
    },
    tellTeammate(userId, type, data) {
      const seq = nextOf(userId);
      told.set(userId, seq);
      for (const socket of sockets.sockets.values()) {
        if (socket.data.person.id === userId) socket.emit(`teammate:${type}`, { ...data, epoch, seq });
      }
    },
    tellTeam(userId, news) {
      for (const socket of sockets.sockets.values()) {
        if (socket.data.person.id !== userId) continue;
        if ('reason' in news) socket.emit('teammate:team-changed', news);
        else socket.emit('teammate:team-joined', news);
      }
    },
    devicesOnline(userId) {
      const theirs = [...sockets.sockets.values()].filter(({ data }) => data.person.id === userId);
      return new Set(theirs.flatMap(({ data }) => data.deviceId ?? []));
    },
    isThere: (userId) => [...sockets.sockets.values()].some(({ data }) => data.person.id === userId),
    hangUp(userId, deviceId) {
      for (const socket of sockets.sockets.values()) {
        const { person, deviceId: own } = socket.data;
        if (person.id === userId && own === deviceId) socket.disconnect(true);
      }
    },
    tellOperators(kind) {
      for (const socket of operators()) socket.emit('sys-admin:nudge', { kind, ts: Date.now() });
    },
    hasOperators: () => operators().length > 0,
    updating: () => void sockets.emit('service:updating'),
    async endLines() {
      const lines = Array.from(sockets.sockets.values(), ({ conn }) => conn);
      const ended = Promise.all(lines.map((line) => new Promise((resolve) => line.once('close', resolve))));
      for (const line of lines) line.close();
      await Promise.race([ended, setTimeout(500, undefined, { ref: false })]);
    },
    namespace: (name) => io.of(name),
    close: () => io.close(),
  };
}

function idOf(element: unknown): string {
  return String(element).slice(0, ID_MAX);
}

function asBase64({ buffer, byteOffset, length }: Uint8Array): string {
  return Buffer.from(buffer, byteOffset, length).toString('base64');
}
