// Says which device this browser is, also after its database was emptied: then the key is gone, and the person is told so
// instead of finding a second device. It fails nowhere; a browser that keeps nothing has none.
import { deviceStorage } from '../../core/host/device-storage.ts';

export interface DeviceMarker {
  get(id: string): string | null;
  set(id: string, deviceId: string): void;
  clear(id: string): void;
}

export const MARKER_PREFIX = 'lx.tm.device.';

export function localDeviceMarker(storage: Storage | null = deviceStorage()): DeviceMarker {
  const attempt = <T>(work: (storage: Storage) => T): T | null => {
    try {
      return storage && work(storage);
    } catch {
      return null;
    }
  };
  return {
    get: (id) => attempt((kept) => kept.getItem(MARKER_PREFIX + id)),
    set: (id, deviceId) => void attempt((kept) => kept.setItem(MARKER_PREFIX + id, deviceId)),
    clear: (id) => void attempt((kept) => kept.removeItem(MARKER_PREFIX + id)),
  };
}
