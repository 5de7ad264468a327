// The names of the folders that a person may be asked for. Each device seals its list for the devices of every reader, so
// the service sees neither the names nor how many there are: all sealed lists are equally long.

import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import type { DeviceKey } from '#shared/crypto/device-key.ts';
import {
  type DeviceSeals,
  openWithKey,
  type SealTarget,
  sealForDevicesFromKey,
} from '#shared/crypto/envelope.ts';
import {
  naclSecretbox,
  SECRETBOX_KEY_BYTES,
  SECRETBOX_NONCE_BYTES,
  SECRETBOX_TAG_BYTES,
} from '#shared/crypto/secretbox.ts';

export const ASKABLE_SEALED_PLAIN_BYTES = 16_384;
export const ASKABLE_SEALED_CT_B64 = 4 * Math.ceil((ASKABLE_SEALED_PLAIN_BYTES + SECRETBOX_TAG_BYTES) / 3);
export const ASKABLE_SEALED_MAX_NAMES = 200;
const MAX_NAME = 80;
const SPACE = 0x20;

/** A list as the service keeps it. */
export interface SealedAskableList {
  from: string;
  nonce: string;
  ct: string;
  /** The list's key for each device that may read it. */
  keys: DeviceSeals;
}

export interface AskableList {
  /** Without names, the folders are unknown instead of none. */
  team: boolean;
  names: string[];
  /** Later lists have larger values. */
  at: number;
}

export interface OpenAskableOptions {
  key: DeviceKey;
  deviceId: string;
  /** The pinned key of the sending device, where it belongs to the person from whom the list comes. */
  senderPublicKey: string | null | undefined;
  workspaceId: string;
  /** The person who reads. */
  forUserId: string;
  fromDeviceId: string;
}

/** The list, or nothing where the entry isn't meant for this reader, or isn't what it says. */
export async function openAskableList(
  entry: unknown,
  { key, deviceId, senderPublicKey, workspaceId, forUserId, fromDeviceId }: OpenAskableOptions,
): Promise<AskableList | undefined> {
  const { nonce, ct, keys } = Object(entry) as Partial<Record<keyof SealedAskableList, unknown>>;
  if (typeof nonce !== 'string' || typeof ct !== 'string' || typeof keys !== 'object' || !keys)
    return undefined;
  if (!senderPublicKey || ct.length !== ASKABLE_SEALED_CT_B64) return undefined;
  const seal = [deviceId, deviceId.toLowerCase()].find((id) => Object.hasOwn(keys, id));
  if (seal === undefined) return undefined;
  const listKey = await openWithKey((keys as DeviceSeals)[seal], key, senderPublicKey);
  if (!listKey) return undefined;
  try {
    const nonceBytes = b64ToBytes(nonce);
    const bytes = b64ToBytes(ct);
    if (listKey.length !== SECRETBOX_KEY_BYTES || nonceBytes?.length !== SECRETBOX_NONCE_BYTES || !bytes) {
      return undefined;
    }
    const plain = naclSecretbox.open(bytes, nonceBytes, listKey);
    if (plain?.length !== ASKABLE_SEALED_PLAIN_BYTES) return undefined;
    return readList(JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(plain)), {
      ws: workspaceId,
      for: forUserId,
      from: fromDeviceId,
    });
  } catch {
    return undefined;
  } finally {
    listKey.fill(0);
  }
}

function readList(value: unknown, expected: Record<'ws' | 'for' | 'from', string>): AskableList | undefined {
  const list = Object(value) as Record<string, unknown>;
  const { v, team, names, at } = list;
  const isMeant = Object.entries(expected).every(([field, id]) => {
    const said = list[field];
    return typeof said === 'string' && said.toLowerCase() === id.toLowerCase();
  });
  if (v !== 1 || !isMeant || typeof team !== 'boolean' || !Array.isArray(names)) return undefined;
  if (typeof at !== 'number' || !Number.isFinite(at)) return undefined;
  const cleaned = cleanNames(names);
  return { team: team || cleaned.length > 0, names: cleaned, at };
}

/** They turn the text around them, or can't be seen. */
const HIDDEN = /[\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff\p{Cs}]/gu;

/** A folder's name in one line, without hidden characters; empty for what is no name. */
export function cleanAskableName(name: unknown): string {
  if (typeof name !== 'string') return '';
  const line = name
    .normalize('NFC')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .replace(HIDDEN, '')
    .trim();
  return [...line].slice(0, MAX_NAME).join('').trim();
}

function cleanNames(names: readonly unknown[]): string[] {
  return [...new Set(names.map(cleanAskableName).filter(Boolean))].slice(0, ASKABLE_SEALED_MAX_NAMES);
}

/** Seals this device's list for the devices of one person. Names that don't fit are left out. */
export async function sealAskableList(
  list: AskableList & { workspaceId: string; forUserId: string },
  { key, deviceId }: { key: DeviceKey; deviceId: string },
  readers: readonly SealTarget[],
): Promise<SealedAskableList> {
  const listKey = crypto.getRandomValues(new Uint8Array(SECRETBOX_KEY_BYTES));
  const plain = plainList(list, deviceId);
  try {
    const nonce = crypto.getRandomValues(new Uint8Array(SECRETBOX_NONCE_BYTES));
    const ct = naclSecretbox.seal(plain, nonce, listKey);
    const keys = await sealForDevicesFromKey(key, readers, listKey);
    return { from: deviceId, nonce: bytesToB64(nonce), ct: bytesToB64(ct), keys };
  } finally {
    listKey.fill(0);
    plain.fill(0);
  }
}

function plainList(
  { workspaceId, forUserId, team, names, at }: AskableList & { workspaceId: string; forUserId: string },
  deviceId: string,
): Uint8Array {
  const encoder = new TextEncoder();
  const text = (kept: readonly string[]): Uint8Array =>
    encoder.encode(
      JSON.stringify({ v: 1, ws: workspaceId, for: forUserId, from: deviceId, team, names: kept, at }),
    );
  let room = ASKABLE_SEALED_PLAIN_BYTES - text([]).length;
  const kept = cleanNames(names).filter((name) => {
    const size = encoder.encode(JSON.stringify(name)).length + 1;
    if (size > room) return false;
    room -= size;
    return true;
  });
  const plain = new Uint8Array(ASKABLE_SEALED_PLAIN_BYTES).fill(SPACE);
  plain.set(text(kept));
  return plain;
}

/**
 * The names of all devices of a person in one list; nothing where they aren't known. A list that didn't open is
 * undefined.
 */
export function mergeAskable(lists: readonly (AskableList | null | undefined)[]): string[] | undefined {
  const opened = lists.filter((list) => list !== null && list !== undefined);
  if (opened.length === 0) return undefined;
  const names = [...new Set(opened.flatMap((list) => list.names))].sort((a, b) => a.localeCompare(b));
  if (names.length > 0) return names;
  return opened.length < lists.length || opened.some(({ team }) => team) ? undefined : [];
}
