// What the person has sent in answer to asks, as far as this device knows: enough to show it again, and to open the file
// later. It never holds a file, and forgets after a while. Two windows of one person don't hear each other: the last one that
// writes wins.

import { isPickRef } from '#shared/teammate/clean/values.ts';
import type { SentItem } from '#shared/teammate/records/sent-item.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { deviceStorage } from '../host/device-storage.ts';
import { SENT_LEDGER_PREFIX } from '../session/kept-of-person.ts';

export interface SentRecord {
  targetId: string;
  /** The first file's; empty where only a value went. */
  name: string;
  /** In milliseconds. */
  at: number;
  /** The words for the value that went. */
  number?: string;
  kind?: string;
  sizeBytes?: number;
  folder?: string;
  modifiedAt?: string;
  /** By which the file can be opened; empty in a record that takes it away. */
  ref?: string;
  /** The computer that has it. */
  agentDeviceId?: string;
  /** How many other files went with it. */
  more?: number;
  /** It lay in a folder that is away at times. */
  away?: boolean;
}

export interface SentLedger {
  /** Null when there is none, or it is too old. */
  get(targetId: string): SentRecord | null;
  /** What the new record doesn't say stays. */
  put(record: SentRecord): void;
  putMany(records: readonly SentRecord[]): void;
  clear(): void;
  /** Counts up with every change. */
  version(): number;
  subscribe(hear: () => void): () => void;
}

export interface SentLedgerOptions {
  now?(): number;
  onError?(stage: 'read' | 'write' | 'notify' | 'clear', error: unknown): void;
}

export const SENT_LEDGER_TTL_MS = 30 * 24 * 3600_000;
export const SENT_LEDGER_MAX = 500;

type Place = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

export function ledgerKey(personKey: string): string {
  return `${SENT_LEDGER_PREFIX}1:${personKey}`;
}

/** Without a place to keep it, it lasts as long as the page. */
export function createSentLedger(
  place: Place | null | undefined,
  personKey: string,
  { now = Date.now, onError = () => {} }: SentLedgerOptions = {},
): SentLedger {
  const key = ledgerKey(personKey);
  const records = new Map<string, SentRecord>();
  const hearers = new Set<() => void>();
  let version = 0;
  guard('read', () => {
    const kept = place?.getItem(key);
    for (const record of kept ? cleanRecords(JSON.parse(kept), now()) : [])
      records.set(record.targetId, record);
  });

  function guard(stage: Parameters<typeof onError>[0], act: () => void): void {
    try {
      act();
    } catch (error) {
      onError(stage, error);
    }
  }

  function merge(record: SentRecord): void {
    const merged = { ...records.get(record.targetId), ...present(record) } as SentRecord;
    if (!isHandle(merged.ref)) delete merged.ref;
    records.delete(record.targetId);
    records.set(record.targetId, merged);
    if (records.size > SENT_LEDGER_MAX) records.delete(records.keys().next().value!);
  }

  function changed(): void {
    version += 1;
    for (const hear of [...hearers]) guard('notify', hear);
  }

  function putMany(given: readonly SentRecord[]): void {
    if (!given.length) return;
    for (const record of given) merge(record);
    guard('write', () => place?.setItem(key, JSON.stringify([...records.values()])));
    changed();
  }

  return {
    get(targetId) {
      const record = records.get(targetId);
      if (!record) return null;
      if (isFresh(record, now())) return record;
      records.delete(targetId);
      return null;
    },
    put: (record) => putMany([record]),
    putMany,
    clear() {
      records.clear();
      guard('clear', () => place?.removeItem(key));
      changed();
    },
    version: () => version,
    subscribe(hear) {
      hearers.add(hear);
      return () => void hearers.delete(hear);
    },
  };
}

/** What was kept, as far as it can be read: the oldest first. */
export function cleanRecords(kept: unknown, now: number): SentRecord[] {
  if (!Array.isArray(kept)) return [];
  return kept
    .flatMap((one) => cleanRecord(Object(one)) ?? [])
    .filter((record) => isFresh(record, now))
    .sort((a, b) => a.at - b.at)
    .slice(-SENT_LEDGER_MAX);
}

