// Asks this computer's own program for files of the person's other computers in the same network.
import type { NearbyFound, NearbyGot, NearbyState } from '#shared/teammate/records/nearby.ts';
import { isLocalContext } from '../../../../core/host/host.ts';
import { restoreBridgeError } from '../../../hosts/bridge-errors.ts';

export interface NearbyService {
  state(): Promise<NearbyState>;
  start(): Promise<NearbyState>;
  stop(): Promise<NearbyState>;
  search(peerId: string, text: string): Promise<NearbyFound>;
  /** Fails with the code "DECLINED" when the other side didn't want to. */
  fetch(peerId: string, ref: string): Promise<NearbyGot>;
  /** Where a file was saved. */
  show(savedId: string): Promise<void>;
}

/** Asked for a file, this one has to agree first. */
export const PAIRING_PEER = 'pairing';

/** Only a computer has such a program, and only somebody who is signed in has other computers. */
export function nearbyAvailable(): boolean {
  return typeof window !== 'undefined' && window.teammateW3 !== undefined && !isLocalContext();
}

async function call(verb: string, argument?: object): Promise<never> {
  try {
    return (await window.teammateW3!.invoke(`w3:nearby:${verb}`, argument)) as never;
  } catch (error) {
    throw restoreBridgeError(error);
  }
}

export const nearby: NearbyService = {
  state: () => call('state'),
  start: () => call('start'),
  stop: () => call('stop'),
  search: (peer, text) => call('search', { peer, text }),
  fetch: (peer, ref) => call('fetch', { peer, ref }),
  show: (savedId) => call('show', { savedId }),
};
