// How a person's devices become the rows of their list: those in use first, what was left behind folded away.
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { deviceRows } from '../../thread/computers/computer-rows.ts';

/** One row of the list. */
export interface DeviceGroup {
  /** The first of its ids. */
  key: string;
  /** Every device that the row stands for. */
  ids: string[];
  /** The newest first. Of this device only the one that leads. */
  members: TeammateDevice[];
  /** Whose name and times are shown. */
  device: TeammateDevice;
  here: boolean;
  /** This device is listed twice: for its own program, and for the app. */
  both: boolean;
  count: number;
}

export interface DeviceGroups {
  shown: DeviceGroup[];
  /** Behind a fold. */
  tucked: DeviceGroup[];
}

export const DEVICE_STALE_MS = 30 * 24 * 3600_000;
export const DEVICE_SHOWN_MAX = 8;

type Devices = readonly TeammateDevice[];
type Ids = readonly (string | null)[];

export function groupDevices(list: Devices, hereIds: Ids, now: number): DeviceGroups {
  const rows = deviceRows(list, hereIds);
  const here = rows.filter((row) => row.here).map(hereGroup);
  const buckets = new Map<string, TeammateDevice[]>();
  for (const { device } of rows.filter((row) => !row.here)) {
    const name = isLeftover(device, now) ? sameKind(device) : `id|${device.id}`;
    buckets.set(name, [...(buckets.get(name) ?? []), device]);
  }
  const groups = [...buckets.values()].map(groupOf).sort((a, b) => newest(a.device, b.device));
  const recent = groups.filter(({ device }) => isRecent(device, now));
  const old = groups.filter(({ device }) => !isRecent(device, now));
  const room = Math.max(0, DEVICE_SHOWN_MAX - here.length);
  const shown = [...here, ...recent.slice(0, room)];
  const tucked = [...recent.slice(room), ...old];
  // A fold takes as much room as the one row behind it.
  return tucked.length === 1 ? { shown: [...shown, ...tucked], tucked: [] } : { shown, tucked };
}

export function groupOfDevice(list: Devices, hereIds: Ids, now: number, id: string): DeviceGroup | undefined {
  const { shown, tucked } = groupDevices(list, hereIds, now);
  return [...shown, ...tucked].find(({ ids }) => ids.includes(id));
}

export function devicesIn(groups: readonly DeviceGroup[]): number {
  return groups.reduce((sum, { count }) => sum + count, 0);
}

/** Those that nobody misses. */
export function olderTargets(tucked: readonly DeviceGroup[], now: number): TeammateDevice[] {
  return tucked.flatMap(({ members }) => members.filter((device) => isLeftover(device, now)));
}

export function kindOf(platform: string): 'phone' | 'browser' | 'computer' {
  if (platform === 'ios' || platform === 'android') return 'phone';
  return platform === 'web' ? 'browser' : 'computer';
}

function hereGroup({ ids, device, both }: ReturnType<typeof deviceRows>[number]): DeviceGroup {
  return { key: ids[0]!, ids, members: [device], device, here: true, both, count: 1 };
}

function groupOf(devices: TeammateDevice[]): DeviceGroup {
  const members = devices.sort(newest);
  const ids = members.map(({ id }) => id);
  return { key: ids[0]!, ids, members, device: members[0]!, here: false, both: false, count: ids.length };
}

/** 0 for one that was never seen. */
function seenAt({ lastSeenAt }: TeammateDevice): number {
  return Date.parse(lastSeenAt ?? '') || 0;
}

function isRecent(device: TeammateDevice, now: number): boolean {
  const at = seenAt(device);
  return device.online === true || (at > 0 && now - at < DEVICE_STALE_MS);
}

/** Signed in once and forgotten: no other device of the person's counts on it. */
function isLeftover(device: TeammateDevice, now: number): boolean {
  const { kind, inChain, confirmedBy } = device;
  return kind === 'client' && !isRecent(device, now) && !inChain && !confirmedBy?.length;
}

function sameKind({ kind, platform, name }: TeammateDevice): string {
  return [kind, platform, name.trim().toLocaleLowerCase()].join('|');
}

/** Leaves no two devices in doubt: every reading gives the same order. */
function newest(a: TeammateDevice, b: TeammateDevice): number {
  return (
    Number(b.online === true) - Number(a.online === true) ||
    seenAt(b) - seenAt(a) ||
    a.name.localeCompare(b.name) ||
    a.id.localeCompare(b.id)
  );
}