/** Those that add something to what is known: `known` gives the record of a target. */
export function recordsFromAgent(
  sent: unknown,
  known: (targetId: string) => SentRecord | null | undefined,
  now = Date.now(),
): SentRecord[] {
  if (!Array.isArray(sent)) return [];
  return sent.flatMap((one) => recordFromAgent(Object(one), known, now) ?? []);
}

/** Of everybody who has used this device. */
export function forgetSentLedgers(place: Storage | null = deviceStorage()): void {
  try {
    if (!place) return;
    const names = Array.from({ length: place.length }, (_, at) => place.key(at));
    for (const name of names) if (name?.startsWith(SENT_LEDGER_PREFIX)) place.removeItem(name);
  } catch {
    // A browser that keeps nothing has kept none.
  }
}

/** By which a computer opens one of its files: its own name for it, alone or after the computer's id. */
export function isHandle(value: unknown): value is string {
  return isPickRef(value);
}

function recordFromAgent(
  item: Partial<Record<keyof SentItem, unknown>>,
  known: (targetId: string) => SentRecord | null | undefined,
  now: number,
): SentRecord | null {
  const { targetId } = item;
  const names = (Array.isArray(item.names) ? item.names : []).filter(isFilled);
  if (!isFilled(targetId) || !names.length) return null;
  const ref = names.length === 1 && isHandle(item.ref) ? cutWhole(item.ref, LENGTHS.ref) : undefined;
  const away = typeof item.away === 'boolean' ? item.away : undefined;
  const former = known(targetId);
  if (former) {
    const { name, at, agentDeviceId, more } = former;
    const isOurs = !agentDeviceId;
    const isGone = !ref && names.length === 1 && former.ref && !more;
    const added = present({
      ref: !isOurs ? undefined : ref && ref !== former.ref ? ref : isGone ? '' : undefined,
      away: former.away === undefined ? away : undefined,
    });
    return Object.keys(added).length ? { targetId, name, at, ...added } : null;
  }
  const at = typeof item.at === 'string' ? Date.parse(item.at) : Number.NaN;
  return {
    targetId,
    name: cutWhole(names[0]!, LENGTHS.name),
    at: Number.isNaN(at) ? now : at,
    ...present({
      more: names.length > 1 ? names.length - 1 : undefined,
      sizeBytes: isSize(item.bytes) ? item.bytes : undefined,
      ref,
      modifiedAt: textOf(item.modifiedAt, LENGTHS.modifiedAt),
      away,
    }),
  };
}

const LENGTHS = {
  name: 512,
  number: 120,
  kind: 40,
  folder: 512,
  modifiedAt: 40,
  ref: 2000,
  agentDeviceId: 80,
};

function cleanRecord(given: Partial<Record<keyof SentRecord, unknown>>): SentRecord | null {
  const { targetId, name, at, sizeBytes, ref, more, away } = given;
  if (!isFilled(targetId) || typeof name !== 'string' || !Number.isFinite(at)) return null;
  return {
    targetId,
    name: cutWhole(name, LENGTHS.name),
    at: at as number,
    ...present({
      number: textOf(given.number, LENGTHS.number),
      kind: textOf(given.kind, LENGTHS.kind),
      folder: textOf(given.folder, LENGTHS.folder),
      modifiedAt: textOf(given.modifiedAt, LENGTHS.modifiedAt),
      agentDeviceId: textOf(given.agentDeviceId, LENGTHS.agentDeviceId),
      sizeBytes: isSize(sizeBytes) ? sizeBytes : undefined,
      ref: isHandle(ref) ? cutWhole(ref, LENGTHS.ref) : undefined,
      more: Number.isInteger(more) && Number(more) >= 1 && Number(more) <= 999 ? Number(more) : undefined,
      away: typeof away === 'boolean' ? away : undefined,
    }),
  };
}

function isFresh({ at }: SentRecord, now: number): boolean {
  return now - at <= SENT_LEDGER_TTL_MS;
}

function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

function isSize(value: unknown): value is number {
  return Number.isFinite(value) && Number(value) >= 0;
}

function textOf(value: unknown, most: number): string | undefined {
  return typeof value === 'string' ? cutWhole(value, most) : undefined;
}

/** Without the fields that say nothing. */
function present<Fields extends object>(fields: Fields): Partial<Fields> {
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined),
  ) as Partial<Fields>;
}
