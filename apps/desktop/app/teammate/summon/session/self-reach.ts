// Whether this device can ask the person's own computers for something.
import type { TeammateDevice } from '#shared/teammate/records/people.ts';

export interface SelfReach {
  state: 'unknown' | 'noComputer' | 'notConfirmed' | 'ready';
  /** Those that would answer; while this device isn't confirmed, those that could do that. */
  computers: { id: string; name: string }[];
  /** Whether one of them is on, where that is known. */
  online?: boolean;
}

export function selfReach(known: {
  devices: readonly TeammateDevice[] | null | undefined;
  thisDevice: string | null | undefined;
  online?: boolean;
}): SelfReach {
  const { devices, thisDevice, online } = known;
  if (!devices || !thisDevice) return { state: 'unknown', computers: [] };
  const computers = devices.filter(
    ({ id, kind, platform }) => kind === 'agent' && id !== thisDevice && platform !== 'web',
  );
  if (computers.length === 0) return { state: 'noComputer', computers: [] };
  const here = devices.find(({ id }) => id === thisDevice);
  const confirmers = computers.filter(({ id }) => here?.confirmedBy.includes(id));
  if (here?.inChain === false || confirmers.length === 0) {
    return { state: 'notConfirmed', computers: computers.map(named) };
  }
  const told = confirmers.flatMap((one) => (typeof one.online === 'boolean' ? [one.online] : []));
  const isOn = told.length > 0 ? told.includes(true) : online;
  return { state: 'ready', computers: confirmers.map(named), ...(isOn !== undefined && { online: isOn }) };
}

const named = ({ id, name }: TeammateDevice) => ({ id, name });
