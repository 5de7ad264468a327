// What the windows are told of the AI on this computer: what its text service has reported, and which other engines there are.
import type { DeviceAiStatus } from '#shared/device-ai/device-states.ts';
import { Hearers } from '../../platform/hearers.ts';

export type ReportedStatus = Omit<DeviceAiStatus, 'pictures' | 'speech'>;
export type DeviceEngines = Pick<DeviceAiStatus, 'pictures' | 'speech' | 'voices'>;

const changed = new Hearers<[status: DeviceAiStatus]>();
let reported = (): ReportedStatus => ({ installed: false, ready: false, variant: '' });
let engines = (): DeviceEngines => ({ pictures: 'none', speech: 'none' });

export function getDeviceStatus(): DeviceAiStatus {
  return { ...reported(), ...engines() };
}

/** Hears each new status. Gives the function that stops it. */
export function onDeviceStatus(hear: (status: DeviceAiStatus) => void): () => void {
  return changed.add(hear);
}

/** From now on the text service's state is asked here. Call it again at each change. */
export function configureDeviceAiState({ getStatus }: { getStatus: () => ReportedStatus }): void {
  reported = getStatus;
  changed.tell(getDeviceStatus());
}

/** The same for the engines that draw, speak and hear. */
export function configureDeviceEngines(getEngines: () => DeviceEngines): void {
  engines = getEngines;
  changed.tell(getDeviceStatus());
}
