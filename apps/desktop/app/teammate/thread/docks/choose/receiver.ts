import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateState } from '../../../model/model-state.ts';
import { firstOf } from '../../people/names.ts';
import type { Receiver } from './choose-words.ts';

/** Who gets what is sent: whoever asked, or the device of one's own from which one did. */
export function receiverOf(
  { scope, requester, requesterDeviceId }: ReceivedAsk,
  { myDevices }: Pick<TeammateState, 'myDevices'>,
): Receiver {
  if (scope !== 'self') return { kind: 'person', name: firstOf(requester.displayName) };
  return { kind: 'device', name: myDevices.find(({ id }) => id === requesterDeviceId)?.name || null };
}
