// Receives what was sent for an ask, in a browser or on a phone: the file key is opened only when the asked person's own
// device has sealed it, and the files only when the stream belongs to this ask.
import type { DeviceKey } from '#shared/crypto/device-key.ts';
import { openWithKey } from '#shared/crypto/envelope.ts';
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import { isAnswerOf, parseAnswer } from '#shared/teammate/sealed/answer.ts';
import { networkWindow } from '#shared/teammate/transfer/patience.ts';
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import { pause } from '../../core/pause.ts';
import { IN_MEMORY_MAX } from '../../private-share/decrypt/temp-store.ts';
import { paintFrames } from '../companion/arrivals/paint-frames.ts';
import { storageRoom } from '../hosts/config.ts';
import type { ReceiveOptions } from '../hosts/teammate-host.ts';
import { AUTO_OPEN_BYTES } from '../model/arrived-files.ts';
import { arrivalHeader } from './arrival.ts';
import { opensInBrowser } from './blob-types.ts';
import { httpPartFetcher, type PartFetcher } from './part-fetcher.ts';
import { mapCode, ReceiveStreamError, type ShownReceiveCode } from './receive-error.ts';
import { type ReceivedEntry, receiveStream } from './receive-stream.ts';
import { removeLeftTemporaries } from './temporaries.ts';
import type { DecryptWorker } from './warm-worker.ts';

export interface ReceivingDevice {
  ask: AskTeammate;
  fetchRaw: FetchRaw;
  device: { id: string; key: DeviceKey };
  /** The key with which that device of the asked person was first seen; null for one that isn't trusted. */
  sealerKey: (userId: string, deviceId: string) => Promise<string | null>;
  /** In place of the page's own. */
  takeWorker?: () => Promise<DecryptWorker>;
}

/** The service names the sender, too, but could pass anybody's file off as the answer. */
export interface AwaitedDelivery {
  deliveryId: string;
  askId: string;
  targetId: string;
  /** Who was asked, as the person sees it. */
  ownerId: string;
}

export interface Received {
  file: ReceivedFile;
  /** Ends its addresses, and removes what lies in temporary files. */
  release(): Promise<void>;
}

/**
 * "OTHER_DEVICE": it was sealed before this device was there. "KEY_CHANGED": by nobody who is known to be the asked person.
 * "too-big": the browser has no room for it.
 */
export class ReceiveError extends Error {
  override name = 'ReceiveError';
  readonly code: ShownReceiveCode | 'OTHER_DEVICE' | 'KEY_CHANGED' | 'too-big';

  constructor(code: ReceiveError['code'], cause?: unknown) {
    super(`[teammate-receive] ${code}`, { cause });
    this.code = code;
  }
}

export interface DeliveryOptions extends Pick<ReceiveOptions, 'onHeader' | 'onPaint'> {
  signal?: AbortSignal;
}

const RETRY_MS = 2000;

