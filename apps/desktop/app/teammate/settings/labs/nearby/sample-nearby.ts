// Devices in a network that isn't there: for /__kit and tests.
import type { NearbyFile } from '#shared/teammate/records/nearby.ts';
import { pause } from '../../../../core/pause.ts';
import { type NearbyService, PAIRING_PEER } from './nearby-service.ts';

const FILES: readonly NearbyFile[] = [
  { ref: 'lease', name: 'Lease Marienstraße.pdf', folder: 'Contracts', size: 412_000 },
  { ref: 'plan', name: 'Floor plan.png', folder: 'Flat', size: 2_300_000 },
];
/**
 * The second one carries the pairing id, which puts it on the path where the other side has to
 * agree first.
 */
const PEERS = [
  { id: 'studio', name: 'Studio computer' },
  { id: PAIRING_PEER, name: 'Maya’s phone' },
];

/** The phone refuses the first time. */
export function sampleNearby({ stepMs = 400 } = {}): NearbyService {
  // Both belong to one call of sampleNearby, so each sample starts switched off and with its
  // refusal still to come.
  let isOn = false;
  let refusals = 0;
  const step = () => pause(stepMs);
  const state = async () => ({ on: isOn, peers: isOn ? PEERS : [] });
  const turn = (on: boolean) => async () => {
    await step();
    isOn = on;
    return state();
  };
  return {
    state,
    start: turn(true),
    stop: turn(false),
    async search(_, text) {
      await step();
      const files = FILES.filter(({ name }) => name.toLowerCase().includes(text.toLowerCase()));
      // No match gives an ask in place of files: 'tax' becomes 'ask tax', which can be passed to
      // fetch like a file's ref.
      return files.length > 0 ? { files } : { files: [], ask: `ask ${text}` };
    },
    async fetch(peer, ref) {
      await step();
      // The count goes up only for the pairing device: 0 throws, and from 1 on the fetch succeeds.
      // An ask matches no file and is saved as 'Answer.pdf'.
      if (peer === PAIRING_PEER && refusals++ === 0) throw Object.assign(new Error('no'), { code: 'DECLINED' });
      return { savedId: ref, name: FILES.find((file) => file.ref === ref)?.name ?? 'Answer.pdf' };
    },
    show: async () => {},
  };
}
