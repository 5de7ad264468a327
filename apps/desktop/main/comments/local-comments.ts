// Comments on the pages of the workspace on this computer. Whoever sits here owns the pages: they may resolve,
// answer and react everywhere, but change and remove only what they wrote.

import type { AuthorVerdict } from '#shared/comments/comment-author.ts';
import {
  BODY_MAX,
  type CommentPerson,
  type CommentSet,
  cleanAnchor,
  cleanBody,
  cleanSummary,
  EMOJI_MAX,
  type LocalCommentRecord,
  newCommentId,
  newRecord,
  readRecord,
} from '#shared/comments/comment-record.ts';
import { recordBytes } from '#shared/crypto/share/signed-comments.ts';
import { isSentId } from '#shared/values/sent-once.ts';
import type { Belonging } from '../workspace/belongings.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { CommentFiles } from './comment-files.ts';
import { type CommentDTO, commentView } from './comment-view.ts';

/** Top-level comments in one list. */
export const LIST_MAX = 500;

/** A refusal with the status and the words that it is answered with. */
export class CommentError extends Error {
  override name = 'CommentError';
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

export interface LocalCommentsOptions {
  store: LocalStore;
  /** The person at this computer, or null when nobody is signed in. */
  viewer: () => CommentPerson | null;
  /** Signs a record as its author. */
  signer?: (record: LocalCommentRecord) => LocalCommentRecord | Promise<LocalCommentRecord>;
  /** Without it, every author counts as the one they say they are. */
  verify?: (record: LocalCommentRecord) => AuthorVerdict;
  now?: () => number;
}

export type CommentChange = 'edit' | 'summary' | 'resolve' | 'reanchor' | 'reaction';
type Sent = Record<string, unknown>;

export class LocalComments {
  readonly #files: CommentFiles;
  readonly #viewer: () => CommentPerson | null;
  readonly #signer: NonNullable<LocalCommentsOptions['signer']>;
  readonly #verify: (record: LocalCommentRecord) => AuthorVerdict;
  readonly #now: () => number;
  #last: Promise<unknown> = Promise.resolve();

  constructor({ store, viewer, signer, verify, now }: LocalCommentsOptions) {
    this.#files = new CommentFiles(store);
    this.#viewer = viewer;
    this.#signer = signer ?? ((record) => record);
    this.#verify = verify ?? (() => 'verified');
    this.#now = now ?? Date.now;
  }

  /** Never fails: a page without readable comments has none. */
  async read(page: string): Promise<CommentSet> {
    return this.#owned(await this.#files.read(page));
  }

  async list(page: string) {
    const set = await this.read(page);
    const live = liveOf(set).sort(byTime);
    const replies = Map.groupBy(live, (record) => record.parentCommentId);
    const comments = listed(replies.get(null) ?? []);
    return {
      comments: comments.map((record) => {
        const { permissions, ...comment } = this.dto(record, replies.get(record.id) ?? []);
        return { ...comment, permissions: { ...permissions, reply: !set.isClosed } };
      }),
      commentsWorkspaceEnabled: !set.isClosed,
      viewer: { kind: 'authenticated', displayName: this.#viewer()?.name ?? null, locked: true },
    };
  }

  create(page: string, sent: Sent): Promise<CommentDTO> {
    return this.#change(page, async (set, viewer) => {
      onlyOpen(set);
      const before = sentBefore(set, sent, viewer, null);
      if (before) return this.dto(before, repliesTo(before, liveOf(set)));
      const made = newRecord({ ...sent, body: bodyOf(sent) }, viewer, this.#now());
      const record = { ...made, id: freeId(set, sent) };
      set.comments[record.id] = await this.#signed(record);
      return this.dto(record, []);
    });
  }

