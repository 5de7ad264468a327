// What the teammate on a device knows of itself, and how whoever holds it reads and changes it.
import type { Demotion, MemoryRecord } from './clean-memory.ts';
import { defaultJustMe, type JustMe } from './just-me.ts';

export interface AgentConfig {
  v: 1;
  serverUrl: string;
  deviceId: string | null;
  devicePublicKey: string | null;
  deviceName: string;
  userId: string | null;
  displayName: string | null;
  folders: unknown[];
  pinned: Record<string, unknown>;
  received: unknown[];
  handled: Record<string, unknown>;
  downloadsDir: string | null;
  startAtLogin: boolean;
  sentMemory: MemoryRecord[];
  /** The account that the memory belongs to. */
  sentMemoryOwner: string | null;
  rulesGen: number;
  demotions: Demotion[];
  prestage: { speculated: number; hits: number };
  justMe: JustMe;
  chain: { pin: string | null; seen: string | null; signPk: string | null };
  ownDevices: { scope: string; photos: boolean };
  /** Accounts that are still to be erased. */
  keptEraseDue?: string[];
  /** A sign-out that has begun. */
  keptSignOut?: { userId: string | null; erase: boolean } | null;
}

export interface ConfigStore {
  get(): AgentConfig;
  /** `change` gives the fields that are new. */
  update(change: (config: AgentConfig) => Partial<AgentConfig>): Promise<AgentConfig>;
}

export function defaultConfig(serverUrl: string, hostName: string): AgentConfig {
  return {
    v: 1,
    serverUrl,
    deviceId: null,
    devicePublicKey: null,
    deviceName: hostName.replace(/\.local$/, '').slice(0, 60) || 'Computer',
    userId: null,
    displayName: null,
    folders: [],
    pinned: {},
    received: [],
    handled: {},
    downloadsDir: null,
    startAtLogin: false,
    sentMemory: [],
    sentMemoryOwner: null,
    rulesGen: 0,
    demotions: [],
    prestage: { speculated: 0, hits: 0 },
    justMe: defaultJustMe(),
    chain: { pin: null, seen: null, signPk: null },
    ownDevices: { scope: 'home', photos: true },
  };
}
