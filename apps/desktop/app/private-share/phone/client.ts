// Private copies on a phone: it is one of the person's devices, opens what is sealed for it in memory, and signs what the
// person comments. It trusts the devices of others by the keys that it first saw.
import { type AuthorVerdict, commentAuthorCheck } from '#shared/comments/comment-author.ts';
import type { CommentSet, LocalCommentRecord } from '#shared/comments/comment-record.ts';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import type { PackageManifest } from '#shared/crypto/share/manifest.ts';
import { openPackageWithKey } from '#shared/crypto/share/open-package.ts';
import { checkPin, type DeviceKeys, type PinMap } from '#shared/crypto/share/pin-rule.ts';
import {
  DEVICE,
  deviceProofBytes,
  type RegisterDevice,
  SHARE_ROUTES,
  type ShareDevice,
} from '#shared/crypto/share/service-routes.ts';
import { recordBytes } from '#shared/crypto/share/signed-comments.ts';
import { verifySignature } from '#shared/crypto/signatures.ts';
import { isHtmlName, isMainPageName, leafOf } from '#shared/files/drive-path.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { ApiError, credentialHeaders } from '../../core/service/api-client.ts';
import { emptySet, mergeCommentSets, parseCommentSet } from './comment-sets.ts';
import { changeCopy, loadCopy, type PhoneCopy, readFacts } from './copies.ts';
import { changeRecord, readRecord } from './database.ts';
import { loadPhoneKeys, type PhoneKeys } from './phone-keys.ts';
import { DEVICE_MEMO } from './phone-records.ts';

export interface PhonePerson {
  id: string;
  name: string;
  email: string | null;
}

export interface PhoneClientOptions {
  /** What the person's other devices know this phone as. */
  deviceName: string;
  platform: string;
  fetch?: typeof fetch;
}

export interface CallOptions {
  json?: unknown;
  bytes?: Uint8Array<ArrayBuffer>;
  /** The request acts as this phone. */
  device?: boolean;
}

export interface OpenedCopy {
  copy: PhoneCopy;
  manifest: PackageManifest;
  files: ReadonlyMap<string, Uint8Array>;
  /** In the order in which they are shown. */
  pages: string[];
  /** Page path to its comments. */
  comments: Record<string, CommentSet>;
}

export interface NewComment {
  body: string;
  parentCommentId?: string | null;
  anchorElementId?: string | null;
  anchorText?: string | null;
  anchorLabel?: string | null;
}

const BODY_MAX = 10_000;
const ANCHOR_TEXT_MAX = 500;
const ANCHOR_LABEL_MAX = 80;

const log = createLogger('private-share');

export class PhoneShareClient {
  readonly me: PhonePerson;
  readonly #options: PhoneClientOptions;
  #keys: Promise<PhoneKeys> | null = null;
  #device: Promise<string> | null = null;

  constructor(options: PhoneClientOptions, me: PhonePerson) {
    this.#options = options;
    this.me = me;
  }

