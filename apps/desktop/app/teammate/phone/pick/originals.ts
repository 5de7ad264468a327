// Sends the originals that a photo link owes. They go one at a time for the whole page. One that is sealed and didn't arrive
// is sent again as it is, before anything else is sealed: it is given up only when its link has ended.
import { LINK_LIMITS, pickOriginalIndex } from '#shared/crypto/link/link-key.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { PickPhase } from './make-link.ts';
import { sealAside } from './sealing/seal-aside.ts';
import type { SealedFile, SealFile } from './sealing/seal-file.ts';
import { isPickedInPage, type PickSource } from './sources.ts';
import { type PickTransport, statusOf } from './transport.ts';

export interface OriginalsOrder {
  id: string;
  key: Uint8Array;
  sources: readonly PickSource[];
  /** Which are wanted. */
  which: readonly number[];
  /** Which the service has. */
  have?: readonly number[];
  api: PickTransport;
  stop?(): boolean;
  onPhase?(phase: PickPhase): void;
  seal?: SealFile;
}

interface Waiting extends SealedFile {
  id: string;
  index: number;
  api: PickTransport;
}

/** What the page knows of each link. */
interface Known {
  sent: Set<number>;
  /** Too big to be sent, by their names. */
  leftOut: Map<number, string>;
}

/** It can't be read now, which says nothing of the others. */
class UnreadOriginal extends Error {}

const ENDED = [404, 410];
const IS_THERE = 409;
const TOO_BIG = 413;
const log = createLogger('teammate');
const known = new Map<string, Known>();
let waiting: Waiting | null = null;
let turn: Promise<unknown> = Promise.resolve();

/** Answers those that this call has sent. Fails when one can't be sent; one that can't be read holds up no other. */
export async function uploadOriginals(order: OriginalsOrder): Promise<number[]> {
  const { id, sources, which, have = [], stop, onPhase } = order;
  const { sent, leftOut } = about(id);
  const todo = which.filter(
    (index) => index < sources.length && !have.includes(index) && !sent.has(index) && !leftOut.has(index),
  );
  const uploaded: number[] = [];
  const tell = () => onPhase?.({ step: 'originals', done: uploaded.length, of: todo.length });
  tell();
  let unread: UnreadOriginal | null = null;
  for (const index of todo) {
    if (stop?.()) break;
    try {
      await inTurn(() => sendOriginal(order, index));
    } catch (error) {
      if (!(error instanceof UnreadOriginal)) throw error;
      unread = error;
    }
    if (!sent.has(index)) continue;
    uploaded.push(index);
    tell();
  }
  if (unread) throw unread.cause;
  return uploaded;
}

/** Of these, the ones that this page hasn't sent yet, and can. */
export function leftToSend(id: string, owed: readonly number[]): number[] {
  const { sent, leftOut } = about(id);
  return owed.filter((index) => !sent.has(index) && !leftOut.has(index));
}

/** The originals that are too big for a link. */
export function leftOutOf(id: string): ReadonlyMap<number, string> {
  return about(id).leftOut;
}

/** The link has ended: nothing of it is sent any more. */
export function forgetOriginals(id: string): void {
  known.delete(id);
  if (waiting?.id === id) waiting = null;
}

async function sendOriginal({ id, key, sources, api, seal = sealAside }: OriginalsOrder, index: number) {
  const isWaiting = () => waiting?.id === id && waiting.index === index;
  if (waiting && !isWaiting()) await sendWaiting(id);
  if (about(id).sent.has(index)) return;
  if (!isWaiting()) {
    const source = sources[index]!;
    const file = isTooBig(source.size) ? null : await source.original().catch(refusedForSize).catch(unreadFor);
    const size = file && (file.bytes instanceof Blob ? file.bytes.size : file.bytes.length);
    if (!file || isTooBig(size)) {
      about(id).leftOut.set(index, file?.name ?? source.name ?? '');
      return;
    }
    const { name, type, bytes } = file;
    // A file on disk is only read here.
    const sealed = await seal({ key, index: pickOriginalIndex(index), name, type, bytes }).catch(unreadFor);
    waiting = { ...sealed, id, index, api };
  }
  await sendWaiting(id);
}

/** Fails when it still can't be sent; also when `runs`, the link that is at work, has ended. */
async function sendWaiting(runs: string): Promise<void> {
  const { id, index, api, body, sha256 } = waiting!;
  const headers = { 'X-Content-Sha256': sha256, 'X-Cipher-Size': String(body.size) };
  try {
    await api.put(`/teammate/links/${id}/originals/${index}`, body, headers);
  } catch (error) {
    const status = statusOf(error) ?? 0;
    if (ENDED.includes(status)) {
      forgetOriginals(id);
      if (id !== runs) return;
    }
    if (status === TOO_BIG) {
      about(id).leftOut.set(index, '');
      waiting = null;
      return;
    }
    if (status !== IS_THERE) throw error;
  }
  about(id).sent.add(index);
  waiting = null;
}

function about(id: string): Known {
  const found = known.get(id) ?? { sent: new Set(), leftOut: new Map() };
  known.set(id, found);
  return found;
}

const isTooBig = (size: number | null | undefined) => (size ?? 0) > LINK_LIMITS.fileBytesMax;

/** The phone's program says so before it reads a long film. */
function refusedForSize(error: unknown): null {
  if (/too_?big/i.test(String((error as Error)?.message))) return null;
  throw error;
}

function unreadFor(cause: unknown): never {
  throw new UnreadOriginal('not read', { cause });
}

function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const mine = turn.then(work);
  turn = mine.catch(() => {});
  return mine;
}

type Hear = (phase: PickPhase) => void;
const running = new Set<string>();
const listeners = new Map<string, Set<Hear>>();

/** In the background. Nothing happens while it already runs for this link. */
export function keepUploading(
  id: string,
  key: Uint8Array,
  sources: readonly PickSource[],
  owed: readonly number[],
  have: readonly number[],
  api: PickTransport,
): void {
  if (running.has(id) || owed.length === 0) return;
  running.add(id);
  const letGo = sources.some((source) => isPickedInPage(source.id)) ? holdPage() : () => {};
  const onPhase = (phase: PickPhase) => {
    for (const hear of listeners.get(id) ?? []) hear(phase);
  };
  uploadOriginals({ id, key, sources, which: owed, have, api, onPhase })
    .catch((error) =>
      log.warn('[pick] originals stopped', { code: statusOf(error) ?? (error as Error)?.name ?? 'error' }),
    )
    .finally(() => {
      running.delete(id);
      letGo();
    });
}

/** The browser asks before the page goes: what was picked there goes with it. */
function holdPage(): () => void {
  const ask = (event: Event) => event.preventDefault();
  addEventListener('beforeunload', ask);
  return () => removeEventListener('beforeunload', ask);
}

/** Hears how far a link's originals are, until the function that it answers is called. */
export function hearOriginals(id: string, hear: Hear): () => void {
  const heard = listeners.get(id) ?? new Set();
  listeners.set(id, heard.add(hear));
  return () => {
    heard.delete(hear);
    if (heard.size === 0) listeners.delete(id);
  };
}
