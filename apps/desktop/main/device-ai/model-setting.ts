// Which model answers, and what the engine may take of this computer for it.

export interface DeviceVariant {
  id: string;
  /** Texts that the engine holds at the same time. */
  slots: number;
  /** In tokens. */
  ctxPerSlot: number;
  /** What the engine may take without a warning. */
  budgetGiB: number;
}

export interface DeviceModelSetting {
  /** A file in the format GGUF. */
  modelPath: string;
  variant: DeviceVariant;
}

const STANDARD = { slots: 3, ctxPerSlot: 16_384, budgetGiB: 8 };
const PERFORMANCE = { slots: 4, ctxPerSlot: 32_768, budgetGiB: 16 };

export const VARIANTS: Readonly<Record<string, DeviceVariant>> = {
  'mac-standard': { id: 'mac-standard', ...STANDARD },
  'mac-performance': { id: 'mac-performance', ...PERFORMANCE },
  'pc-standard': { id: 'pc-standard', ...STANDARD },
  'pc-performance': { id: 'pc-performance', ...PERFORMANCE },
};

/** The model that the person brings, or null when the settings name none that can be. */
export function deviceModelSetting(env: NodeJS.ProcessEnv): DeviceModelSetting | null {
  const modelPath = env.LX_DEVICE_MODEL?.trim() ?? '';
  const id = env.LX_DEVICE_VARIANT ?? 'mac-standard';
  if (!modelPath.endsWith('.gguf') || !Object.hasOwn(VARIANTS, id)) return null;
  return { modelPath, variant: VARIANTS[id]! };
}
