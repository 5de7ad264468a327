// Opens what has arrived, each delivery once. Small files are opened by themselves, and so is what lies on this computer
// already; other large ones when somebody wants them.
import { errCode } from '#shared/crypto/err-code.ts';
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../core/log/logger.ts';
import { type FileSlot, type ModelCore, without } from './model-state.ts';

/** Of the sealed stream. */
export const AUTO_OPEN_BYTES = 20 * 1024 * 1024;
const AT_ONCE = 2;
/** So many of a set are in sight. */
const IN_SIGHT = 6;

interface Coming {
  ask: TeammateAsk;
  targetId: string;
  deliveryId: string;
  /** All of it is there; until then its sender may still stop it. */
  isWhole: boolean;
}

export function arrivedFiles({ host, store, patch }: ModelCore) {
  const opening = new Map<string, Promise<ReceivedFile>>();
  let queue: Coming[] = [];
  let running = 0;

  const setSlot = (deliveryId: string, slot: FileSlot) =>
    patch(({ files }) => ({ files: { ...files, [deliveryId]: slot } }));

  function open(coming: Coming): Promise<ReceivedFile> {
    const { deliveryId } = coming;
    const earlier = opening.get(deliveryId);
    if (earlier) return earlier;
    const now = receive(coming).finally(() => opening.delete(deliveryId));
    opening.set(deliveryId, now);
    return now;
  }

  async function receive({ ask, targetId, deliveryId, isWhole }: Coming): Promise<ReceivedFile> {
    setSlot(deliveryId, { state: 'receiving' });
    try {
      const file = await host.receive(ask, targetId, {
        deliveryId,
        onHeader: (header) => setSlot(deliveryId, { state: 'receiving', header }),
      });
      setSlot(deliveryId, { state: 'ready', file });
      return file;
    } catch (error) {
      const { code } = Object(error) as { code?: unknown };
      log.warn('[teammate-receive] not opened', { delivery: deliveryId.slice(0, 8), code: errCode(error) });
      if (isWhole) setSlot(deliveryId, { state: 'error', reason: reasonOf(code) });
      else patch(({ files }) => ({ files: without(files, deliveryId) }));
      throw error;
    }
  }

  function next(): void {
    while (running < AT_ONCE && queue.length > 0) {
      const coming = queue.shift()!;
      if (isTaken(coming.deliveryId)) continue;
      running++;
      open(coming)
        .catch(() => {})
        .finally(() => {
          running--;
          next();
        });
    }
  }

  const isTaken = (deliveryId: string) => Object.hasOwn(store.get().files, deliveryId);

  /** The computer's own program may have taken it in. */
  async function openIfHere(coming: Coming): Promise<void> {
    const isHere = await host.isHere?.(coming.deliveryId).catch(() => false);
    if (isHere && !isTaken(coming.deliveryId)) await open(coming).catch(() => {});
  }

  return {
    /** The computer couldn't put it on its disk. */
    noRoomFor(deliveryId: string): void {
      if (store.get().files[deliveryId]?.state !== 'ready')
        setSlot(deliveryId, { state: 'error', reason: NO_ROOM_HERE });
    },

    /** Something of this ask is on the disk now: what had no room before can be had. */
    landed(askId: string): void {
      const ask = store.get().sent.find(({ id }) => id === askId);
      for (const coming of ask?.targets.flatMap((target) => comingOf(ask, target)) ?? []) {
        const { deliveryId } = coming;
        const slot = store.get().files[deliveryId];
        if (slot?.state === 'error' && slot.reason === NO_ROOM_HERE)
          patch(({ files }) => ({ files: without(files, deliveryId) }));
        if (!isTaken(deliveryId)) void openIfHere(coming);
      }
    },

    /** The newest first. */
    openArrived(sent: readonly TeammateAsk[]): void {
      const all = inOrder(sent).flatMap((ask) => ask.targets.flatMap((target) => comingOf(ask, target)));
      const waiting = all.filter(({ deliveryId }) => !isTaken(deliveryId));
      queue = waiting.filter(({ sizeBytes }) => sizeBytes <= AUTO_OPEN_BYTES);
      next();
      for (const coming of waiting) if (coming.sizeBytes > AUTO_OPEN_BYTES) void openIfHere(coming);
    },

    /** Null when it can't be opened. Of an answer in several deliveries, `wanted` names one. */
    async openFile(ask: TeammateAsk, targetId: string, wanted?: string): Promise<ReceivedFile | null> {
      const now = store.get().sent.find(({ id }) => id === ask.id) ?? ask;
      const target = now.targets.find(({ id }) => id === targetId);
      const all = target ? comingOf(now, target) : [];
      const coming = wanted ? all.find(({ deliveryId }) => deliveryId === wanted) : all[0];
      if (!coming) return null;
      const slot = store.get().files[coming.deliveryId];
      if (slot?.state === 'ready') return slot.file;
      return open(coming).catch(() => null);
    },

    dispose(): void {
      queue = [];
    },
  };
}

/** What stands further down in a set waits for everything else. */
function inOrder(sent: readonly TeammateAsk[]): TeammateAsk[] {
  const sets = Map.groupBy(sent, ({ batchId }) => batchId || null);
  sets.delete(null);
  const later = [...sets.values()].flatMap((set) => set.toSorted(asSent).slice(IN_SIGHT));
  const waits = new Set(later);
  return [...sent.filter((ask) => !waits.has(ask)), ...later];
}

/** How files that were sent together stand in their row, however they have arrived. */
export function asSent(a: TeammateAsk, b: TeammateAsk): number {
  return Date.parse(a.createdAt) - Date.parse(b.createdAt) || (a.id < b.id ? -1 : 1);
}

/** The one that its target names comes first. */
function comingOf(ask: TeammateAsk, target: TeammateTarget): (Coming & { sizeBytes: number })[] {
  const { id: targetId, status, delivery, deliveryIds = [], transfer } = target;
  if (delivery) {
    // How long the others are isn't told; they went out together.
    const { id, sizeBytes } = delivery;
    const ids = new Set([id, ...(status === 'sent' ? deliveryIds : [])]);
    return [...ids].map((deliveryId) => ({ ask, targetId, deliveryId, sizeBytes, isWhole: true }));
  }
  if (!transfer || status !== 'arriving') return [];
  return [{ ask, targetId, deliveryId: transfer.deliveryId, sizeBytes: transfer.bytesTotal, isWhole: false }];
}

export const NO_ROOM_HERE = 'RECEIVER_DISK_FULL';

const REASONS: Readonly<Record<string, string>> = {
  OTHER_DEVICE: 'not-for-this-device',
  ENOSPC: NO_ROOM_HERE,
  EDQUOT: NO_ROOM_HERE,
  OFFLINE: 'download',
  NETWORK: 'download',
  TIMEOUT: 'download',
  NOT_JSON: 'download',
};

function reasonOf(code: unknown): string {
  if (typeof code !== 'string') return 'download';
  return Object.hasOwn(REASONS, code) ? REASONS[code]! : code;
}

const log = createLogger('teammate');