  reply(page: string, parentId: string, sent: Sent): Promise<CommentDTO> {
    return this.#change(page, async (set, viewer) => {
      onlyOpen(set);
      // Who has brought the comment here hasn't brought this answer.
      const { via: _, ...parent } = liveRecord(set, parentId);
      if (parent.parentCommentId) throw new CommentError(404, NOT_FOUND);
      const before = sentBefore(set, sent, viewer, parentId);
      if (before) return this.dto(before, []);
      const now = this.#now();
      const time = new Date(now).toISOString();
      const record: LocalCommentRecord = {
        ...parent,
        id: freeId(set, sent),
        parentCommentId: parent.id,
        anchorSummary: null,
        body: bodyOf(sent),
        resolved: false,
        resolvedAt: null,
        resolvedBy: null,
        author: viewer,
        reactions: [],
        createdAt: time,
        updatedAt: time,
        rev: now,
      };
      set.comments[record.id] = await this.#signed(record);
      return this.dto(record, []);
    });
  }

  change(page: string, id: string, what: CommentChange, sent: Sent): Promise<CommentDTO> {
    return this.#change(page, async (set, viewer) => {
      const record = liveRecord(set, id);
      CHANGES[what](record, sent, viewer, this.#now());
      this.#touch(record);
      if (what === 'resolve') record.settledAt = record.rev;
      if (what === 'edit') set.comments[id] = await this.#signed({ ...record, saidAt: record.rev });
      const live = liveOf(set);
      return this.dto(set.comments[id]!, repliesTo(record, live));
    });
  }

  /** Leaves a mark without words, so that copies of the page elsewhere learn of it. Replies go with their comment. */
  remove(page: string, id: string): Promise<{ success: true; id: string }> {
    return this.#change(page, async (set, viewer) => {
      const record = liveRecord(set, id);
      onlyAuthor(record, viewer, 'Only the author can delete a comment');
      for (const gone of [record, ...repliesTo(record, liveOf(set))]) {
        Object.assign(gone, { body: '', reactions: [], deleted: true });
        this.#touch(gone);
        set.comments[gone.id] = await this.#signed({ ...gone, saidAt: gone.rev });
      }
      return { success: true, id };
    });
  }

  /** Whether people may add to the page's comments. What was said stays. */
  setOpen(page: string, isOpen: boolean): Promise<void> {
    return this.#serial(async () => {
      const set = await this.#files.open(page);
      await this.#files.write({ ...set, isClosed: !isOpen });
    });
  }

  /** Marks the comments none of whose elements are among those on the page. No ids at all say nothing. */
  reconcile(page: string, presentElementIds: unknown) {
    return this.#serial(async () => {
      const sent = Array.isArray(presentElementIds) ? presentElementIds : [];
      const present = new Set(sent.filter((id) => typeof id === 'string'));
      const set = await this.#files.open(page);
      const detached = liveOf(set).filter(
        (record) => !record.parentCommentId && !record.isDetached && hasLostItsPlace(record, present),
      );
      for (const record of detached) record.isDetached = true;
      if (detached.length) await this.#files.write(set);
      return { reconciled: true, detachedCount: detached.length, prunedCount: 0 };
    });
  }

  /** The comments of a page, or of every page of a folder, follow it to its new path. */
  moved(from: string, to: string, isFile = false): Promise<void> {
    return this.#serial(async () => {
      for (const { file, set } of await this.#files.below(from, { isFile, now: to })) {
        await this.#files.move(file, { ...set, page: to + set.page.slice(from.length) });
      }
    });
  }

  /** A page, or a folder of pages, has these comments in another workspace, too. */
  async copiedTo(other: LocalComments, from: string, to: string): Promise<void> {
    for (const { set } of await this.#files.below(from)) {
      const page = to + set.page.slice(from.length);
      await other.mergeIn(page, set);
      if (set.isClosed) await other.setOpen(page, false);
    }
  }

  /** The page, or the folder, never comes back. One that may goes into the trash, where its comments follow it. */
  removed(path: string): Promise<void> {
    return this.#serial(async () => {
      for (const { file } of await this.#files.below(path)) await this.#files.remove(file);
    });
  }

  /** As what follows the items of the workspace. */
  get belonging(): Belonging {
    return {
      name: 'comments',
      moved: (from, to, isFile) => this.moved(from, to, isFile),
      dropped: (rel) => this.removed(rel),
    };
  }

  /** Takes in the comments that came with a copy of the page. */
  mergeIn(page: string, received: { comments: Record<string, unknown> }): Promise<void> {
    return this.#serial(async () => {
      const set = this.#owned(await this.#files.open(page));
      for (const record of Object.values(received.comments ?? {}).map(readRecord)) {
        const kept = record && recordIn(set, record.id);
        if (record) set.comments[record.id] = kept ? this.#joined(kept, record) : record;
      }
      await this.#files.write(set);
    });
  }

  /** What was written here before anybody had signed in is the work of whoever does. What came with a copy isn't. */
  #owned(set: CommentSet): CommentSet {
    const author = this.#viewer();
    if (!author || author.id === NOBODY) return set;
    const comments = Object.entries(set.comments).map(([id, record]) => {
      return [id, record?.author?.id === NOBODY && !record.via ? { ...record, author } : record];
    });
    return { ...set, comments: Object.fromEntries(comments) };
  }

  /**
   * Of two states of a comment the newer one stays, with what its author has said last, and settled or open as somebody has
   * last left it: whoever changes it elsewhere may not know of that yet. Only its author changes the words.
   */
  #joined(kept: LocalCommentRecord, next: LocalCommentRecord): LocalCommentRecord {
    const newer = next.rev > kept.rev ? next : kept;
    const lastBy = (time: 'saidAt' | 'settledAt'): LocalCommentRecord => {
      const later = (next[time] ?? 0) - (kept[time] ?? 0);
      return later === 0 ? newer : later > 0 ? next : kept;
    };
    const said = saysTheSame(kept, next) ? newer : lastBy('saidAt');
    const isAuthors = kept.author.id === next.author.id && this.#verify(next) === 'verified';
    if (said === next && !saysTheSame(kept, next) && !isAuthors) return kept;
    const settled = lastBy('settledAt');
    if (said === newer && settled === newer) return newer;
    const { resolved, resolvedAt, resolvedBy, settledAt } = settled;
    // All that the signature is for.
    const { author, parentCommentId, createdAt, body, anchorText, deleted, saidAt, sig, via } = said;
    const words = { author, parentCommentId, createdAt, body, anchorText, deleted, saidAt, sig, via };
    // Neither side has this state yet.
    return { ...newer, ...words, resolved, resolvedAt, resolvedBy, settledAt, rev: newer.rev + 1 };
  }

  dto(record: LocalCommentRecord, replies: LocalCommentRecord[]): CommentDTO {
    return commentView(record, replies, this.#viewer(), this.#verify);
  }

  /** A change by the person at this computer: reads the page's comments afresh and writes them back whole. */
  #change<T>(page: string, change: (set: CommentSet, viewer: CommentPerson) => Promise<T>): Promise<T> {
    return this.#serial(async () => {
      const viewer = this.#viewer();
      if (!viewer) throw new CommentError(401, 'Sign in to comment');
      const set = this.#owned(await this.#files.open(page));
      const result = await change(set, viewer);
      await this.#files.write(set);
      return result;
    });
  }

  /** All changes of all pages, one after the other. */
  #serial<T>(step: () => Promise<T>): Promise<T> {
    const result = this.#last.then(step);
    this.#last = result.catch(() => {});
    return result;
  }

  #touch(record: LocalCommentRecord): void {
    record.rev = Math.max(this.#now(), record.rev + 1);
    record.updatedAt = new Date(record.rev).toISOString();
  }

  async #signed({ sig: _old, ...record }: LocalCommentRecord): Promise<LocalCommentRecord> {
    return this.#signer(record);
  }
}

