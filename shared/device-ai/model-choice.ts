// Which of the models that we offer a computer can run.

export type DeviceVariantId = 'mac-standard' | 'mac-performance' | 'pc-standard' | 'pc-performance';

export interface ComputerFacts {
  /** As Node names them. */
  platform: string;
  arch: string;
  totalMemBytes: number;
}

export interface MacFacts extends ComputerFacts {
  /** 0 when it can't be told. */
  macosMajor?: number;
}

export interface DeviceModelEntry {
  id: string;
  variants: readonly DeviceVariantId[];
  bytes: number;
  sha256: string;
}

/**
 * 'platform' also covers a supported computer for whose variant the list has no model.
 */
export type ModelChoice =
  | { ok: true; variant: DeviceVariantId; model: DeviceModelEntry }
  | { ok: false; reason: 'platform' | 'cpu' | 'memory' | 'os' };

const GIB = 1024 ** 3;
/**
 * Least memory in bytes for each tier, bounds included: a Mac with exactly 31 GiB is in the
 * performance tier.
 */
const TIERS = {
  mac: { arch: 'arm64', standard: 15 * GIB, performance: 31 * GIB },
  pc: { arch: 'x64', standard: 13.5 * GIB, performance: 27 * GIB },
} as const;
const LEAST_MACOS = 15;

export function pickDeviceModel(facts: ComputerFacts, models: readonly DeviceModelEntry[]): ModelChoice {
  const family = facts.platform === 'darwin' ? 'mac' : facts.platform === 'win32' ? 'pc' : null;
  return family ? pick(family, facts, models) : { ok: false, reason: 'platform' };
}

export function pickDeviceImageModel(facts: MacFacts, models: readonly DeviceModelEntry[]): ModelChoice {
  const choice = pickForMac(facts, models);
  // On a Mac, 'platform' can only mean that the list lacks the variant of its tier. Were that
  // mac-standard, this search would find nothing either, so the fallback serves the performance
  // tier alone and may name that variant outright.
  const otherwise = models.find(({ variants }) => variants.includes('mac-standard'));
  // A large computer draws with the smaller model when there is no other.
  return !choice.ok && choice.reason === 'platform' && facts.platform === 'darwin' && otherwise
    ? { ok: true, variant: 'mac-performance', model: otherwise }
    : choice;
}

export function pickDeviceAudioModel(facts: MacFacts, models: readonly DeviceModelEntry[]): ModelChoice {
  return pickForMac(facts, models);
}

function pickForMac(facts: MacFacts, models: readonly DeviceModelEntry[]): ModelChoice {
  if (facts.platform !== 'darwin') return { ok: false, reason: 'platform' };
  if (facts.arch !== TIERS.mac.arch) return { ok: false, reason: 'cpu' };
  // A version left out passes as new enough, but 0, for one that can't be told, is refused.
  if ((facts.macosMajor ?? LEAST_MACOS) < LEAST_MACOS) return { ok: false, reason: 'os' };
  return pick('mac', facts, models);
}

function pick(
  family: keyof typeof TIERS,
  { arch, totalMemBytes }: ComputerFacts,
  models: readonly DeviceModelEntry[],
): ModelChoice {
  const needs = TIERS[family];
  if (arch !== needs.arch) return { ok: false, reason: 'cpu' };
  // The higher tier has to be tried first: memory that meets it meets the standard one too.
  const tier = (['performance', 'standard'] as const).find((name) => totalMemBytes >= needs[name]);
  if (!tier) return { ok: false, reason: 'memory' };
  const variant: DeviceVariantId = `${family}-${tier}`;
  const model = models.find(({ variants }) => variants.includes(variant));
  // There is no step down to the lower tier here.
  return model ? { ok: true, variant, model } : { ok: false, reason: 'platform' };
}

/** From the system's own version, else from that of its kernel. */
export function macosMajor(system: string | undefined, darwin: string): number {
  // A missing version parses to NaN, which fails the comparison and leaves the question to the
  // kernel.
  const own = Number.parseInt(system ?? '', 10);
  if (own >= 10) return own;
  const kernel = Number.parseInt(darwin, 10);
  // Negated so that NaN ends here too. From 20 to 24 the kernel runs 9 ahead: 20 is macOS 11, 24
  // is 15.
  if (!(kernel >= 20)) return 0;
  if (kernel <= 24) return kernel - 9;
  return kernel === 25 ? 26 : kernel;
}
