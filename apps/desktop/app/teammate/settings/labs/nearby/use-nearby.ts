// What was found on the other device, and how far each file has come. It is forgotten with the sheet.
import { useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { NearbyFound, NearbyGot, NearbyPeer } from '#shared/teammate/records/nearby.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { type NearbyService, PAIRING_PEER } from './nearby-service.ts';

export type GetState =
  { stage: 'going' | 'waiting' | 'declined' | 'failed' } | { stage: 'done'; got: NearbyGot };

export function useNearby(service: NearbyService, peer: NearbyPeer | null, failed: string) {
  // Keeps the device with its answer, so an answer that arrives after another device was chosen
  // isn't shown under the wrong name.
  const [found, setFound] = useState<{ on: string; answer: NearbyFound } | null>(null);
  const [gets, setGets] = useState<ReadonlyMap<string, GetState>>(new Map());
  const search = useAction(
    'nearby',
    async (text: string) => {
      if (peer && text.trim()) setFound({ on: peer.id, answer: await service.search(peer.id, text.trim()) });
    },
    failed,
  );
  // The device is part of the key because two devices may use the same ref: 'studio lease' and
  // 'pairing lease' are tracked apart.
  const keyOf = (ref: string) => `${peer?.id} ${ref}`;
  // Copies the map, since React would take the same object for no change, and builds on the latest
  // one, so that gets running side by side don't wipe out each other's stage.
  const note = (key: string, state: GetState) => setGets((before) => new Map(before).set(key, state));

  return {
    search,
    /** Of the device that is chosen now. */
    found: found?.on === peer?.id ? found?.answer : undefined,
    stateOf: (ref: string): GetState | undefined => gets.get(keyOf(ref)),
    // A failed fetch ends as a stage and isn't thrown on, which is why callers need no catch.
    async get(ref: string): Promise<void> {
      if (!peer) return;
      const key = keyOf(ref);
      note(key, { stage: peer.id === PAIRING_PEER ? 'waiting' : 'going' });
      try {
        note(key, { stage: 'done', got: await service.fetch(peer.id, ref) });
      } catch (error) {
        note(key, { stage: errCode(error).startsWith('DECLINED') ? 'declined' : 'failed' });
      }
    },
  };
}