/** Writes before anybody has signed in. */
const NOBODY = 'local';
const NOT_FOUND = 'Comment not found';

function saysTheSame(one: LocalCommentRecord, other: LocalCommentRecord): boolean {
  return new TextDecoder().decode(recordBytes(one)) === new TextDecoder().decode(recordBytes(other));
}

type ApplyChange = (record: LocalCommentRecord, sent: Sent, viewer: CommentPerson, now: number) => void;

const CHANGES: Record<CommentChange, ApplyChange> = {
  edit(record, sent, viewer) {
    onlyAuthor(record, viewer, 'Only the author can edit a comment');
    record.body = bodyOf(sent);
  },
  summary(record, sent, viewer) {
    onlyAuthor(record, viewer, 'Only the author can change this');
    record.anchorSummary = cleanSummary(sent.anchorSummary);
  },
  resolve(record, sent, viewer, now) {
    record.resolved = Boolean(sent.resolved);
    record.resolvedAt = record.resolved ? new Date(now).toISOString() : null;
    record.resolvedBy = record.resolved ? viewer.id : null;
  },
  reanchor(record, sent) {
    record.anchorElementId = cleanAnchor(sent.anchorElementId);
    // Those that it was about are gone, and would go before the new one.
    record.anchorElementIds = null;
    record.isDetached = false;
  },
  reaction(record, sent, viewer) {
    const emoji = typeof sent.emoji === 'string' ? sent.emoji.trim().slice(0, EMOJI_MAX) : '';
    if (!emoji) throw new CommentError(400, 'emoji is required');
    const others = record.reactions.filter((given) => given.emoji !== emoji || given.userId !== viewer.id);
    const isNew = others.length === record.reactions.length;
    record.reactions = isNew ? [...others, { emoji, userId: viewer.id, name: viewer.name }] : others;
  },
};

