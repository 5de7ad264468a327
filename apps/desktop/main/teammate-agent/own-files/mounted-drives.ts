// The disks, sticks and memory cards that are plugged in, as the system shows them to its person; encrypted ones, too, which
// nobody has unlocked yet.
import { execFile } from 'node:child_process';
import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import type { MountedDrive } from './drives.ts';

/** Where systems put what a person plugs in. */
const PLUGGED_IN = /^\/(?:run\/)?media\/./;

export async function mountedDrives(system: string = process.platform): Promise<MountedDrive[]> {
  const found = system === 'darwin' ? await macVolumes() : system === 'linux' ? await linuxMounts() : [];
  return Promise.all(found.map(async (drive) => ({ ...drive, card: await isCard(drive.path) })));
}

type Found = Omit<MountedDrive, 'card'>;

/** What `lsblk` told of these devices. It is asked again only when there are others. */
let last = { devices: '', names: [] as string[] };

/** The names of plugged-in drives that are encrypted and locked. Only Linux tells. */
export async function lockedDrives(system: string = process.platform): Promise<string[]> {
  if (system !== 'linux') return [];
  const devices = `${await readFile('/proc/partitions', 'utf8')}\n${await readFile('/proc/self/mounts', 'utf8')}`;
  if (devices !== last.devices) {
    const columns = 'NAME,FSTYPE,LABEL,MODEL,HOTPLUG';
    const { stdout } = await promisify(execFile)('lsblk', ['--json', '-o', columns]).catch(() => ({
      stdout: '{}',
    }));
    last = { devices, names: lockedIn(stdout) };
  }
  return last.names;
}

interface BlockDevice {
  name: string;
  fstype: string | null;
  label: string | null;
  model: string | null;
  hotplug: boolean;
  children?: BlockDevice[];
}

/** An unlocked one has its contents as a child. */
export function lockedIn(told: string): string[] {
  const { blockdevices = [] } = JSON.parse(told) as { blockdevices?: BlockDevice[] };
  const inside = (device: BlockDevice, model: string | null): string[] => {
    const { name, fstype, label, hotplug, children = [] } = device;
    const named = device.model?.trim() || model;
    const isLocked = hotplug && /^(?:crypto_LUKS|BitLocker)$/.test(fstype ?? '') && children.length === 0;
    return isLocked ? [label || named || name] : children.flatMap((one) => inside(one, named));
  };
  return blockdevices.flatMap((device) => inside(device, null));
}

async function linuxMounts(): Promise<Found[]> {
  return drivesIn(await readFile('/proc/self/mounts', 'utf8'));
}

/** Each line names the device and the folder; blanks in them are written as "\040". */
export function drivesIn(mounts: string): Found[] {
  return mounts.split('\n').flatMap((line) => {
    const [device = '', folder = ''] = line.split(' ');
    const path = folder.replace(/\\([0-7]{3})/g, (_, code: string) =>
      String.fromCharCode(Number.parseInt(code, 8)),
    );
    if (!PLUGGED_IN.test(path)) return [];
    return [
      { path, name: basename(path), encrypted: /^\/dev\/mapper\/(?:luks|veracrypt|tcrypt)/.test(device) },
    ];
  });
}

async function macVolumes(): Promise<Found[]> {
  const names = await readdir('/Volumes').catch(() => []);
  const found = await Promise.all(
    names.map(async (name) => {
      const path = join('/Volumes', name);
      // The computer's own disk is listed, too.
      const isOwn = (await realpath(path).catch(() => '/')) === '/';
      return isOwn || name.startsWith('.') ? [] : [{ path, name, encrypted: false }];
    }),
  );
  return found.flat();
}

/** Cameras keep their pictures there. */
async function isCard(path: string): Promise<boolean> {
  const facts = await stat(join(path, 'DCIM')).catch(() => null);
  return facts?.isDirectory() ?? false;
}
