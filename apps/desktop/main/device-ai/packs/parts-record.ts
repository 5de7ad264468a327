// Which pieces of a model are on the disk already, so that a download goes on where it was.
import { existsSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';
import { atomicWrite } from '../../files/atomic-write.ts';

export type PackModel = Pick<DeviceModelEntry, 'id' | 'bytes'>;

export interface KnownParts {
  /** The numbers of the finished pieces. */
  done: Set<number>;
  /** Bytes of a beginning that an earlier program has left. */
  legacyPrefix: number;
}

export const archivePath = (folder: string, { id }: Pick<PackModel, 'id'>) => join(folder, `${id}.tar`);
export const verifiedPath = (folder: string, model: Pick<PackModel, 'id'>) =>
  `${archivePath(folder, model)}.verified`;
export const legacyPath = (folder: string, model: Pick<PackModel, 'id'>) =>
  `${archivePath(folder, model)}.part`;
const recordPath = (folder: string, model: Pick<PackModel, 'id'>) => `${archivePath(folder, model)}.json`;

export function readParts(folder: string, model: PackModel, piece: number): KnownParts {
  const record = recordOf(recordPath(folder, model));
  const isOurs = record.v === 1 && record.bytes === model.bytes && record.piece === piece;
  if (isOurs && Array.isArray(record.done))
    return { done: new Set(record.done.filter((one) => Number.isInteger(one))), legacyPrefix: 0 };
  const legacy = statSync(legacyPath(folder, model), { throwIfNoEntry: false });
  return { done: new Set(), legacyPrefix: Math.min(legacy?.size ?? 0, model.bytes) };
}

export async function writeParts(
  folder: string,
  model: PackModel,
  piece: number,
  done: ReadonlySet<number>,
): Promise<void> {
  const record = { v: 1, bytes: model.bytes, piece, done: [...done].sort((a, b) => a - b) };
  await atomicWrite(recordPath(folder, model), JSON.stringify(record));
}

export function forgetParts(folder: string, model: Pick<PackModel, 'id'>): void {
  for (const path of [recordPath(folder, model), legacyPath(folder, model)]) rmSync(path, { force: true });
}

/** The archive is there whole, and was checked. */
export function hasArchive(folder: string, model: Pick<PackModel, 'id'>): boolean {
  return existsSync(verifiedPath(folder, model)) && existsSync(archivePath(folder, model));
}

/** How much of a model needn't be fetched any more. */
export function receivedBytes(folder: string, model: PackModel, piece: number): number {
  if (hasArchive(folder, model)) return model.bytes;
  const { done, legacyPrefix } = readParts(folder, model, piece);
  return legacyPrefix || bytesOf(done, piece, model.bytes);
}

/** How much of a model's bytes are in these pieces. */
export function bytesOf(done: ReadonlySet<number>, piece: number, total: number): number {
  return [...done].reduce((sum, at) => sum + Math.max(0, Math.min(piece, total - at * piece)), 0);
}

function recordOf(path: string): Record<string, unknown> {
  try {
    return (JSON.parse(readFileSync(path, 'utf8')) as Record<string, unknown> | null) ?? {};
  } catch {
    return {};
  }
}
