// Files that the phone's program hands to the page, and one that the page hands back to be shown.

import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { NativeCallError } from '../../../core/phone/bridge.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { nativeBridge, type PhoneBridge, type PhoneFile } from './capabilities.ts';
import { handleIn } from './person-handle.ts';
import { briefly, callCode, log, orElse } from './phone-log.ts';

const MOST_PICKED = 5;
const PHOTO_HOURS = 24;
const OTHER_HOURS = 72;
export const PREVIEW_MAX_BYTES = 40 * 1024 * 1024;
const ANY_TYPE = 'application/octet-stream';

export interface OutboxItem {
  /** For whom it was shared to the app, by their handle. */
  p: string | null;
  files: File[];
}

/** What lies at hand: the newest photos, or files of another kind. */
export async function pickRecent(kind: string, bridge: PhoneBridge = nativeBridge): Promise<File[]> {
  if (!bridge.has('files.pickRecent')) return [];
  try {
    const sinceHours = kind === 'photo' ? PHOTO_HOURS : OTHER_HOURS;
    const answer = await bridge.call('files.pickRecent', { kind, sinceHours, max: MOST_PICKED });
    return filesIn(answer?.files).slice(0, MOST_PICKED);
  } catch (error) {
    const isClosed = error instanceof NativeCallError && error.code === 'cancelled';
    if (!isClosed) log.warn('pick failed', { kind, code: callCode(error) });
    return [];
  }
}

/** What other apps have shared to this one. The phone's program has forgotten it afterwards. */
export async function takeOutbox(bridge: PhoneBridge = nativeBridge): Promise<OutboxItem[]> {
  if (!bridge.has('outbox.take')) return [];
  return orElse([], 'outbox failed', async () => {
    const items = (await bridge.call('outbox.take', null))?.items;
    return (Array.isArray(items) ? items : []).map((item) => ({
      p: handleIn(Object(item).p),
      files: filesIn(Object(item).files),
    }));
  });
}

/** True when the phone shows it. */
export async function previewFile(
  file: Blob,
  name: string,
  bridge: PhoneBridge = nativeBridge,
): Promise<boolean> {
  if (!bridge.has('files.preview') || file.size > PREVIEW_MAX_BYTES) return false;
  const show = async (): Promise<boolean> => {
    const dataBase64 = bytesToB64(new Uint8Array(await file.arrayBuffer()));
    await bridge.call('files.preview', { name, mime: file.type || ANY_TYPE, dataBase64 });
    return true;
  };
  return orElse(false, 'preview failed', show, { bytes: file.size });
}

/**
 * From now on the phone shows the files that the host opens, where it can; otherwise the host does. The function that it
 * answers puts the host's own way back.
 */
export function attachNativePreview(
  host: Pick<TeammateHost, 'open'>,
  bridge: PhoneBridge = nativeBridge,
  fetchBytes: (url: string) => Promise<Blob> = async (url) => (await fetch(url)).blob(),
): () => void {
  const own = host.open;
  if (!own || !bridge.has('files.preview')) return () => {};
  const open = async (file: ReceivedFile): Promise<void> => {
    const blob = file.canOpen ? await bytesOf(file, fetchBytes) : null;
    if (!blob || !(await previewFile(blob, file.name, bridge))) await own.call(host, file);
  };
  host.open = open;
  return () => {
    if (host.open === open) host.open = own;
  };
}

async function bytesOf(
  { bytes, url, type }: ReceivedFile,
  fetchBytes: (url: string) => Promise<Blob>,
): Promise<Blob | null> {
  try {
    if (bytes) return new Blob([await bytes()], { type: type || ANY_TYPE });
    return url ? await fetchBytes(url) : null;
  } catch (error) {
    log.warn('preview read failed', { message: briefly(error, 40) });
    return null;
  }
}

/** One that can't be read is left out. */
export function filesIn(records: unknown): File[] {
  return (Array.isArray(records) ? records : []).flatMap((record) => toFile(record) ?? []);
}

export function toFile(record: Partial<PhoneFile> | null): File | null {
  const { name, mime, dataBase64 } = Object(record) as Partial<PhoneFile>;
  const bytes = b64ToBytes(dataBase64);
  if (!bytes) return null;
  return new File([bytes as Uint8Array<ArrayBuffer>], name || 'File', { type: mime || ANY_TYPE });
}
