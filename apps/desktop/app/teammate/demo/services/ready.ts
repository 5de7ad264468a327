// Copies of folders that the demo keeps ready on another of the person's computers.
import { pause } from '../../../core/pause.ts';
import type { ReadyService, ReadyState } from '../../thread/computers/use-ready-state.ts';
import { COMPUTER_NAMES, MAC, PC } from '../world/cast.ts';

export interface DemoReadyState extends ReadyState {
  sources: {
    path: string;
    holderDeviceId: string;
    holderName: string;
    keptBytes: number;
    wantedBytes: number;
    syncedAt: string;
    files: number;
  }[];
  capBytes: number;
  usedBytes: number;
  held: {
    sourceDeviceId: string;
    sourceName: string;
    folderName: string;
    files: number;
    bytes: number;
    copiedAt: string;
    expiresAt: string;
  }[];
  /** The computers that can hold copies. */
  holders: { deviceId: string; name: string }[];
}

export interface DemoReady extends ReadyService {
  state(): Promise<DemoReadyState>;
  /** How many copies were held here. */
  forget(): Promise<number>;
  sync(): Promise<void>;
}

/**
 * Each copy in this demo is given this one file count and size, whichever folder it is. The bytes
 * kept equal the bytes wanted, so a folder counts as fully copied as soon as it is set.
 */
const [FILES, BYTES] = [14, 12_400_000];
const HOUR_MS = 3600_000;

export function mockReadyApi(now: () => number = Date.now): DemoReady {
  const holder = { deviceId: PC, name: COMPUTER_NAMES[PC]! };
  const kept: DemoReadyState = {
    sources: [],
    holding: false,
    capBytes: 2 * 1024 ** 3,
    usedBytes: 0,
    held: [],
    holders: [holder],
  };
  // Turns an offset from the present into an ISO time; a negative one lies in the past.
  const at = (ms: number): string => new Date(now() + ms).toISOString();
  return {
    async state() {
      await pause(80);
      // A deep copy, because the methods below change `kept` in place: without it, a `push` or
      // `splice` would alter a state that a caller already holds.
      return structuredClone(kept);
    },
    async setFolder(path, deviceId) {
      await pause(250);
      // The old entry goes first, so choosing a computer again for the same path replaces it
      // instead of adding a second. With no device the method ends here, which is how a folder
      // stops being kept.
      kept.sources = kept.sources.filter((source) => source.path !== path);
      if (!deviceId) return;
      const copied = { keptBytes: BYTES, wantedBytes: BYTES, syncedAt: at(0), files: FILES };
      kept.sources.push({ path, holderDeviceId: deviceId, holderName: holder.name, ...copied });
    },
    async setHolding(on) {
      await pause(200);
      kept.holding = on;
      kept.usedBytes = on ? BYTES : 0;
      const source = { sourceDeviceId: MAC, sourceName: COMPUTER_NAMES[MAC]!, folderName: 'Leases' };
      const times = { copiedAt: at(-2 * HOUR_MS), expiresAt: at(6 * 24 * HOUR_MS) };
      kept.held = on ? [{ ...source, files: FILES, bytes: BYTES, ...times }] : [];
    },
    async forget() {
      await pause(200);
      kept.usedBytes = 0;
      // `splice(0)` empties the list and hands back what was in it, so the count is of the copies
      // held until now; a second call answers 0.
      return kept.held.splice(0).length;
    },
    sync: () => pause(300),
  };
}
