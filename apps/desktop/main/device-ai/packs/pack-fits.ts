// Whether a model of a kind is offered that this computer can run.
import { arch, platform, release, totalmem } from 'node:os';
import {
  type ComputerFacts,
  type DeviceModelEntry,
  type MacFacts,
  type ModelChoice,
  macosMajor,
  pickDeviceAudioModel,
  pickDeviceImageModel,
  pickDeviceModel,
} from '#shared/device-ai/model-choice.ts';
import { type PackId, packCatalog } from './catalog.ts';

/**
 * Keyed by every PackId, so a new kind without a picker fails the type check.
 */
export const PICKS: Record<PackId, (facts: ComputerFacts, models: readonly DeviceModelEntry[]) => ModelChoice> =
  { text: pickDeviceModel, pictures: pickDeviceImageModel, audio: pickDeviceAudioModel };

export function packFits(id: PackId): boolean {
  const { models, facts } = packCatalog();
  // The catalog's facts are spread last and win over what the computer says of itself.
  return PICKS[id]({ ...computerFacts(), ...facts }, models[id]).ok;
}

export function computerFacts(): MacFacts {
  const own = { platform: platform(), arch: arch(), totalMemBytes: totalmem() };
  // Outside macOS the version is 0; on macOS it is worked out from the kernel's release, which
  // counts differently from the system's own version.
  return { ...own, macosMajor: own.platform === 'darwin' ? macosMajor(undefined, release()) : 0 };
}