/** Of more than one list holds, those that are settled give way first, and then the oldest. */
function listed(threads: LocalCommentRecord[]): LocalCommentRecord[] {
  if (threads.length <= LIST_MAX) return threads;
  const { settled = [], open = [] } = Object.groupBy(threads, ({ resolved }) =>
    resolved ? 'settled' : 'open',
  );
  const shown = new Set([...settled, ...open].slice(-LIST_MAX));
  return threads.filter((thread) => shown.has(thread));
}

/** One that is too long is its writer's to shorten: cut, its end would be gone. */
function bodyOf(sent: Sent): string {
  if (typeof sent.body === 'string' && sent.body.trim().length > BODY_MAX)
    throw new CommentError(413, `A comment can have ${BODY_MAX} characters at most.`);
  const body = cleanBody(sent.body);
  if (!body) throw new CommentError(400, 'body is required');
  return body;
}

/** Whoever has heard no answer sends the same words under the same id once more. */
function sentBefore(
  set: CommentSet,
  { id }: Sent,
  { id: author }: CommentPerson,
  parent: string | null,
): LocalCommentRecord | undefined {
  const known = isSentId(id) ? recordIn(set, id) : undefined;
  const isTheirs = known?.author.id === author && known.parentCommentId === parent;
  return isTheirs && !known.deleted ? known : undefined;
}

function freeId(set: CommentSet, { id }: Sent): string {
  return isSentId(id) && !recordIn(set, id) ? id : newCommentId();
}

function onlyOpen({ isClosed }: CommentSet): void {
  if (isClosed) throw new CommentError(403, 'Comments are turned off for this page');
}

function onlyAuthor(record: LocalCommentRecord, viewer: CommentPerson, otherwise: string): void {
  if (record.author.id !== viewer.id) throw new CommentError(403, otherwise);
}

function recordIn(set: CommentSet, id: string): LocalCommentRecord | undefined {
  return Object.hasOwn(set.comments, id) ? set.comments[id] : undefined;
}

function liveRecord(set: CommentSet, id: string): LocalCommentRecord {
  const record = recordIn(set, id);
  if (!record || record.deleted) throw new CommentError(404, NOT_FOUND);
  return record;
}

function liveOf(set: CommentSet): LocalCommentRecord[] {
  return Object.values(set.comments).filter((record) => !record.deleted);
}

function repliesTo(record: LocalCommentRecord, live: LocalCommentRecord[]): LocalCommentRecord[] {
  return live.filter((reply) => reply.parentCommentId === record.id);
}

/** A comment on the page as a whole has no place to lose, and a page that names no elements says nothing. */
function hasLostItsPlace(record: LocalCommentRecord, present: Set<unknown>): boolean {
  const anchors = record.anchorElementIds ?? [record.anchorElementId].filter(Boolean);
  return present.size > 0 && anchors.length > 0 && !anchors.some((id) => present.has(id));
}

/** ISO times compare as text. */
function byTime(a: LocalCommentRecord, b: LocalCommentRecord): number {
  return a.createdAt < b.createdAt ? -1 : a.createdAt > b.createdAt ? 1 : 0;
}
