// Keeps what the engine has read of the roles' prompts for later runs of the program. Everything that shapes such a file is in
// its name, so that a wrong one is never found.
import { createHash } from 'node:crypto';
import { copyFile, link, mkdir, readdir, rename, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { codeOf } from '../../files/atomic-write.ts';
import type { EngineInfo } from '../engine/connection/engine-client.ts';
import type { PrefixFiles, Tokens } from './session.ts';

export interface SnapshotInput {
  engineBuild: string;
  stateFormat: string;
  modelSha256: string;
  adapter?: { id: string; sha256: string; mode: string };
  chatTemplateSha256: string;
  kvType: string;
  ctxPerSlot: number;
  flashAttention: boolean;
  routingVersion: string | number;
  tokens: Tokens;
}

/** 64 hexadecimal digits. */
export function snapshotKey({ tokens, adapter, ...input }: SnapshotInput): string {
  const facts = [
    ...[input.engineBuild, input.stateFormat, input.modelSha256],
    adapter ? [adapter.id, adapter.sha256, adapter.mode] : null,
    ...[input.chatTemplateSha256, input.kvType, input.ctxPerSlot, input.flashAttention, input.routingVersion],
  ];
  const ids = Buffer.alloc(4 * (tokens.length + 1));
  ids.writeUInt32BE(tokens.length);
  for (const [index, id] of tokens.entries()) {
    if (!Number.isInteger(id) || id < 0 || id > 0xffffffff) throw new Error('invalid token id');
    ids.writeUInt32BE(id, 4 * (index + 1));
  }
  return createHash('sha256').update(JSON.stringify(facts)).update(ids).digest('hex');
}

/** For files that are only kept while the engine runs. */
export function defaultPrefixName(info: EngineInfo, tokens: Tokens): string {
  const { build, modelSha256, chatTemplateSha256, kvType, ctxPerSlot, flashAttention } = info;
  const facts = [build, modelSha256, chatTemplateSha256, kvType, ctxPerSlot, flashAttention];
  const ids = Buffer.alloc(4 * tokens.length);
  for (const [index, id] of tokens.entries()) ids.writeInt32LE(id, 4 * index);
  const digest = createHash('sha256').update(JSON.stringify(facts)).update(ids).digest('hex');
  return `prefix-${digest.slice(0, 32)}.bin`;
}

const SLOT_COPY = /^prefix-([0-9a-f]{64})\.bin$/;

/** Before the engine takes requests. Gives how many there were. */
export async function clearPrefixSlotCopies(slotFolder: string): Promise<number> {
  const copies = (await namesIn(slotFolder)).filter((name) => SLOT_COPY.test(name));
  await Promise.all(copies.map((name) => rm(join(slotFolder, name)).catch(() => {})));
  return copies.length;
}

export interface PrefixStore extends Required<PrefixFiles> {
  /** Keys that were used since then, the latest first. */
  recent(since: number): Promise<string[]>;
  /** Removes all others that are older than that, and gives their number. */
  prune(keep: ReadonlySet<string>, graceMs: number): Promise<number>;
}

/** Each can take some hundred megabytes. */
const MOST_KEPT = 12;

export function prefixStore(options: {
  folder: string;
  slotFolder: string;
  info: () => EngineInfo;
  routingVersion: string | number;
}): PrefixStore {
  const { folder, slotFolder, info, routingVersion } = options;
  const entries = async () => {
    const keys = (await namesIn(folder)).flatMap((name) => SLOT_COPY.exec(name)?.[1] ?? []);
    const found = await Promise.all(
      keys.map(async (key) => {
        const times = await stat(join(folder, fileOf(key))).catch(() => undefined);
        return times ? [{ key, used: times.atimeMs, written: times.mtimeMs }] : [];
      }),
    );
    return found.flat().toSorted((a, b) => b.used - a.used);
  };
  const drop = (key: string) => rm(join(folder, fileOf(key)), { force: true });

  return {
    nameOf(tokens) {
      const { build, ...facts } = info();
      return fileOf(snapshotKey({ ...facts, engineBuild: build, stateFormat: '1', routingVersion, tokens }));
    },
    async load(file) {
      const kept = join(folder, file);
      const times = await stat(kept).catch(() => undefined);
      if (!times) return false;
      await utimes(kept, new Date(), times.mtime);
      await sameFile(kept, join(slotFolder, file));
      return true;
    },
    async keep(file) {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await sameFile(join(slotFolder, file), join(folder, file));
      const all = await entries();
      await Promise.all(all.slice(MOST_KEPT).map(({ key }) => drop(key)));
    },
    remove: (file) => rm(join(slotFolder, file), { force: true }),
    recent: async (since) => (await entries()).filter(({ used }) => used >= since).map(({ key }) => key),
    async prune(keep, graceMs) {
      const since = Date.now() - graceMs;
      const old = (await entries()).filter(({ key, written }) => !keep.has(key) && written < since);
      await Promise.all(old.map(({ key }) => drop(key)));
      return old.length;
    },
  };
}

function fileOf(key: string): string {
  return `prefix-${key}.bin`;
}

/** In one step, and without a second copy on the disk where that can be. */
async function sameFile(from: string, to: string): Promise<void> {
  const temporary = `${to}.${process.pid}.tmp`;
  await rm(temporary, { force: true });
  await link(from, temporary).catch(() => copyFile(from, temporary));
  await rename(temporary, to);
  // Where both were the same file already, the name stays.
  await rm(temporary, { force: true });
}

async function namesIn(folder: string): Promise<string[]> {
  try {
    return await readdir(folder);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  }
}
