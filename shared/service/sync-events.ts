// What the shell and the service say to each other on the sync socket: the events of both directions, each with its
// payload. An open page is a room. The room holds the page's HTML as the shared text `SHARED_TEXT` of a Yjs document.
import type { EditOp } from '#shared/page/edit-operation.ts';

export const SYNC_NAMESPACE = '/sync';
export const SHARED_TEXT = 'content';
/**
 * What comes into the shared text from the page's file, such as a version that is brought back, has authors from this number on. Of what is
 * put in at one place that of the greater number comes last: what people are typing there stays in front of it, in one piece.
 */
export const FILE_AUTHORS = 3 * 2 ** 32;

/** A page of the service, known by its id. */
export interface PageRef {
  pageId: string;
}

/** A Yjs update as base64. What the service sends also names the page that it is for. */
export interface YjsUpdate extends Partial<PageRef> {
  update: string;
  /** Nobody on the page has typed it: the file says something else, as when a version is brought back. */
  isFromFile?: boolean;
  /** Its person has done nothing in the page yet: a script of it has written that by itself. */
  isUntouched?: boolean;
}

/** The element that somebody is on. */
export interface PresenceCursor {
  elementId: string;
}

/** One window on a page. A person with two windows is there twice. */
export interface PagePresence {
  windowId: string;
  userId: string;
  displayName: string;
  avatarUrl: string | null;
  cursor: PresenceCursor | null;
  /** The elements that Vyr is changing for them. */
  held?: string[];
}

/** A collaborator's edit, or the new text of a whole file. */
export type RemoteOperation = EditOp | { type: 'fileUpdate'; filePath: string; content: string };

export interface ExternalChange {
  /** "written": a text file says something else. */
  type: 'rename' | 'created' | 'deleted' | 'written';
  /** The item; for a rename its old path. */
  filePath: string;
  newPath?: string;
}

/** Teammate events are numbered in epochs of the service. "teammate:ready" names the number to come. */
export interface TeammateReady {
  epoch: string;
  seq: number;
}

/** What happened to an ask; the other fields are the teammate product's. */
export interface TeammateEvent extends TeammateReady {
  [field: string]: unknown;
}

/** A team of the person's is another one now. These have no numbers: whoever misses one reads the team a little later. */
export interface TeamChanged {
  teamId: string;
  reason: 'deleted' | 'removed' | 'left' | 'renamed' | 'joined' | 'role' | 'invites';
  /** Whom it is about; null when it is the team. */
  userId: string | null;
}

export interface TeamJoined {
  teamId: string;
}

export interface SysAdminNudge {
  kind: string;
  /** Milliseconds since 1970. */
  ts?: number;
}

export interface ShellToService {
  /** Answered by "yjs:sync". */
  'page:join': (page: PageRef) => void;
  'page:leave': (page: PageRef) => void;
  /** `stored` is called once the page's file holds the change. */
  'yjs:update': (change: YjsUpdate, stored?: () => void) => void;
  'presence:set': (presence: { cursor: PresenceCursor | null }) => void;
  /** Vyr is changing these elements in this window, and no others. */
  'presence:hold': (presence: { held: string[] }) => void;
  /** Goes to everyone else on the page, ahead of the text that it leads to. */
  'page:operation': (op: RemoteOperation) => void;
  'sys-admin:join': () => void;
  'sys-admin:leave': () => void;
}

export interface ServiceToShell {
  /** The room's whole state. */
  'yjs:sync': (state: YjsUpdate) => void;
  'yjs:update': (change: YjsUpdate) => void;
  /** Everyone on the page, this window too. */
  'presence:list': (list: PageRef & { people: PagePresence[] }) => void;
  'page:operation': (op: RemoteOperation) => void;
  'files:changed': (change: ExternalChange) => void;
  'submission:new': (submission: { pageId?: string }) => void;
  /** What is said about the page has changed. */
  'comments:changed': (page: PageRef) => void;
  'share:received': (share: { folderPath?: string; role?: string }) => void;
  /** `resourceKey` is "file:" and the path. */
  'access:revoked': (access: { resourceKey: string }) => void;
  /** The service ends to be replaced by a newer one. It holds until the next connection. */
  'service:updating': () => void;
  'sys-admin:nudge': (nudge: SysAdminNudge) => void;
  'teammate:ready': (ready: TeammateReady) => void;
  'teammate:ask': (event: TeammateEvent) => void;
  'teammate:update': (event: TeammateEvent) => void;
  'teammate:choice': (event: TeammateEvent) => void;
  'teammate:team-changed': (event: TeamChanged) => void;
  /** Somebody has come into it. */
  'teammate:team-joined': (event: TeamJoined) => void;
}
