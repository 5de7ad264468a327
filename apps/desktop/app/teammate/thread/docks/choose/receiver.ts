import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateState } from '../../../model/model-state.ts';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { deviceName, type Receiver } from './choose-words.ts';

/** Who gets what is sent: whoever asked, or the device of one's own from which one did; without a name, this one. */
export function receiverOf(
  { scope, requester, requesterDeviceId }: ReceivedAsk,
  { device, myDevices }: Pick<TeammateState, 'device' | 'myDevices'>,
): Receiver {
  if (scope !== 'self') return { kind: 'person', name: firstOf(requester.displayName) };
  const other = requesterDeviceId === device?.id ? null : myDevices.find(({ id }) => id === requesterDeviceId);
  return { kind: 'device', name: other?.name || null };
}

/** The same in a sentence: "Ben", "this device". */
export function receiverName(r: ReceivedAsk, { t, tm }: Pick<ThreadEnv, 't' | 'tm'>): string {
  const to = receiverOf(r, tm.state);
  return to.kind === 'device' ? deviceName(t, to) : to.name;
}