/** Fails with a `ReceiveError`, or with the service's refusal. */
export async function receiveDelivery(
  awaited: AwaitedDelivery,
  { ask, fetchRaw, device, sealerKey, takeWorker }: ReceivingDevice,
  { onHeader, onPaint, signal }: DeliveryOptions = {},
): Promise<Received> {
  const cleared = removeLeftTemporaries();
  const { deliveryId } = awaited;
  const state = await ask(
    'GET /teammate/deliveries/:delivery/parts',
    { delivery: deliveryId },
    { query: { deviceId: device.id } },
  );
  const isAwaited = (['askId', 'targetId', 'ownerId'] as const).every((name) => state[name] === awaited[name]);
  if (!isAwaited) throw new ReceiveError('KEY_CHANGED');
  const { sizeBytes: total } = state;
  if (total > IN_MEMORY_MAX) {
    await cleared;
    if (((await storageRoom()) ?? total) < total) throw new ReceiveError('too-big');
  }
  const key = await fileKeyOf(state, device, sealerKey);
  const path = `/teammate/deliveries/${encodeURIComponent(deliveryId)}/parts/`;
  const fetchPart = httpPartFetcher({
    url: (part) => `${path}${part}?deviceId=${encodeURIComponent(device.id)}`,
    sealed: state.sealed,
    fetchImpl: (address, request) => fetchRaw(String(address), { signal: request?.signal ?? undefined }),
  });
  // Of a large file, each byte would pass through the page as well.
  const painter = onPaint && total <= AUTO_OPEN_BYTES ? paintFrames({ total, onPaint }) : null;
  try {
    const { entries, result, release, timings } = await receiveStream({
      fetchPart: throughOutages(fetchPart),
      parts: state.parts,
      key,
      signal,
      takeWorker,
      ...(painter && { onFrame: painter.onFrame }),
      onHeader(header) {
        const { askId, targetId } = 'file' in header ? header.file : header;
        if (askId !== state.askId || targetId !== state.targetId) return 'abort';
        const told = arrivalHeader(header);
        painter?.onHeader(told);
        onHeader?.(told);
        return undefined;
      },
    });
    if (result.manifest.kind === 'answer') return await answered(entries[0]!, deliveryId, state);
    const isOption = 'of' in result.header && Number(result.header.of) > 1;
    const { firstFrameMs, totalMs } = timings;
    const about = {
      deliveryId,
      askId: state.askId,
      timings: { firstFrameMs, totalMs },
      ...(isOption && { isOption }),
    };
    const files = entries.map((entry) => receivedFile(entry, about));
    const [first] = files;
    const sizeBytes = files.reduce((sum, file) => sum + file.sizeBytes, 0);
    return {
      file:
        files.length === 1
          ? first!
          : { ...first!, sizeBytes, entries: files.map((file, index) => ({ ...file, index })) },
      async release() {
        for (const { url } of files) if (url) URL.revokeObjectURL(url);
        await release();
      },
    };
  } catch (error) {
    throw error instanceof ReceiveStreamError ? new ReceiveError(mapCode(error.code), error) : error;
  } finally {
    painter?.end();
  }
}

async function fileKeyOf(
  { keys, ownerId, fromDeviceId }: DeliveryState,
  device: ReceivingDevice['device'],
  sealerKey: ReceivingDevice['sealerKey'],
): Promise<Uint8Array> {
  if (!Object.hasOwn(keys, device.id)) throw new ReceiveError('OTHER_DEVICE');
  const sealer = await sealerKey(ownerId, fromDeviceId);
  if (!sealer) throw new ReceiveError('KEY_CHANGED');
  const key = await openWithKey(keys[device.id], device.key, sealer);
  if (key?.length === 32) return key;
  key?.fill(0);
  throw new ReceiveError('KEY_CHANGED');
}

/** A large file doesn't begin anew because the network was away for a minute. */
function throughOutages(fetchPart: PartFetcher): PartFetcher {
  return async (part, signal) => {
    let isAwayTooLong: (() => boolean) | null = null;
    for (;;) {
      try {
        return await fetchPart(part, signal);
      } catch (error) {
        const isOutage = error instanceof ReceiveStreamError && error.mayPass;
        isAwayTooLong ??= networkWindow();
        if (!isOutage || isAwayTooLong()) throw error;
        await pause(RETRY_MS);
      }
    }
  };
}

function receivedFile(
  entry: ReceivedEntry,
  about: Pick<ReceivedFile, 'deliveryId' | 'askId' | 'isOption' | 'timings'>,
): ReceivedFile {
  const { blob, name, type, role } = entry;
  return {
    ...about,
    name,
    type,
    sizeBytes: blob.size,
    savedPath: null,
    receivedAt: new Date().toISOString(),
    url: URL.createObjectURL(blob),
    canOpen: opensInBrowser(type),
    role,
    bytes: async () => new Uint8Array(await blob.arrayBuffer()),
  };
}

/** A value was sent, and no file. */
async function answered(
  { blob, release }: ReceivedEntry,
  deliveryId: string,
  state: DeliveryState,
): Promise<Received> {
  const answer = parseAnswer(new Uint8Array(await blob.arrayBuffer()));
  await release();
  if (!answer || !isAnswerOf(answer, state)) throw new ReceiveError('corrupt');
  const facts = {
    name: '',
    type: 'application/json',
    sizeBytes: 0,
    savedPath: null,
    url: null,
    canOpen: false,
  };
  return {
    file: { deliveryId, askId: state.askId, ...facts, receivedAt: new Date().toISOString(), answer },
    release: async () => {},
  };
}
