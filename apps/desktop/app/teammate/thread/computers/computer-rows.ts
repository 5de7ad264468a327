// A person's devices, each in one row, however many ids it goes by.
import type { TeammateDevice } from '#shared/teammate/records/people.ts';

export interface DeviceRow {
  ids: string[];
  device: TeammateDevice;
  /** It is this device. */
  here: boolean;
  /** The list has this device more than once. */
  both: boolean;
}

/** This device first. */
export function deviceRows(
  devices: readonly TeammateDevice[],
  idsHere: readonly (string | null)[],
): DeviceRow[] {
  const here = devices.filter(({ id }) => id && idsHere.includes(id));
  const leading = here.find(({ kind }) => kind === 'client') ?? here[0];
  const own = leading && {
    ids: here.map(({ id }) => id),
    device: leading,
    here: true,
    both: here.length > 1,
  };
  const others = devices.filter((device) => !here.includes(device));
  return [
    ...(own ? [own] : []),
    ...others.map((device) => ({ ids: [device.id], device, here: false, both: false })),
  ];
}