  keys(): Promise<PhoneKeys> {
    this.#keys ??= loadPhoneKeys(this.me.id).catch((error) => {
      this.#keys = null;
      throw error;
    });
    return this.#keys;
  }

  async call(method: string, path: string, { json, bytes, device }: CallOptions = {}): Promise<Response> {
    const headers: Record<string, string> = credentialHeaders();
    if (json !== undefined) headers['Content-Type'] = 'application/json';
    else if (bytes) headers['Content-Type'] = 'application/octet-stream';
    if (device) headers[DEVICE] = await this.ensureDevice();
    return (this.#options.fetch ?? fetch)(apiBase() + path, {
      method,
      headers,
      body: json === undefined ? bytes : JSON.stringify(json),
      credentials: 'same-origin',
    });
  }

  /** Fails with an `ApiError` for every answer that isn't the one asked for. */
  async json<T>(method: string, path: string, options: CallOptions = {}): Promise<T> {
    const answer = await this.call(method, path, options);
    const body: unknown = await answer.json().catch(() => null);
    if (!answer.ok || body === null) throw new ApiError(answer.status, `private-share ${answer.status}`, body);
    return body as T;
  }

  /** This phone's id with the service; it is made known there when needed. */
  ensureDevice(): Promise<string> {
    this.#device ??= this.#register().catch((error) => {
      this.#device = null;
      throw error;
    });
    return this.#device;
  }

  /** The service doesn't know this phone any more. */
  forgetDevice(): void {
    this.#device = null;
    quietly(() => deviceStorage()?.removeItem(this.#memo()));
  }

  async #register(): Promise<string> {
    const { boxKey, signKey, kind, sign } = await this.keys();
    const known = quietly(() => Object(JSON.parse(deviceStorage()?.getItem(this.#memo()) ?? 'null')));
    if (known?.boxKey === boxKey && typeof known.deviceId === 'string') return known.deviceId;
    const { deviceName: name, platform } = this.#options;
    const proof = bytesToB64(await sign(deviceProofBytes(this.me.id, boxKey, signKey)));
    const json: RegisterDevice = { name, platform, boxKey, signKey, proof };
    const { id } = await this.json<{ id: string }>('POST', SHARE_ROUTES.devices, { json });
    quietly(() => deviceStorage()?.setItem(this.#memo(), JSON.stringify({ boxKey, deviceId: id })));
    log.info('phone registered', id.slice(0, 8), kind);
    return id;
  }

  #memo(): string {
    return DEVICE_MEMO + this.me.id;
  }

  /** The first keys seen for a device stay its keys. */
  async pinCheck(userId: string, device: ShareDevice): Promise<'trusted' | 'changed' | 'new'> {
    let verdict = 'changed';
    await changeRecord<PinMap>('pins', `pins:${this.me.id}`, (now = {}) => {
      const checked = checkPin(now, userId, device);
      verdict = checked.verdict;
      return checked.pins === now ? undefined : checked.pins;
    });
    return verdict === 'known' ? 'trusted' : verdict === 'changed' ? 'changed' : 'new';
  }

  /** Fails with a `PackageError` when it isn't whole, from that device and for this person. */
  async openParsed(
    cipher: Uint8Array,
    envelope: unknown,
    senderKeys: DeviceKeys,
    shareId: string,
  ): Promise<ReadPackage> {
    const { deviceKey } = await this.keys();
    const { id: me, email: meEmail } = this.me;
    return openPackageWithKey(envelope, deviceKey, {
      cipher,
      senderKeys,
      me,
      meEmail,
      shareId,
      verify: verifySignature,
    });
  }

  /** Null when there is no such copy. What is opened stays in memory. */
  async open(shareId: string): Promise<OpenedCopy | null> {
    const copy = await loadCopy(this.me.id, shareId);
    if (!copy) return null;
    const { manifest, entries } = await this.openParsed(copy.cipher, copy.envelope, copy.senderDevice, shareId);
    const check = await this.authorCheck();
    const pages = pagesOf(manifest);
    const comments = pages.map((page) => {
      const sent = parseCommentSet(entries.comments.get(page), page);
      const mine = Object.hasOwn(copy.mine, page) ? copy.mine[page] : undefined;
      const isAuthors = (record: LocalCommentRecord) => check(record) === 'verified';
      return [page, mine ? mergeCommentSets(sent, mine, isAuthors) : sent] as const;
    });
    if (copy.fresh) await changeCopy(this.me.id, shareId, (now) => ({ ...now, fresh: false }));
    return { copy, manifest, files: entries.files, pages, comments: Object.fromEntries(comments) };
  }

  /** Says of a comment whether it really comes from the person it names. */
  async authorCheck(): Promise<(record: LocalCommentRecord) => AuthorVerdict> {
    const { signKey } = await this.keys();
    const pins = (await readRecord<PinMap>('pins', `pins:${this.me.id}`)) ?? {};
    const known = new Map(
      Object.entries(pins).map(([userId, devices]) => [
        userId,
        new Set(Object.values(devices).map((device) => device.signKey)),
      ]),
    );
    // Whoever holds this phone may have written on another device of theirs, too.
    known.set(this.me.id, new Set([signKey, ...(known.get(this.me.id) ?? [])]));
    return commentAuthorCheck({
      boundUserId: () => null,
      peek: () => null,
      pinnedSignKeys: known,
      recordBytes,
      verifySignature,
    });
  }

  /** Keeps a signed comment with the copy. Fails with "no copy", "view-only" or "empty". */
  async comment(shareId: string, page: string, input: NewComment): Promise<LocalCommentRecord> {
    const copy = await readFacts(this.me.id, shareId);
    if (!copy) throw new Error('no copy');
    if (copy.myRole === 'view') throw new Error('view-only');
    const body = input.body.replaceAll('\0', '').trim().slice(0, BODY_MAX);
    if (!body) throw new Error('empty');
    const now = this.now();
    const time = new Date(now).toISOString();
    const anchorElementId = input.anchorElementId || null;
    const record: LocalCommentRecord = {
      id: crypto.randomUUID(),
      parentCommentId: input.parentCommentId || null,
      anchorElementId,
      anchorElementIds: anchorElementId ? [anchorElementId] : null,
      anchorMode: 'CONTAINER',
      anchorText: input.anchorText?.slice(0, ANCHOR_TEXT_MAX) || null,
      anchorLabel: input.anchorLabel?.slice(0, ANCHOR_LABEL_MAX) || null,
      anchorSummary: null,
      anchorContext: null,
      body,
      resolved: false,
      resolvedAt: null,
      resolvedBy: null,
      isDetached: false,
      author: { id: this.me.id, name: this.me.name },
      reactions: [],
      createdAt: time,
      updatedAt: time,
      rev: now,
    };
    const { signKey, sign } = await this.keys();
    record.sig = { by: signKey, sig: bytesToB64(await sign(recordBytes(record))) };
    await changeCopy(this.me.id, shareId, (kept) => {
      const set = Object.hasOwn(kept.mine, page) ? kept.mine[page]! : emptySet(page);
      const comments = { ...set.comments, [record.id]: record };
      return { ...kept, mine: { ...kept.mine, [page]: { ...set, comments } }, updatedAt: time };
    });
    return record;
  }

  now(): number {
    return Date.now();
  }
}

/** A main page first, the others by name. */
function pagesOf({ files }: PackageManifest): string[] {
  const isMain = (path: string) => Number(isMainPageName(leafOf(path)));
  return files
    .map(({ path }) => path)
    .filter(isHtmlName)
    .sort((one, other) => isMain(other) - isMain(one) || one.localeCompare(other));
}

/** The phone's storage may be full or closed to the page. */
function quietly<T>(use: () => T): T | undefined {
  try {
    return use();
  } catch {
    return undefined;
  }
}
