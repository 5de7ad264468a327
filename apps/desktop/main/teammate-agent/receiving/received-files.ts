// What has come to this computer: the list of it, where its bytes lie, and how it gets into the person's downloads.
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { AgentCore } from '../agent-core.ts';
import { intoDownloads, type KeptFile, removeUnchanged } from './into-downloads.ts';

const MOST_KEPT = 1000;

export interface ReceivedFiles {
  /** Its bytes lie there until they are among the downloads, in a folder that is called after the delivery. */
  arriving: string;
  all(): readonly KeptFile[];
  /** Those that a window may show. */
  here(): readonly KeptFile[];
  find(deliveryId: string): KeptFile | undefined;
  /** `index` is its place in a set. */
  fileIn(deliveryId: string, index?: number | null): KeptFile | undefined;
  /** Where its bytes lie now. */
  pathOf(file: KeptFile, index?: number): string | null;
  add(file: KeptFile): Promise<void>;
  /** Gives it its names among the downloads. */
  land(file: KeptFile): Promise<void>;
  /** The alternatives to the one that was kept leave the downloads, unless the person has worked on them. */
  leaveOthers(deliveryId: string): Promise<void>;
  /** Ends what the last run has begun. What can't be ended now holds up nothing that is new. */
  clearUp(): Promise<void>;
  forWindow(file: KeptFile, index?: number): Promise<ReceivedFile>;
}

export async function receivedFiles(core: AgentCore): Promise<ReceivedFiles> {
  const { log } = core;
  const received = await core.store<KeptFile[]>('received', []);
  const arriving = await core.folder('arriving');

  const find = (deliveryId: string) => received.value.find((file) => file.deliveryId === deliveryId);

  const pathOf = ({ savedPath, isLanding, deliveryId }: KeptFile, index = 0) =>
    isLanding ? join(arriving, deliveryId, String(index)) : savedPath;

  async function land(file: KeptFile): Promise<void> {
    const place = join(arriving, file.deliveryId);
    await intoDownloads(file, { place, downloads: core.desk.downloads, keep: () => received.keep() });
    await rm(place, { recursive: true, force: true });
  }

  async function forWindow(kept: KeptFile, index = 0): Promise<ReceivedFile> {
    const { entries, isLanding, sha256, optionFor, ...file } = kept;
    const path = () => pathOf(kept, index) ?? '';
    const address = path()
      ? await core.addressOf({ path, name: file.name, type: file.type }).catch(() => null)
      : null;
    return {
      ...file,
      url: address?.url ?? null,
      ...(optionFor && { isOption: true }),
      ...(entries && { entries: await Promise.all(entries.map(forEntry)) }),
    };
  }

  const forEntry = async (file: KeptFile, index: number) => ({ ...(await forWindow(file, index)), index });

  return {
    arriving,
    all: () => received.value,
    here: () => received.value.filter((file) => file.isHeld || !isLanding(file)),
    find,
    fileIn(deliveryId, index) {
      const file = find(deliveryId);
      return file?.entries?.[index ?? 0] ?? file;
    },
    pathOf,
    async add(file) {
      received.value = [file, ...received.value].slice(0, MOST_KEPT);
      await (file.isHeld ? received.keep() : land(file));
    },
    land,
    async leaveOthers(deliveryId) {
      const kept = find(deliveryId);
      if (!kept?.optionFor) return;
      const others = received.value.filter((file) => file !== kept && file.optionFor === kept.optionFor);
      for (const { savedPath, sha256, isHeld, deliveryId } of others) {
        if (isHeld) await rm(join(arriving, deliveryId), { recursive: true, force: true });
        else if (savedPath && sha256) await removeUnchanged(savedPath, sha256);
      }
      received.value = received.value.filter((file) => !others.includes(file));
      await received.keep();
    },
    async clearUp() {
      const later = (error: unknown) => log.warn('[teammate-receive] not cleared up', { code: errCode(error) });
      const unfinished = received.value.filter(isLanding);
      for (const name of await readdir(arriving).catch(() => [])) {
        if (!unfinished.some(({ deliveryId }) => deliveryId === name))
          await rm(join(arriving, name), { recursive: true, force: true }).catch(later);
      }
      for (const file of unfinished) if (!file.isHeld) await land(file).catch(later);
    },
    forWindow,
  };
}

export const isLanding = (file: KeptFile) => (file.entries ?? [file]).some((one) => one.isLanding);
