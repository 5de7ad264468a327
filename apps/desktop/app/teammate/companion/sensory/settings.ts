// Whether the person wants sounds and taps. All windows of a browser share the switch.

export interface SensorySettings {
  enabled: boolean;
  /** No sounds, while taps stay. */
  muted: boolean;
}

export interface SensorySettingsStore {
  get(): SensorySettings;
  set(patch: Partial<SensorySettings>): SensorySettings;
  /** Until the function that it answers is called. */
  subscribe(hear: () => void): () => void;
}

export const SENSORY_SETTINGS_KEY = 'lx.teammateSensory.v1';
export const DEFAULT_SENSORY_SETTINGS: SensorySettings = { enabled: true, muted: false };

export function parseSensorySettings(stored: string | null | undefined): SensorySettings {
  const { enabled, muted } = readObject(stored);
  return {
    enabled: typeof enabled === 'boolean' ? enabled : DEFAULT_SENSORY_SETTINGS.enabled,
    muted: typeof muted === 'boolean' ? muted : DEFAULT_SENSORY_SETTINGS.muted,
  };
}

export function createSensorySettingsStore(
  storage: Pick<Storage, 'getItem' | 'setItem'> | null,
  view: Pick<EventTarget, 'addEventListener'>,
): SensorySettingsStore {
  const hearers = new Set<() => void>();
  let settings = read();

  function read(): SensorySettings {
    try {
      return parseSensorySettings(storage?.getItem(SENSORY_SETTINGS_KEY));
    } catch {
      return DEFAULT_SENSORY_SETTINGS;
    }
  }

  function change(next: SensorySettings): void {
    settings = next;
    for (const hear of [...hearers]) {
      try {
        hear();
      } catch {
        // The others still hear of it.
      }
    }
  }

  view.addEventListener('storage', (event) => {
    const { key } = event as StorageEvent;
    // Without a key, all was cleared.
    if (key === SENSORY_SETTINGS_KEY || key === null) change(read());
  });

  return {
    get: () => settings,
    set(patch) {
      const next = { ...settings, ...patch };
      try {
        storage?.setItem(SENSORY_SETTINGS_KEY, JSON.stringify(next));
      } catch {
        // It holds for this page.
      }
      change(next);
      return next;
    },
    subscribe(hear) {
      hearers.add(hear);
      return () => void hearers.delete(hear);
    },
  };
}

function readObject(stored: string | null | undefined): { enabled?: unknown; muted?: unknown } {
  try {
    return Object(JSON.parse(stored || '{}'));
  } catch {
    return {};
  }
}
