// Sends files that the person has chosen on this browser or phone, where no computer of theirs has offered any. They are
// sealed here, for the asker's devices, and leave in parts while the rest is still being read.
import type { DeviceKey } from '#shared/crypto/device-key.ts';
import { type SealTarget, sealForDevicesFromKey } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { MAX_BUNDLE_ENTRIES } from '#shared/crypto/stream/format.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { SendFailure } from '#shared/teammate/records/asks.ts';
import type { TransferProgress } from '#shared/teammate/records/host-event.ts';
import { untilAnswered } from '#shared/teammate/transfer/patience.ts';
import { type StreamEntry, sealedStream } from '#shared/teammate/transfer/sealed-stream.ts';
import { SendError } from '#shared/teammate/transfer/send-error.ts';
import { streamHeader } from '#shared/teammate/transfer/stream-header.ts';
import { type FetchRaw, uploadParts } from '#shared/teammate/transfer/upload-parts.ts';
import { createLogger } from '../../../core/log/logger.ts';

export interface ChosenFiles {
  askId: string;
  targetId: string;
  files: readonly File[];
  /** The asker's devices whose keys are trusted. */
  to: readonly SealTarget[];
}

export interface SendingDevice {
  ask: AskTeammate;
  fetchRaw: FetchRaw;
  device: { id: string; key: DeviceKey };
  onProgress: (progress: TransferProgress) => void;
}

const PIECE_BYTES = 1024 * 1024;
const log = createLogger('teammate');

/**
 * Ends when everything is at the service. Fails with a `SendError`: "STOPPED" when somebody has ended it. The ask is open
 * again after any other failure, and both people are told.
 */
export async function sendChosenFiles(chosen: ChosenFiles, line: SendingDevice): Promise<void> {
  const { askId, targetId, files, to } = chosen;
  const { ask, device } = line;
  if (!files.length) return;
  if (files.length > MAX_BUNDLE_ENTRIES) throw refused('over-limit');
  if (files.some(({ size }) => size > TEAMMATE_LIMITS.maxStreamFileBytes)) throw refused('too-large');

  const key = newFileKey();
  const keys = await sealForDevicesFromKey(device.key, to, key);
  if (!Object.keys(keys).length) throw refused('unreachable');
  const typed = files.map(({ name, type }) => ({ name, type: type || 'application/octet-stream' }));
  const stream = sealedStream(key, streamHeader(typed, { askId, targetId }), files.map(entryOf));
  const { sizeBytes, parts } = stream;
  const deliveryId = crypto.randomUUID();
  const announced = { deviceId: device.id, deliveryId, sizeBytes, parts, keys };
  const target = { target: targetId };
  await untilAnswered(() => ask('POST /teammate/targets/:target/deliveries', target, { body: announced }));

  const fail = (reason: SendFailure, keepalive = false) => {
    const body = new TextEncoder().encode(JSON.stringify({ deviceId: device.id, reason }));
    const headers = { 'Content-Type': 'application/json' };
    const path = `/teammate/targets/${encodeURIComponent(targetId)}/failed`;
    return line.fetchRaw(path, { method: 'POST', headers, body, keepalive }).catch(() => {});
  };
  // Chosen files can't be read again by a page that has been closed.
  const leave = () => void fail('unreachable', true);
  addEventListener('pagehide', leave);
  try {
    const upload = { targetId, deliveryId, deviceId: device.id, bytesTotal: sizeBytes, parts: stream.read() };
    const peak = await uploadParts(upload, { ...line, log });
    const own = { body: { deviceId: device.id } };
    await untilAnswered(() => ask('POST /teammate/deliveries/:delivery/seal', { delivery: deliveryId }, own));
    log.info('[teammate-choose] sent', { delivery: deliveryId.slice(0, 8), files: files.length, parts, peak });
  } catch (error) {
    const code = errCode(error);
    log.warn('[teammate-choose] not sent', { delivery: deliveryId.slice(0, 8), code });
    if (code !== 'STOPPED')
      await fail(error instanceof SendError && error.code ? (error.code as SendFailure) : 'unreachable');
    throw error;
  } finally {
    removeEventListener('pagehide', leave);
    key.fill(0);
  }
}

function refused(code: SendFailure): SendError {
  return new SendError(`[teammate-choose] ${code}`, { code });
}

function entryOf(file: File): StreamEntry {
  return {
    sizeBytes: file.size,
    async *pieces() {
      try {
        for (let at = 0; at < file.size; at += PIECE_BYTES) {
          yield new Uint8Array(await file.slice(at, at + PIECE_BYTES).arrayBuffer());
        }
      } catch (error) {
        // Browsers read a chosen file only as long as it is what it was.
        throw refused((error as DOMException).name === 'NotFoundError' ? 'gone' : 'changed');
      }
    },
  };
}
