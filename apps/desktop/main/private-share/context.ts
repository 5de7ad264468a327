// What the parts of private sharing work with: the service, the account's keys, the workspace.
import { rm } from 'node:fs/promises';
import { DEVICE, SHARE_ROUTES, type ShareDevice, type ShareView } from '#shared/crypto/share/service-routes.ts';
import type { LocalComments } from '../comments/local-comments.ts';
import type { LocalDatasets } from '../data/local-datasets.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { registeredDevice } from './keys/device.ts';
import type { AccountKeys } from './keys/key-store.ts';
import type { PinStore } from './keys/pin-store.ts';
import { ShareRecords } from './records.ts';
import type { ServiceClient } from './service-client.ts';

export interface SharePerson {
  id: string;
  name: string;
  email: string | null;
}

export interface ShareServiceDeps {
  api: ServiceClient;
  me: () => SharePerson | null;
  keys: () => AccountKeys;
  pins: () => PinStore;
  store: LocalStore;
  comments: LocalComments;
  datasets: LocalDatasets;
  deviceName: string;
  platform: string;
  deviceFile: string;
  log?: (line: string) => void;
  pinsChanged?: () => void;
  now?: () => number;
}

export interface ShareContext extends Required<Omit<ShareServiceDeps, 'pinsChanged'>> {
  pinsChanged: () => void;
  records: ShareRecords;
  /** Fails with "signed-out". */
  person(): SharePerson;
  ensureDevice(): Promise<string>;
  /** The service doesn't know this computer any more: it is made known there anew. */
  forgetDevice(): Promise<void>;
  /** The header of a request that acts as this device. */
  asDevice(): Promise<Record<string, string>>;
  time(): string;
}

export function shareContext(deps: ShareServiceDeps): ShareContext {
  const { log = () => {}, pinsChanged = () => {}, now = Date.now } = deps;
  let device: Promise<string> | null = null;

  function ensureDevice(): Promise<string> {
    device ??= registeredDevice({ ...deps, log }).catch((error) => {
      device = null;
      throw error;
    });
    return device;
  }

  return {
    ...deps,
    log,
    pinsChanged,
    now,
    records: new ShareRecords(deps.store),
    person() {
      const me = deps.me();
      if (!me) throw new Error('signed-out');
      return me;
    },
    ensureDevice,
    async forgetDevice() {
      device = null;
      await rm(deps.deviceFile, { force: true });
    },
    asDevice: async () => ({ [DEVICE]: await ensureDevice() }),
    time: () => new Date(now()).toISOString(),
  };
}

/** Null when the service doesn't say. */
export async function shareView({ api }: ShareContext, shareId: string): Promise<ShareView | null> {
  const { status, body } = await api.json('GET', SHARE_ROUTES.share(shareId));
  return status < 300 && body && typeof body === 'object' ? (body as ShareView) : null;
}

/** The devices that a value may be sealed to: those whose keys are the ones they were first seen with. */
export async function trustedDevices(
  { pins, me, pinsChanged }: ShareContext,
  userId: string,
  devices: readonly ShareDevice[] | undefined,
): Promise<ShareDevice[]> {
  const trusted: ShareDevice[] = [];
  let isNew = false;
  for (const device of devices ?? []) {
    const verdict = userId === me()?.id ? 'known' : await pins().check(userId, device);
    if (verdict !== 'changed') trusted.push(device);
    if (verdict.startsWith('new')) isNew = true;
  }
  if (isNew) pinsChanged();
  return trusted;
}

export function short(id: string): string {
  return id.slice(0, 8);
}
