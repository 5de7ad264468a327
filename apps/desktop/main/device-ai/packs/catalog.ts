// The models that can be downloaded. There are none unless a file names them.
import { readFileSync } from 'node:fs';
import type { DeviceModelEntry, MacFacts } from '#shared/device-ai/model-choice.ts';

export const PACK_IDS = ['text', 'pictures', 'audio'] as const;
export type PackId = (typeof PACK_IDS)[number];

export interface PackCatalog {
  models: Record<PackId, DeviceModelEntry[]>;
  /** In place of this computer's own, to try what others see. */
  facts?: Partial<MacFacts>;
}

/** `LX_DEVICE_PACKS` names a JSON file with a list of models for each kind of pack. */
export function packCatalog(env: NodeJS.ProcessEnv = process.env): PackCatalog {
  const { facts, ...lists } = env.LX_DEVICE_PACKS
    ? (JSON.parse(readFileSync(env.LX_DEVICE_PACKS, 'utf8')) as Partial<Record<string, unknown>>)
    : {};
  const models = (id: PackId) => (Array.isArray(lists[id]) ? lists[id] : []).filter(isModel);
  return {
    models: { text: models('text'), pictures: models('pictures'), audio: models('audio') },
    ...(facts ? { facts: facts as PackCatalog['facts'] } : {}),
  };
}

/** Its id names files and folders. */
function isModel(entry: DeviceModelEntry): boolean {
  const { id, bytes, sha256, variants } = entry ?? {};
  return (
    /^[\w-][\w.-]{0,80}$/.test(id) &&
    Number.isSafeInteger(bytes) &&
    bytes > 0 &&
    /^[\da-f]{64}$/.test(sha256) &&
    Array.isArray(variants)
  );
}
