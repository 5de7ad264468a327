// One comment as its page's comment file keeps it, and how what people and other computers send is made to fit.
import { objectIn } from '../values/given.ts';

export interface CommentPerson {
  id: string;
  name: string;
}

export interface CommentReaction {
  emoji: string;
  userId: string;
  name: string;
}

/** The place on the page that a comment is about. */
export interface CommentAnchor {
  anchorElementId: string | null;
  /** The elements of a comment on several. */
  anchorElementIds: string[] | null;
  /** "TEXT" marks words, "CONTAINER" the whole element. */
  anchorMode: 'TEXT' | 'CONTAINER';
  anchorText: string | null;
  anchorLabel: string | null;
  anchorSummary: string | null;
  anchorContext: object | null;
}

export interface LocalCommentRecord extends CommentAnchor {
  id: string;
  /** Null for a top-level comment. Replies have no replies. */
  parentCommentId: string | null;
  body: string;
  resolved: boolean;
  resolvedAt: string | null;
  resolvedBy: string | null;
  /** None of its elements is on the page any more. */
  isDetached: boolean;
  author: CommentPerson;
  reactions: CommentReaction[];
  createdAt: string;
  updatedAt: string;
  /** Milliseconds; grows with every change, so that the newer of two copies can be told. */
  rev: number;
  /** The `rev` with which its author last changed what it says, or removed it. Missing while it says what it did at first. */
  saidAt?: number;
  /** The `rev` with which somebody last settled it or opened it again. */
  settledAt?: number;
  /** A removed comment stays as this mark, so that copies elsewhere learn of it. */
  deleted?: true;
  /** The author's signature: the public key and the signature over the fields that are the author's own. */
  sig?: { by: string; sig: string };
  /** Who brought the comment here with a private copy of the page. */
  via?: CommentPerson;
}

export interface CommentSet {
  v: 1;
  /** The page's relative path. */
  page: string;
  comments: Record<string, LocalCommentRecord>;
  /** Nobody may add to them. */
  isClosed?: boolean;
}

export const EMOJI_MAX = 16;
export const BODY_MAX = 10_000;
const MARKED_TEXT_MAX = 2000;
const LABEL_MAX = 200;
const SUMMARY_MAX = 500;
const ANCHORS_MAX = 50;
/** As JSON. */
const CONTEXT_MAX = 2000;

/** A new top-level comment from what the widget sent. */
export function newRecord(
  sent: Record<string, unknown>,
  author: CommentPerson,
  now: number,
): LocalCommentRecord {
  const time = new Date(now).toISOString();
  return {
    id: newCommentId(),
    parentCommentId: null,
    ...anchorsOf(sent),
    body: cleanBody(sent.body),
    resolved: false,
    resolvedAt: null,
    resolvedBy: null,
    isDetached: false,
    author,
    reactions: [],
    createdAt: time,
    updatedAt: time,
    rev: now,
  };
}

export function newCommentId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(9));
  return `lc_${Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')}`;
}

export function cleanAnchor(value: unknown): string | null {
  return cleanLine(value, LABEL_MAX);
}

export function cleanSummary(value: unknown): string | null {
  return cleanLine(value, SUMMARY_MAX);
}

/** Line breaks stay; other control characters go. */
export function cleanBody(value: unknown): string {
  return typeof value === 'string' ? value.replace(CONTROLS, '').trim().slice(0, BODY_MAX) : '';
}

/** A record that came from another computer, in our own form; null when it is none. */
export function readRecord(value: unknown): LocalCommentRecord | null {
  const sent = objectIn(value);
  const author = personIn(sent.author);
  const { id, parentCommentId, createdAt, updatedAt, rev } = sent;
  if (!isCommentId(id) || !author || !isTime(createdAt) || !isTime(updatedAt)) return null;
  if (!Number.isSafeInteger(rev) || !isTime(rev)) return null;
  // A step that hasn't been would hold against all that come.
  const isStep = (step: unknown) => Number.isSafeInteger(step) && Number(step) <= Number(rev);
  const sig = objectIn(sent.sig);
  const via = personIn(sent.via);
  return {
    id,
    parentCommentId: isCommentId(parentCommentId) ? parentCommentId : null,
    ...anchorsOf(sent),
    body: cleanBody(sent.body),
    resolved: sent.resolved === true,
    resolvedAt: isTime(sent.resolvedAt) ? sent.resolvedAt : null,
    resolvedBy: cleanAnchor(sent.resolvedBy),
    isDetached: sent.isDetached === true,
    author,
    reactions: reactionsIn(sent.reactions),
    createdAt,
    updatedAt,
    rev: Number(rev),
    ...(isStep(sent.saidAt) ? { saidAt: Number(sent.saidAt) } : {}),
    ...(isStep(sent.settledAt) ? { settledAt: Number(sent.settledAt) } : {}),
    ...(sent.deleted === true ? { deleted: true } : {}),
    ...(typeof sig.by === 'string' && typeof sig.sig === 'string' ? { sig: { by: sig.by, sig: sig.sig } } : {}),
    ...(via ? { via } : {}),
  };
}

function anchorsOf(sent: Record<string, unknown>): CommentAnchor {
  const ids = Array.isArray(sent.anchorElementIds) ? sent.anchorElementIds : [];
  const texts = ids.filter((id): id is string => typeof id === 'string').slice(0, ANCHORS_MAX);
  return {
    anchorElementId: cleanAnchor(sent.anchorElementId),
    anchorElementIds: texts.length ? texts.map((id) => id.slice(0, LABEL_MAX)) : null,
    anchorMode: sent.anchorMode === 'TEXT' ? 'TEXT' : 'CONTAINER',
    anchorText: cleanLine(sent.anchorText, MARKED_TEXT_MAX),
    anchorLabel: cleanLine(sent.anchorLabel, LABEL_MAX),
    anchorSummary: cleanSummary(sent.anchorSummary),
    anchorContext: contextIn(sent.anchorContext),
  };
}

/** Everybody on the page gets it with each reading: one without end would be a burden to them all. */
function contextIn(value: unknown): object | null {
  const isContext = value && typeof value === 'object' && JSON.stringify(value).length <= CONTEXT_MAX;
  return isContext ? value : null;
}

const CONTROLS = /[\u0000-\u0008\u000b-\u001f\u007f]/g;

/** One line of at most `length` characters; null for anything else and for nothing. */
function cleanLine(value: unknown, length: number): string | null {
  if (typeof value !== 'string') return null;
  return (
    value
      .replace(/[\u0000-\u001f\u007f]+/g, ' ')
      .slice(0, length)
      .trim() || null
  );
}

function reactionsIn(value: unknown): CommentReaction[] {
  if (!Array.isArray(value)) return [];
  return value.map(objectIn).flatMap(({ emoji, userId, name }) => {
    if (typeof emoji !== 'string' || typeof userId !== 'string') return [];
    return [{ emoji: emoji.slice(0, EMOJI_MAX), userId, name: typeof name === 'string' ? name : '' }];
  });
}

function personIn(value: unknown): CommentPerson | null {
  const { id, name } = objectIn(value);
  return typeof id === 'string' ? { id, name: typeof name === 'string' ? name : '' } : null;
}

function isCommentId(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z0-9][\w-]{0,79}$/i.test(value);
}

function isTime(value: unknown): value is string {
  return !Number.isNaN(new Date(value as string | number).getTime());
}
