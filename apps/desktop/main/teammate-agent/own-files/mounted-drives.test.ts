/*
 * Feeds written-out mount lines and lsblk answers to the two parsers, so that no real drive is
 * needed.
 */
import { expect, test } from 'vitest';
import { drivesIn, lockedIn } from './mounted-drives.ts';

test('what a person plugged in is known by its name, also with a blank in it', () => {
  const mounts = [
    '/dev/sda1 / ext4 rw 0 0',
    '/dev/sdb1 /media/ada/MY\\040STICK vfat rw 0 0',
    '/dev/mapper/luks-7 /run/media/ada/Safe ext4 rw 0 0',
  ];
  expect(drivesIn(mounts.join('\n'))).toEqual([
    { path: '/media/ada/MY STICK', name: 'MY STICK', encrypted: false },
    { path: '/run/media/ada/Safe', name: 'Safe', encrypted: true },
  ]);
});

test('of encrypted drives, those that nobody has unlocked are told of', () => {
  const part = (more: object) => ({ fstype: 'crypto_LUKS', label: null, model: null, hotplug: true, ...more });
  // sda3 isn't hotplug. sdb1 has neither label nor model, and takes "Ultra Fit" from its parent,
  // trimmed. sdc has a child, so it is unlocked. sdd goes by its label.
  const blockdevices = [
    part({ name: 'sda', fstype: null, hotplug: false, children: [part({ name: 'sda3', hotplug: false })] }),
    part({ name: 'sdb', fstype: null, model: 'Ultra Fit ', children: [part({ name: 'sdb1' })] }),
    part({ name: 'sdc', children: [part({ name: 'luks-7', fstype: 'ext4' })] }),
    part({ name: 'sdd', fstype: 'BitLocker', label: 'WORK' }),
  ];
  expect(lockedIn(JSON.stringify({ blockdevices }))).toEqual(['Ultra Fit', 'WORK']);
  // A failed lsblk is read as this, too.
  expect(lockedIn('{}')).toEqual([]);
});
