// The installers of the three kinds of models that this computer can work with.
import { statfsSync } from 'node:fs';
import { join } from 'node:path';
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';
import type { PackCatalog, PackId } from './catalog.ts';
import { downloadModel, PIECE_BYTES } from './download.ts';
import type { PackService } from './links.ts';
import { ModelInstaller } from './model-installer.ts';
import { computerFacts, PICKS } from './pack-fits.ts';
import { receivedBytes } from './parts-record.ts';
import { installedFolder, removeHalfUnpacked, unpack } from './unpack.ts';

const TAGS: Record<PackId, string> = { text: '[ai-device]', pictures: '[pictures]', audio: '[speech]' };

export interface PackPlaces {
  userData: string;
  catalog: PackCatalog;
  service: PackService;
  onInstalled?(folder: string, model: DeviceModelEntry, variant: string): void;
}

export function createPackInstaller(
  id: PackId,
  { userData, catalog, service, onInstalled }: PackPlaces,
): ModelInstaller {
  const folder = join(userData, 'models', id);
  // The program may have ended in the middle: what is left of it would count as missing room.
  removeHalfUnpacked(folder);
  return new ModelInstaller({
    facts: { ...computerFacts(), ...catalog.facts },
    pick: (facts) => PICKS[id](facts, catalog.models[id]),
    installed: (model) => installedFolder(folder, model),
    partial: (model) => receivedBytes(folder, model, PIECE_BYTES),
    freeBytes: () => freeBytes(userData) ?? Number.MAX_SAFE_INTEGER,
    // For a moment the archive and what was in it lie side by side.
    extraBytes: ({ bytes }) => bytes,
    download: async (model, signal, onProgress, onRetry) =>
      unpack(folder, model, await downloadModel(folder, model, { service, signal, onProgress, onRetry })),
    onInstalled: (model, variant, installed) => onInstalled?.(installed, model, variant),
    log: (event, fields) => console.info(`${TAGS[id]} ${event} ${JSON.stringify(fields ?? {})}`),
  });
}

/** Null when it can't be told. */
export function freeBytes(folder: string): number | null {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize;
  } catch {
    return null;
  }
}
